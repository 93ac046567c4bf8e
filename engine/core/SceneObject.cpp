/*
 * Creates, moves, finds and destroys the objects of the scene tree. A parent's child list or a
 * scene's root list owns each object placed in the tree, and Lifecycle does the linking and the
 * waking and ending that go with it. New objects are made complete and then attached, to the
 * parent's scene or else to the active one. Destroy only marks an object for later, and the
 * searches at the end walk the loaded scenes.
 */
#include "engine/core/SceneObject.h"

#include <algorithm>

#include "engine/core/Lifecycle.h"
#include "engine/core/Reflection.h"
#include "engine/core/Time.h"

SceneObject::~SceneObject() = default;

Ref<SceneObject> SceneObject::Create(std::string name, Ref<SceneObject> parent) {
    auto made = std::make_unique<SceneObject>(std::move(name));
    Ref<SceneObject> object = made.get();
    Lifecycle::Attach(std::move(made), parent.Get(), parent ? parent->scene : &Scenes::Active());
    return object;
}

Ref<SceneObject> SceneObject::Instantiate(const SceneObject& original, Ref<SceneObject> parent) {
    Copies copies;
    auto copy = Lifecycle::Copy(original, copies);
    Ref<SceneObject> object = copy.get();
    Lifecycle::Attach(std::move(copy), parent.Get(), parent ? parent->scene : &Scenes::Active());
    return object;
}

Ref<SceneObject> SceneObject::Instantiate(const SceneObject& original, Vector3 position, Quaternion rotation,
                                          Ref<SceneObject> parent) {
    Copies copies;
    auto copy = Lifecycle::Copy(original, copies);
    Ref<SceneObject> object = copy.get();
    // Placed before attaching, so whatever attaching sets off finds the object where it belongs.
    // The arguments are world values: under an unturned, unscaled parent at (10, 0, 0), position
    // (12, 0, 0) becomes local (2, 0, 0).
    object->transform.SetLocalPosition(parent ? parent->transform.PointToLocal(position) : position);
    object->transform.SetLocalRotation(parent ? parent->transform.Rotation().Inverse() * rotation : rotation);
    Lifecycle::Attach(std::move(copy), parent.Get(), parent ? parent->scene : &Scenes::Active());
    return object;
}

void SceneObject::Destroy() {
    // The mark keeps an object from being queued twice.
    if (marked) return;
    marked = true;
    Loop::Get().Inside().markedObjects.push_back(this);
}

void SceneObject::DestroyAfter(float seconds) {
    if (seconds <= 0) return Destroy();
    auto& state = Loop::Get().Inside();
    state.laterDestructions.push_back({state.now + seconds, this});
}

void SceneObject::DestroyNow() { Lifecycle::Kill({this}); }

void SceneObject::SetActive(bool newActive) {
    if (active == newActive) return;
    active = newActive;
    Lifecycle::Refresh(*this);
}

void SceneObject::SetParent(Ref<SceneObject> newParent, bool keepWorldPlace) {
    // Walks from the new parent to the top. Meeting this object there, or as the new parent
    // itself, would close a ring that such walks could not leave.
    for (auto* above = newParent.Get(); above; above = above->parent)
        if (above == this) throw Error("'" + name + "' cannot be put below itself");
    if (newParent.Get() == parent || !Ref<SceneObject>(this)) return;
    // World values and the scene are read before detaching, since they depend on the old parent.
    // Without a new parent the object stays in its present scene.
    Vector3 position = transform.Position(), scale = transform.Scale();
    Quaternion rotation = transform.Rotation();
    Scene* home = newParent ? newParent->scene : scene;
    Lifecycle::Link(Lifecycle::Detach(*this), newParent.Get(), home);
    if (keepWorldPlace) {
        transform.SetPosition(position);
        transform.SetRotation(rotation);
        Vector3 above = parent ? parent->transform.Scale() : Vector3::One;
        // A world scale of 6 below a parent of scale 2 needs a local 3. A parent scale of 0 gives
        // 0, not a division by zero.
        auto share = [](float whole, float part) { return part == 0 ? 0 : whole / part; };
        transform.SetLocalScale({share(scale.x, above.x), share(scale.y, above.y), share(scale.z, above.z)});
    }
    Lifecycle::Refresh(*this);
}

// A list of its own, so the caller may add or remove children while going through it.
std::vector<Ref<SceneObject>> SceneObject::Children() const {
    std::vector<Ref<SceneObject>> list;
    for (auto& child : children) list.push_back(child.get());
    return list;
}

Ref<SceneObject> SceneObject::FindChild(std::string_view path) const {
    size_t slash = path.find('/');
    for (auto& child : children) {
        if (child->name != path.substr(0, slash)) continue;
        if (slash == path.npos) return child.get();
        // A dead end does not stop the search: if the first "Lid" has no "Lock", the next "Lid" is
        // tried.
        if (auto found = child->FindChild(path.substr(slash + 1))) return found;
    }
    return {};
}

size_t SceneObject::SiblingIndex() const {
    if (!parent && !scene) return 0;
    auto& siblings = parent ? parent->children : scene->roots;
    auto place = std::ranges::find(siblings, this, &std::unique_ptr<SceneObject>::get);
    return place == siblings.end() ? 0 : size_t(place - siblings.begin());
}

void SceneObject::SetSiblingIndex(size_t index) {
    if (!parent && !scene) return;
    auto& siblings = parent ? parent->children : scene->roots;
    // Too large an index means the last place.
    size_t from = SiblingIndex(), to = std::min(index, siblings.size() - 1);
    auto begin = siblings.begin();
    // The rotations shift just the part between both places and keep the others' order: in A B C
    // D, moving A to 2 gives B C A D, and moving D to 1 gives A D B C.
    if (from < to) std::rotate(begin + from, begin + from + 1, begin + to + 1);
    if (to < from) std::rotate(begin + to, begin + from, begin + from + 1);
    if (parent && parent->transform.GetLayout()) parent->transform.GetLayout()->Changed();
}

void SceneObject::KeepAcrossScenes() {
    Scene* lasting = Loop::Get().Inside().lasting.get();
    if (scene == lasting || !Ref<SceneObject>(this)) return;
    // Only a root can change scenes alone, so it leaves its parent first. The lasting scene is not
    // in the list that a scene change empties.
    if (parent) SetParent(nullptr);
    Lifecycle::Attach(Lifecycle::Detach(*this), nullptr, lasting);
}

bool SceneObject::IsUnloading() const { return scene && scene->unloading; }

Component* SceneObject::AddComponent(const ComponentClass& type) {
    // Names the object for which a component is being constructed. The former value is put back on
    // success and on failure, because a constructor may itself add components, to this object or
    // another.
    auto* before = std::exchange(Lifecycle::constructing, this);
    std::unique_ptr<Component> made;
    try {
        made.reset(type.create());
    } catch (...) {
        Lifecycle::constructing = before;
        throw;
    }
    Lifecycle::constructing = before;
    if (!made) throw Error(ReadableTypeName(type.type.name()) + " is only a base class");
    // Set after construction, so a component's constructor cannot rely on its class yet.
    made->type = &type;
    if (type.hearsContacts) Lifecycle::contactListeners++;
    Component* component = made.get();
    components.push_back(std::move(made));
    // If the object is not running, the component is added without being enabled here.
    if (running) Lifecycle::Enable(*component);
    return component;
}

std::vector<SceneObject*> Find::Roots() {
    std::vector<SceneObject*> roots;
    for (Scene* scene : Scenes::Loaded())
        for (auto& root : scene->roots) roots.push_back(root.get());
    return roots;
}

// The callback's result says whether to go on, so the walk ends at the first hit; AllByTag returns
// true throughout to see every object.
template <class Test>
static Ref<SceneObject> FirstActive(const Test& wanted) {
    Ref<SceneObject> found;
    Lifecycle::ForEachObject(false, [&](SceneObject& one) {
        if (wanted(one)) found = &one;
        return !found;
    });
    return found;
}

Ref<SceneObject> Find::ByName(std::string_view name) {
    return FirstActive([&](SceneObject& one) { return one.name == name; });
}

Ref<SceneObject> Find::ByTag(std::string_view tag) {
    return FirstActive([&](SceneObject& one) { return one.tag == tag; });
}

std::vector<Ref<SceneObject>> Find::AllByTag(std::string_view tag) {
    std::vector<Ref<SceneObject>> found;
    Lifecycle::ForEachObject(false, [&](SceneObject& one) {
        if (one.tag == tag) found.push_back(&one);
        return true;
    });
    return found;
}
