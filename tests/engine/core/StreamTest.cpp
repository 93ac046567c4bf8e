/*
 * Checks the sources of values, the operators between them and the listeners at their end. Subject
 * passes on what is published, Value and Property also hold the last value and tell it to a new
 * listener, and Replay does so once it has one. A subscription ends when it is disposed of, when
 * its owner or its list goes, or when the stream is over, and the tests compare the exact numbers
 * heard on the way. Operators with a delay need the loop to run, the others answer within the call
 * that publishes.
 */
#include "engine/core/Stream.h"

#include "tests/support/Complaints.h"
#include "tests/support/World.h"

using Numbers = std::vector<int>;

struct StreamTest : World {
    Complaints complaints;
    Numbers heard;
    // Kept as one function so that tests can subscribe it several times; a value heard by two
    // subscriptions then stands twice in the list.
    std::function<void(const int&)> hear = [this](const int& value) { heard.push_back(value); };
    Numbers Heard() { return std::exchange(heard, {}); }
};

TEST_F(StreamTest, AValueTellsEverythingAPropertyOnlyChanges) {
    Value<int> value(1);
    Property<int> property(1);
    value.Subscribe(hear);
    // The held 1 is told on subscribing and each Set is told too, equal or not. The Property below
    // stays silent for the 1 and for the second 2.
    for (int next : {1, 2, 2}) value.Set(next);
    EXPECT_EQ(Heard(), (Numbers{1, 1, 2, 2}));
    property.Subscribe(hear);
    for (int next : {1, 2, 2}) property = next;
    EXPECT_EQ(Heard(), (Numbers{1, 2}));

    Property<int> seen;
    seen.Subscribe([&](int now) { hear(seen.Get() == now); });
    seen = 5;
    EXPECT_EQ(Heard(), (Numbers{1, 1})) << "it stores before it tells";
}

TEST_F(StreamTest, ListenersMayDoAnythingWhileTheyAreTold) {
    Property<int> number;
    // Skip(1) drops the value that is held at the time of subscribing.
    number.Skip(1).Subscribe([&](int now) {
        // Sets the property from within its own telling. The new value waits until the other
        // listener has heard the current one; told at once, it would arrive there as 3, 2, 1.
        if (now < 3) number = now + 1;
    });
    number.Skip(1).Subscribe(hear);
    number = 1;
    EXPECT_EQ(Heard(), (Numbers{1, 2, 3})) << "the last one heard is the one that is held";

    Subject<int> subject;
    // Declared first because the listener below captures both by reference and ends them while it
    // is being told.
    Subscription first, second;
    first = subject.Subscribe([&](int) {
        first.Dispose();
        second.Dispose();
        // Added in the middle of a telling, so it hears nothing of that value and begins with the
        // next.
        subject.Subscribe(hear);
    });
    second = subject.Subscribe([&](int) { ADD_FAILURE() << "was disposed of before its turn"; });
    subject.Subscribe([](int) { throw Error("no"); });
    subject.Subscribe(hear);
    // The first listener removes itself and the second, the third throws and is reported, and the
    // last still hears the 1.
    subject.Publish(1);
    EXPECT_EQ(Heard(), (Numbers{1}));
    // The old and the new hear both get the 2, and the third listener brings the second complaint.
    subject.Publish(2);
    EXPECT_EQ(Heard(), (Numbers{2, 2}));
    EXPECT_EQ(complaints.Take().size(), 2u);
}

TEST_F(StreamTest, SubscriptionsEndWithTheirOwnerOrTheirList) {
    auto owner = SceneObject::Create();
    auto held = std::make_shared<int>(0);
    Subject<int> subject;
    // The returned subscription is dropped and still goes on, since a plain handle does not end it
    // when it goes.
    subject.Subscribe(owner, [this, held](int value) { hear(value); });
    {
        Subscriptions list;
        list += subject.Subscribe(hear);
        subject.Publish(1);
    }
    // The list has ended its subscription with the block, so only the one bound to the owner hears
    // the 2.
    subject.Publish(2);
    owner->Destroy();
    Step();
    subject.Publish(3);
    EXPECT_EQ(Heard(), (Numbers{1, 1, 2}));
    EXPECT_EQ(held.use_count(), 1) << "what the listener held is let go";
    EXPECT_FALSE(subject.HasListeners());

    auto alive = std::make_unique<Subject<int>>();
    // Destroys the subject while it is publishing; the listener after it is then not told.
    alive->Subscribe([&](int) { alive.reset(); });
    alive->Subscribe(hear);
    alive->Publish(4);
    EXPECT_EQ(Heard(), Numbers{});
}

TEST_F(StreamTest, Operators) {
    auto isOdd = [](int value) { return value % 2 == 1; };
    struct Case {
        const char* name;
        std::function<Stream<int>(Stream<int>)> make;
        Numbers result;
    } cases[] = {
        {"where", [&](auto in) { return in.Where(isOdd); }, {1, 3, 3}},
        {"select",
         [](auto in) { return in.Select([](int value) { return value * 10; }); },
         {10, 20, 30, 30, 40}},
        {"first", [](auto in) { return in.First(); }, {1}},
        {"first that", [](auto in) { return in.First([](int value) { return value > 1; }); }, {2}},
        {"take, skip", [](auto in) { return in.Skip(1).Take(2); }, {2, 3}},
        {"take while", [&](auto in) { return in.TakeWhile(isOdd); }, {1}},
        {"distinct", [](auto in) { return in.Distinct(); }, {1, 2, 3, 4}},
        {"merge", [&](auto in) { return in.Where(isOdd).Merge(in); }, {1, 1, 2, 3, 3, 3, 3, 4}},
        {"pairwise",
         [](auto in) { return in.Pairwise().Select([](auto pair) { return pair.first * pair.second; }); },
         {2, 6, 9, 12}},
        {"combine",
         [&](auto in) {
             // Pairs the latest of both sides as soon as each has one, and again whenever either
             // changes. At the first 3 the left side comes first, so 3 * 1 = 3 and then 3 * 3 = 9.
             return in.Combine(in.Where(isOdd)).Select([](auto pair) { return pair.first * pair.second; });
         },
         {1, 2, 3, 9, 9, 9, 12}},
        {"zip",
         [](auto in) {
             // Pairs by position and uses each value once: 1 * 3, 2 * 3 and 3 * 4. The last two
             // values on the left find no partner.
             return in.Zip(in.Skip(2)).Select([](auto pair) { return pair.first * pair.second; });
         },
         {3, 6, 12}},
    };
    for (auto& one : cases) {
        Subject<int> source;
        auto subscription = one.make(source).Subscribe(hear);
        for (int value : {1, 2, 3, 3, 4}) source.Publish(value);
        EXPECT_EQ(Heard(), one.result) << one.name;
        // Ending the one subscription must let go of each input of an operator, also where it
        // listens to the source twice.
        subscription.Dispose();
        source.Publish(5);
        EXPECT_EQ(Heard(), Numbers{}) << one.name;
        EXPECT_FALSE(source.HasListeners()) << one.name;
    }
}

TEST_F(StreamTest, WatchAndDebounceFollowTheClock) {
    int watched = 1;
    auto owner = SceneObject::Create();
    Watch([&] { return watched; }).Subscribe(owner, hear);
    Step(2);
    // Watch tells the first value and then just changes: four frames give two numbers.
    watched = 2;
    Step(2);
    EXPECT_EQ(Heard(), (Numbers{1, 2}));

    Subject<int> typed;
    typed.Debounce(0.1f).Subscribe(owner, hear);
    typed.Publish(1);
    Run(0.08f);
    // Begins the pause of 0.1 seconds anew. After another 0.08 nothing has come, and 0.04 later
    // the 2 has waited 0.12 and is told; the 1 is dropped.
    typed.Publish(2);
    Run(0.08f);
    EXPECT_EQ(Heard(), Numbers{});
    Run(0.04f);
    EXPECT_EQ(Heard(), (Numbers{2}));
}

TEST_F(StreamTest, WhatIsBoundToSomethingGoneNeverBegins) {
    auto owner = SceneObject::Create();
    owner->DestroyNow();
    Value<int> value(1);
    // The subscription is over from the start: neither the held 1 nor the final step is heard.
    EXPECT_FALSE(value.Finally([&] { hear(-1); }).Subscribe(owner, hear));
    Interval(FRAME).Subscribe(owner, hear);
    value = 2;
    Step(2);
    EXPECT_EQ(Heard(), Numbers{});
}

TEST_F(StreamTest, CompletionIsForStreamsThatEndByThemselvesTheFinalStepForAll) {
    constexpr int COMPLETED = -1, FINAL = -2;
    auto owner = SceneObject::Create();
    // The returned subscription may be ignored, since the owner keeps it going.
    auto follow = [&](Stream<int> stream) {
        return stream.WhenCompleted([&] { hear(COMPLETED); })
            .Finally([&] { hear(FINAL); })
            .Subscribe(owner, hear);
    };
    // The ticks count from 0, and the third ends the stream, so completion comes first and the
    // final step after it.
    auto ticks = follow(Interval(0.1f).Take(3));
    Run(1);
    EXPECT_FALSE(ticks);
    EXPECT_EQ(Heard(), (Numbers{0, 1, 2, COMPLETED, FINAL}));

    ticks = follow(NowAndEvery(0.1f).Take(3));
    EXPECT_EQ(Heard(), (Numbers{0}));
    Run(0.1f);
    // Ended from outside, so the final step comes without completion.
    ticks.Dispose();
    Run(1);
    EXPECT_EQ(Heard(), (Numbers{1, FINAL}));

    Value<int> ready(7);
    // The empty stream gives nothing, ready.First() gives the held 7 and ends at once, and the
    // timer gives its 0 after 0.1 seconds and ends last.
    follow(Stream<int>().Merge(ready.First()).Merge(After(0.1f)));
    EXPECT_EQ(Heard(), (Numbers{7})) << "a merge waits for the last of its streams";
    Run(0.1f);
    EXPECT_EQ(Heard(), (Numbers{0, COMPLETED, FINAL}));

    // The subject is a temporary that is gone after this statement, which counts as being cut off,
    // not as completion.
    follow(Subject<int>().Skip(1));
    EXPECT_EQ(Heard(), (Numbers{FINAL})) << "its subject is gone";

    follow(ready.Skip(1));
    owner->Destroy();
    Step();
    EXPECT_EQ(Heard(), (Numbers{FINAL})) << "in the owner's last frame, though no value comes";
}

TEST_F(StreamTest, OnceMeansOnceAlsoForAListenerThatPublishes) {
    Value<bool> loggedIn, loaded(true);
    Property<bool> shown;
    int opened = 0;
    AllTrue({loggedIn, loaded, shown}).OnceTrue({}, [&] {
        opened++;
        // A Value tells equal values too, so this makes the condition true again while the
        // listener is still running.
        loaded = true;
    });
    loggedIn = true;
    EXPECT_EQ(opened, 0);
    shown = true;
    loggedIn = true;
    EXPECT_EQ(opened, 1);
    // Already true, so the listener is called within the subscription itself.
    loaded.OnceTrue({}, [&] { opened++; });
    EXPECT_EQ(opened, 2);
}

TEST_F(StreamTest, AReplayStartsWithoutAValue) {
    Replay<int> replay;
    replay.Subscribe(hear);
    EXPECT_FALSE(replay.Last());
    for (int value : {1, 2}) replay.Publish(value);
    // Is passes on the matching value itself. The replay holds 2 by now, so this late listener
    // hears it at once.
    replay.Is(2).Subscribe(hear);
    EXPECT_EQ(Heard(), (Numbers{1, 2, 2}));
}

TEST_F(StreamTest, ABatchIsWhatCameBeforeAPause) {
    Subject<int> picked;
    std::vector<Numbers> batches;
    auto gathering = picked.Take(4).Batch(0.1f).Subscribe([&](auto& batch) { batches.push_back(batch); });
    // The 0.08 between 1 and 2 is shorter than the pause and keeps them together; the 0.2 after it
    // closes the batch. The 4 is the last that Take lets through, and the stream is over after its
    // batch.
    for (auto [value, pause] : {std::pair{1, 0.08f}, {2, 0.2f}, {3, 0}, {4, 0.2f}}) {
        picked.Publish(value);
        Run(pause);
    }
    EXPECT_EQ(batches, (std::vector<Numbers>{{1, 2}, {3, 4}}));
    EXPECT_FALSE(gathering);

    gathering = picked.Debounce(0.1f).Subscribe(hear);
    picked.Publish(5);
    // Disposed of before the pause is over, so the waiting 5 is dropped.
    gathering.Dispose();
    Run(0.2f);
    EXPECT_EQ(Heard(), Numbers{});
}
