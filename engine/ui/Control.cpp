/*
 * Keeps what the pointer and the selection tell about a control in the flags over, held and
 * selectedByPointer, and turns them into one colour for its graphic. Events update the flags and
 * then call ShowState, which picks the colour and fades to it. The jump that answers the pointer
 * runs apart from this, on the object's scale.
 */
#include "engine/ui/Control.h"

#include "engine/core/Reflection.h"
#include "engine/input/Input.h"
#include "engine/ui/AnimatedElement.h"

void Control::OnCreate() {
    object.GetOrAddComponent<Rectangle>();
    if (!graphic) graphic = object.GetComponent<Graphic>();
}

void Control::OnStart() {
    MakeParts();
    // Asked again, since MakeParts may just have built the graphic.
    if (!graphic) graphic = object.GetComponent<Graphic>();
    ShowState(true);
}

void Control::OnEnable() { ShowState(true); }

void Control::OnDisable() {
    // OnEnable shows the state from these flags, so a control would otherwise come back pressed or
    // highlighted.
    over = held = false;
    if (IsSelected()) Selection::Select(nullptr);
    StopPunch();
}

bool Control::CanInteract() const {
    return interactable && IsActiveAndEnabled() && GraphicGroup::IsInteractable(object) &&
           !GraphicGroup::IsLeaving(object);
}

bool Control::IsSelected() const { return Selection::Current().Get() == &object; }

void Control::ShowState(bool atOnce) {
    if (!graphic) return;
    const ControlColors& all = colors;
    // Unlike CanInteract this does not ask whether the group is leaving, so controls on their way
    // out stop answering without taking the disabled colour.
    bool alive = interactable && GraphicGroup::IsInteractable(object);
    bool chosen = IsSelected() && (over || !selectedByPointer);  // not where the pointer has only been
    Color next = !alive   ? all.disabled
                 : held   ? all.pressed
                 : chosen ? all.selected
                 : over   ? all.highlighted
                          : all.normal;
    fade.Cancel();
    if (atOnce || all.fade <= 0 || !IsActiveAndEnabled()) return graphic->SetTint(next);
    if (graphic->Tint() == next) return;
    fade = Tween::Value(this, graphic->Tint(), next, all.fade, [this](Color color) {
        if (graphic) graphic->SetTint(color);
    });
    fade.OfInterface();
}

void Control::PlayPunch(const Punch& settings) {
    auto element = GetComponent<AnimatedElement>();
    if (element && element->IsMoving()) return;  // it has another size just now than its own
    // In the middle of a jump the scale is not its own, and storing it would let the control grow
    // with each quick entry. From 1 with a setting of 0.1 it rises to 1.1 in half the seconds, and
    // returns in the other half.
    if (punch.Running())
        punch.Cancel();
    else
        ownScale = transform.LocalScale();
    Vector3 high = ownScale * (Vector3::One + settings.scale);
    punch = Tween::Sequence({Tween::Scale(&object, high, settings.seconds / 2).Ease(Ease::OutBack),
                             Tween::Scale(&object, ownScale, settings.seconds / 2).Ease(Ease::InOutSine)});
    punch.OfInterface();
}

void Control::StopPunch() {
    if (!punch.Running()) return;
    punch.Cancel();
    transform.SetLocalScale(ownScale);
}

void Control::AnswerEntry() {
    if (enterPunch) PlayPunch(*enterPunch);
    entered.Raise();
}

void Control::OnPointerEnter(const PointerEvent&) {
    over = true;
    ShowState();
    if (CanInteract()) AnswerEntry();
}

void Control::OnPointerExit(const PointerEvent&) {
    over = false;
    ShowState();
}

void Control::OnPointerDown(const PointerEvent&) {
    if (!CanInteract()) return;
    held = true;
    Select();
    ShowState();
}

void Control::OnPointerUp(const PointerEvent&) {
    // Does not ask CanInteract, so a control that was switched off while held does not stay
    // pressed.
    held = false;
    ShowState();
}

void Control::OnSelect(bool byMove) {
    // A selection that was moved here counts as meant, even while the pointer rests on the
    // control.
    selectedByPointer = over && !byMove;
    ShowState();
}

void Control::OnDeselect() { ShowState(); }

// Return means what the player does, not the control that the mouse happens to rest on.
bool Control::TakeConfirm() {
    if (selectedByPointer && Input::WentDown("Return")) {
        Selection::Select(nullptr);
        return false;
    }
    Input::UseUp("Return");  // else it would also mean what lies below a dialog that it closes
    return true;
}

REFLECT(ControlColors) {
    FIELD(normal);
    FIELD(highlighted);
    FIELD(pressed);
    FIELD(selected);
    FIELD(disabled);
    FIELD(fade);
}
REFLECT(Punch) {
    FIELD(scale);
    FIELD(seconds);
}
REFLECT(Control) {
    FIELD(interactable);
    FIELD(colors);
    FIELD(graphic);
    FIELD(enterPunch);
    FIELD(entered);
    OPERATION(Select);
    OPERATION(AnswerEntry);
}
