#pragma once

#include <utility>

#include "engine/core/Reflection.h"

// Hears that one of its tracked fields has another value.
class Tracker {
public:
    virtual void FieldChanged() = 0;

protected:
    ~Tracker() = default;
};

// A field that code and content just set, and whose component knows it at once:
//   Tracked<Color> color{this, Color::White};
template <class T>
class Tracked {
public:
    explicit Tracked(Tracker* tracker, T value = {}) : tracker(tracker), value(std::move(value)) {}
    Tracked(const Tracked&) = delete;

    const T& Get() const { return value; }
    operator const T&() const { return value; }
    const T* operator->() const { return &value; }

    void Set(T newValue) {
        if (value == newValue) return;
        value = std::move(newValue);
        tracker->FieldChanged();
    }
    Tracked& operator=(T newValue) { return Set(std::move(newValue)), *this; }
    Tracked& operator=(const Tracked& other) { return Set(other.value), *this; }

private:
    Tracker* tracker;
    T value;
};

template <class T>
struct Codec<Tracked<T>> : LiveValueCodec<Tracked<T>, T> {};
