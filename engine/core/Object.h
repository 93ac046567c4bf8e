#pragma once

#include <concepts>
#include <cstdint>
#include <functional>
#include <typeinfo>

#include "engine/core/Error.h"

class Object;

// Says whether an object still lives. Outlives the object; its place is used again under another id.
struct Life {
    uint64_t id = 0;  // 0: nobody lives here
};

// What Ref can point to: scene objects and components.
class Object {
public:
    Object();
    Object(const Object&) = delete;
    Object& operator=(const Object&) = delete;
    virtual ~Object();

    uint64_t Id() const { return id; }

protected:
    void EndLife();  // from now on every Ref to this is false; the memory may go later

private:
    template <class>
    friend class Ref;
    friend class Owner;
    Life* life;
    uint64_t id;
};

[[noreturn]] void ThrowDeadReference(const char* type);

// Points to a scene object or a component for as long as that lives: false once it is destroyed,
// and an error, not a crash, when it is used then. Cheap to copy, and a key in maps.
template <class T>
class Ref {
public:
    Ref() = default;
    Ref(std::nullptr_t) {}
    template <class U>
        requires std::convertible_to<U*, T*>
    Ref(U* object) : target(object) {
        if (object) life = object->life, id = object->id;
    }
    // An interface that the living object implements.
    Ref(T* target, const Object* object) : target(target), life(object->life), id(object->id) {}
    template <class U>
        requires std::convertible_to<U*, T*>
    Ref(const Ref<U>& other) : target(other.target), life(other.life), id(other.id) {}

    explicit operator bool() const { return life && life->id == id; }
    T* Get() const { return *this ? target : nullptr; }
    T* operator->() const { return &**this; }
    T& operator*() const {
        if (!*this) ThrowDeadReference(typeid(T).name());
        return *target;
    }

    uint64_t Id() const { return id; }  // stays the same after the object's end; 0 when there never was one

    // Identity. Against nullptr: whether it lives.
    friend bool operator==(const Ref& a, const Ref& b) { return a.id == b.id; }
    friend bool operator==(const Ref& a, std::nullptr_t) { return !a; }
    friend auto operator<=>(const Ref& a, const Ref& b) { return a.id <=> b.id; }

private:
    template <class>
    friend class Ref;
    friend class Owner;

    T* target = nullptr;
    const Life* life = nullptr;
    uint64_t id = 0;
};

template <class T>
struct std::hash<Ref<T>> {
    size_t operator()(const Ref<T>& ref) const { return std::hash<uint64_t>()(ref.Id()); }
};

// Somebody whose end ends a subscription or a tween; nobody when empty.
class Owner {
public:
    Owner() = default;
    Owner(const Object* object) : life(object ? object->life : nullptr), id(object ? object->id : 0) {}
    template <class T>
    Owner(const Ref<T>& ref) : life(ref.life), id(ref.id) {}

    bool IsGone() const { return life && life->id != id; }
    uint64_t Id() const { return id; }

private:
    const Life* life = nullptr;
    uint64_t id = 0;
};
