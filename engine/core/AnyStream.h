#pragma once

#include <memory>
#include <utility>
#include <vector>

#include "engine/core/Object.h"
#include "engine/core/Subscription.h"

// What Stream.h is made of. Nearly every file of the game has streams, so all their logic is written for
// values of no particular type and compiled once; Stream<T> only adds the casts.

enum class ClockKind { Game, Real };

// A shared value whose type only its user knows.
class AnyValue {
public:
    AnyValue() = default;
    template <class T>
    static AnyValue Of(T value) {
        return AnyValue(new T(std::move(value)), &Delete<T>);
    }
    template <class T>
    static AnyValue Copy(const void* value) {
        return AnyValue(new T(*static_cast<const T*>(value)), &Delete<T>);
    }
    using Copier = AnyValue (*)(const void* value);

    void* Get() const { return value.get(); }  // or none
    template <class T>
    const T& As() const {
        return *static_cast<const T*>(Get());
    }

private:
    AnyValue(void* made, void (*destroy)(void*));
    template <class T>
    static void Delete(void* value) {
        delete static_cast<T*>(value);
    }

    std::shared_ptr<void> value;
};

// A function of such a value. Costs the compiler a fraction of a std::function.
template <class Result, class... More>
struct StreamFunction {
    AnyValue function;
    Result (*call)(void* function, const void* value, More...) = nullptr;

    Result operator()(const void* value, More... more) const { return call(function.Get(), value, more...); }
};

class StreamSource;

// See Stream for what the operators do.
class AnyStream {
public:
    using Listener = StreamFunction<void>;
    using Test = StreamFunction<bool>;
    using Conversion = StreamFunction<void, Connection&>;  // hands its result to Tell
    using Row = std::vector<AnyValue>;

    AnyStream() = default;
    explicit AnyStream(std::shared_ptr<StreamSource> source) : source(std::move(source)) {}

    Subscription Subscribe(Owner owner, Listener listener) const;
    void Connect(const std::shared_ptr<Connection>& connection) const;
    static void Tell(Connection& connection, const void* value);

    AnyStream Where(Test test) const;
    AnyStream Select(Conversion convert) const;
    AnyStream Skip(int count) const;
    AnyStream Take(int count) const;
    AnyStream TakeWhile(Test test) const;
    AnyStream WhenCompleted(Listener step) const;
    AnyStream Finally(Listener step) const;
    AnyStream Merge(const AnyStream& other) const;

    // The operators that keep values work on a stream that knows how to copy them.
    AnyStream Stored(AnyValue::Copier copy) const;
    AnyStream Distinct(bool (*equal)(const void*, const void*)) const;
    AnyStream Debounce(float seconds, ClockKind clock) const;

    // So do these; their values are Rows.
    AnyStream Pairwise() const;
    AnyStream Batch(float seconds, ClockKind clock) const;
    AnyStream Zip(const AnyStream& other) const;
    static AnyStream Combine(std::vector<AnyStream> streams);

private:
    std::shared_ptr<StreamSource> source;  // none: completes at once
    AnyValue::Copier copy = nullptr;
};

// The listeners of a Subject, a Replay or a Value.
class Publisher {
public:
    Publisher();
    Publisher(const Publisher&) = delete;
    Publisher& operator=(const Publisher&) = delete;
    ~Publisher();

    AnyStream AsStream() const;
    void Publish(const void* value);
    bool HasListeners() const;

    void Remember(AnyValue value, AnyValue::Copier copy);  // a new listener gets it at once
    void* Remembered() const;

private:
    class Listeners;
    std::shared_ptr<Listeners> listeners;
};
