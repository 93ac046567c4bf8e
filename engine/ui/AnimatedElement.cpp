/*
 * Moves a panel between its own place and a hidden end, with one number, `hidden`, for how far out
 * it is. Show and Hide flip `visible` first, raise their started event and let Start run the
 * tween; Finish then settles the panel and raises the finished event. Listeners may call Show or
 * Hide themselves, so `visible` is checked again after a started event. At rest, shown or hidden,
 * the panel has its own scale, position and alpha.
 */
#include "engine/ui/AnimatedElement.h"

#include "engine/core/Loop.h"
#include "engine/core/Reflection.h"
#include "engine/core/SceneObject.h"
#include "engine/ui/Control.h"
#include "engine/ui/Pointer.h"

// What is made in the middle of a frame is drawn once before it starts.
void AnimatedElement::OnCreate() {
    object.GetOrAddComponent<Rectangle>();
    if (startsHidden) object.GetOrAddComponent<GraphicGroup>()->hidden = true;
}

// It may go to sleep only now, when everything on the panel has had its OnCreate.
void AnimatedElement::OnStart() {
    if (begun) return;
    if (!startsHidden) {
        if (auto own = object.GetComponent<GraphicGroup>())
            own->hidden = false;  // somebody wanted it after all
        return;
    }
    begun = true;
    visible = false;
    Prepare();
    RestHidden();
}

bool AnimatedElement::IsVisible() const { return begun ? visible : object.IsActiveSelf() && !startsHidden; }

// Its own place is read anew whenever it stands still.
void AnimatedElement::Prepare() {
    group = object.GetOrAddComponent<GraphicGroup>();
    area = object.GetOrAddComponent<Rectangle>();
    // In the middle of a motion the current values are not its own, and taking them would shrink
    // or shift the panel for good. Show and Hide therefore call this before they cancel the
    // motion.
    if (motion.Running()) return;
    if (auto control = GetComponent<Control>()) control->StopPunch();
    ownScale = transform.LocalScale();
    ownPosition = area->AnchoredPosition();
    ownAlpha = group->alpha;
}

// A share of 0 is its own place, 1 the hidden end. With an own scale of 2 and a way.scale of 0.8,
// a share of 0.5 gives 2 * 0.9 = 1.8. An ease may overshoot; only the alpha is clamped.
void AnimatedElement::Apply(const ElementMotion& way, float share) {
    hidden = share;
    if (way.fades) group->alpha = ownAlpha * Clamp01(1 - share);
    transform.SetLocalScale(ownScale * (Vector3::One + (way.scale - Vector3::One) * share));
    area->SetAnchoredPosition(ownPosition + way.move * share);
}

void AnimatedElement::Show(bool atOnce) {
    bool moving = motion.Running();
    if (IsVisible()) {
        if (!atOnce || !moving) return;
        motion.Cancel();
        return Finish();
    }
    Prepare();
    motion.Cancel();
    begun = visible = true;
    group->leaving = false;
    group->hidden = false;
    object.SetActive(true);
    showStarted.Raise();
    // Turned round halfway, it goes on from where it is. At rest `hidden` is 0 even for a hidden
    // panel, hence the 1.
    if (visible) Start(showing, moving ? hidden : 1, atOnce);
}

void AnimatedElement::Hide(bool atOnce) {
    bool moving = motion.Running();
    if (!IsVisible()) {
        if (!atOnce || !moving) return;
        motion.Cancel();
        return RestHidden();
    }
    Prepare();
    motion.Cancel();
    // Otherwise the timer of this showing could cut short the next one.
    hideTimer.Dispose();
    begun = true;
    visible = false;
    group->leaving = true;
    hideStarted.Raise();
    if (visible) return;  // a listener wants it back
    if (atOnce)
        RestHidden();
    else
        Start(hiding, moving ? hidden : 0, false);
}

void AnimatedElement::Start(const ElementMotion& way, float from, bool atOnce) {
    // A hiding that takes no time ends here in Finish and does raise hideFinished, unlike
    // Hide(true).
    if (atOnce || way.seconds + way.delay <= 0) return Finish();
    Apply(way, from);
    // The tween keeps `way` by reference, so it has to be `showing` or `hiding`, never a
    // temporary.
    motion = Tween::Value(this, from, visible ? 0.0f : 1.0f, way.seconds,
                          [this, &way](float share) { Apply(way, share); });
    motion.Ease(way.ease).Delay(way.delay).OfInterface().OnDone([this] { Finish(); });
}

void AnimatedElement::Finish() {
    if (!visible) {
        RestHidden();
        return hideFinished.Raise();
    }
    Apply({}, 0);
    // Set before the event, so that a listener that hides the panel also ends the timer.
    if (hidesAfter > 0)
        hideTimer = After(hidesAfter, ClockKind::Real).Subscribe(this, [this](int) { Hide(); });
    showFinished.Raise();
}

// Puts everything back in place and lets the group's flag do the hiding, so the next Prepare reads
// the true values.
void AnimatedElement::RestHidden() {
    Apply({}, 0);
    group->hidden = true;
    if (sleepsHidden) object.SetActive(false);
}

// An empty name stands for the whole category. The callers check each Ref again, since a listener
// may have destroyed a later element.
static std::vector<Ref<AnimatedElement>> Called(std::string_view category, std::string_view name) {
    auto all = Find::All<AnimatedElement>(true);
    std::erase_if(all, [&](auto& one) {
        return one->category != category || (!name.empty() && one->elementName != name);
    });
    return all;
}

void AnimatedElement::Show(std::string_view category, std::string_view name, bool atOnce) {
    for (auto& element : Called(category, name))
        if (element) element->Show(atOnce);
}

void AnimatedElement::Hide(std::string_view category, std::string_view name, bool atOnce) {
    for (auto& element : Called(category, name))
        if (element) element->Hide(atOnce);
}

// Puts each arriving element at its resting place for a moment to see whether the topmost thing
// under the finger belongs to it. If not, it goes back to the saved share and its motion runs on.
void AnimatedElement::ComeUnder(Vector2 finger) {
    for (auto& element : Find::All<AnimatedElement>()) {
        if (!element || !element->visible || !element->IsMoving()) continue;
        float share = element->hidden;
        element->Apply({}, 0);
        auto under = Pointer::Under(finger);
        auto above = under.empty() ? nullptr : under.front();
        while (above && above != Ref<SceneObject>(&element->object)) above = above->Parent();
        if (above)
            element->Show(true);
        else
            element->Apply(element->showing, share);
    }
}

REFLECT(ElementMotion) {
    FIELD(seconds);
    FIELD(delay);
    FIELD(ease);
    FIELD(fades);
    FIELD(scale);
    FIELD(move);
}
REFLECT(AnimatedElement) {
    FIELD(category);
    FIELD_AS("name", elementName);
    FIELD(showing);
    FIELD(hiding);
    FIELD(startsHidden);
    FIELD(sleepsHidden);
    FIELD(hidesAfter);
    FIELD(showStarted);
    FIELD(showFinished);
    FIELD(hideStarted);
    FIELD(hideFinished);
    // The signature tells these from the static functions of the same name.
    OVERLOAD(Show, void(bool));
    OVERLOAD(Hide, void(bool));
}
