/*
 * Checks in which order one frame runs its phases, hooks, streams, timers and routines, and how
 * scaled time, physics steps and quitting fit into it. A test sets up workers and listeners,
 * drives the loop with Step or Run, and compares recorded lines or counters with exact
 * expectations. Routines do not wait for the loop to begin: StartRoutine runs them at once up to
 * their first wait, and later moments of a frame carry them on.
 */
#include "engine/animation/Tween.h"
#include "tests/support/Complaints.h"
#include "tests/support/World.h"

using Lines = std::vector<std::string>;

struct FrameTest : World {
    Complaints complaints;
    Lines heard;
    // Captures the fixture, so each copy handed to a worker writes into this one list and must not
    // be called after the fixture is gone.
    std::function<void(const char*)> say = [this](const char* what) { heard.push_back(what); };
};

struct Worker : Component {
    // Silent until a test replaces it, so workers that merely own routines leave nothing in the
    // list.
    std::function<void(const char*)> say = [](const char*) {};
    void OnStart() override { say("start"); }
    void OnPhysicsStep() override { say("physics"); }
    void OnFrame() override { say("frame"); }
    void OnLateFrame() override { say("late"); }

    // NextFrame is awaited during the physics step of the first frame and goes on in the second
    // one, not in the frame hooks that still follow in the first.
    Routine Live() {
        co_await PhysicsStep();
        say("after physics");
        co_await NextFrame();
        say("next frame");
        co_await FrameEnd();
        say("end");
    }
    // A routine keeps copies of its parameters while it is suspended, so the name is taken by
    // value; the log is merely pointed to and must outlive both rounds.
    Routine Repeat(std::string name, Wait::Moment moment, std::vector<std::string>* log) {
        for (int i = 0; i < 2; i++) {
            co_await Wait(moment);
            log->push_back(name);
        }
    }
    Routine Sleep(float seconds, bool real, int* woken) {
        // The conditional evaluates one branch, so a single wait begins: Seconds follows the
        // scaled game time, RealSeconds does not.
        real ? co_await RealSeconds(seconds) : co_await Seconds(seconds);
        ++*woken;
    }
};

TEST_F(FrameTest, AFrameHasItsOrder) {
    auto worker = SceneObject::Create("worker")->AddComponent<Worker>();
    worker->say = say;
    worker->StartRoutine(worker->Live());
    loop.At(Phase::Input, [&] { say("input"); });
    loop.At(Phase::Draw, [&] { say("draw"); });
    // The late stream is subscribed before the frame stream and still comes after it: the moment
    // decides, not the order of subscription.
    EveryLateFrame().Subscribe(worker, [&](float) { say("late stream"); });
    EveryFrame().Subscribe(worker, [&](float) { say("stream"); });
    // One frame of delay and, below, a tween of zero length are both used up in the first Step, so
    // neither appears in the second list.
    After(FRAME).Subscribe(worker, [&](int) { say("timer"); });
    Tween::Value(worker, 0, 1, 0, [&](float) { say("tween"); });
    Step();
    EXPECT_EQ(heard, (Lines{"input", "start", "physics", "after physics", "frame", "stream", "timer", "tween",
                            "late", "late stream", "draw"}));
    // The second frame has no "start", and "end" follows "draw" because Live reaches its FrameEnd
    // wait within this same frame.
    heard.clear();
    Step();
    EXPECT_EQ(heard, (Lines{"input", "physics", "frame", "stream", "next frame", "late", "late stream",
                            "draw", "end"}));
}

TEST_F(FrameTest, RoutinesThatWaitForTheSameGoOnInTheOrderOfTheirStart) {
    auto a = SceneObject::Create("a")->AddComponent<Worker>(),
         b = SceneObject::Create("b")->AddComponent<Worker>();
    // Repeat waits twice, so two Steps use up all three routines and the next moment begins with
    // none left over. The starts alternate b, a, b, which shows that waiting routines are grouped
    // neither by component nor by age of the component.
    for (auto moment : {Wait::Frame, Wait::PhysicsStep, Wait::FrameEnd}) {
        heard.clear();
        b->StartRoutine(b->Repeat("1", moment, &heard));
        a->StartRoutine(a->Repeat("2", moment, &heard));
        b->StartRoutine(b->Repeat("3", moment, &heard));
        Step();
        EXPECT_EQ(heard, (Lines{"1", "2", "3"}));
        Step();
        EXPECT_EQ(heard, (Lines{"1", "2", "3", "1", "2", "3"}));
    }
}

TEST_F(FrameTest, GameTimeCanStandStillWhileFramesGoOn) {
    auto worker = SceneObject::Create()->AddComponent<Worker>();
    int game = 0, real = 0, ticks = 0, frames = 0;
    worker->StartRoutine(worker->Sleep(0.1f, false, &game));
    worker->StartRoutine(worker->Sleep(0.1f, true, &real));
    Interval(0.06f).Subscribe(worker, [&](int) { ticks++; });
    EveryFrame().Subscribe(worker, [&](float) { frames++; });
    worker->say = [&](const char* what) { heard.push_back(what); };
    // A frame lasts 0.02 seconds here. At scale 0 five of them still make 0.1 real seconds, enough
    // for the real sleeper, while game time, ticks and physics stand still.
    Time::SetScale(0);
    Step(5);
    EXPECT_EQ(std::tuple(game, real, ticks, frames), std::tuple(0, 1, 0, 5));
    EXPECT_EQ(std::ranges::count(heard, "physics"), 0);
    // Ten frames at half speed make 10 * 0.02 * 0.5 = 0.1 game seconds: the sleeper wakes, one
    // tick falls at 0.06 with the next due at 0.12, and five physics steps fit in.
    Time::SetScale(0.5f);
    Step(10);
    EXPECT_EQ(std::tuple(game, ticks), std::tuple(1, 1));
    EXPECT_EQ(std::ranges::count(heard, "physics"), 5);
    Time::SetScale(1);
    Step(500);  // ticks do not drift
    // 10.1 game seconds in all, divided by 0.06, is 168.3, so 168 ticks; a small delay carried
    // from tick to tick would lose some of them.
    EXPECT_EQ(ticks, int((0.1f + 10) / 0.06f));
}

static Routine Fail(int* reached) {
    ++*reached;
    co_await NextFrame();
    ++*reached;
    throw Error("broken");
}
// An error in an awaited routine comes out of the co_await in the waiting one, where an ordinary
// catch takes it. C++ allows no co_await inside a handler, so the next wait stands after the
// block.
static Routine Try(int* reached, std::string* caught) {
    try {
        co_await Fail(reached);
    } catch (const Error& error) {
        *caught = error.what();
    }
    co_await Until([] { return true; });
    ++*reached;
}

TEST_F(FrameTest, RoutinesEndWithTheirComponentAndTheirErrors) {
    auto worker = SceneObject::Create("it")->AddComponent<Worker>();
    int reached = 0, woken = 0;
    std::string caught;
    worker->StartRoutine(Fail(&reached));
    EXPECT_EQ(reached, 1);
    Step();
    // An error that nobody catches is reported under the component that runs the routine, although
    // Fail is a free function.
    EXPECT_EQ(complaints.Take(), (Lines{"Worker of 'it', routine: broken"}));
    worker->StartRoutine(Try(&reached, &caught));
    Step(3);
    // Fail alone left 2; Try adds two more through Fail and one after its own wait, which makes 5.
    EXPECT_EQ(reached, 5);
    EXPECT_EQ(caught, "broken");

    auto stopped = worker->StartRoutine(worker->Sleep(0.1f, false, &woken));
    auto slept = worker->StartRoutine(worker->Sleep(0.1f, false, &woken));
    // The sleeper that is left adds 1, and its end releases this routine to add 10. Had the
    // stopped one woken too, the sum would be 12.
    worker->StartRoutine(AfterWait(Finished(slept), [&] { woken += 10; }));
    stopped.Stop();
    Run(0.2f);
    EXPECT_EQ(woken, 11);
    auto ended = worker->StartRoutine(worker->Sleep(0.1f, false, &woken));
    // Switching the object off ends its routines for good; switching it on again does not bring
    // them back.
    worker->object.SetActive(false);
    worker->object.SetActive(true);
    EXPECT_FALSE(ended.Running());
    worker->StartRoutine(worker->Sleep(0.1f, false, &woken));
    worker->Destroy();
    // Long enough for both the ended routine and the one of the destroyed component to have woken,
    // so an unchanged 11 speaks for both.
    Run(0.2f);
    EXPECT_EQ(woken, 11);
}

static Routine Count(std::vector<std::string>& log, std::string name, float seconds) {
    log.push_back(name);
    co_await Seconds(seconds);
    log.push_back(name);
}
static Routine Both(std::vector<std::string>& log) {
    co_await Count(log, "first", 0.1f);
    co_await Count(log, "second", 0.1f);
    throw Error("over");
}

TEST_F(FrameTest, RoutinesWaitForEachOther) {
    Lines log;
    auto handle = SceneObject::Create()->AddComponent<Worker>()->StartRoutine(Both(log));
    // The first Count ends at about 0.1 seconds and the second begins straight away, which gives
    // three lines; its closing line and the error of Both fall into the next Run.
    Run(0.15f);
    EXPECT_EQ(log, (std::vector<std::string>{"first", "first", "second"}));
    EXPECT_TRUE(handle.Running());
    Run(0.2f);
    EXPECT_FALSE(handle.Running());
    EXPECT_EQ(complaints.Take(), (Lines{"Worker of '', routine: over"}));
}

TEST_F(FrameTest, InsideAPhysicsStepTheDeltaIsTheSteps) {
    // One second holds 30 whole steps of 0.033, together 0.99. The remaining 0.01 is what
    // StepShare gives as a part of the next step, about 0.3, while the frame deltas still add up
    // to 1.
    Time::SetPhysicsStep(0.033f);
    float inSteps = 0, inFrames = 0;
    EveryPhysicsStep().Subscribe([&] { inSteps += Time::Delta(); });
    EveryFrame().Subscribe([&] { inFrames += Time::Delta(); });
    Run(1);
    EXPECT_EQ(Time::PhysicsStepNumber(), 30);
    EXPECT_NEAR(inSteps, 0.99f, 1e-4f);
    EXPECT_NEAR(inFrames, 1, 1e-4f);
    EXPECT_NEAR(Time::StepShare(), 0.01f / 0.033f, 1e-3f);
}

TEST_F(FrameTest, WhatAStepSpawnsHasStartedBeforeItsFirstContacts) {
    // The recorder is set after AddComponent and "start" is still heard, because OnStart does not
    // run inside that call.
    auto spawn = [&] { SceneObject::Create()->AddComponent<Worker>()->say = say; };
    auto spawner = SceneObject::Create()->AddComponent<Worker>();
    // The spawner itself records nothing. It spawns one worker from its own physics hook, and the
    // phase listener below spawns another after "contacts".
    spawner->say = [&](std::string_view hook) {
        if (hook == "physics" && Time::PhysicsStepNumber() == 1) spawn();
    };
    loop.At(Phase::PhysicsStep, [&] {
        say("contacts");
        if (Time::PhysicsStepNumber() == 1) spawn();
    });
    // Two physics steps in a single frame: the first worker starts before the contacts of step 1,
    // the second at the beginning of step 2, and then both have their physics hook.
    loop.Step(2 * FRAME);
    // Cuts off the frame and late hooks that follow the two steps.
    heard.resize(6);
    EXPECT_EQ(heard, (Lines{"start", "contacts", "start", "physics", "physics", "contacts"}));
}

TEST_F(FrameTest, FocusIsLostAndAPauseComesBeforeTheEnd) {
    struct Leaver : Worker {
        void OnApplicationFocus(bool focused) override { say(focused ? "focused" : "focus lost"); }
        void OnApplicationPause(bool paused) override { say(paused ? "paused" : "resumed"); }
        void OnApplicationQuit() override { say("quit"); }
    };
    auto leaver = SceneObject::Create()->AddComponent<Leaver>();
    leaver->say = say;
    // A disabled component still hears the application hooks, and the second Step shows that each
    // is told once.
    leaver->SetEnabled(false);
    loop.Quit();
    Step(2);
    EXPECT_EQ(heard, (Lines{"focus lost", "paused", "quit"}));
}
