#pragma once

#include <deque>
#include <functional>
#include <memory>
#include <optional>
#include <utility>
#include <vector>

#include "engine/core/Object.h"

// Values that arrive over time. Delivery is synchronous and in the order of subscription. Listeners may
// subscribe, dispose (themselves too) and publish while a value is being delivered; an error that leaves
// one is logged, and the others still get the value.

// The listener's end of a stream.
class Connection {
public:
    virtual ~Connection() = default;
    virtual void End() = 0;
    virtual bool Ended() const = 0;
};

// What Subscribe returns. Letting go of it does not end it; Dispose does.
class Subscription {
public:
    Subscription() = default;
    Subscription(std::shared_ptr<Connection> connection) : connection(std::move(connection)) {}
    static Subscription When(std::function<void()> disposed);  // calls it once, when disposed of

    void Dispose() {
        if (auto ending = std::exchange(connection, nullptr)) ending->End();
    }
    explicit operator bool() const { return connection && !connection->Ended(); }

private:
    std::shared_ptr<Connection> connection;
};

// Subscriptions that end together, at the latest with this list.
class Subscriptions {
public:
    Subscriptions() = default;
    Subscriptions(const Subscriptions&) = delete;
    Subscriptions& operator=(const Subscriptions&) = delete;
    ~Subscriptions() { Dispose(); }

    void Add(Subscription subscription);
    void operator+=(Subscription subscription) { Add(std::move(subscription)); }
    void Dispose();  // the list can be used again

private:
    std::vector<Subscription> list;
};

void ReportListenerError();  // logs the exception in flight

// Takes elements out of a list before any of them goes: what they hold may change the list again when it does.
template <class T, class Test>
std::vector<T> TakeOut(std::vector<T>& list, Test test) {
    std::vector<T> taken;
    std::erase_if(list, [&](const T& one) { return test(one) && (taken.push_back(one), true); });
    return taken;
}

// A source of values with everything that can be put between it and a listener.
template <class T>
class Stream {
public:
    using Listener = std::function<void(const T&)>;
    using Source = std::function<Subscription(Owner, Listener)>;

    Stream(Source source) : source(std::move(source)) {}

    // Ends with its owner, when there is one.
    Subscription Subscribe(Owner owner, Listener listener) const { return source(owner, std::move(listener)); }
    Subscription Subscribe(Listener listener) const { return source({}, std::move(listener)); }

    Stream Where(std::function<bool(const T&)> test) const {
        return Through<T>([test](const Listener& next) {
            return [test, next](const T& value) { if (test(value)) next(value); };
        });
    }
    template <class F>
    auto Select(F convert) const {
        using U = std::decay_t<std::invoke_result_t<F, const T&>>;
        return Through<U>([convert](const typename Stream<U>::Listener& next) {
            return [convert, next](const T& value) { next(convert(value)); };
        });
    }
    Stream Skip(int count) const {
        return Through<T>([count](const Listener& next) {
            return [left = count, next](const T& value) mutable { if (left > 0) left--; else next(value); };
        });
    }
    Stream Distinct() const {  // leaves out what equals the value before
        return Through<T>([](const Listener& next) {
            return [last = std::optional<T>(), next](const T& value) mutable {
                if (last && *last == value) return;
                last = value;
                next(value);
            };
        });
    }
    Stream<std::pair<T, T>> Pairwise() const {  // each value with the one before
        using Pair = std::pair<T, T>;
        return Through<Pair>([](const typename Stream<Pair>::Listener& next) {
            return [last = std::optional<T>(), next](const T& value) mutable {
                auto before = std::exchange(last, value);
                if (before) next({*before, value});
            };
        });
    }
    Stream Take(int count) const;
    Stream First() const { return Take(1); }
    Stream First(std::function<bool(const T&)> test) const { return Where(std::move(test)).Take(1); }
    Stream TakeWhile(std::function<bool(const T&)> test) const;  // ends at the first value that fails

    Stream Merge(const Stream& other) const {
        return Source([a = *this, b = other](Owner owner, const Listener& listener) {
            Subscription first = a.Subscribe(owner, listener), second = b.Subscribe(owner, listener);
            return Subscription::When([first, second]() mutable { first.Dispose(), second.Dispose(); });
        });
    }
    // The latest of both, as soon as both have one.
    template <class U>
    Stream<std::pair<T, U>> Combine(const Stream<U>& other) const;
    // The n-th of one with the n-th of the other.
    template <class U>
    Stream<std::pair<T, U>> Zip(const Stream<U>& other) const;

private:
    template <class>
    friend class Stream;

    template <class U, class MakeListener>
    Stream<U> Through(MakeListener make) const {
        return typename Stream<U>::Source([source = source, make](Owner owner, const typename Stream<U>::Listener& next) {
            return source(owner, make(next));
        });
    }
    Source source;
};

// Passes values on to whoever listens at the moment.
template <class T>
class Subject {
public:
    using Listener = std::function<void(const T&)>;

    Subject() = default;
    Subject(const Subject&) = delete;
    Subject& operator=(const Subject&) = delete;
    ~Subject() {
        for (size_t i = 0; i < listeners->entries.size(); i++) listeners->entries[i]->End();
    }

    // A value that a listener publishes is told to all before this returns, but after the one before it: the
    // last value that anybody hears is the latest.
    void Publish(const T& value) {
        auto keep = listeners;  // a listener may destroy this subject
        Listeners& list = *keep;
        Delivery delivery{value, list.entries.size(), list.latest};
        list.latest = &delivery;
        list.Finish(delivery);
        list.latest = delivery.earlier;
        if (!list.latest) list.Compact();
    }

    Subscription Subscribe(Owner owner, Listener listener) { return Add(owner, std::move(listener)); }
    Subscription Subscribe(Listener listener) { return Add({}, std::move(listener)); }
    bool HasListeners() const {
        for (auto& entry : listeners->entries)
            if (!entry->ended && !entry->owner.IsGone()) return true;
        return false;
    }

    Stream<T> AsStream() const {
        return typename Stream<T>::Source([list = listeners](Owner owner, Listener listener) {
            return list->Add(owner, std::move(listener));
        });
    }
    operator Stream<T>() const { return AsStream(); }
    auto Where(std::function<bool(const T&)> test) const { return AsStream().Where(std::move(test)); }

private:
    struct Entry : Connection {
        Owner owner;
        Listener listener;
        bool ended = false;
        int running = 0;

        void End() override {
            ended = true;
            if (!running) Listener().swap(listener);  // what it holds goes now
        }
        bool Ended() const override { return ended || owner.IsGone(); }
    };
    // A value on its way.
    struct Delivery {
        const T& value;
        size_t count;  // who subscribes meanwhile gets the next value
        Delivery* earlier;
        size_t next = 0;
    };
    struct Listeners {
        std::vector<std::shared_ptr<Entry>> entries;
        Delivery* latest = nullptr;

        void Finish(Delivery& delivery) {
            if (delivery.earlier) Finish(*delivery.earlier);
            while (delivery.next < delivery.count) {
                Entry& entry = *entries[delivery.next++];
                if (entry.ended) continue;
                if (entry.owner.IsGone()) {
                    entry.ended = true;
                    continue;
                }
                entry.running++;
                try {
                    entry.listener(delivery.value);
                } catch (...) {
                    ReportListenerError();
                }
                entry.running--;
            }
        }
        void Compact() {
            bool any = false;
            for (auto& entry : entries) any |= entry->ended;
            if (any) RemoveEnded();
        }
        void RemoveEnded() {
            for (auto& entry : TakeOut(entries, [](auto& entry) { return entry->Ended(); })) entry->End();
        }
        Subscription Add(Owner owner, Listener listener) {
            if (!latest && entries.size() == entries.capacity()) RemoveEnded();
            auto entry = std::make_shared<Entry>();
            entry->owner = owner;
            entry->listener = std::move(listener);
            entries.push_back(entry);
            return Subscription(entry);
        }
    };
    Subscription Add(Owner owner, Listener listener) { return listeners->Add(owner, std::move(listener)); }

    std::shared_ptr<Listeners> listeners = std::make_shared<Listeners>();
};

// Remembers the last value, gives it to a new listener at once, and publishes every value that is set.
template <class T>
class Value {
public:
    using Listener = std::function<void(const T&)>;

    Value(T initial = {}) : latest(std::make_shared<T>(std::move(initial))) {}

    const T& Get() const { return *latest; }
    operator const T&() const { return *latest; }
    void Set(T value) {
        auto keep = latest;
        *keep = std::move(value);
        changes.Publish(T(*keep));  // a copy: a listener may set the next one
    }
    Value& operator=(T value) { return Set(std::move(value)), *this; }

    Subscription Subscribe(Owner owner, Listener listener) { return AsStream().Subscribe(owner, std::move(listener)); }
    Subscription Subscribe(Listener listener) { return AsStream().Subscribe(std::move(listener)); }

    Stream<T> AsStream() const {
        return typename Stream<T>::Source([latest = latest, changes = changes.AsStream()](Owner owner, Listener listener) {
            // Subscribed first, so that a value set while the first one is delivered is not missed.
            auto shared = std::make_shared<Listener>(std::move(listener));
            auto subscription = changes.Subscribe(owner, [shared](const T& value) { (*shared)(value); });
            if (owner.IsGone()) return subscription;
            try {
                (*shared)(T(*latest));
            } catch (...) {
                ReportListenerError();
            }
            return subscription;
        });
    }
    operator Stream<T>() const { return AsStream(); }

protected:
    std::shared_ptr<T> latest;
    Subject<T> changes;
};

// As Value, but publishes only changes. It stores before it tells.
template <class T>
class Property : public Value<T> {
public:
    using Value<T>::Value;

    void Set(T value) {
        if (!(*this->latest == value)) Value<T>::Set(std::move(value));
    }
    Property& operator=(T value) { return Set(std::move(value)), *this; }
};

template <class T>
Stream<T> Stream<T>::Take(int count) const {
    return Source([source = source, count](Owner owner, const Listener& next) {
        struct State {
            int left;
            Subscription subscription;
        };
        auto state = std::make_shared<State>(State{count, {}});
        if (count <= 0) return Subscription();
        auto subscription = source(owner, [state, next](const T& value) {
            if (state->left <= 0) return;
            bool last = --state->left == 0;
            if (last) state->subscription.Dispose();
            next(value);
        });
        if (state->left <= 0) {  // the source had everything ready
            subscription.Dispose();
            return subscription;
        }
        state->subscription = subscription;
        return subscription;
    });
}

template <class T>
Stream<T> Stream<T>::TakeWhile(std::function<bool(const T&)> test) const {
    return Source([source = source, test](Owner owner, const Listener& next) {
        struct State {
            bool over = false;
            Subscription subscription;
        };
        auto state = std::make_shared<State>();
        auto subscription = source(owner, [state, test, next](const T& value) {
            if (state->over) return;
            if (test(value)) return next(value);
            state->over = true;
            state->subscription.Dispose();
        });
        if (state->over)
            subscription.Dispose();
        else
            state->subscription = subscription;
        return subscription;
    });
}

template <class T>
template <class U>
Stream<std::pair<T, U>> Stream<T>::Combine(const Stream<U>& other) const {
    using Pair = std::pair<T, U>;
    return typename Stream<Pair>::Source([a = *this, b = other](Owner owner, const typename Stream<Pair>::Listener& next) {
        struct State {
            std::optional<T> first;
            std::optional<U> second;
        };
        auto state = std::make_shared<State>();
        auto tell = [state, next] { if (state->first && state->second) next({*state->first, *state->second}); };
        Subscription first = a.Subscribe(owner, [state, tell](const T& value) { state->first = value, tell(); });
        Subscription second = b.Subscribe(owner, [state, tell](const U& value) { state->second = value, tell(); });
        return Subscription::When([first, second]() mutable { first.Dispose(), second.Dispose(); });
    });
}

template <class T>
template <class U>
Stream<std::pair<T, U>> Stream<T>::Zip(const Stream<U>& other) const {
    using Pair = std::pair<T, U>;
    return typename Stream<Pair>::Source([a = *this, b = other](Owner owner, const typename Stream<Pair>::Listener& next) {
        struct State {
            std::deque<T> first;
            std::deque<U> second;
        };
        auto state = std::make_shared<State>();
        auto tell = [state, next] {
            if (state->first.empty() || state->second.empty()) return;
            Pair pair{std::move(state->first.front()), std::move(state->second.front())};
            state->first.pop_front(), state->second.pop_front();
            next(pair);
        };
        Subscription first = a.Subscribe(owner, [state, tell](const T& value) { state->first.push_back(value), tell(); });
        Subscription second = b.Subscribe(owner, [state, tell](const U& value) { state->second.push_back(value), tell(); });
        return Subscription::When([first, second]() mutable { first.Dispose(), second.Dispose(); });
    });
}
