#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "engine/core/AnyStream.h"

// One listener's end of a stream. An operator puts a connection of its own in front of it: a feed.
class Connection : public std::enable_shared_from_this<Connection> {
public:
    Connection(Owner owner, AnyStream::Listener listener) : owner(owner), listener(std::move(listener)) {}

    bool IsOpen() const { return state == State::Open && !owner.IsGone(); }
    bool HasCompleted() const { return state == State::Completed; }

    // The caller keeps the connection alive meanwhile.
    void Tell(const void* value) {
        if (!IsOpen()) return Dispose();
        calls++;
        try {
            listener(value);
        } catch (...) {
            ReportListenerError();
        }
        calls--;
        if (state != State::Open) ReleaseListener();
    }
    void Complete() { End(IsOpen() ? State::Completed : State::Disposed); }
    void Dispose() { End(State::Disposed); }

    void WhenEnded(std::function<void()> step);  // the one added last runs first

    // A connection that ends with this one. This one ends with the last of its feeds, and has completed if
    // all of them have.
    std::shared_ptr<Connection> AddFeed(AnyStream::Listener feedListener);

    // Most connections notice their owner's end with the next value. One with a final step cannot wait: the
    // loop disposes of it before the owner's memory goes.
    void WatchOwner();
    static void DisposeOrphans();

private:
    enum class State { Open, Completed, Disposed };

    void End(State how);
    void FeedEnded(const Connection& feed);
    void ReleaseListener();

    State state = State::Open;
    int calls = 0;  // of the listener, running now
    Owner owner;
    AnyStream::Listener listener;
    std::vector<std::function<void()>> endSteps;
    std::vector<std::shared_ptr<Connection>> feeds;  // the open ones
    bool feedsCompleted = true;
};

// Where the values of a stream come from.
class StreamSource {
public:
    virtual ~StreamSource() = default;
    virtual void Connect(const std::shared_ptr<Connection>& connection) = 0;
};

// A stream that calls the function for every new listener.
AnyStream MakeStream(std::function<void(const std::shared_ptr<Connection>&)> connect);

// The loop's timer: counts ints from 0. Without a period it completes after its first tick.
AnyStream TimerTicks(float firstAfter, float period, ClockKind clock);
