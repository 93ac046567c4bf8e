#pragma once

#include <string_view>
#include <type_traits>
#include <typeinfo>

#include "engine/core/Object.h"
#include "engine/core/Routine.h"
#include "engine/core/Stream.h"

class Collider;
class Component;
class SceneObject;
class Transform;
class TypeInfo;
struct Collision;

enum class Hook { Frame, LateFrame, PhysicsStep, Count };

// What the engine has to know of a component class to make one and to call it.
struct ComponentClass {
    const std::type_info& type;
    int order;                     // T::ORDER, where the class has one; lower runs earlier
    bool hooks[int(Hook::Count)];  // which of them the class overrides
    bool hearsContacts;            // OnTrigger… or OnCollision…
    Component* (*create)();
    mutable const TypeInfo* description = nullptr;  // see Description

    const TypeInfo* Description() const;  // its fields and operations, when the class has such
    template <class T>
    static const ComponentClass& Of();
};

// A behaviour of a scene object. The loop calls the hooks; override what you need:
//
//   OnCreate       once, inside the call that made it or first made it active; the parent is already set
//   OnEnable       whenever it becomes active and enabled, after OnCreate
//   OnStart        once, before its first frame; every OnCreate of a scene comes before the first OnStart
//   OnPhysicsStep, OnFrame, OnLateFrame    while active and enabled
//   OnDisable, OnDestroy                   when it stops being so; when it goes
//
// A disabled component still answers calls and contacts. "static constexpr int ORDER" sorts a class
// within each hook; the others have 0.
class Component : public Object {
public:
    Component();
    ~Component() override;

    SceneObject& object;
    Transform& transform;

    virtual void OnCreate() {}
    virtual void OnEnable() {}
    virtual void OnStart() {}
    virtual void OnPhysicsStep() {}
    virtual void OnFrame() {}
    virtual void OnLateFrame() {}
    virtual void OnDisable() {}
    virtual void OnDestroy() {}

    // Told to the collider's object and to the one that holds the body.
    virtual void OnTriggerEnter(Collider&) {}
    virtual void OnTriggerStay(Collider&) {}
    virtual void OnTriggerExit(Collider&) {}
    virtual void OnCollisionEnter(const Collision&) {}
    virtual void OnCollisionStay(const Collision&) {}
    virtual void OnCollisionExit(const Collision&) {}

    virtual void OnApplicationFocus(bool focused) {}
    virtual void OnApplicationPause(bool paused) {}
    virtual void OnApplicationQuit() {}

    bool IsEnabled() const { return enabled; }
    void SetEnabled(bool enabled);
    bool IsActiveAndEnabled() const;

    void Destroy();  // this component only, at the end of the frame
    void DestroyNow();

    // Runs at once up to its first wait. Ends with this component, and when its object becomes inactive.
    RoutineHandle StartRoutine(Routine routine);
    void StopRoutines();

    // The nearest of a kind; see SceneObject for more.
    template <class T>
    Ref<T> GetComponent() const;

    const ComponentClass& Class() const { return *type; }

private:
    friend class SceneObject;
    friend struct Lifecycle;

    const ComponentClass* type = nullptr;
    bool enabled = true;
    bool created = false, started = false;
    bool toldOfCreation = false;  // and not yet of its end
    bool hasRoutines = false;
    bool running = false;  // active and enabled, OnEnable was called
    bool listed = false;   // among those whose frame hooks are called
    bool marked = false;
};

template <class T>
const ComponentClass& ComponentClass::Of() {
    static_assert(std::is_base_of_v<Component, T>);
    // An inherited hook has the type of a member of the class that last overrode it.
    static const ComponentClass type{
        typeid(T),
        [] {
            if constexpr (requires { T::ORDER; }) return int(T::ORDER);
            return 0;
        }(),
        {!std::is_same_v<decltype(&T::OnFrame), void (Component::*)()>,
         !std::is_same_v<decltype(&T::OnLateFrame), void (Component::*)()>,
         !std::is_same_v<decltype(&T::OnPhysicsStep), void (Component::*)()>},
        !(std::is_same_v<decltype(&T::OnTriggerEnter), void (Component::*)(Collider&)> &&
          std::is_same_v<decltype(&T::OnTriggerStay), void (Component::*)(Collider&)> &&
          std::is_same_v<decltype(&T::OnTriggerExit), void (Component::*)(Collider&)> &&
          std::is_same_v<decltype(&T::OnCollisionEnter), void (Component::*)(const Collision&)> &&
          std::is_same_v<decltype(&T::OnCollisionStay), void (Component::*)(const Collision&)> &&
          std::is_same_v<decltype(&T::OnCollisionExit), void (Component::*)(const Collision&)>),
        []() -> Component* {
            if constexpr (std::is_abstract_v<T>)
                return nullptr;
            else
                return new T();
        }};
    return type;
}
