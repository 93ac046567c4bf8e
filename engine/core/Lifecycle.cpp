#include "engine/core/Lifecycle.h"

#include <algorithm>
#include <ranges>

#include "engine/core/Log.h"
#include "engine/core/Reflection.h"
#include "engine/core/Time.h"

std::string Lifecycle::PathOf(const SceneObject& object) {
    return object.parent ? PathOf(*object.parent) + "/" + object.name : object.name;
}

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
    auto place =
        std::find_if(siblings.rbegin(), siblings.rend(), [&](auto& one) { return one.get() == &object; });
    if (place == siblings.rend()) return nullptr;
    auto detached = std::move(*place);
    siblings.erase(std::next(place).base());
    TellLayout(object.parent);
    return detached;
}

void Lifecycle::Refresh(SceneObject& object) { Refresh(std::vector{&object}); }

void Lifecycle::Wake(Scene& scene) {
    scene.awake = true;
    std::vector<SceneObject*> roots;
    for (auto& root : scene.roots) roots.push_back(root.get());
    Refresh(roots);
}

// All at once, so that the order numbers hold across the objects.
void Lifecycle::Refresh(const std::vector<SceneObject*>& objects) {
    std::vector<Component*> waking, sleeping;
    auto refresh = [&](auto& self, SceneObject& one) -> void {
        bool run = one.active && (one.parent ? one.parent->running : one.scene && one.scene->awake);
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
    for (Component* component : sleeping) {
        StopRoutines(*component);
        Disable(*component);
    }
    auto earlier = [](Component* a, Component* b) { return a->type->order < b->type->order; };
    if (!std::is_sorted(waking.begin(), waking.end(), earlier))
        std::stable_sort(waking.begin(), waking.end(), earlier);
    for (Component* component : waking) Enable(*component);  // unless an earlier one put it to sleep again
}

void Lifecycle::Enable(Component& component) {
    if (!component.object.running || !Ref<Component>(&component)) return;
    if (!component.created) {
        component.created = component.toldOfCreation = true;
        Guard(component, "OnCreate", [&] { component.OnCreate(); });
    }
    if (!component.enabled || component.running || !component.object.running || !Ref<Component>(&component))
        return;
    component.running = true;
    auto& state = Loop::Get().Inside();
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
    component.running = false;
    Guard(component, "OnDisable", [&] { component.OnDisable(); });
}

void Lifecycle::StopRoutines(const Component& owner) {
    if (!owner.hasRoutines) return;
    for (auto& routine : Loop::Get().Inside().routines)
        if (routine->owner.Id() == owner.Id()) routine->ended = true;
}

static void TellOfEnd(Component& component, bool& created) {
    if (std::exchange(created, false))
        Lifecycle::Guard(component, "OnDestroy", [&] { component.OnDestroy(); });
}

void Lifecycle::Kill(const std::vector<SceneObject*>& objects) {
    std::vector<SceneObject*> going;
    for (SceneObject* object : objects)
        if (Ref<SceneObject>(object)) CollectBelow(*object, [&](SceneObject& one) { going.push_back(&one); });
    auto forEachComponent = [&](auto call) {
        for (SceneObject* one : going)
            for (size_t i = 0; i < one->components.size(); i++) call(*one->components[i]);
    };
    forEachComponent([](Component& component) {
        StopRoutines(component);
        Disable(component);
    });
    forEachComponent([](Component& component) { TellOfEnd(component, component.toldOfCreation); });
    for (SceneObject* object : objects | std::views::reverse) {  // the last child leaves a list quickest
        // A hook may have destroyed it meanwhile, or added to it: everything below goes with it.
        if (!Ref<SceneObject>(object)) continue;
        CollectBelow(*object, [](SceneObject& one) {
            one.running = false;
            for (auto& component : one.components) component->running = false, component->EndLife();
            one.EndLife();
        });
        if (auto gone = Detach(*object)) Loop::Get().Inside().goneObjects.push_back(std::move(gone));
    }
}

void Lifecycle::Kill(Component& component) {
    if (!Ref<Component>(&component)) return;
    StopRoutines(component);
    Disable(component);
    TellOfEnd(component, component.toldOfCreation);
    if (!Ref<Component>(&component)) return;
    component.running = false;
    component.EndLife();
    auto& components = component.object.components;
    for (size_t i = 0; i < components.size(); i++)
        if (components[i].get() == &component) {
            Loop::Get().Inside().goneComponents.push_back(std::move(components[i]));
            components.erase(components.begin() + i);
            return;
        }
}

void Lifecycle::Clear(Scene& scene) {
    scene.awake = false;  // what an OnDestroy still makes here never comes to life
    while (!scene.roots.empty()) {
        std::vector<SceneObject*> roots;
        for (auto& root : scene.roots) roots.push_back(root.get());
        Kill(roots);
    }
}

void Lifecycle::DestroyMarked() {
    auto& state = Loop::Get().Inside();
    while (!state.markedObjects.empty() || !state.markedComponents.empty()) {
        for (auto& component : std::exchange(state.markedComponents, {}))
            if (component) Kill(*component);
        for (auto& object : std::exchange(state.markedObjects, {}))
            if (object) Kill({object.Get()});
    }
    Bury();
}

void Lifecycle::Bury() {
    auto& state = Loop::Get().Inside();
    state.ForgetEndedRoutines();
    if (state.goneObjects.empty() && state.goneComponents.empty()) return;
    for (auto& list : state.hooks) {
        auto gone = [](Component* component) {
            return !component->running && (component->listed = false, true);
        };
        list.Merge();
        std::erase_if(list.calls, gone);
    }
    // Those that only sleep left the lists above as well; they join again when they wake.
    state.goneComponents.clear();
    state.goneObjects.clear();
}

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
        if (auto* type = from->type->Description())
            type->Copy(type->fromObject(const_cast<Component*>(from)), type->fromObject(to), copies);
    }
    return made;
}
