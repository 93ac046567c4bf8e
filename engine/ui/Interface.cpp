/*
 * Turns touches, the mouse and keys into calls on the components of scene objects. In the input
 * phase Step takes the pointers one by one: it finds the topmost object under a pointer, tells
 * what was left and entered, then handles press, drag and release. After that the keys act on the
 * selected object. Most events go to the nearest listening object at or above the target.
 * Pointers, canvases and selection live in the one Interface of the loop, and the static functions
 * of Pointer and Selection work on that.
 */
#include "engine/ui/Interface.h"

#include "engine/core/Lifecycle.h"
#include "engine/core/Loop.h"
#include "engine/render/Camera.h"
#include "engine/ui/AnimatedElement.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Control.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Selection.h"
#include "engine/ui/WorldTaps.h"

namespace {
constexpr float DRAG_THRESHOLD = 10;  // pixels; a finger trembles that much in a click

// Calls every component of the object that listens to this kind of event; false when none does.
template <class Listener, class Call>
bool Tell(Ref<SceneObject> object, const char* event, const Call& call) {
    if (!object) return false;
    auto listeners = object->GetComponents<Listener>();
    bool heard = false;
    for (auto& listener : listeners) {
        if (!listener) continue;
        auto& component = dynamic_cast<Component&>(*listener);
        if (!component.IsActiveAndEnabled()) continue;
        heard = true;
        Lifecycle::Guard(component, event, [&] { call(*listener); });
    }
    return heard;
}

// The nearest object, itself or above, that listens.
template <class Listener>
Ref<SceneObject> Nearest(Ref<SceneObject> object) {
    for (; object; object = object->Parent())
        for (auto& component : object->Components())
            if (component->IsEnabled() && dynamic_cast<Listener*>(component.get())) return object;
    return {};
}

// Keys reach what a finger could: nothing behind a dialog, but all of a list that can be scrolled.
bool KeysReach(const SceneObject& object) {
    // An entry scrolled out of sight has no point on the screen that reaches it, so the list
    // around it is tested in its place. Without a Rectangle there is nothing to test, and the
    // answer is yes.
    auto list = object.GetComponentInParent<ScrollView>();
    const SceneObject& seen = list ? list->object : object;
    auto area = seen.GetComponent<Rectangle>();
    return !area || Pointer::WhereItReaches(*area, seen);
}
}  // namespace

Interface& Interface::Get() { return Loop::Get().Part<Interface>(); }

Interface::Interface() {
    Input::Touches();  // so that the devices are read before the pointers move
    Loop::Get().At(Phase::Input, [this] { Step(); });
    EveryLateFrame().Subscribe([this](float) {
        for (size_t i = 0; i < canvases.size(); i++) canvases[i]->Prepare();
    });
}

void Interface::Step() {
    auto touches = Input::Touches();
    if (Input::MousePosition()) pointers[Input::MOUSE_FINGER].event.finger = Input::MOUSE_FINGER;
    for (auto& touch : touches) pointers[touch.finger].event.finger = touch.finger;

    // Erasing hands over the next entry, so the loop moves on in two places. A finger's entry
    // outlives its Ended step and goes in the first step whose touches no longer list it; the
    // mouse's stays.
    for (auto pointer = pointers.begin(); pointer != pointers.end();) {
        auto& [finger, state] = *pointer;
        auto touch = std::find_if(touches.begin(), touches.end(),
                                  [&](auto& one) { return one.finger == state.event.finger; });
        bool gone = touch == touches.end() && finger != Input::MOUSE_FINGER;
        if (gone) {
            state.event.target = nullptr;
            Hover(state);
            pointer = pointers.erase(pointer);
        } else {
            StepPointer(state, touch == touches.end() ? nullptr : &*touch);
            pointer++;
        }
    }
    StepKeys();
}

void Interface::StepPointer(PointerState& pointer, const Touch* touch) {
    PointerEvent& event = pointer.event;
    Vector2 position = touch ? touch->position : *Input::MousePosition();
    bool began = touch && touch->phase == TouchPhase::Began;
    // A touch that just began has no earlier place, and Drag runs in this same step: a jump from
    // an old position would count as movement and start a drag at once for a listener with
    // StartsAtOnce.
    event.delta = began ? Vector2() : position - event.position;
    event.position = position;
    if (began) AnimatedElement::ComeUnder(position);
    FindTarget(pointer);
    Hover(pointer);

    if (began) Press(pointer);
    if (pointer.held) Drag(pointer);
    if (touch && (touch->phase == TouchPhase::Ended || touch->phase == TouchPhase::Canceled))
        Release(pointer, touch->phase == TouchPhase::Canceled);

    event.scroll = event.finger == Input::MOUSE_FINGER ? Input::Wheel() : 0;
    if (event.scroll != 0)
        Tell<PointerScroll>(Nearest<PointerScroll>(event.target), "OnScroll",
                            [&](auto& one) { one.OnScroll(event); });
}

// The interface lies before the world, and a later camera's world before an earlier one's.
void Interface::FindTarget(PointerState& pointer) {
    PointerEvent& event = pointer.event;
    auto under = Under(event.position);
    event.target = under.empty() ? nullptr : under.front();
    pointer.worldCamera = nullptr;
    if (event.target) return;
    for (WorldTaps* taps : worldTaps) {
        auto found = taps->Under(event.position);
        // A hit yields only to one from a camera of higher order, so among equal orders the later
        // entry of worldTaps wins.
        if (!found || (pointer.worldCamera && pointer.worldCamera->order > taps->GetCamera()->order))
            continue;
        event.target = found;
        pointer.worldCamera = taps->GetCamera();
    }
}

void Interface::Hover(PointerState& pointer) {
    std::vector<Ref<SceneObject>> now;
    for (auto one = pointer.event.target; one; one = one->Parent()) now.push_back(one);
    // The new chain is stored before anyone is told. Only differences are told, exits first: going
    // from one child to its sibling, the first gets OnPointerExit, the second OnPointerEnter, and
    // their parent, being in both lists, hears nothing.
    auto before = std::exchange(pointer.entered, now);
    auto in = [](auto& list, auto& one) { return std::find(list.begin(), list.end(), one) != list.end(); };
    for (auto& one : before)
        if (!in(now, one))
            Tell<PointerHover>(one, "OnPointerExit", [&](auto& x) { x.OnPointerExit(pointer.event); });
    for (auto& one : now)
        if (!in(before, one))
            Tell<PointerHover>(one, "OnPointerEnter", [&](auto& x) { x.OnPointerEnter(pointer.event); });
}

void Interface::Press(PointerState& pointer) {
    PointerEvent& event = pointer.event;
    event.pressPosition = event.position;
    event.dragging = false;
    auto area = event.target ? event.target->GetComponent<Rectangle>() : nullptr;
    auto canvas = area ? area->GetCanvas() : nullptr;
    event.camera = canvas ? canvas->GetCamera() : pointer.worldCamera;
    pointer.held = pointer.mayClick = true;
    pointer.clicked = Nearest<PointerClick>(event.target);
    pointer.dragged = Nearest<PointerDrag>(event.target);
    event.pressed = Nearest<PointerPress>(event.target);
    if (!event.pressed) event.pressed = pointer.clicked;
    // A press outside the selected object clears the selection. It comes before OnPointerDown, so
    // a selection made in that handler is not undone here.
    if (Nearest<SelectionListener>(event.target) != selected) Selection::Select(nullptr);
    Tell<PointerPress>(event.pressed, "OnPointerDown", [&](auto& one) { one.OnPointerDown(event); });
}

void Interface::Drag(PointerState& pointer) {
    PointerEvent& event = pointer.event;
    if (!pointer.dragged || event.delta == Vector2()) return;
    if (!event.dragging) {
        auto listener = pointer.dragged->GetComponent<PointerDrag>();
        if (!listener) return;
        // Measured from the press, not from the last step: pressed at x 100, a pointer at 106 does
        // nothing yet, and at 112 the drag begins. OnDrag follows in the same step, with only the
        // last 6 pixels as its delta.
        if (!listener->StartsAtOnce() && Distance(event.position, event.pressPosition) < DRAG_THRESHOLD)
            return;
        event.dragging = true;
        // Dragging a list by a button in it must not click the button; an object that takes both
        // the drag and the click keeps its click.
        if (pointer.dragged != pointer.clicked) pointer.mayClick = false;
        Tell<PointerDrag>(pointer.dragged, "OnBeginDrag", [&](auto& one) { one.OnBeginDrag(event); });
    }
    // Reads the receiver again, since OnBeginDrag may have handed the drag to another object
    // through PassDragOn.
    Tell<PointerDrag>(pointer.dragged, "OnDrag", [&](auto& one) { one.OnDrag(event); });
}

void Interface::PassDragOn(const PointerEvent& event, const SceneObject& from) {
    auto pointer = pointers.find(event.finger);
    if (pointer == pointers.end()) return;
    // Starting at the parent keeps the giver from being found again. If nobody above listens, the
    // drag has no receiver from here on, and a click that was pending is off.
    auto next = Nearest<PointerDrag>(from.Parent());
    pointer->second.dragged = next;
    if (next != pointer->second.clicked) pointer->second.mayClick = false;
    Tell<PointerDrag>(next, "OnBeginDrag", [&](auto& one) { one.OnBeginDrag(event); });
}

void Interface::Release(PointerState& pointer, bool canceled) {
    PointerEvent& event = pointer.event;
    pointer.held = false;
    Tell<PointerPress>(event.pressed, "OnPointerUp", [&](auto& one) { one.OnPointerUp(event); });
    // The click needs the same listener under the pointer as at the press, not the same child:
    // down on a button's label and up on its picture still counts. A canceled touch can get
    // OnPointerUp and OnEndDrag, but no click.
    if (!canceled && pointer.mayClick && pointer.clicked &&
        Nearest<PointerClick>(event.target) == pointer.clicked)
        Tell<PointerClick>(pointer.clicked, "OnPointerClick", [&](auto& one) { one.OnPointerClick(event); });
    if (event.dragging)
        Tell<PointerDrag>(pointer.dragged, "OnEndDrag", [&](auto& one) { one.OnEndDrag(event); });
    event.dragging = false;
    event.pressed = pointer.clicked = pointer.dragged = nullptr;
}

void Interface::StepKeys() {
    if (!selected) return;
    struct Way {
        std::string_view keys[2];
        Vector2 direction;
    };
    static constexpr Way WAYS[] = {{{"Left", "Pad Left"}, {-1, 0}},
                                   {{"Right", "Pad Right"}, {1, 0}},
                                   {{"Up", "Pad Up"}, {0, 1}},
                                   {{"Down", "Pad Down"}, {0, -1}}};
    for (auto& way : WAYS) {
        if (!Input::WentDown(way.keys[0]) && !Input::WentDown(way.keys[1])) continue;
        bool used = false;
        // No listener is skipped after one answers true; a single true is enough to keep the
        // selection from moving on.
        Tell<SelectionListener>(selected, "OnMove", [&](auto& one) { used |= one.OnMove(way.direction); });
        if (!used) Move(way.direction);
    }
    bool back = Input::IsDown("Left Shift") || Input::IsDown("Right Shift");
    if (Input::WentDown("Tab")) Move({0, back ? 1.0f : -1.0f});
    if ((Input::WentDown("Return") || Input::WentDown("Pad A")) && selected && KeysReach(*selected))
        Tell<SelectionListener>(selected, "OnConfirm", [](auto& one) { one.OnConfirm(); });
}

// To the control that lies nearest that way, on the same canvas.
void Interface::Move(Vector2 direction) {
    auto from = selected ? selected->GetComponent<Rectangle>() : nullptr;
    if (!from) return;
    auto canvas = from->GetCanvas();
    if (!canvas) return;
    auto center = [&](const Rectangle& one) {
        return canvas->transform.PointToLocal(one.transform.PointToWorld(one.Area().Center())).XY();
    };
    Vector2 start = center(*from);
    Ref<SceneObject> best;
    float bestScore = 0;
    for (auto& control : canvas->object.GetComponentsInChildren<Control>()) {
        auto area = control->object.GetComponent<Rectangle>();
        if (!area || !control->CanInteract() || &control->object == selected.Get()) continue;
        Vector2 way = center(*area) - start;
        // The cosine of the angle divided by the distance. Going right, a control at (100, 0)
        // scores 100 / 10000 = 0.01, while (200, 0) and (100, 100) both score 0.005. The lower
        // bound keeps a control with the same centre from dividing by zero.
        float score = Dot(way, direction) / std::max(way.SquaredLength(), 1e-3f);
        // As bestScore starts at 0, whatever lies behind or exactly sideways is out, and of equal
        // scores the first found stays. KeysReach may search the canvases at several points, so it
        // is asked last.
        if (score <= bestScore || !KeysReach(control->object)) continue;
        best = &control->object;
        bestScore = score;
    }
    if (best) Selection::Select(best, true);
}

std::vector<Ref<SceneObject>> Interface::Under(Vector2 point) {
    auto front = canvases;
    auto depth = [](Canvas* canvas) {
        auto camera = canvas->GetCamera();
        // Compared from left to right: an overlay canvas lies before one that is not, whatever
        // their orders. Then the camera's order, the canvas's order and at last the Id decide.
        return std::tuple(canvas->IsOverlay(), camera ? camera->order : 0, canvas->order, canvas->Id());
    };
    std::sort(front.begin(), front.end(), [&](Canvas* a, Canvas* b) { return depth(a) > depth(b); });
    std::vector<Ref<SceneObject>> found;
    for (Canvas* canvas : front) canvas->Collect(canvas->RayThrough(point), found);
    return found;
}

bool Pointer::IsOverInterface(int finger) {
    if (finger == Input::MOUSE_FINGER) {
        auto mouse = Input::MousePosition();
        return mouse && !Under(*mouse).empty();
    }
    for (auto& touch : Input::Touches())
        if (touch.finger == finger) return !Under(touch.position).empty();
    return false;
}

std::vector<Ref<SceneObject>> Pointer::Under(Vector2 screenPoint) {
    return Interface::Get().Under(screenPoint);
}

void Pointer::PassDragOn(const PointerEvent& event, const SceneObject& from) {
    Interface::Get().PassDragOn(event, from);
}

Ref<SceneObject> Selection::Current() { return Interface::Get().selected; }
void Selection::Move(Vector2 direction) { Interface::Get().Move(direction); }

void Selection::Select(Ref<SceneObject> object, bool byMove) {
    auto& interface = Interface::Get();
    if (object.Get() == interface.selected.Get()) return;
    // Stored before anyone is told, so listeners already see the new selection in Current, and one
    // may call Select again from OnDeselect.
    auto before = std::exchange(interface.selected, object);
    Tell<SelectionListener>(before, "OnDeselect", [](auto& one) { one.OnDeselect(); });
    if (interface.selected == object)  // unless the old one selected something else
        Tell<SelectionListener>(object, "OnSelect", [byMove](auto& one) { one.OnSelect(byMove); });
}

std::optional<Vector2> Pointer::WhereItReaches(const Rectangle& area, const SceneObject& object) {
    constexpr Vector2 TRIED[] = {{0.5f, 0.5f}, {0.5f, 0.8f}, {0.5f, 0.2f}, {0.2f, 0.5f}, {0.8f, 0.5f}};
    // Several points, because a control half covered by something may still be reached beside it.
    // The first one on the screen where the object, or something below it in the tree, is topmost
    // wins. In an area 200 wide the side points lie 60 from the middle.
    for (Vector2 share : TRIED) {
        Vector2 pixel = area.ShareToScreen(share);
        if (!Rect::FromCorners({}, Graphics::ScreenSize()).Contains(pixel)) continue;
        auto under = Under(pixel);
        for (auto above = under.empty() ? nullptr : under.front(); above; above = above->Parent())
            if (above.Get() == &object) return pixel;
    }
    return {};
}
