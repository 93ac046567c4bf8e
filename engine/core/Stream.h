#pragma once

#include <memory>
#include <utility>
#include <vector>

#include "engine/core/AnyStream.h"
#include "engine/core/Object.h"

// Values that arrive over time.
//
//   health.Subscribe(this, [this](int now) { bar->Show(now); });
//   dataLoaded.OnceTrue(this, [this] { ShowPage(); });
//   AllTrue({loggedIn, catalogLoaded}).OnceTrue(this, [this] { OpenShop(); });
//   state.Is(State::Dead).Once(this, [this] { DropReward(); });
//   contacts->TriggerEntered().Where(IsHero).Subscribe(this, [this](auto& hero) { Bite(hero); });
//   pickups.Batch(1).Subscribe(this, [](const std::vector<int>& amounts) { Report(amounts); });
//
//   poison = Interval(1).Take(5)
//                .WhenCompleted([this] { Recover(); })  // after the fifth tick
//                .Finally([this] { speed = 1; })        // also after poison.Dispose()
//                .Subscribe(this, [this] { Hurt(1); });
//
// These are streams, with every operator of Stream:
//
//   Subject<T>   passes on what is published
//   Replay<T>    also gives a new listener the last value, once there is one
//   Value<T>     always has a value, gives it to a new listener, and publishes every Set
//   Property<T>  the same, but publishes only changes
//
// Frames, timers and watched values are in Loop.h. A class that hands one out as Stream<T> keeps the right
// to publish to itself.
//
// - A listener, a test or a conversion takes the value, or nothing when it does not care.
// - Nothing happens before Subscribe, and every subscription counts and remembers for itself.
// - A subscription ends with its owner, with its Subscriptions, by Dispose, or when the stream completes
//   (Take, First, TakeWhile, After). One whose owner is already gone never begins.
// - Delivery is synchronous and in the order of subscription. Listeners may subscribe, dispose (themselves
//   too) and publish meanwhile; an error that leaves one is logged, and the others still get the value.
template <class T>
class Stream {
public:
    Stream() = default;  // completes at once, without a value
    explicit Stream(AnyStream any) : any(std::move(any)) {}

    template <class F>
    Subscription Subscribe(Owner owner, F listener) const {
        return any.Subscribe(owner, {AnyValue::Of(std::move(listener)), &Call<void, F>});
    }
    template <class F>
    Subscription Subscribe(F listener) const {  // belongs to nobody: keep the result, or capture only Refs
        return Subscribe({}, std::move(listener));
    }
    template <class F>
    Subscription Once(Owner owner, F listener) const {  // the first value only
        return First().Subscribe(owner, std::move(listener));
    }
    template <class F>
    Subscription OnceTrue(Owner owner, F listener) const {  // at once, when it is true already
        return Where(&IsTrue).Once(owner, std::move(listener));
    }

    template <class F>
    Stream Where(F test) const {
        return Stream(any.Where({AnyValue::Of(std::move(test)), &Call<bool, F>}));
    }
    Stream Is(T wanted) const {
        return Where([wanted](const T& value) { return value == wanted; });
    }
    template <class F>
    auto Select(F convert) const {
        using U = std::decay_t<decltype(Invoke(convert, std::declval<const T&>()))>;
        return Stream<U>(any.Select({AnyValue::Of(std::move(convert)), &Convert<U, F>}));
    }
    Stream Skip(int count) const { return Stream(any.Skip(count)); }
    Stream Distinct() const { return Stream(Stored().Distinct(&Equal)); }  // not what equals the one before
    Stream<std::pair<T, T>> Pairwise() const { return Pairs<T>(Stored().Pairwise()); }  // before, now

    Stream Take(int count) const { return Stream(any.Take(count)); }
    Stream First() const { return Take(1); }
    template <class F>
    Stream First(F test) const {
        return Where(std::move(test)).First();
    }
    template <class F>
    Stream TakeWhile(F test) const {  // completes at the first value that fails
        return Stream(any.TakeWhile({AnyValue::Of(std::move(test)), &Call<bool, F>}));
    }

    // A step for when the stream completes by itself.
    template <class F>
    Stream WhenCompleted(F step) const {
        return Stream(any.WhenCompleted({AnyValue::Of(std::move(step)), &Step<F>}));
    }
    // A step for however the subscription ends. When its owner was destroyed, it runs later in that frame:
    // the owner's fields are still there, but Refs to it are false.
    template <class F>
    Stream Finally(F step) const {
        return Stream(any.Finally({AnyValue::Of(std::move(step)), &Step<F>}));
    }

    // The latest value, once none has followed for a while.
    Stream Debounce(float seconds, ClockKind clock = ClockKind::Game) const {
        return Stream(Stored().Debounce(seconds, clock));
    }
    // The same with all values since the last batch.
    Stream<std::vector<T>> Batch(float seconds, ClockKind clock = ClockKind::Game) const {
        return Lists(Stored().Batch(seconds, clock));
    }

    // Streams that join others complete when all of those have.
    Stream Merge(const Stream& other) const { return Stream(any.Merge(other.any)); }
    template <class U>
    Stream<std::pair<T, U>> Combine(const Stream<U>& other) const {  // the latest of both, once both have one
        return Pairs<U>(AnyStream::Combine({Stored(), other.Stored()}));
    }
    static Stream<std::vector<T>> CombineAll(const std::vector<Stream>& streams) {
        std::vector<AnyStream> stored;
        for (const Stream& stream : streams) stored.push_back(stream.Stored());
        return Lists(AnyStream::Combine(std::move(stored)));
    }
    template <class U>
    Stream<std::pair<T, U>> Zip(const Stream<U>& other) const {  // the n-th of one with the n-th of the other
        return Pairs<U>(Stored().Zip(other.Stored()));
    }

    Stream AsStream() const { return *this; }  // for "auto", which cannot copy a Subject or a Value

protected:
    AnyStream any;

private:
    template <class>
    friend class Stream;
    using Row = AnyStream::Row;

    template <class F>
    static decltype(auto) Invoke(F& function, const T& value) {
        if constexpr (requires { function(); })
            return function();
        else
            return function(value);
    }
    template <class Result, class F>
    static Result Call(void* function, const void* value) {
        return Result(Invoke(*static_cast<F*>(function), *static_cast<const T*>(value)));
    }
    template <class U, class F>
    static void Convert(void* function, const void* value, Connection& next) {
        const U converted = Invoke(*static_cast<F*>(function), *static_cast<const T*>(value));
        AnyStream::Tell(next, &converted);
    }
    template <class F>
    static void Step(void* function, const void*) {
        (*static_cast<F*>(function))();
    }
    static bool IsTrue(const T& value) { return bool(value); }
    static bool Equal(const void* a, const void* b) {
        return *static_cast<const T*>(a) == *static_cast<const T*>(b);
    }

    AnyStream Stored() const { return any.Stored(&AnyValue::Copy<T>); }
    template <class U>
    static Stream<std::pair<T, U>> Pairs(AnyStream rows) {
        return Stream<Row>(std::move(rows)).Select([](const Row& row) {
            return std::pair<T, U>(row[0].template As<T>(), row[1].template As<U>());
        });
    }
    static Stream<std::vector<T>> Lists(AnyStream rows) {
        return Stream<Row>(std::move(rows)).Select([](const Row& row) {
            std::vector<T> list;
            for (const AnyValue& value : row) list.push_back(value.template As<T>());
            return list;
        });
    }
};

// Whether the latest values of all are true, once each has one.
Stream<bool> AllTrue(const std::vector<Stream<bool>>& flags);

// Passes values on to whoever listens at the moment. Its subscriptions end with it.
template <class T>
class Subject : public Stream<T> {
public:
    Subject() { this->any = publisher.AsStream(); }

    // A value that a listener publishes is told to all before this returns, but after the one before it: the
    // last value that anybody hears is the latest.
    void Publish(const T& value) { publisher.Publish(&value); }
    bool HasListeners() const { return publisher.HasListeners(); }

private:
    Publisher publisher;
};

// A subject that also gives its last value to a new listener at once; it starts without one.
template <class T>
class Replay : public Stream<T> {
public:
    Replay() { this->any = publisher.AsStream(); }

    void Publish(T value) {
        publisher.Remember(AnyValue::Of(value), &AnyValue::Copy<T>);
        publisher.Publish(&value);
    }
    const T* Last() const { return static_cast<const T*>(publisher.Remembered()); }  // or none

private:
    Publisher publisher;
};

// Remembers the last value, gives it to a new listener at once, and publishes every value that is set.
template <class T>
class Value : public Stream<T> {
public:
    Value(T initial = {}) {
        this->any = publisher.AsStream();
        publisher.Remember(AnyValue::Of(std::move(initial)), &AnyValue::Copy<T>);
        latest = static_cast<T*>(publisher.Remembered());
    }

    const T& Get() const { return *latest; }
    operator const T&() const { return *latest; }

    void Set(T value) {
        *latest = value;
        publisher.Publish(&value);  // not the stored one: a listener may set the next
    }
    Value& operator=(T value) {
        Set(std::move(value));
        return *this;
    }

private:
    Publisher publisher;
    T* latest;
};

// As Value, but publishes only changes. It stores before it tells.
template <class T>
class Property : public Value<T> {
public:
    using Value<T>::Value;

    void Set(T value) {
        if (!(this->Get() == value)) Value<T>::Set(std::move(value));
    }
    Property& operator=(T value) {
        Set(std::move(value));
        return *this;
    }
};
