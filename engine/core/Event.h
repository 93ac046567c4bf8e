#pragma once

#include <string>
#include <vector>

#include "engine/core/Reflection.h"

// An operation that content bound to an event. Without a constant the event's own value is handed on.
struct Binding {
    Ref<Object> target;
    std::string operation;
    Json argument;
    bool hasArgument = false;
    std::vector<Any> readArguments;      // the constant as the file meant it, with the objects that it names
    const TypeInfo* staticIn = nullptr;  // in place of a target

    void Call(ValueView value) const;
};

void CallBindings(const std::vector<Binding>& bindings, ValueView value);

template <>
struct Codec<Binding> {  // { "target": "Page/Painter", "operation": "Undo", "argument": 1 }
    static void Read(const Json& json, Binding& binding, Reading& reading);
    static Json Write(const Binding& binding);
    static void Copy(const Binding& from, Binding& to, const Copies& copies);
};

extern template struct TypeOf<std::vector<Binding>>;

struct Nothing {
    friend bool operator==(Nothing, Nothing) { return true; }
};

// Something that happens to a control or a behaviour: content binds operations, code adds listeners or
// subscribes. RemoveListeners leaves subscriptions alone.
template <class T = Nothing>
class Event : public Stream<T> {
public:
    Event() { Stream<T>::operator=(listeners); }

    std::vector<Binding> bindings;  // stay when the listeners are removed

    void Raise(const T& value = {}) {
        if constexpr (!std::is_same_v<T, Nothing> && HasCodec<T>)
            CallBindings(bindings, ValueView::Of(value));
        else
            CallBindings(bindings, {});
        listeners.Publish(value);
    }
    Subscription AddListener(Owner owner, std::function<void(const T&)> listener) {
        Subscription subscription = listeners.Subscribe(owner, std::move(listener));
        added.Add(subscription);
        return subscription;
    }
    void RemoveListeners() { added.Dispose(); }
    bool HasListeners() const { return !bindings.empty() || listeners.HasListeners(); }

private:
    Subject<T> listeners;
    Subscriptions added;
};

template <class T>
struct Codec<Event<T>> {
    static void Read(const Json& json, Event<T>& event, Reading& reading) {
        Codec<std::vector<Binding>>::Read(json, event.bindings, reading);
    }
    static Json Write(const Event<T>& event) { return Codec<std::vector<Binding>>::Write(event.bindings); }
    static void Copy(const Event<T>& from, Event<T>& to, const Copies& copies) {
        Codec<std::vector<Binding>>::Copy(from.bindings, to.bindings, copies);
    }
};

extern template struct TypeOf<Event<>>;
