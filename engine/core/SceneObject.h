#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/Component.h"
#include "engine/core/Transform.h"

class Scene;

// A thing in a scene: a name, a place, children and the components that make it do something.
class SceneObject final : public Object {
public:
    std::string name;
    std::string tag;
    int layer = 0;
    Transform transform{*this};

    // Active and without components, in the parent's scene or else the active one.
    static Ref<SceneObject> Create(std::string name = {}, Ref<SceneObject> parent = {});

    // A copy with everything below it: components with their described fields, and references inside
    // the copied part pointing to the copies. Works on templates and on living objects.
    static Ref<SceneObject> Instantiate(const SceneObject& original, Ref<SceneObject> parent = {});
    static Ref<SceneObject> Instantiate(const SceneObject& original, Vector3 position,
                                        Quaternion rotation = {}, Ref<SceneObject> parent = {});

    // Marks it: it goes at the end of the frame, or after some seconds of game time, and works until then.
    void Destroy();
    void DestroyAfter(float seconds);
    void DestroyNow();
    bool IsDestroyed() const { return marked; }

    bool IsActive() const { return running; }  // it and all its parents
    bool IsActiveSelf() const { return active; }
    void SetActive(bool active);

    Ref<SceneObject> Parent() const { return parent; }
    void SetParent(Ref<SceneObject> parent, bool keepWorldPlace = true);
    size_t ChildCount() const { return children.size(); }
    Ref<SceneObject> Child(size_t index) const {
        return index < children.size() ? children[index].get() : nullptr;
    }
    std::vector<Ref<SceneObject>> Children() const;
    Ref<SceneObject> FindChild(std::string_view path) const;  // "Name" or "Name/Name", also inactive ones
    size_t SiblingIndex() const;
    void SetSiblingIndex(size_t index);
    void KeepAcrossScenes();                   // outlives scene changes, with everything below it
    Scene* GetScene() const { return scene; }  // none in a template
    bool IsUnloading() const;  // for OnDestroy: it goes with its scene or with the program, not by play

    template <class T>
    Ref<T> AddComponent() {
        return static_cast<T*>(AddComponent(ComponentClass::Of<T>()));
    }
    Component* AddComponent(const ComponentClass& type);

    // The first component that is a T; T may be any base class or interface.
    template <class T>
    Ref<T> GetComponent() const {
        for (auto& component : components)
            if (auto* found = dynamic_cast<T*>(component.get())) return Found<T>(found, component.get());
        return {};
    }
    template <class T>
    Ref<T> GetOrAddComponent() {
        auto found = GetComponent<T>();
        return found ? found : AddComponent<T>();
    }
    template <class T>
    std::vector<Ref<T>> GetComponents() const {
        std::vector<Ref<T>> found;
        for (auto& component : components)
            if (auto* one = dynamic_cast<T*>(component.get()))
                found.push_back(Found<T>(one, component.get()));
        return found;
    }
    // On itself and below, parents first.
    template <class T>
    std::vector<Ref<T>> GetComponentsInChildren(bool alsoInactive = false) const {
        std::vector<Ref<T>> found;
        ForEachBelow(alsoInactive, [&](const SceneObject& object) {
            for (auto& one : object.GetComponents<T>()) found.push_back(one);
            return true;
        });
        return found;
    }
    template <class T>
    Ref<T> GetComponentInChildren(bool alsoInactive = false) const {
        Ref<T> found;
        ForEachBelow(alsoInactive,
                     [&](const SceneObject& object) { return !(found = object.GetComponent<T>()); });
        return found;
    }
    // On itself or the nearest object above that has one.
    template <class T>
    Ref<T> GetComponentInParent() const {
        for (auto* object = this; object; object = object->parent)
            if (auto found = object->GetComponent<T>()) return found;
        return {};
    }
    const std::vector<std::unique_ptr<Component>>& Components() const { return components; }

    explicit SceneObject(std::string name) : name(std::move(name)) {}
    ~SceneObject() override;

private:
    friend class Component;
    friend class Scene;
    friend class Scenes;
    friend class Transform;
    friend struct Lifecycle;

    template <class T>
    static Ref<T> Found(T* found, Component* component) {
        return Ref<T>(found, component);
    }
    // Parents first; stops when the function gives false.
    template <class F>
    bool ForEachBelow(bool alsoInactive, const F& visit) const {
        if (!alsoInactive && !IsActive()) return true;
        if (!visit(*this)) return false;
        for (size_t i = 0; i < children.size(); i++)
            if ((alsoInactive || children[i]->active) && !children[i]->ForEachBelow(alsoInactive, visit))
                return false;
        return true;
    }

    SceneObject* parent = nullptr;
    Scene* scene = nullptr;
    std::vector<std::unique_ptr<SceneObject>> children;
    std::vector<std::unique_ptr<Component>> components;
    bool active = true;
    bool running = false;  // active in the hierarchy; never in a template or a scene that is being read
    bool marked = false;
    bool ending = false;  // its OnDestroy has begun: nothing on or below it comes to life any more
};

// Look-ups in the loaded scenes; inactive objects only where it says so.
namespace Find {
Ref<SceneObject> ByName(std::string_view name);
Ref<SceneObject> ByTag(std::string_view tag);
std::vector<Ref<SceneObject>> AllByTag(std::string_view tag);
std::vector<SceneObject*> Roots();

template <class T>
std::vector<Ref<T>> All(bool alsoInactive = false) {
    std::vector<Ref<T>> found;
    for (SceneObject* root : Roots())
        for (auto& one : root->GetComponentsInChildren<T>(alsoInactive)) found.push_back(one);
    return found;
}
template <class T>
Ref<T> First(bool alsoInactive = false) {
    for (SceneObject* root : Roots())
        if (auto found = root->GetComponentInChildren<T>(alsoInactive)) return found;
    return {};
}
}  // namespace Find

template <class T>
Ref<T> Component::GetComponent() const {
    return object.GetComponent<T>();
}
