/*
 * Builds the stream operators on untyped values: a value travels as a const void*, and is copied
 * only where a step has to keep it. An operator returns a new stream that holds its input and
 * stays idle until connected. Then it connects that input to a feed of the next connection, or to
 * that connection itself, so subscribing runs up the chain and values run down it. Steps that keep
 * values need the copier that Stored sets.
 */
#include "engine/core/Stream.h"

#include <algorithm>
#include <deque>

#include "engine/core/Connection.h"

namespace {

using Next = const std::shared_ptr<Connection>&;

template <class F>
AnyStream::Listener Listening(F listener) {
    // The function gets its listener back as a bare pointer, so the cast must name the very type
    // that was put into the AnyValue.
    return {AnyValue::Of(std::move(listener)),
            [](void* function, const void* value) { (*static_cast<F*>(function))(value); }};
}

// An operator on one stream. Every subscription gets its own copy of the step, and so its own state.
template <class Step>
AnyStream Through(const AnyStream& input, Step step) {
    return MakeStream([input, step](Next next) {
        auto pass = [step, next](const void* value) mutable { step(value, *next); };
        input.Connect(next->AddFeed(Listening(std::move(pass))));
    });
}

// An operator on several streams, whose step also learns from which the value came.
template <class Step>
AnyStream Joining(std::vector<AnyStream> inputs, Step step) {
    return MakeStream([inputs, step](Next next) {
        // One step shared by all feeds of this subscription: Zip and Combine gather the values of
        // every input in it. A copy for each feed would never see the other inputs.
        auto own = std::make_shared<Step>(step);
        std::vector<std::shared_ptr<Connection>> feeds;  // all first: an input may complete at once
        for (size_t i = 0; i < inputs.size(); i++)
            feeds.push_back(next->AddFeed(Listening([=](const void* value) { (*own)(i, value, *next); })));
        for (size_t i = 0; i < inputs.size(); i++) inputs[i].Connect(feeds[i]);
    });
}

}  // namespace

AnyValue::AnyValue(void* made, void (*destroy)(void*)) : value(made, destroy) {}

Subscription AnyStream::Subscribe(Owner owner, Listener listener) const {
    // The listener may already run inside Connect, before the caller has the Subscription in hand.
    auto connection = std::make_shared<Connection>(owner, std::move(listener));
    Connect(connection);
    return Subscription(connection);
}

void AnyStream::Connect(const std::shared_ptr<Connection>& connection) const {
    // A stream without a source, such as Take(0) or a Combine of nothing, completes at once
    // without a value.
    if (!source || !connection->IsOpen()) return connection->Complete();
    auto keep = source;  // the first value may destroy this stream
    keep->Connect(connection);
}

void AnyStream::Tell(Connection& connection, const void* value) { connection.Tell(value); }

AnyStream AnyStream::Where(Test test) const {
    return Through(*this, [test](const void* value, Connection& next) {
        if (test(value)) next.Tell(value);
    });
}

AnyStream AnyStream::Select(Conversion convert) const { return Through(*this, std::move(convert)); }

AnyStream AnyStream::Skip(int count) const {
    return Through(*this, [left = count](const void* value, Connection& next) mutable {
        if (left <= 0) return next.Tell(value);
        left--;
    });
}

AnyStream AnyStream::Take(int count) const {
    if (count <= 0) return {};
    return Through(*this, [left = count](const void* value, Connection& next) mutable {
        if (left == 0) return;  // published by the listener of the last value
        // Counted before telling, so a value that arrives during the last Tell finds 0 and is
        // dropped. Take(2) goes from 2 to 1, then to 0, and completes after telling the second
        // value.
        bool last = --left == 0;
        next.Tell(value);
        if (last) next.Complete();
    });
}

AnyStream AnyStream::TakeWhile(Test test) const {
    return Through(*this, [test](const void* value, Connection& next) {
        if (test(value)) return next.Tell(value);
        next.Complete();
    });
}

AnyStream AnyStream::WhenCompleted(Listener step) const {
    return MakeStream([input = *this, step](Next next) {
        // Set before connecting, since the input may complete at once. The step holds a plain
        // pointer, because a shared one kept by the connection itself would keep it alive forever.
        next->WhenEnded([step, next = next.get()] {
            if (next->HasCompleted()) step(nullptr);
        });
        input.Connect(next);
    });
}

AnyStream AnyStream::Finally(Listener step) const {
    return MakeStream([input = *this, step](Next next) {
        // Unlike WhenCompleted, this does not ask how the connection ended.
        next->WhenEnded([step] { step(nullptr); });
        next->WatchOwner();
        input.Connect(next);
    });
}

AnyStream AnyStream::Merge(const AnyStream& other) const {
    return Joining({*this, other}, [](size_t, const void* value, Connection& next) { next.Tell(value); });
}

// Distinct, Pairwise, Batch, Debounce, Zip and Combine call this copier, so they must be reached
// through a stream that has it.
AnyStream AnyStream::Stored(AnyValue::Copier newCopy) const {
    AnyStream stored = *this;
    stored.copy = newCopy;
    return stored;
}

AnyStream AnyStream::Distinct(bool (*equal)(const void*, const void*)) const {
    return Through(*this,
                   [equal, copy = copy, last = AnyValue()](const void* value, Connection& next) mutable {
                       // Nothing is remembered before the first value, so that one always passes.
                       // Only neighbours are compared: 1, 1, 2, 1 gives 1, 2, 1.
                       if (last.Get() && equal(last.Get(), value)) return;
                       last = copy(value);
                       next.Tell(value);
                   });
}

AnyStream AnyStream::Pairwise() const {
    return Through(*this, [copy = copy, last = AnyValue()](const void* value, Connection& next) mutable {
        // The first value only fills the memory: 1, 2, 3 gives (1, 2) and (2, 3).
        Row pair{last, copy(value)};
        last = pair[1];
        if (pair[0].Get()) next.Tell(&pair);
    });
}

AnyStream AnyStream::Debounce(float seconds, ClockKind clock) const {
    return Through(Batch(seconds, clock), [](const void* batch, Connection& next) {
        // A batch has at least one value, as its timer starts only after one was gathered, so
        // back() is valid.
        next.Tell(static_cast<const Row*>(batch)->back().Get());
    });
}

AnyStream AnyStream::Batch(float seconds, ClockKind clock) const {
    return MakeStream([input = *this, seconds, clock](Next next) {
        auto gathered = std::make_shared<Row>();
        auto tell = Listening([gathered, next](const void*) {
            // Emptied before telling, so values that arrive meanwhile begin the next batch.
            Row batch = std::exchange(*gathered, {});
            next->Tell(&batch);
        });
        // The timer is a feed as well, so the last batch is told before the stream completes.
        auto gather = [=, timer = std::shared_ptr<Connection>()](const void* value) mutable {
            // Every value replaces the timer, so a batch ends only after a pause. With 1 second,
            // values at 0 and 0.5 are told together at 1.5; a steady faster flow keeps gathering.
            gathered->push_back(input.copy(value));
            if (timer) timer->Complete();
            timer = next->AddFeed(tell);
            TimerTicks(seconds, 0, clock).Connect(timer);
        };
        input.Connect(next->AddFeed(Listening(std::move(gather))));
    });
}

AnyStream AnyStream::Zip(const AnyStream& other) const {
    std::vector<AnyValue::Copier> copiers{copy, other.copy};
    std::vector<std::deque<AnyValue>> waiting(2);
    return Joining({*this, other},
                   [copiers, waiting](size_t from, const void* value, Connection& next) mutable {
                       // The faster input waits here without a limit. After 1 and 2 from the
                       // first, an "a" from the second gives (1, "a"), and 2 stays queued.
                       waiting[from].push_back(copiers[from](value));
                       if (waiting[0].empty() || waiting[1].empty()) return;
                       Row pair{waiting[0].front(), waiting[1].front()};
                       // Both values leave the queues before the pair is told, so a value that
                       // arrives during Tell is matched with the right partner.
                       for (auto& queue : waiting) queue.pop_front();
                       next.Tell(&pair);
                   });
}

AnyStream AnyStream::Combine(std::vector<AnyStream> streams) {
    if (streams.empty()) return {};
    Row latest(streams.size());
    return Joining(streams, [streams, latest](size_t from, const void* value, Connection& next) mutable {
        latest[from] = streams[from].copy(value);
        // An input without a value yet is still null here and holds back the row. With two inputs,
        // 1 from the first tells nothing, 5 from the second tells (1, 5), then 3 from the first
        // tells (3, 5).
        if (std::ranges::all_of(latest, &AnyValue::Get)) next.Tell(&latest);
    });
}

Stream<bool> AllTrue(const std::vector<Stream<bool>>& flags) {
    if (flags.empty()) return Value<bool>(true).First();
    // Tells a result for every new value of a flag, even when the result stays the same.
    return Stream<bool>::CombineAll(flags).Select([](const std::vector<bool>& latest) {
        return std::find(latest.begin(), latest.end(), false) == latest.end();
    });
}
