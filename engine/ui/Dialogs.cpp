/*
 * Shows dialogs made from templates on one canvas that is kept across scenes, the queued ones one
 * after another and the others at once. A dialog is created below an inactive object, filled there
 * from its request, and begins to live when Show moves it to the canvas. From Open it goes through
 * Hiding, while it animates, to Gone; Leave ends it, runs its hide action and lets the next in the
 * queue appear. A check in every frame catches dialogs that were destroyed or whose animation
 * stopped early.
 */
#include "engine/ui/Dialogs.h"

#include "engine/core/Loop.h"
#include "engine/core/Reflection.h"
#include "engine/core/Template.h"
#include "engine/ui/AnimatedElement.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"

// The canvas and who is on it.
struct Dialogs::Host {
    Ref<SceneObject> canvas, waiting;  // what waits lies below an inactive object, and has not begun to live
    std::vector<Ref<Dialog>> all, queue;  // the first of the queue is the one that shows

    Host() {
        EveryFrame().Subscribe([this](float) { GoOn(); });
    }
    void GoOn();
    void ShowNext();
};

Dialogs::Host& Dialogs::TheHost() { return Loop::Get().Part<Host>(); }

Ref<SceneObject> Dialogs::CanvasObject() {
    Host& host = TheHost();
    // Empty at first and again once the canvas has been destroyed, in which case both objects are
    // made anew.
    if (host.canvas) return host.canvas;
    constexpr int IN_FRONT = 1000;
    host.canvas = SceneObject::Create("Dialogs");
    host.canvas->KeepAcrossScenes();
    host.canvas->AddComponent<Canvas>()->order = IN_FRONT;
    host.waiting = SceneObject::Create("Waiting", host.canvas);
    host.waiting->SetActive(false);
    return host.canvas;
}

Ref<Dialog> Dialogs::Show(DialogRequest request) {
    CanvasObject();
    Host& host = TheHost();
    const SceneObject* original = request.original.Get();
    // Holds the loaded template until it has been copied, as original only points into it.
    std::shared_ptr<Template> file;
    if (!original) {
        std::string name = request.templateName.empty() ? "Interface/Dialog" : request.templateName;
        file = Resources::Load<Template>(name);
        if (!file) throw Error("there is no dialog template " + name);
        original = &file->Original();
    }
    auto object = SceneObject::Instantiate(*original, host.waiting);
    auto dialog = object->GetOrAddComponent<Dialog>();
    dialog->state = Dialog::State::Waiting;
    dialog->request = std::move(request);
    dialog->Fill();
    host.all.push_back(dialog);
    // Such a dialog does not enter the queue: it shows beside whatever is open and holds nobody
    // up.
    if (!dialog->request.queued) {
        dialog->Show();
        return dialog;
    }
    host.queue.push_back(dialog);
    host.ShowNext();
    return dialog;
}

std::vector<Ref<Dialog>> Dialogs::All() {
    std::erase_if(TheHost().all,
                  [](auto& dialog) { return !dialog || dialog->state == Dialog::State::Gone; });
    return TheHost().all;
}

void Dialogs::HideAllAfter(float seconds) {
    for (auto& dialog : All()) dialog->HideAfter(seconds);
}

bool Dialogs::AnyOpen() {
    auto all = All();
    // One that is still hiding counts as open too.
    return std::any_of(all.begin(), all.end(), [](auto& dialog) { return !dialog->IsWaiting(); });
}

void Dialogs::HideAll(bool atOnce) {
    auto all = All();
    std::reverse(all.begin(), all.end());  // so that no waiting one shows for a moment
    // A hide action may destroy another dialog in this copy of the list, hence the check.
    for (auto& dialog : all)
        if (dialog) dialog->Hide(atOnce);
}

// Somebody may have destroyed the first one, or moved the panel of one that is on its way out.
void Dialogs::Host::GoOn() {
    for (auto& dialog : All()) {
        bool hiding = dialog && dialog->state == Dialog::State::Hiding;
        if (hiding && !(dialog->element && dialog->element->IsMoving())) dialog->Leave();
    }
    ShowNext();
}

void Dialogs::Host::ShowNext() {
    std::erase_if(queue, [](auto& dialog) { return !dialog; });
    // A first one that is open or hiding holds the others back, so calling this once more does no
    // harm.
    if (!queue.empty() && queue.front()->IsWaiting()) queue.front()->Show();
}

void Dialog::OnCreate() {
    // The overlay's animation is passed over, since the end of the element's own decides when the
    // dialog leaves.
    for (auto& one : object.GetComponentsInChildren<AnimatedElement>(true))
        if (!element && one != OverlayElement()) element = one;
    if (!element) element = object.AddComponent<AnimatedElement>();
    if (closeButton) closeButton->clicked.Subscribe(this, [this] { Hide(); });
}

void Dialog::OnEnable() {
    hold = Overlays::Open(
        {.name = object.name, .on = &object, .stopsTime = stopsTime, .back = [self = Ref<Dialog>(this)] {
             self->AnswerBackKey();
         }});
}

void Dialog::AnswerBackKey() {
    if (state != State::Open) return;
    // Called through a copy, as the function would otherwise be destroyed with the dialog while it
    // still runs.
    if (onBackKey) return std::function(onBackKey)();  // which may end this dialog
    if (answersBackKey) Hide();
}

Ref<AnimatedElement> Dialog::OverlayElement() const {
    return overlay ? overlay->GetComponent<AnimatedElement>() : nullptr;
}

// The parts that the template does not name are found by their objects' names.
void Dialog::Fill() {
    auto find = [this](const char* name, auto& part) {
        using Part = std::remove_reference_t<decltype(*part)>;
        if (part) return;
        for (auto& one : object.GetComponentsInChildren<Part>(true))
            if (one->object.name == name) return void(part = one);
    };
    find("Title", title);
    find("Message", message);
    find("Icon", icon);
    find("CloseButton", closeButton);
    if (!overlay) overlay = object.FindChild("Overlay");
    if (buttons.empty())
        for (auto& one : object.GetComponentsInChildren<Button>(true))
            if (one->object.Parent()->name == "Buttons") buttons.push_back(one);

    if (title && request.title) title->text = *request.title;
    if (message && request.message) message->text = *request.message;
    if (icon && request.icon) icon->sprite = request.icon;
    // With no sprite from either the request or the template, the icon's object is switched off.
    if (icon) icon->object.SetActive(bool(icon->sprite.Get()));
    FillButtons();
}

void Dialog::FillButtons() {
    size_t wanted = request.buttons.size();
    // With two buttons in the template and three wanted, the last is copied once; with one wanted,
    // the second is switched off below. If the request names none, the template's buttons stay as
    // they are, and can still hide the dialog.
    while (!buttons.empty() && buttons.size() < wanted) {
        SceneObject& last = buttons.back()->object;
        buttons.push_back(SceneObject::Instantiate(last, last.Parent())->GetComponent<Button>());
    }
    for (size_t i = 0; i < buttons.size(); i++) {
        Button& button = *buttons[i];
        if (wanted > 0) button.object.SetActive(i < wanted);
        if (i < wanted) {
            const DialogChoice& given = request.buttons[i];
            button.object.name = given.name;
            if (!given.label.empty()) button.SetLabel(given.label);
            auto image = button.object.GetComponent<Image>();
            if (given.color && image) image->color = *given.color;
            if (given.action) button.clicked.AddListener(this, [action = given.action](auto&) { action(); });
        }
        // A listener of its own: it hides also after an action that fails.
        if (request.hideOnClick) button.clicked.AddListener(this, [this](auto&) { Hide(); });
    }
}

void Dialog::Show() {
    state = State::Open;
    object.SetParent(Dialogs::CanvasObject(), false);
    object.SetActive(true);
    for (auto& listener : object.GetComponentsInChildren<DialogListener>())
        if (listener) listener->OnShowNotification(*this);
    // A listener may already have hidden the dialog again.
    if (state != State::Open) return;
    for (auto& part : {OverlayElement(), element}) {
        if (!part) continue;
        part->startsHidden = true;  // it comes in, whatever the template says
        part->Show();
    }
    if (request.lifetime >= 0) HideAfter(request.lifetime);
}

void Dialog::Hide(bool atOnce) {
    if (state == State::Gone || (state == State::Hiding && !atOnce)) return;
    // One that waits or is inactive has nothing to animate, and leaves without passing through
    // Hiding.
    bool shows = state != State::Waiting && object.IsActive() && element;
    if (atOnce || !shows) return Leave();
    state = State::Hiding;
    hold = Overlays::Open({.name = object.name, .inWorld = true, .stopsTime = stopsTime});  // it only fades
    object.GetOrAddComponent<GraphicGroup>()->leaving = true;
    // Added before Hide is called, so that an animation that finishes at once is heard too. Should
    // the signal fail to come, GoOn calls Leave instead.
    element->hideFinished.AddListener(this, [this](auto&) { Leave(); });
    if (auto fading = OverlayElement()) fading->Hide();
    element->Hide();
}

void Dialog::HideAfter(float seconds) {
    // Counts real time, so that a dialog that stops time still ends. If it is already hiding or
    // gone by then, Hide does nothing.
    After(seconds, ClockKind::Real).Subscribe(this, [this](int) { Hide(); });
}

// The action may do anything, also to the queue and to whoever opened this.
void Dialog::Leave() {
    if (state == State::Gone) return;
    // Set before the action runs, so that a Hide or Leave from within it returns at once.
    state = State::Gone;
    hold.Close();
    // Tells after the action whether this dialog still exists. If it does not, its members must
    // not be touched any more, and what follows uses only self and the host.
    Ref<Dialog> self = this;
    if (auto action = std::exchange(request.hideAction, nullptr)) {
        try {
            action();
        } catch (...) {
            ReportListenerError();
        }
    }
    if (self) {
        object.SetActive(false);
        object.Destroy();
    }
    Dialogs::Host& host = Dialogs::TheHost();
    std::erase(host.queue, self);
    host.ShowNext();
}

REFLECT(Dialog) {
    FIELD(title);
    FIELD(message);
    FIELD(icon);
    FIELD(buttons);
    FIELD(closeButton);
    FIELD(overlay);
    FIELD(element);
    FIELD(stopsTime);
    FIELD(answersBackKey);
    OVERLOAD(Hide, void(bool));
}
