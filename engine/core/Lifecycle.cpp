/*
 * Takes objects and components through life: attaching, waking, sleeping, destroying and copying.
 * Attach links an object in, then Refresh works out from the active flags who should run and calls
 * Disable and Enable. Kill calls the last hooks, detaches, and moves the memory to the gone lists
 * in Loop::State, where it stays until Bury. Hooks may change anything, so flags are set before a
 * hook is called, and what is still alive is tested again after it.
 */
#include "engine/core/Lifecycle.h"

#include <algorithm>

#include "engine/core/Connection.h"
#include "engine/core/Log.h"
#include "engine/core/Reflection.h"

std::string Lifecycle::PathOf(const SceneObject& object) {
    return object.parent ? PathOf(*object.parent) + "/" + object.name : object.name;
}

// Works only inside a catch block: the bare throw raises the current exception again to get at its
// message, and without one the program would terminate.
void Lifecycle::Report(const Component& component, const char* hook) {
    std::string place = PathOf(component.object);
    std::string type = ReadableTypeName(typeid(component).name());
    try {
        throw;
    } catch (const std::exception& error) {
        LOG_ERROR("{0} of '{1}', {2}: {3}", type, place, hook, error.what());
    } catch (...) {
        LOG_ERROR("{0} of '{1}', {2}: failed", type, place, hook);
    }
}

static void TellLayout(SceneObject* object) {
    if (object && object->transform.GetLayout()) object->transform.GetLayout()->Changed();
}

void Lifecycle::SetScene(SceneObject& object, Scene* scene) {
    CollectBelow(object, [scene](SceneObject& one) { one.scene = scene; });
}

void Lifecycle::Attach(std::unique_ptr<SceneObject> made, SceneObject* parent, Scene* scene) {
    SceneObject& object = *made;
    Link(std::move(made), parent, scene);
    Refresh(object);
}

// A null parent means a root, and then the scene must not be null. Parent and scene are set before
// the transforms are told. The running flags stay as they were until Refresh.
void Lifecycle::Link(std::unique_ptr<SceneObject> made, SceneObject* parent, Scene* scene) {
    SceneObject& object = *made;
    object.parent = parent;
    SetScene(object, scene);
    CollectBelow(object, [](SceneObject& one) { one.transform.TellOfNewParent(); });
    (parent ? parent->children : scene->roots).push_back(std::move(made));
    object.transform.Invalidate();
    TellLayout(parent);
}

std::unique_ptr<SceneObject> Lifecycle::Detach(SceneObject& object) {
    auto& siblings = object.parent ? object.parent->children : object.scene->roots;
    // The search runs from the back, where the newest siblings are. It gives null for an object
    // that its list does not hold.
    auto place =
        std::find_if(siblings.rbegin(), siblings.rend(), [&](auto& one) { return one.get() == &object; });
    if (place == siblings.rend()) return nullptr;
    auto detached = std::move(*place);
    // A reverse iterator's base() lies one element further on, hence the next: for the last of
    // three siblings this erases index 2.
    siblings.erase(std::next(place).base());
    TellLayout(object.parent);
    return detached;
}

void Lifecycle::Refresh(SceneObject& object) { Refresh(std::vector{&object}); }

void Lifecycle::Wake(Scene& scene) {
    // Must come before Refresh, which lets roots run only in a scene that is awake.
    scene.awake = true;
    std::vector<SceneObject*> roots;
    for (auto& root : scene.roots) roots.push_back(root.get());
    Refresh(roots);
}

// All at once, so that the order numbers hold across the objects.
void Lifecycle::Refresh(const std::vector<SceneObject*>& objects) {
    // The walk first sets the running flags of whole trees and only collects components. Hooks
    // follow afterwards, so none of them can disturb the walk or see a half updated tree.
    std::vector<Component*> waking, sleeping;
    auto refresh = [&](auto& self, SceneObject& one) -> void {
        bool homeRuns =
            one.parent ? one.parent->running && !one.parent->ending : one.scene && one.scene->awake;
        bool run = one.active && homeRuns;
        // Below an object whose state stays the same nothing can change either, so the walk stops
        // here. A child that is inactive itself also stops it when its parent wakes.
        if (run == one.running) return;
        one.running = run;
        for (auto& component : one.components) (run ? waking : sleeping).push_back(component.get());
        for (auto& child : one.children) self(self, *child);
    };
    for (SceneObject* object : objects) {
        refresh(refresh, *object);
        TellLayout(object);
        TellLayout(object->parent);
    }
    // Those that go to sleep are told before others wake.
    for (Component* component : sleeping) {
        StopRoutines(*component);
        Disable(*component);
    }
    auto earlier = [](Component* a, Component* b) { return a->type->order < b->type->order; };
    // The stable sort keeps parents before children among classes of equal order: orders 0, 5, 0
    // become 0, 0, 5 with the two zeros as they were.
    if (!std::is_sorted(waking.begin(), waking.end(), earlier))
        std::stable_sort(waking.begin(), waking.end(), earlier);
    for (Component* component : waking) Enable(*component);  // unless an earlier one put it to sleep again
}

void Lifecycle::Enable(Component& component) {
    // An earlier hook of the same round may have put the object to sleep or ended the component;
    // the empty Ref shows the latter.
    if (!component.object.running || component.object.ending || !Ref<Component>(&component)) return;
    if (!component.created) {
        // Set before the call, so that an OnCreate that leads back here does not run twice.
        component.created = component.toldOfCreation = true;
        Guard(component, "OnCreate", [&] { component.OnCreate(); });
    }
    // OnCreate may have disabled, enabled or destroyed the component, so everything is tested
    // again.
    if (!component.enabled || component.running || !component.object.running || !Ref<Component>(&component))
        return;
    component.running = true;
    auto& state = Loop::Get().Inside();
    // A new component joins the hook lists in Start. One that has started joins here, but only if
    // Bury took it out while it slept; otherwise it is still listed and would be called twice a
    // frame.
    if (!component.started) {
        state.toStart.push_back(&component);
    } else if (!component.listed) {
        component.listed = true;
        for (int hook = 0; hook < int(Hook::Count); hook++)
            if (component.type->hooks[hook]) state.hooks[hook].joining.push_back(&component);
    }
    Guard(component, "OnEnable", [&] { component.OnEnable(); });
}

void Lifecycle::Disable(Component& component) {
    if (!component.running) return;
    // Cleared first, so that a Disable from within OnDisable returns at once.
    component.running = false;
    Guard(component, "OnDisable", [&] { component.OnDisable(); });
}

// Only marks them. ForgetEndedRoutines takes them out later, since one of them may be the caller.
void Lifecycle::StopRoutines(const Component& owner) {
    if (!owner.hasRoutines) return;
    for (auto& routine : Loop::Get().Inside().routines)
        if (routine->owner.Id() == owner.Id()) routine->ended = true;
}

void Lifecycle::TellOfEnd(Component& component) {
    // OnDestroy goes only to components that had their OnCreate, and only once.
    if (!component.toldOfCreation) return;
    component.toldOfCreation = false;
    Guard(component, "OnDestroy", [&] { component.OnDestroy(); });
}

// Hooks may add, move and destroy anything, so these walks go over copies and look again before each call.
static std::vector<Component*> ComponentsNow(const SceneObject& object) {
    std::vector<Component*> components;
    for (auto& component : object.Components()) components.push_back(component.get());
    return components;
}

void Lifecycle::DisableBelow(SceneObject& object, std::vector<Ref<Component>>& disabled) {
    for (Component* component : ComponentsNow(object)) {
        // Remembered because an object may escape its parent's end; Kill enables those that are
        // left.
        if (component->running) disabled.push_back(component);
        Disable(*component);
    }
    for (auto& child : object.Children())
        if (child && child->parent == &object) DisableBelow(*child, disabled);
}

void Lifecycle::TellOfEnd(SceneObject& object, std::vector<SceneObject*>& told) {
    // Keeps Refresh and Enable from waking anything here while the end is told.
    object.ending = true;
    told.push_back(&object);
    auto components = ComponentsNow(object);
    for (Component* component : components) {
        StopRoutines(*component);
        Disable(*component);
    }
    // A second loop, so that no OnDestroy meets a component of the same object that still runs.
    for (Component* component : components) TellOfEnd(*component);
    for (auto& child : object.Children())
        if (child && child->parent == &object) TellOfEnd(*child, told);
}

void Lifecycle::EndLife(SceneObject& object) {
    // Kill may come here twice for one object, once as given and once as told; the second time
    // nothing happens.
    if (!Ref<SceneObject>(&object)) return;
    CollectBelow(object, [](SceneObject& one) {
        one.running = false;
        for (auto& component : one.components) component->EndLife();
        one.EndLife();
    });
    // The whole tree moves as one, since the children still hang in their parent's list.
    if (auto gone = Detach(object)) Loop::Get().Inside().goneObjects.push_back(std::move(gone));
}

// Every OnDisable comes before the first OnDestroy, and parents before children. A child that is taken away
// before its own OnDestroy lives on, as the hero does when his platform goes; what is put below goes, too.
void Lifecycle::Kill(const std::vector<SceneObject*>& objects) {
    std::vector<Ref<Component>> disabled;
    for (SceneObject* object : objects) DisableBelow(*object, disabled);

    std::vector<SceneObject*> told;
    for (SceneObject* object : objects) TellOfEnd(*object, told);
    // An OnDestroy may put new objects below those already told. With 3 told and one added, the
    // next round looks through 4, finds none and ends. Indices are used because the list grows
    // meanwhile.
    for (size_t known = 0; known != told.size();) {
        known = told.size();
        for (size_t i = 0; i < known; i++)
            for (auto& late : told[i]->Children())
                if (late && !late->ending && late->parent == told[i]) TellOfEnd(*late, told);
    }

    for (size_t i = objects.size(); i-- > 0;) EndLife(*objects[i]);  // the last one leaves a list quickest
    for (SceneObject* object : told) EndLife(*object);               // those that were taken away too late
    for (auto& component : disabled)
        if (component) Enable(*component);
}

void Lifecycle::Kill(Component& component) {
    if (!Ref<Component>(&component)) return;
    StopRoutines(component);
    Disable(component);
    TellOfEnd(component);
    // Its own OnDestroy may have led to its end by another way.
    if (!Ref<Component>(&component)) return;
    Disable(component);  // its OnDestroy may have enabled it again
    component.EndLife();
    auto& components = component.object.components;
    for (size_t i = 0; i < components.size(); i++)
        if (components[i].get() == &component) {
            // The memory moves to the gone list before the slot is erased, because this may be
            // called from one of the component's own hooks.
            Loop::Get().Inside().goneComponents.push_back(std::move(components[i]));
            components.erase(components.begin() + i);
            return;
        }
}

void Lifecycle::Clear(Scene& scene) {
    scene.unloading = true;
    scene.awake = false;  // what an OnDestroy still makes here never comes to life
    // An OnDestroy may create new roots, so this repeats until none is left.
    while (!scene.roots.empty()) {
        std::vector<SceneObject*> roots;
        for (auto& root : scene.roots) roots.push_back(root.get());
        Kill(roots);
    }
}

void Lifecycle::DestroyMarked() {
    auto& state = Loop::Get().Inside();
    do {
        // The marks are taken out first; what hooks mark meanwhile lands in the fresh list and
        // gets another round.
        for (auto& component : std::exchange(state.markedComponents, {}))
            if (component) Kill(*component);
        auto objects = state.markedObjects;  // a copy, so that the list keeps its room
        state.markedObjects.clear();
        for (auto& object : objects)
            if (object) Kill({object.Get()});
        Connection::DisposeOrphans();
    } while (!state.markedObjects.empty() || !state.markedComponents.empty());
    Bury();
}

// The hook lists hold plain pointers, so the components that no longer run must leave them before
// the memory is freed.
void Lifecycle::Bury() {
    auto& state = Loop::Get().Inside();
    state.ForgetEndedRoutines();
    if (state.goneObjects.empty() && state.goneComponents.empty()) return;
    // Those that only sleep leave the lists as well; they join again when they wake.
    for (auto& list : state.hooks) {
        // Those waiting to join are merged first, or a pointer to a freed component could remain
        // among them.
        list.Merge();
        for (Component* component : list.calls) component->listed = component->running;
        std::erase_if(list.calls, [](Component* component) { return !component->running; });
    }
    state.goneComponents.clear();
    state.goneObjects.clear();
}

// Works in two passes: the first builds the tree and notes which copy belongs to which original,
// the second copies the values. The result has no parent and no scene; it runs only once it is
// attached.
std::unique_ptr<SceneObject> Lifecycle::Copy(const SceneObject& original, Copies& copies) {
    std::vector<std::pair<const Component*, Component*>> pairs;
    auto copyTree = [&](auto& self, const SceneObject& from) -> std::unique_ptr<SceneObject> {
        auto to = std::make_unique<SceneObject>(from.name);
        copies.Add(from, *to);
        to->tag = from.tag;
        to->layer = from.layer;
        to->active = from.active;
        to->transform.SetLocalPosition(from.transform.LocalPosition());
        to->transform.SetLocalRotation(from.transform.LocalRotation());
        to->transform.SetLocalScale(from.transform.LocalScale());
        to->components.reserve(from.components.size());
        for (auto& component : from.components) {
            Component* copy = to->AddComponent(component->Class());
            copies.Add(*component, *copy);
            pairs.push_back({component.get(), copy});
        }
        to->children.reserve(from.children.size());
        for (auto& child : from.children) {
            to->children.push_back(self(self, *child));
            to->children.back()->parent = to.get();
        }
        return to;
    };
    auto made = copyTree(copyTree, original);
    for (auto [from, to] : pairs) {  // all are there now, for references among them
        to->enabled = from->enabled;
        // A class without a description keeps the values that its constructor gave it.
        if (auto* type = from->type->Description())
            type->Copy(type->fromObject(const_cast<Component*>(from)), type->fromObject(to), copies);
    }
    return made;
}
