/*
 * Tries out each pencil on a bare test ground: where strokes land, what they trigger, how they are
 * undone, when they close and how they combine. Draw adds a stroke to the current drawing and
 * leaves it open for more, Done finishes what was drawn, and Cast does both for a single stroke.
 * Things made by PutThing count the events that reach them, and Run or Step lets time pass before
 * the effects are checked. Loops over several pencils share one world, so each round has to clear
 * away its things and wait until its drawings are gone.
 */
#include "engine/machines/StateMachine.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/physics/Body.h"
#include "game/pencils/BubbleDrawing.h"
#include "game/pencils/ComboDrawing.h"
#include "game/pencils/EggDrawing.h"
#include "game/pencils/LodestoneDrawing.h"
#include "game/pencils/Nest.h"
#include "game/pencils/WindDrawing.h"
#include "game/pencils/WireDrawing.h"
#include "game/pencils/things/FlowerPot.h"
#include "game/pencils/things/Interactable.h"
#include "game/pencils/things/InteractableData.h"
#include "tests/support/DrawingGround.h"
#include "tests/support/World.h"

struct PencilsTest : World, DrawingGround {
    using enum DrawingType;

    // Counts the event, and may know another one.
    Ref<StateMachine> PutThing(Vector2 place, const std::string& event, const std::string& known = "") {
        auto thing = SceneObject::Create("Thing");
        thing->layer = LayerConstants::Interactable;
        thing->transform.SetPosition(At(place));
        thing->AddComponent<SphereCollider>()->SetRadius(4);
        auto source = std::make_shared<MachineTemplate>();
        // The machine has one state and reacts "anywhere", so it counts in whatever state it is.
        // For the event "LeafInteractionEvent" each arrival adds 1 to "count". The known event is
        // merely declared, without a reaction, so it leaves the count alone.
        source->content = *Json::Parse(R"({ "variables": { "count": 0 }, "states": { "Waiting": {} },
            "events": [")" + known + R"("], "anywhere": { ")" +
                                       event + R"(": [{ "add": 1, "to": "count" }] } })");
        auto machine = thing->AddComponent<StateMachine>();
        machine->SetTemplate(source);
        auto data = thing->AddComponent<InteractableData>();
        data->mainFSM = machine;
        thing->AddComponent<Interactable>()->fsmData = data;
        return machine;
    }

    // What the manager does with overlapping drawings, for combinations that no two pencils make.
    Ref<ComboDrawing> Combine(DrawingType type, std::vector<Ref<WorldDrawing>> members) {
        // The members are completed and taken from the manager's current drawings first, so that
        // it does not combine or activate them on its own.
        for (auto& member : members) {
            member->Complete();
            manager->RemoveFromCurrentDrawings(member);
        }
        Step();
        auto combination = manager->NewComboDrawingOfType(type);
        // The members have to be in place before the details are applied, since these change the
        // members themselves.
        combination->drawingsInCombination = members;
        combination->ApplyCombinationDetails();
        manager->ActivateCurrentWorldDrawings();
        return combination;
    }
};

TEST_F(PencilsTest, AStrokeLandsWhereItWasSeenAndActsOnce) {
    for (auto [pencil, event] : {std::pair{Fire, "FireInteractionEvent"},
                                 {Leaf, "LeafInteractionEvent"},
                                 {Rain, "RainInteractionEvent"},
                                 {Wind, "WindInteractionEvent"}}) {
        SCOPED_TRACE(event);
        // The second thing lies 30 to the side, far outside the circle of radius 4, and shows that
        // the effect does not spread.
        auto under = PutThing({10, 6}, event), aside = PutThing({-20, 6}, event);
        auto drawing = Cast(pencil, Round({10, 6}, 4));
        ASSERT_TRUE(drawing);
        auto eye = camera->GetComponent<Camera>();
        // Measured in pixels, as the drawing may lie at another depth than the ground point and
        // still be seen in the same place.
        EXPECT_LT(Distance(eye->WorldToScreen(drawing->transform.Position()).XY(),
                           eye->WorldToScreen(At({10, 6})).XY()),
                  25);
        // A circle of radius 4 is 8 across; 7.0 to 9.6 leaves room for the width of the line.
        EXPECT_NEAR(drawing->effectBoundsInst->GetComponent<BoxCollider>()->Size().x, 8.3f, 1.3f);
        // Longer than these drawings last, so a second effect at any time in their life would show
        // in the count.
        Run(5.5f);
        EXPECT_EQ(under->Get<int>("count"), 1);
        EXPECT_EQ(aside->Get<int>("count"), 0);
        EXPECT_FALSE(drawing);
        under->object.Destroy();
    }
}

TEST_F(PencilsTest, AStraightStrokeReachesTheSideThatItIsDrawnOn) {
    const std::pair<const char*, Way> CASES[] = {{"level on the front", Straight({-15, 0}, {-9, 0})},
                                                 {"upright on the side", Straight({-9, 5}, {-9, 13})}};
    for (auto [pencil, event] : {std::pair{Ice, "IceInteractionEvent"}, {Leaf, "LeafInteractionEvent"}})
        for (auto& [name, way] : CASES) {
            auto crate = PutThing({-12, 0}, event);
            // The ground's coordinates are turned by 50 degrees against the world, so this sets
            // the crate square to the strokes.
            crate->transform.SetRotation(Quaternion::Euler(0, 50, 0));
            // The box reaches from -4 to 4 in depth. The upright stroke has ground points from 5
            // to 13, behind the crate, so it meets the crate only by being seen in front of its
            // side.
            crate->object.AddComponent<BoxCollider>()->SetSize({8, 20, 8});
            Step();
            Cast(pencil, way);
            EXPECT_EQ(crate->Get<int>("count"), 1) << ToText(pencil) << ", " << name;
            crate->object.Destroy();
            Run(7);
        }
}

TEST_F(PencilsTest, APencilThatIsTakenUpRightAfterTheTickGoesOnDrawing) {
    // The same pencil is tried as well as another one, since a new fire must not be taken for the
    // finished one.
    for (auto next : {Leaf, Fire}) {
        SCOPED_TRACE(ToText(next));
        auto fire = Draw(Fire, Straight({-12, 0}, {-2, 0}));
        manager->CompleteCurrentDrawing();
        // No time passes between completing and starting, so both drawings are pending when the
        // next frame comes.
        manager->StartWorldDrawing(next);
        Run(0.1f);
        EXPECT_TRUE(fire->drawingActive);
        ASSERT_TRUE(manager->currentDrawing);
        EXPECT_EQ(manager->currentDrawing->drawingType, next);
        // The activation of the first drawing must not complete the new one along with it.
        EXPECT_FALSE(manager->currentDrawing->completed);
        EXPECT_TRUE(Draw(next, Straight({2, 0}, {12, 0}))->HasDrawing());
        Done();
    }
}

TEST_F(PencilsTest, LinesRememberWhatTheyWereDrawnOverAndUndoTakesWholeStrokes) {
    auto thing = PutThing({0, 0}, "LeafInteractionEvent");
    auto leaf = Draw(Leaf, Straight({-12, 0}, {12, 0}));
    // One entry per line of the stroke. Equal neighbours are then merged, so false, false, true,
    // true, false becomes false, true, false: the stroke enters the thing once and leaves it once.
    std::vector<bool> tagged;
    for (auto& line : leaf->lines) tagged.push_back(line->interactionObject.Get() == &thing->object);
    tagged.erase(std::unique(tagged.begin(), tagged.end()), tagged.end());
    EXPECT_EQ(tagged, (std::vector{false, true, false}));

    // The index of the second stroke's first line, and also the count to which undo has to return.
    size_t first = leaf->lines.size();
    Draw(Leaf, Straight({-12, -15}, {12, 30}));
    // The stroke runs away from the camera, and its far end is drawn thicker than its near end.
    EXPECT_GT(leaf->lines.back()->thickness, leaf->lines[first]->thickness * 1.3f);
    EXPECT_EQ(leaf->Undo(), UndoResult::LineRemoved);
    EXPECT_EQ(leaf->lines.size(), first);
    // Taking back the last stroke has a result of its own, and a further undo finds nothing to
    // remove.
    EXPECT_EQ(leaf->Undo(), UndoResult::FinalLineRemoved);
    EXPECT_EQ(leaf->Undo(), UndoResult::UndoFailed);
}

// A stroke changes its width all the time where the ground falls away, and each change is a line of its own.
TEST_F(PencilsTest, FiftyStrokesUpAndDownDoNotRunDry) {
    // One unbroken path of 1000 points: even strokes run from -20 to 18, odd ones back from 20 to
    // -18, each 1 further to the right.
    Way shading;
    for (int stroke = 0; stroke < 50; stroke++)
        for (int step = 0; step < 20; step++)
            shading.push_back(
                {-25 + float(stroke), stroke % 2 ? 20.0f - 2 * float(step) : -20.0f + 2 * float(step)});
    for (auto pencil : {Fire, Ice}) EXPECT_FALSE(Draw(pencil, shading)->TooManyVerts()) << ToText(pencil);
}

TEST_F(PencilsTest, AScribbleThatFillsItsDrawingIsTakenBackLikeAnyStroke) {
    Way scribble;
    // The two sines have different periods, so the path keeps crossing itself within 25 by 14
    // until the drawing is full.
    for (int i = 0; i < 6000; i++)
        scribble.push_back({25 * std::sin(0.31f * float(i)), 14 * std::sin(0.043f * float(i))});
    for (auto pencil : {Fire, Wind}) {
        SCOPED_TRACE(ToText(pencil));
        auto drawing = Draw(pencil, Straight({-5, 0}, {5, 0}));
        size_t before = drawing->lines.size();
        Draw(pencil, scribble);
        ASSERT_TRUE(drawing->TooManyVerts());
        Draw(pencil, Straight({-5, 5}, {5, 5}));  // has no room
        // One undo has to bring back the first stroke alone: the stroke that found no room must
        // not use up a step of its own.
        manager->UndoCurrentDrawing(true);
        EXPECT_EQ(drawing->lines.size(), before);
        Draw(pencil, Straight({-5, 5}, {5, 5}));
        // Undo has to give back the room as well, or this stroke would add no lines.
        EXPECT_GT(drawing->lines.size(), before);
        // Two strokes are left, the first and the one just drawn; without them the drawing itself
        // goes.
        for (int stroke = 0; stroke < 2; stroke++) manager->UndoCurrentDrawing(true);
        Step();
        EXPECT_FALSE(drawing);
    }
}

TEST_F(PencilsTest, UndoInTheMiddleOfAStrokeLeavesItAlone) {
    auto fire = Draw(Fire, Straight({-12, 0}, {-2, 0}));
    size_t first = fire->lines.size();
    Vector2 start = camera->GetComponent<Camera>()->WorldToScreen(At({2, 0})).XY();
    // The value 0 puts the finger down and the others move it. An undo follows each touch while
    // the finger is still on the screen.
    for (float x : {0.0f, 40.0f, 80.0f, 120.0f}) {
        Input::Feed({.kind = x ? Input::Happening::TouchMove : Input::Happening::TouchDown,
                     .position = start + Vector2{x, 0}});
        Pass(0.02f);
        manager->UndoCurrentDrawing(true);
    }
    Input::Feed({.kind = Input::Happening::TouchUp, .position = start + Vector2{120, 0}});
    Pass(0.04f);
    EXPECT_GT(fire->lines.size(), first);
    // With the finger lifted the stroke counts as a whole, and one undo takes it and spares the
    // earlier one.
    manager->UndoCurrentDrawing(true);
    EXPECT_EQ(fire->lines.size(), first);
}

TEST_F(PencilsTest, StrokesApartBecomeDrawingsOfTheirOwnButNoStrokeComesApart) {
    // This long stroke changes its thickness on the way and so consists of many lines, which still
    // have to end up in one drawing.
    Draw(Fire, Straight({-25, -12}, {-5, 30}));
    Draw(Fire, Straight({15, 0}, {25, 0}));
    Done();
    auto fires = Find::All<WorldDrawing>();
    ASSERT_EQ(fires.size(), 2u);
    for (auto& fire : fires) {
        EXPECT_TRUE(fire->drawingActive);
        EXPECT_NEAR(fire->transform.Position().y, 0, 1);
    }
}

TEST_F(PencilsTest, FireBurnsOnTheFlowerOverWhichItIsSeen) {
    auto pot = Put("Things/FlowerPot", {0, 5}), nearer = Put("Things/FlowerPot", {3, -9});
    nearer->GetComponent<FlowerPot>()->currentFlower = FlowerList::Frostflower;  // fire would wither it
    Step();
    auto flower = pot->GetComponent<FlowerPot>()->currentFlowerObj;
    // The spot aimed at lies 4 above the flower's own position.
    Vector3 face = flower->transform.Position() + Vector3::Up * 4, eye = camera->transform.Position();
    // Lengthens the line from the eye through that spot until its height is 0. With the eye at 50
    // and the spot at 10 the factor is 50 / 40 = 1.25, and 50 - 1.25 * 40 = 0.
    Vector3 behind = eye + (face - eye) * (eye.y / (eye.y - face.y));  // on the ground
    // Turns the world position back into the ground's own coordinates, which is what Round
    // expects.
    Vector3 place = Quaternion::Euler(0, -50, 0) * (behind - middle);
    Cast(Fire, Round({place.x, place.z}, 3));
    EXPECT_EQ(flower->GetComponent<StateMachine>()->State(), "Lit");
}

TEST_F(PencilsTest, WhatCannotWorkGoesQuietly) {
    for (auto pencil : {Bubble, Egg, Lodestone, Rain, Wire}) {  // open, over bare ground, without a terminal
        auto drawing = Cast(pencil, Round({0, 5}, 9, 0.8f));
        Run(1.2f);
        EXPECT_FALSE(drawing) << ToText(pencil);
    }
    for (auto pencil : {Rain, Wind, Leaf, Bubble, Fire, Lodestone, Egg, Wire, Ice}) {
        Cast(pencil, {{0, 0}});              // a dot
        manager->StartWorldDrawing(pencil);  // not even that
        Step();
        Done();
        Run(7);
        EXPECT_TRUE(Find::All<WorldDrawing>().empty()) << ToText(pencil);
    }
    // Destroyed at once and not at the end of a frame, so that already the first stroke finds no
    // ground.
    ground->DestroyNow();
    for (auto pencil : {Wind, Fire, Bubble, Lodestone, Egg, Wire})
        EXPECT_FALSE(Cast(pencil, Round({0, 0}, 5))) << ToText(pencil);
}

TEST_F(PencilsTest, ALineIsClosedWhenItsEndsAreSeenToTouch) {
    // The added point lies far outside the ring, so the path's first point is nowhere near its
    // last one and the loop has to be found within the stroke.
    Way six = Round({0, 0}, 5, 0.99f);
    six.insert(six.begin(), {1.5f, 16});
    // The third argument of Round is the share of a turn, negative for the other direction. At
    // radius 5 a share of 0.985 leaves a gap of about 0.5, which counts as closed, while 0.93
    // leaves about 2.2, which does not.
    const std::tuple<const char*, Way, bool> CASES[] = {
        {"a ring that just meets", Round({0, 0}, 5, 0.985f), true},
        {"the other way round", Round({0, 0}, 5, -0.985f), true},
        {"a six", six, true},
        {"a gap", Round({0, 0}, 5, 0.93f), false},
        {"a horseshoe", Round({0, 0}, 5, 0.8f), false},
        {"a tall U", {{-3, 20}, {-3, 5}, {-3, -8}, {3, -8}, {3, 5}, {3, 20}}, false},
        {"a Z", {{-6, 8}, {6, 8}, {-6, -8}, {6, -8}}, false},
        {"a line", Straight({-8, -3}, {8, 3}), false}};
    // Counted before the first stroke, to be compared when the last drawing has had time to go.
    size_t before = Find::All<Component>().size();
    for (auto pencil : {Bubble, Egg, Lodestone})
        for (auto& [name, way, closed] : CASES) {
            auto drawing = Cast(pencil, way);
            // By then an open line has gone, while a closed one still stands.
            Run(1.2f);
            EXPECT_EQ(bool(drawing), closed) << ToText(pencil) << ", " << name;
            Run(6);
        }
    Run(6);
    EXPECT_EQ(Find::All<Component>().size(), before) << "nothing is left behind";
}

TEST_F(PencilsTest, TwoArcsMakeARing) {
    // Half a turn one way and half a turn the other way meet at both ends; neither arc is closed
    // by itself.
    Draw(Bubble, Round({0, 0}, 5, 0.5f));
    Cast(Bubble, Round({0, 0}, 5, -0.5f));
    EXPECT_TRUE(Find::First<BubbleDrawing>() && Find::First<BubbleDrawing>()->drawingActive);
}

TEST_F(PencilsTest, OfARingAndAnOpenStrokeOnlyTheRingWorks) {
    for (auto pencil : {Bubble, Lodestone}) {
        Draw(pencil, Round({-15, 0}, 4));
        Cast(pencil, Straight({12, 0}, {20, 6}));
        auto left = Find::All<WorldDrawing>();
        // The open stroke must neither survive on its own nor spoil the ring that was drawn with
        // it.
        ASSERT_EQ(left.size(), 1u) << ToText(pencil);
        EXPECT_TRUE(left[0]->IsClosedLoop());
        Run(8);
    }
}

TEST_F(PencilsTest, ABossBubbleIsLeftToItsLevel) {
    auto object = SceneObject::Create("Boss bubble");
    // Inactive until its fields are set, so that the component never runs as an ordinary bubble.
    object->SetActive(false);
    auto bubble = object->AddComponent<BubbleDrawing>();
    bubble->isBossBubble = bubble->completed = bubble->drawingActive = true;
    object->SetActive(true);
    // An ordinary bubble would have risen and gone by now; this one has to stay where it is until
    // Die is called.
    Run(8);
    ASSERT_TRUE(bubble);
    EXPECT_EQ(bubble->transform.Position(), Vector3::Zero);
    bubble->Die();
    Run(1.1f);
    EXPECT_FALSE(bubble);
}

TEST_F(PencilsTest, WindBlowsAsItWasMostlySwipedAndCarriesABubble) {
    using enum Inputs::GestureType;
    auto bubble = Cast<BubbleDrawing>(Bubble, Round({0, 0}, 5));
    Vector3 start = bubble->transform.Position();
    Run(1);
    EXPECT_NEAR(bubble->transform.Position().y - start.y, 1, 0.1f);

    auto& wind = static_cast<WindDrawing&>(*Draw(Wind, Round({0, 0}, 2)));
    // Three swipes left and then three up are a tie, and the wind still blows left: the latest
    // swipe does not decide.
    for (auto swipe : {LeftSwipe, LeftSwipe, LeftSwipe, UpSwipe, UpSwipe, UpSwipe}) wind.SetDirection(swipe);
    Done();
    EXPECT_EQ(wind.pencilEffect->effectDirection, Vector3::Left);
    // A child of the bubble, which has to outlive it when the bubble goes.
    auto rider = SceneObject::Create("Rider", &bubble->object);
    Run(1);
    EXPECT_LT(bubble->transform.Position().x, start.x - 5);
    Run(4.5f);
    EXPECT_FALSE(bubble);
    EXPECT_TRUE(rider);
}

TEST_F(PencilsTest, AWireDoublesALodestoneAndMayReverseIt) {
    auto stone = Cast<LodestoneDrawing>(Lodestone, Round({0, 0}, 4));
    ASSERT_TRUE(stone);
    // Taken before the wire is drawn, as the stone grows afterwards.
    float size = stone->transform.LocalScale().x;
    auto& wire = static_cast<WireDrawing&>(*Draw(Wire, Straight({8, 0}, {-8, 0})));
    for (int i = 0; i < 3; i++) wire.SetDirection(Inputs::GestureType::LeftSwipe);
    Done();
    Run(2.2f);
    EXPECT_NEAR(stone->transform.LocalScale().x, 2 * size, 0.01f);
    // The factor of 2 comes from the wire and the minus sign from the swipes to the left.
    EXPECT_NEAR(stone->magnetEffect->effectStrength, -2 * LodestoneDrawing::STRENGTH, 0.01f);
}

TEST_F(PencilsTest, AnEggHatchesOnlyInAFreeNest) {
    auto nest = Put("Things/Nest", {0, 0})->GetComponent<Nest>();
    // An occupied nest makes the egg rot instead of hatch.
    nest->SetOccupied();
    auto egg = Cast<EggDrawing>(Egg, Round({0, 5}, 4));
    EXPECT_EQ(egg->state, EggState::Rotting);
    egg->Eat(At({10, 0}), 0, 0.5f);
    Run(0.6f);
    EXPECT_FALSE(egg);
    // Eating the egg frees the nest, which the rest of the test relies on.
    EXPECT_FALSE(nest->occupied);

    egg = Cast<EggDrawing>(Egg, Round({0, 5}, 4, 0.8f));
    // An open line is refused even over a free nest, and the nest has to remain usable for the
    // next egg.
    EXPECT_EQ(egg->outcome, WorldDrawing::Outcome::LeftOpen);
    Run(1.2f);
    egg = Cast<EggDrawing>(Egg, Round({0, 5}, 4));
    Run(3);  // longer than an egg lasts elsewhere
    ASSERT_EQ(egg->state, EggState::Hatching);
    auto lid = egg->topObject;
    EXPECT_TRUE(lid);
    // The nest still counts as empty while the egg is hatching; its hatchable is there only when
    // egg and lid are gone.
    EXPECT_TRUE(nest->IsEmpty());
    Run(3.6f);
    EXPECT_TRUE(nest->hatchable);
    EXPECT_FALSE(egg || lid);
}

TEST_F(PencilsTest, RainAndWindStrikeAsAStorm) {
    auto thing = PutThing({5, 5}, "StormInteractionEvent");
    Draw(Rain, Round({5, 5}, 5));
    auto wind = Draw(Wind, Straight({0, 2}, {10, 8}));
    Done();
    EXPECT_EQ(thing->Get<int>("count"), 1);
    // The wind gives up its own area of effect, so the thing is struck by the storm and not by the
    // wind as well.
    EXPECT_FALSE(wind->effectBoundsInst);
    EXPECT_EQ(wind->lines[0]->material->color, PalloColors::StormLine);
    EXPECT_LT(Distance(Find::First<ComboDrawing>()->transform.Position(), At({5, 5})), 7);
    Run(3.2f);
    EXPECT_TRUE(Find::All<WorldDrawing>().empty());
}

// Each alone would have its own event.
TEST_F(PencilsTest, AThingFeelsADrawingOnceAndOfAStormOnlyTheStorm) {
    auto rained = PutThing({-8, 5}, "RainInteractionEvent"),
         stormed = PutThing({5, 5}, "RainInteractionEvent");
    Cast(Rain, Round({-8, 5}, 4));
    // Long enough for the cloud to pass completely, so that a repeated rain event would be
    // counted.
    Run(5.5f);
    Draw(Rain, Round({5, 5}, 5));
    Draw(Wind, Straight({0, 2}, {10, 8}));
    Done();
    Run(3);
    EXPECT_EQ(rained->Get<int>("count"), 1);
    // This thing listens for rain alone, so 0 shows that the cloud of a storm does not rain in
    // addition.
    EXPECT_EQ(stormed->Get<int>("count"), 0);
}

TEST_F(PencilsTest, ACloudHalfBesideAThingOrAboveItRainsOnIt) {
    // The first cloud reaches from -1 to 13 and covers just a part of the thing, which reaches
    // from -4 to 4. The second lies from 12 to 20 in depth, beyond the thing's far edge at 9, and
    // must rain on it all the same.
    for (auto [place, radius] : {std::pair{Vector2(6, 9), 7.0f}, {{0, 16}, 4}}) {
        SCOPED_TRACE(radius);
        auto thing = PutThing({0, 5}, "RainInteractionEvent");
        auto cloud = Cast(Rain, Round(place, radius));
        EXPECT_EQ(thing->Get<int>("count"), 1);
        EXPECT_FALSE(cloud->IsDying());
        thing->object.Destroy();
        Run(6);
    }
}

TEST_F(PencilsTest, AWideCloudRainsOnWhatStandsUnderBothItsEnds) {
    auto left = PutThing({-12, 5}, "RainInteractionEvent"), right = PutThing({12, 5}, "RainInteractionEvent");
    // The cloud passes 16 deep, beyond both things, which end at 9, and spans the 24 between their
    // middles.
    Cast(Rain, Straight({-14, 16}, {14, 16}));
    EXPECT_EQ(left->Get<int>("count"), 1);
    EXPECT_EQ(right->Get<int>("count"), 1);
}

TEST_F(PencilsTest, AStormStrikesWhatItsCloudWouldRainOn) {
    // Declares the rain event without counting it, so the count of 1 can come from the storm
    // alone.
    auto thing = PutThing({0, 5}, "StormInteractionEvent", "RainInteractionEvent");
    // On the ground the cloud begins at 28 and the thing ends at 9, so the two do not touch.
    Draw(Rain, Round({0, 33}, 5));
    Draw(Wind, Straight({-7, 33}, {7, 33}));
    Done();
    Run(0.5f);
    EXPECT_EQ(thing->Get<int>("count"), 1);
}

TEST_F(PencilsTest, BombsRiseFallAndPop) {
    for (auto [bomb, load] : {std::pair{Waterbomb, Leaf}, {Firebomb, Fire}, {Eggbomb, Egg}}) {
        SCOPED_TRACE(ToText(bomb));
        auto bubble = Draw(Bubble, Round({0, 0}, 4));
        auto combination = Combine(bomb, {bubble, Draw(load, Round({0, 0}, 2))});
        // The bubble carries the bomb's effect from the moment of combining, before it has risen
        // at all.
        EXPECT_EQ(bubble->pencilEffect->effectType, bomb);
        Run(3.9f);
        // The height near the top of the flight; 1.6 seconds later the bubble has to be at least 2
        // lower, with its line already dying.
        float top = bubble->transform.Position().y;
        EXPECT_GT(top, 7);
        Run(1.6f);
        EXPECT_LT(bubble->transform.Position().y, top - 2);
        EXPECT_TRUE(bubble->lines[0]->dying);
        Run(3);
        EXPECT_FALSE(combination);
    }
}

TEST_F(PencilsTest, OtherCombinationsChangeTheirMembers) {
    auto draw = [&](DrawingType pencil) { return Draw(pencil, Round({0, 0}, 5)); };
    auto fire = draw(Fire);
    auto steam = Combine(Steam, {fire, draw(Ice)})->object.GetComponentInChildren<SphereCollider>();
    // The steam's area belongs to the combination but takes its size from the fire, and its effect
    // names the fire as its drawing.
    EXPECT_EQ(steam->Radius(), fire->width);
    EXPECT_EQ(steam->GetComponent<PencilEffect>()->worldDrawing, fire);

    auto giant = draw(Egg), leaf = draw(Leaf);
    Combine(GiantEgg, {giant, leaf});
    // Taken right after combining; the egg reaches twice this size only as time passes.
    float size = giant->transform.Scale().x;
    auto fried = draw(Egg);
    Combine(FriedEgg, {fried, draw(Fire)});
    auto bubble = draw(Bubble);
    Combine(IceShell, {bubble, draw(Ice)});
    // A free bubble rises by about 1 in its first second, so 0.6 seconds without movement show
    // that the ice holds it.
    Vector3 frozenAt = bubble->transform.Position();
    auto ice = draw(Ice);
    Combine(IceSpikes, {ice, draw(Leaf)});
    Run(0.6f);

    EXPECT_NEAR(giant->transform.Scale().x, 2 * size, 0.01f);
    EXPECT_NEAR(static_cast<EggDrawing&>(*fried).attractionEffect->transform.Scale().x, 2, 0.01f);
    // Unlike a bomb's bubble, the fried egg keeps its own type of effect, and what doubles is its
    // attraction.
    EXPECT_EQ(fried->pencilEffect->effectType, Egg);
    EXPECT_LT(Distance(bubble->transform.Position(), frozenAt), 0.01f);
    // Leaf, ice and fire have merged into the combinations and must not act on their own any more.
    EXPECT_FALSE(leaf->effectBoundsInst || ice->effectBoundsInst || fire->effectBoundsInst);
    Run(8);
    EXPECT_TRUE(Find::All<WorldDrawing>().empty());
}
