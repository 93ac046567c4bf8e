/*
 * Turns the names and places of a walkthrough into objects, pixels and world points, and judges
 * whether something can be seen or touched. Named walks the tree of active objects and filters it
 * by name; from there a Spot leads to a pixel, by its rectangle on a canvas or by the main camera
 * in the world. Nothing is kept between calls, so a caller that waits has to ask again.
 */
#include "engine/walkthrough/Sight.h"

#include "engine/core/Text.h"
#include "engine/physics/Collider.h"
#include "engine/render/Camera.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Control.h"
#include "engine/ui/Pointer.h"
#include "engine/ui/Text.h"

static void CollectActive(SceneObject& object, std::vector<Ref<SceneObject>>& found) {
    if (!object.IsActive()) return;
    found.push_back(&object);
    for (size_t i = 0; i < object.ChildCount(); i++) CollectActive(*object.Child(i), found);
}

// An object's own name counts even when it is faded out, the words of its text only while they
// show.
static bool IsCalled(const SceneObject& object, const std::string& name) {
    if (object.name == name) return true;
    auto text = object.GetComponent<Text>();
    return text && text->text.Get() == name && Sight::Shows(object);
}

static bool FitsPath(const SceneObject& object, std::vector<std::string> path) {
    // Compares from the last name upwards, and other objects may stand between: Dialog/Yes fits a
    // Yes in a Panel in a Dialog, as the Panel is passed over.
    if (!IsCalled(object, path.back())) return false;
    path.pop_back();
    for (auto above = object.Parent(); above && !path.empty(); above = above->Parent())
        if (above->name == path.back()) path.pop_back();
    return path.empty();
}

std::vector<Ref<SceneObject>> Sight::Named(std::string_view name) {
    size_t mark = name.rfind('#');
    // Counts from 1, so 0 can mean that there is no number: Slot#2 is the second Slot, while
    // Slot#x is looked for with its mark.
    size_t which = mark == name.npos ? 0 : size_t(ParseInteger(name.substr(mark + 1)).value_or(0));
    auto path = Split(which ? name.substr(0, mark) : name, '/');

    std::vector<Ref<SceneObject>> found;
    for (SceneObject* root : Find::Roots()) CollectActive(*root, found);
    std::erase_if(found, [&](auto& object) { return path.empty() || !FitsPath(*object, path); });
    if (!which) return found;
    if (which > found.size()) return {};
    return {found[which - 1]};
}

Ref<SceneObject> Sight::Require(std::string_view name) {
    auto found = Named(name);
    if (found.empty()) throw Error(Format("there is no {0}", name));
    auto shown = std::ranges::find_if(found, [](auto& object) { return Shows(*object); });
    return shown == found.end() ? found.front() : *shown;
}

bool Sight::Shows(const SceneObject& object) {
    if (!object.IsActive()) return false;
    for (const SceneObject* above = &object; above; above = above->Parent().Get()) {
        auto group = above->GetComponent<GraphicGroup>();
        if (!group || !group->IsEnabled()) continue;
        if (group->hidden || group->alpha <= 0) return false;
        // A group that ignores its parents ends the climb, so a faded one further up no longer
        // hides the object.
        if (group->ignoresParents) break;
    }
    return true;
}

bool Sight::TextShows(std::string_view words) {
    return std::ranges::any_of(Find::All<Text>(), [&](auto& text) {
        return text->IsEnabled() && text->text.Get().find(words) != words.npos && Shows(text->object);
    });
}

Bounds Sight::BoundsOf(const SceneObject& object) {
    for (auto& collider : object.GetComponentsInChildren<Collider>())
        if (collider->IsEnabled()) return collider->GetBounds();
    if (auto renderer = object.GetComponentInChildren<Renderer>()) return renderer->GetBounds();
    return {object.transform.Position(), {}};
}

static bool IsInsideScreen(Vector2 pixel) {
    return Rect::FromCorners({}, Graphics::ScreenSize()).Contains(pixel);
}

static const Camera& RequireCamera() {
    auto camera = Camera::Main();
    if (!camera) throw Error("no camera shows the world");
    return *camera;
}

std::optional<Vector2> Sight::OnScreen(Vector3 point) {
    Vector3 seen = RequireCamera().WorldToScreen(point);
    if (seen.z <= 0 || !IsInsideScreen(seen.XY())) return {};
    return seen.XY();
}

Vector3 Sight::Spot::InWorld() const {
    if (!offset) return BoundsOf(*object).center;
    Vector3 right = RequireCamera().transform.Right();
    // Crossing with Up keeps the second direction level however the camera is tilted. With right
    // at (1,0,0) the offset 2,3 adds (2,0,3).
    return object->transform.Position() + right * offset->x + Cross(right, Vector3::Up) * offset->y;
}

Vector2 Sight::Spot::Pixel() const {
    Vector2 share = offset.value_or(Vector2{0.5f, 0.5f});
    if (!object.Id()) return Graphics::ScreenSize() * share;
    if (auto rectangle = object->GetComponent<Rectangle>()) return rectangle->ShareToScreen(share);
    auto pixel = OnScreen(InWorld());
    if (!pixel) throw Error(object->name + " is not on the screen");
    return *pixel;
}

std::optional<Vector2> Sight::Reachable(const SceneObject& object) {
    auto rectangle = object.GetComponent<Rectangle>();
    // A label inside a button depends on it: the button must be able to interact, and the pointer
    // is asked about the button's object.
    auto control = object.GetComponentInParent<Control>();
    if (!rectangle || !Shows(object) || (control && !control->CanInteract())) return {};

    return Pointer::WhereItReaches(*rectangle, control ? control->object : object);
}
