/*
 * Runs state machines written as JSON inside small scenes and checks them by the notes they leave.
 * A machine calls operations on a Diary, which appends to one shared list, and each test takes
 * that list with Noted and compares it. The fixture also collects complaints and fails if one is
 * left at the end, so a test that expects a complaint has to take it. The tests go from events,
 * actions and variables to templates, copies, contacts and finally the messages for machines that
 * are written wrongly.
 */
#include "engine/machines/StateMachine.h"

#include "engine/core/SceneFile.h"
#include "engine/machines/MachineAction.h"
#include "engine/physics/Body.h"
#include "engine/physics/Collider.h"
#include "tests/support/Complaints.h"
#include "tests/support/ContentFolder.h"
#include "tests/support/World.h"

using Notes = std::vector<std::string>;

ENUM(Blade, Dull, Sharp, Hot)

// Writes down what machines do to it.
struct Diary : Component {
    // All diaries share this list, so notes of different objects keep the order in which they were
    // made.
    static inline Notes notes;
    int pages = 10;
    Property<bool> locked;

    void Note(const std::string& text) { notes.push_back(text); }
    void Note(const std::string& text, int times) { notes.insert(notes.end(), times, text); }
    void Note(const std::string& text, const std::string& more) { Note(text + more); }
    void Open() { Note(object.name + " opens"); }
    void Greet(Ref<SceneObject> guest, int times) { Note(guest->name + ToText(times)); }
    // Stands where a machine must not arrive: the error becomes a complaint, which fails the test
    // unless it is taken.
    void Tear() { throw Error("torn"); }
    int Twice(int number) const { return 2 * number; }
    static void Shout(std::string_view text) { notes.push_back(std::string(text) + "!"); }
    Routine Dry(float seconds) {
        co_await Seconds(seconds);
        Note("dry");
    }
};
REFLECT(Diary) {
    FIELD(pages);
    FIELD(locked);
    // The name alone is ambiguous, so each overload is registered with its signature; a call then
    // picks one by its arguments, as ["twice", 2] picks the one that repeats.
    OVERLOAD(Note, void(const std::string&));
    OVERLOAD(Note, void(const std::string&, int));
    OVERLOAD(Note, void(const std::string&, const std::string&));
    OPERATION(Open);
    OPERATION(Greet);
    OPERATION(Tear);
    OPERATION(Twice);
    OPERATION(Shout);
    OPERATION(Dry);
}

// Holds its state until a number is published on knocks, or until the state is left.
struct WaitForKnock : MachineAction {
    // The machine makes its actions from JSON and can't hand them the fixture's subject, so the
    // fixture sets it here before any scene is loaded.
    static inline Subject<int>* knocks = nullptr;
    std::string who;
    Ref<SceneObject> door;

    void OnEnter() override {
        // The name of the door's parent tells whose Lid the reference found, which matters once a
        // machine is copied.
        Diary::notes.push_back(who + " waits" + (door ? " at " + door->Parent()->name : ""));
        // Take(1) lets one knock finish this action once; a later action subscribes for itself.
        knocks->AsStream().Take(1).Subscribe(&Machine(), [this](int) { Finish(); });
    }
    void OnInterrupt() override { Diary::notes.push_back(who + " gives up"); }
};
REFLECT(WaitForKnock) {
    FIELD(who);
    FIELD(door);
}

struct StateMachineTest : World {
    Complaints complaints;
    ContentFolder content;
    Subject<int> knocks;

    // The notes are static and would otherwise carry over from the test before.
    StateMachineTest() {
        Diary::notes.clear();
        WaitForKnock::knocks = &knocks;
    }
    ~StateMachineTest() override { EXPECT_EQ(complaints.Take(), Notes{}); }

    // Takes the scene's objects as JSON, separated by commas, without the list around them.
    void Load(const std::string& objects) {
        content.Write("scenes/Yard.json", R"({ "objects": [ )" + objects + " ] }");
        Scenes::Load("Yard");
    }
    static Ref<StateMachine> MachineOf(const char* name) {
        return Find::ByName(name)->GetComponent<StateMachine>();
    }
    // Makes a Thing with a child Lid, each with a Diary, so that a call without a target lands on
    // Thing and "./Lid" reaches the child.
    Ref<StateMachine> Make(const std::string& machine) {
        Load(R"({ "name": "Thing", "Diary": {}, "StateMachine": )" + machine +
             R"(, "children": [ { "name": "Lid", "Diary": {} } ] })");
        return MachineOf("Thing");
    }
    // Takes the notes and leaves the list empty, so each check covers only what was noted since
    // the one before.
    static Notes Noted() { return std::exchange(Diary::notes, {}); }
};

TEST_F(StateMachineTest, AnEventIsHandledAtOnceAlsoBeforeTheFirstFrame) {
    auto plant = Make(R"({
        "variables": { "isWatered": false }, "start": "Withered", "events": [ "Skip" ],
        "anywhere": { "Rain": "Growing" },
        "states": {
            "Growing": { "do": [ { "set": "isWatered", "to": true }, { "wait": 1.5 } ], "then": "Grown",
                         "on": { "Rain": null } },
            "Withered": { "do": { "call": "Note", "with": "thirsty" }, "on": { "Fire": "Grown" } },
            "Grown": { "do": "./Lid.Open", "final": true } } })");
    // Events come from the list, from anywhere and from single states, and Rain is named once
    // though it stands in two places.
    EXPECT_THAT(plant->Events(), testing::UnorderedElementsAre("Skip", "Rain", "Fire"));
    EXPECT_TRUE(plant->HasGlobalTransition("Rain"));
    EXPECT_FALSE(plant->HasGlobalTransition("Fire"));

    // No step has run yet, so the start state is entered first, which notes "thirsty", and only
    // then is Rain handled.
    plant->SendEvent("Rain");
    EXPECT_EQ(Noted(), Notes{"thirsty"});
    EXPECT_TRUE(plant->Get<bool>("isWatered"));
    Run(1.4f);
    // Growing answers Rain with null, which outweighs the transition from anywhere; Fire belongs
    // to Withered, and nobody knows Snow.
    for (auto event : {"Rain", "Fire", "Snow"}) plant->SendEvent(event);
    EXPECT_EQ(plant->State(), "Growing");
    // Together 1.6 seconds have passed, so the wait of 1.5 is over and Growing has gone on to
    // Grown.
    Run(0.2f);
    // Grown is final, so even the transition from anywhere no longer leaves it.
    plant->SendEvent("Rain");
    EXPECT_EQ(plant->State(), "Grown");
    EXPECT_EQ(Noted(), Notes{"Lid opens"});
}

TEST_F(StateMachineTest, ActionsCallReadSetAndBranch) {
    // Each case is the action list of the state Begin, with the notes that it has to leave. "end"
    // among them means that the machine went to End, by "go" or by sending Stop, and so skipped
    // what follows. For example, pages starts at 10, adding -3 makes 7, "get" puts that into
    // count, and Greet with "." notes "Thing7". A "call" of Dry starts the routine and goes on at
    // once, so "Thing opens" comes before "dry", while "await" turns the two round.
    struct Case {
        const char* actions;
        Notes notes;
    } cases[] = {
        {R"({ "call": "Greet", "with": ["./Lid", "$count"] }, { "call": "$lid.Greet", "with": ["$lid", 4] })",
         {"Lid3", "Lid4"}},
        {R"({ "call": "Diary.Shout", "with": "$word" }, "Diary.Open", "$nobody.Open")",
         {"ink!", "Thing opens"}},
        {R"({ "call": "Twice", "with": 4, "into": "count" }, { "if": "count", "is": 8, "call": "Open" })",
         {"Thing opens"}},
        {R"({ "add": -3, "to": "./Lid.pages" }, { "get": "$lid.pages", "into": "count" },
            { "call": "Greet", "with": [".", "$count"] })",
         {"Thing7"}},
        {R"({ "call": "Note", "with": ["twice", 2] }, { "call": "Note", "with": ["once"] },
            { "call": "Note", "with": ["to", "gether"] })",
         {"twice", "twice", "once", "together"}},
        {R"({ "set": "./Lid.position", "to": "$spot" }, { "if": "./Lid.position", "is": [1, 2, 3], "call": "Open" })",
         {"Thing opens"}},
        {R"({ "if": "locked", "go": "End" }, "Open", { "set": "locked", "to": true }, { "if": "locked", "go": "End" },
            "Open")",
         {"Thing opens", "end"}},
        {R"({ "set": "./Lid:Diary.enabled", "to": false }, { "unless": "./Lid:Diary.enabled", "go": "End" })",
         {"end"}},
        {R"({ "if": "count", "above": 3, "call": "Tear" }, { "if": "count", "below": 3, "call": "Tear" },
            { "unless": "count", "atMost": 3, "call": "Tear" }, { "if": "count", "atLeast": 3, "go": "End" })",
         {"end"}},
        {R"({ "if": "tools", "has": "Dull", "call": "Tear" }, { "if": "tools", "has": "Hot", "go": "End" })",
         {"end"}},
        {R"({ "if": "nobody", "call": "Tear" }, { "if": "lid", "is": "./Lid", "send": "Stop" }, "Tear")",
         {"end"}},
        {R"({ "call": "Dry", "with": 0.1 }, "Open")", {"Thing opens", "dry"}},
        {R"({ "await": "Dry", "with": 0.1 }, "Open")", {"dry", "Thing opens"}},
        {R"({ "until": "./Lid.pages", "below": 10 }, "Tear")", {}},
    };
    for (auto& one : cases) {
        // The variables give the cases their ground: count is 3, so "above" and "below" 3 both
        // fail while "atLeast" 3 holds, and a call on nobody, which is null, is passed over
        // without a complaint.
        Make(R"({ "variables": { "count": 3, "word": "ink", "spot": [1, 2, 3], "tools": [ "Sharp", "Hot" ],
                                 "lid": { "object": "./Lid" }, "nobody": null },
                  "anywhere": { "Stop": "End" },
                  "states": { "Begin": { "do": [ )" +
             std::string(one.actions) + R"( ] },
                              "End": { "do": { "call": "Note", "with": "end" } } } })");
        // Outlasts the 0.1 seconds of Dry. In the last case pages stays at 10 and is never below
        // it, so "until" goes on holding back Tear.
        Run(0.3f);
        EXPECT_EQ(Noted(), one.notes) << one.actions;
        // Taken in each round, so that a complaint is reported with the actions that caused it.
        EXPECT_EQ(complaints.Take(), Notes{}) << one.actions;
    }
}

TEST_F(StateMachineTest, AnAnswerActsWithoutLeavingTheState) {
    auto rock = Make(R"({ "variables": { "hits": 0 },
        "anywhere": { "Hit": [ { "add": 1, "to": "hits" }, { "if": "hits", "atLeast": 3, "go": "Broken" }, "Open" ] },
        "states": { "Whole": { "do": [ { "wait": 1 }, "./Lid.Open" ] }, "Broken": {} } })");
    Run(0.6f);
    rock->SendEvent("Hit");
    // The wait of 1 second ends at 1.2 seconds in all, although a Hit came at 0.6: the answer did
    // not start the state again.
    Run(0.6f);
    // The second Hit makes hits 2 and opens; the third makes it 3 and goes to Broken, which skips
    // the "Open" behind it. That is why Thing opens twice and not three times.
    rock->SendEvent("Hit");
    rock->SendEvent("Hit");
    EXPECT_EQ(rock->State(), "Broken");
    EXPECT_EQ(Noted(), (Notes{"Thing opens", "Lid opens", "Thing opens"}));
}

TEST_F(StateMachineTest, AnEventIsAnsweredOnlyIfItWouldChangeSomething) {
    auto lamp = Make(R"({ "variables": { "isFilled": false }, "states": { "Dark": {}, "Lit": {} },
        "anywhere": { "Light": "Lit", "Spark": [ { "if": "isFilled", "go": "Lit" } ], "Knock": ["Open"], "Rain": [] } })");
    // Keeps the events that the machine would answer now, in the order of this list, without
    // sending any of them.
    auto answered = [&] {
        Notes events{"Light", "Spark", "Knock", "Rain", "Snow"};
        std::erase_if(events, [&](auto& event) { return !lamp->Answers(event); });
        return events;
    };
    // Spark hangs on isFilled, Rain has an empty answer, and Snow is unknown.
    EXPECT_EQ(answered(), (Notes{"Light", "Knock"}));
    lamp->Set("isFilled", true);
    EXPECT_EQ(answered(), (Notes{"Light", "Spark", "Knock"}));
    lamp->SendEvent("Spark");
    // In Lit, both Light and Spark would only lead to the state that the machine is already in.
    EXPECT_EQ(answered(), Notes{"Knock"});
}

TEST_F(StateMachineTest, TheGameReadsAndWritesVariablesInItsOwnTypes) {
    auto machine =
        Make(R"({ "variables": { "accepted": [ "Sharp" ], "used": [], "effect": null, "pull": 0.5 } })");
    // The JSON holds names, which are read as values of the enum; written back from the enum, they
    // read as names again.
    EXPECT_EQ(machine->Get<std::vector<Blade>>("accepted"), std::vector{Blade::Sharp});
    machine->Set("used", std::vector{Blade::Hot, Blade::Dull});
    EXPECT_EQ(machine->Get<Notes>("used"), (Notes{"Hot", "Dull"}));

    auto diary = machine->GetComponent<Diary>();
    machine->Set("effect", diary);
    EXPECT_EQ(machine->Get<Ref<Diary>>("effect"), diary);
    // One variable holds the component, and asking for a SceneObject gives the object it sits on.
    EXPECT_EQ(machine->Get<Ref<SceneObject>>("effect"), Find::ByName("Thing"));

    // A whole number goes into a variable that began as 0.5 and is read as a float.
    machine->Set("pull", 2);
    EXPECT_EQ(machine->Get<float>("pull"), 2);
    // Setting an unknown variable must not create it, so the Get below falls back to true.
    machine->Set("missing", false);
    EXPECT_FALSE(machine->HasVariable("missing"));
    EXPECT_TRUE(machine->Get("missing", true));
}

TEST_F(StateMachineTest, ASceneChangesAndTiesTheThingsThatItPlaces) {
    // The template leaves "also" null; a placed lever can tie it to a thing of its scene, and one
    // that doesn't just skips the call.
    content.Write("Lever.json", R"({
        "StateMachine": { "variables": { "word": "click", "also": null },
            "states": { "Up": { "on": { "Pull": "Down" } },
                        "Down": { "do": [ { "call": "./Rod.Note", "with": "$word" }, "$also.Open" ] } } },
        "children": [ { "name": "Rod", "Diary": {} } ] })");
    // Left changes the word, ties "also" to Book and lifts the Gate on entering Down, while Right
    // keeps what the template says. The Gate watches Right, so pulling Left alone must not open
    // it.
    Load(R"(
        { "template": "Lever", "name": "Left",
          "StateMachine": { "variables": { "word": "clack", "also": "Book" }, "when": { "Down": "Gate.Lift" } } },
        { "template": "Lever", "name": "Right" },
        { "name": "Book", "Diary": {} },
        { "name": "Gate", "StateMachine": { "variables": { "lifts": 0 },
            "anywhere": { "Lift": [ { "add": 1, "to": "lifts" } ] },
            "states": { "Shut": { "do": { "until": "Right.State", "is": "Down" }, "then": "Open" },
                        "Open": { "do": { "set": "Left.word", "to": "done" } } } } })");
    MachineOf("Left")->SendEvent("Pull");
    // The word is the changed one, and "Book" was resolved to the object of that name.
    EXPECT_EQ(Noted(), (Notes{"clack", "Book opens"}));
    Step();
    EXPECT_EQ(MachineOf("Gate")->State(), "Shut");

    // Left is already in Down, which has no answer to Pull, so only Right moves. Its Down lets the
    // Gate go on to Open, which writes "done" into Left, and lifts stays at the 1 that came from
    // Left.
    StateMachine::Broadcast("Pull");
    Step();
    EXPECT_EQ(Noted(), Notes{"click"});
    EXPECT_EQ(MachineOf("Gate")->Get<int>("lifts"), 1);
    EXPECT_EQ(MachineOf("Left")->Get<std::string>("word"), "done");
}

TEST_F(StateMachineTest, AnActionOfTheGameHoldsItsStateUntilItFinishes) {
    auto original = Make(R"({ "variables": { "guest": "Ann" }, "anywhere": { "Leave": "Gone" }, "states": {
        "Outside": { "do": [ { "WaitForKnock": { "who": "$guest", "door": "./Lid" } }, "./Lid.Open",
                             { "WaitForKnock": "Bob" }, "Tear" ] },
        "Gone": {} } })");
    // Copied and destroyed before any step, so the original never enters Outside and leaves no
    // note.
    auto copy = SceneObject::Instantiate(original->object)->GetComponent<StateMachine>();
    original->object.DestroyNow();
    copy->object.name = "Copy";
    // Set before the copy's first step, so "$guest" must be read when the action starts, not when
    // the machine is made.
    copy->Set("guest", "Eve");
    Step(3);
    // The door leads to the Lid of the copy, since its parent has the new name.
    EXPECT_EQ(Noted(), Notes{"Eve waits at Copy"});
    // One knock finishes one action: Bob begins to wait during this very knock and must not take
    // it for his own, or Tear would follow.
    knocks.Publish(1);
    EXPECT_EQ(Noted(), (Notes{"Lid opens", "Bob waits"}));
    copy->SendEvent("Leave");
    // Bob's action was interrupted, so this knock must not finish it and let Tear run.
    knocks.Publish(1);
    Step();
    EXPECT_EQ(Noted(), Notes{"Bob gives up"});
}

TEST_F(StateMachineTest, AMachineIsAddedInPlayFromATemplate) {
    content.Write("Bubble.machine", R"({ "name": "Drift", "anywhere": { "Wind": "Blown" },
                                         "states": { "Still": {}, "Blown": { "do": "./Lid.Open" } } })");
    // An object can carry two machines; this one is empty and has no template, so it serves to
    // tell them apart.
    auto own = Make("{}");
    auto added = own->object.AddComponent<StateMachine>();
    // The machine comes without JSON of its own, and the event right after it is handled without a
    // step between.
    added->SetTemplate(Resources::Load<MachineTemplate>("Bubble"));
    added->SendEvent("Wind");
    EXPECT_EQ(Noted(), Notes{"Lid opens"});
    EXPECT_EQ(StateMachine::Named(own->object, "Drift"), added);
    EXPECT_TRUE(added->IsFromTemplate());
    EXPECT_FALSE(own->IsFromTemplate());

    // "when" adds to what the template does on entering Blown: the Lid opens first, then Thing.
    auto placed = Make(R"({ "template": "Bubble", "when": { "Blown": "Open" } })");
    placed->SendEvent("Wind");
    EXPECT_EQ(Noted(), (Notes{"Lid opens", "Thing opens"}));
    EXPECT_EQ(placed->name, "Drift");
}

TEST_F(StateMachineTest, ADisabledMachineHearsNothingAndThenGoesOnOrRestarts) {
    auto machine =
        Make(R"({ "states": { "A": { "on": { "Next": "B" } }, "B": { "on": { "Next": "C" } }, "C": {} } })");
    machine->SendEvent("Next");
    machine->SetEnabled(false);
    // Sent to a disabled machine, this Next is lost and not kept for later, so the state is still
    // B and not C.
    machine->SendEvent("Next");
    machine->SetEnabled(true);
    EXPECT_EQ(machine->State(), "B");

    // Now switching the whole object off and on begins again at the start state.
    machine->restartOnEnable = true;
    machine->object.SetActive(false);
    machine->object.SetActive(true);
    EXPECT_EQ(machine->State(), "A");
}

TEST_F(StateMachineTest, ContactsAreEventsByTag) {
    // The trigger lies at the origin, and both visitors begin outside it. Hero's collider sits on
    // a child without a tag, so the tag and the name in the event have to come from the object
    // with the Body.
    Load(R"(
        { "name": "Plate", "Diary": {}, "BoxCollider": { "isTrigger": true }, "StateMachine": {
            "variables": { "other": null },
            "anywhere": { "TriggerEnter:Player": [ { "call": "Greet", "with": ["$other", 1] } ], "TriggerExit": [ "Open" ] } } },
        { "name": "Goat", "position": [9, 0, 0], "Body": { "isKinematic": true }, "BoxCollider": {} },
        { "name": "Hero", "tag": "Player", "position": [-9, 0, 0], "Body": { "isKinematic": true },
          "children": [ { "name": "Foot", "BoxCollider": {} } ] })");
    for (auto name : {"Goat", "Hero"}) {
        // At 0 the visitor is inside the trigger and at 20 it is out again; the run between them
        // gives physics time to notice.
        for (float x : {0.f, 20.f}) {
            Find::ByName(name)->transform.SetPosition({x, 0, 0});
            Run(0.2f);
        }
    }
    // Goat has no Player tag, so only its leaving is answered; Hero causes both notes.
    EXPECT_EQ(Noted(), (Notes{"Plate opens", "Hero1", "Plate opens"}));
}

TEST_F(StateMachineTest, AFailingActionAndACircleAreReportedAndTheGameGoesOn) {
    auto machine = Make(R"({ "anywhere": { "Spin": "B" },
        "states": { "A": { "do": [ "Tear", "Open" ] }, "B": { "then": "C" }, "C": { "do": { "send": "Spin" }, "then": "B" } } })");
    Step();
    EXPECT_EQ(complaints.Take(), Notes{"StateMachine of 'Thing', A: torn"});
    // The list goes on after the action that failed.
    EXPECT_EQ(Noted(), Notes{"Thing opens"});
    // B leads to C at once, and C sends Spin, which leads to B again. No step passes in this
    // circle, so it has to be broken off for SendEvent to return.
    machine->SendEvent("Spin");
    EXPECT_THAT(complaints.Take(), testing::ElementsAre(testing::HasSubstr("goes round in a circle")));
}

TEST_F(StateMachineTest, WhatDoesNotExistIsReportedWhenTheFileIsRead) {
    // This door is valid by itself: key is null, so nobody can tell yet whether it has a Turn.
    // Only the case that ties key to "." makes that call wrong.
    content.Write("Door.json", R"({ "name": "Door", "Diary": {}, "StateMachine": {
        "variables": { "turns": 1, "key": null }, "states": { "Shut": { "do": "$key.Turn" } } } })");
    // Each case lays its changes over the door, and its complaint is the path to the faulty place
    // with the reason. A variable's type comes from its first value: turns began as 1, so 2.5 is
    // refused.
    struct Case {
        const char *changes, *complaint;
    } cases[] = {
        {R"("start": "Ajar")", ".start: there is no state \"Ajar\""},
        {R"("anywhere": { "Kick": "Ajar" })", ".anywhere.Kick: there is no state \"Ajar\""},
        {R"("anywhere": { "Kick": [ { "wait": 1 } ] })", ".anywhere.Kick[0]: an answer cannot wait"},
        {R"("states": { "Ajar": { "than": "Shut" } })", ".states.Ajar.than: unknown member of a state"},
        {R"("stats": {})", ".stats: unknown member of a machine"},
        {R"("template": "Window")", ": there is no machine template \"Window\""},
        {R"("variables": { "turn": 2 })", ".variables.turn: the machine has no such variable"},
        {R"("variables": { "turns": 2.5 })", ".variables.turns: the variable holds whole numbers"},
        {R"("variables": { "key": "." })", ": 'Door' has no Turn"},
        {R"("when": { "Shut": "Wall.Open" })", ".when.Shut[0]: there is no target \"Wall\""},
        {R"("when": { "Shut": [ "Open", "Close" ] })", ".when.Shut[1]: 'Door' has no Close"},
        {R"("when": { "Shut": { "send": "Kick", "to": "Door" } })", ".when.Shut[0]: 'Door' has no Kick"},
        {R"("when": { "Shut": { "call": "Twice", "with": "two" } })", ".when.Shut[0]: expected a number"},
        {R"("when": { "Shut": { "call": "Twice", "with": "$key" } })", ".when.Shut[0]: expected a value"},
        {R"("when": { "Shut": { "call": "Open", "with": 1 } })",
         ".when.Shut[0]: too many arguments for Open"},
        {R"("when": { "Shut": { "call": "Note", "width": 1 } })", ".when.Shut[0]: \"width\" does not belong"},
        {R"("when": { "Shut": { "await": "Open" } })", ".when.Shut[0]: Open is no routine"},
        {R"("when": { "Shut": { "wait": "$time" } })", ".when.Shut[0]: there is no variable time"},
        {R"("when": { "Shut": { "Diary": {} } })", ".when.Shut[0]: there is no action Diary"},
    };
    for (auto& one : cases) {
        auto text = R"({ "template": "Door", "StateMachine": { )" + std::string(one.changes) + " } }";
        // Reading alone must find the fault; no scene is loaded and no machine runs.
        SceneFile::Read(*Json::Parse(text), "Yard");
        // Exactly one complaint may come, and it begins with the file, the object and the
        // component.
        EXPECT_THAT(complaints.Take(), testing::ElementsAre(testing::StartsWith("Yard: Door: StateMachine" +
                                                                                std::string(one.complaint))));
    }
}
