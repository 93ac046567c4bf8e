/*
 * Checks what single kinds do beyond the common creature: blue oozes that split and grow, a troll
 * that turns to stone, critters that flee and a goat that is cleansed. Put is given a type where a
 * test needs that component instead of a Creature. The machines are pushed along by events, and an
 * emptied reference shows that a creature has split, grown up or died.
 */
#include "engine/data/Localization.h"
#include "engine/ui/AnimatedElement.h"
#include "game/creatures/BluePuddyOoze.h"
#include "game/creatures/Butterfly.h"
#include "game/creatures/Critter.h"
#include "game/creatures/Troll.h"
#include "game/drawing/DrawingManager.h"
#include "game/hero/SpeechBubble.h"
#include "tests/game/creatures/Paddock.h"

TEST_F(Paddock, ABlueOozeSplitsIntoThreeThatCanGrow) {
    auto parent = Put<BluePuddyOoze>("BlueOoze/Creature", 60);
    parent->DepthInFamilyTree = 1;
    Run(0.5f);
    parent->Split();  // too young
    Run(2);
    ASSERT_EQ(Find::All<BluePuddyOoze>().size(), 1u);
    parent->GetComponent<StateMachine>()->SendEvent("Struck");
    ASSERT_TRUE(RunUntil([&] { return !parent; }, 4.7f));

    auto babies = Find::All<BluePuddyOoze>();
    ASSERT_EQ(babies.size(), 3u);
    // Babies are one step deeper than their parent, which was set to 1 above.
    EXPECT_EQ(babies[0]->DepthInFamilyTree, 2);
    babies[0]->GetComponent<StateMachine>()->SendEvent("Soaked");
    Run(2.5f);
    EXPECT_FALSE(babies[0]);
    // Growing replaces the baby with a new object, so its reference is empty and the grown one is
    // looked up by name.
    auto grown = Find::ByName("Blue ooze")->GetComponent<BluePuddyOoze>();
    EXPECT_TRUE(grown->ableToEvovle());
    EXPECT_FALSE(grown->ableToSplit());
}

TEST_F(Paddock, ABlueOozeThatWasJustBornHasNothingAgainstTheSword) {
    Localization::Import(*Resources::LoadFile("Localization.csv"));
    ASSERT_TRUE(DrawingManager::instance->EquipTool(ToolType::Sword));
    auto baby = Put("BlueBabyOoze/Creature", 8);
    // A single step only, so that the tap reaches the baby while it is newly born.
    Step();
    Tap(baby->transform.Position() + Vector3::Up * 2);
    Run(0.6f);
    for (auto& words : hero->object.GetComponentsInChildren<SpeechBubble>())
        EXPECT_FALSE(words->uiElement->IsVisible()) << "he asks for another tool";
}

TEST_F(Paddock, ABlueOozeThatBurstsInIceIsNotSeenAgainAtTheThaw) {
    auto ooze = Put("BlueOoze/Creature", 60);
    Run(2);
    ooze->IceInteraction();
    Run(2);
    ooze->GetComponent<StateMachine>()->SendEvent("Struck");
    // The ooze has to outlive the thaw for this test to mean anything, so the wait fails if it is
    // removed while still frozen.
    ASSERT_TRUE(RunUntil([&] { return ooze && !ooze->IsFrozen(); }, 4.4f));
    bool isSeen =
        ooze->skeletonAnimation->object.IsActive() && ooze->skeletonAnimation->transform.Scale().x > 0;
    EXPECT_FALSE(isSeen);
}

TEST_F(Paddock, AButterflyLeadsATrollIntoTheSunWhereOnlyAPickaxeHurtsIt) {
    PutHeroAt(At(0, -60));
    auto troll = Put<Troll>("Troll/Creature", 0);
    auto butterfly = Put<StateMachine>("Troll/Butterfly", 15);
    // The perch lies at 65, past the sunbeam at 45, so a troll that follows the butterfly from 0
    // is led into the light.
    butterfly->Set("perch", Ref<SceneObject>(&Put<StateMachine>("Troll/Perch", 65)->object));
    Put<StateMachine>("Troll/Sunbeam", 45);
    ASSERT_TRUE(Becomes(troll, PlayMaker, 15));
    EXPECT_TRUE(troll->isStoned);

    Vector3 place = troll->transform.Position();
    CreatureManager::Instance()->StopCreatures();
    CreatureManager::Instance()->ResetCreatures();
    CreatureManager::Instance()->ResumeCreatures();
    troll->IceInteraction();
    // The same 3 points are dealt twice. With the sword all 300 health remain, with the pickaxe
    // the troll is gone, so the attribute decides and not the amount.
    troll->health->Hurt(3, {Health::AttributeType::Sword});
    Run(1);
    EXPECT_EQ(troll->health->health.Get(), 300);
    EXPECT_LT(Distance(troll->transform.Position(), place), 0.1f);

    troll->health->Hurt(3, {Health::AttributeType::Pickaxe});
    ASSERT_TRUE(RunUntil([&] { return !troll; }, 1));
    EXPECT_EQ(Counted(CreatureID::Troll, PlayerActionType::Complete), 1);
    EXPECT_EQ(Counted(CreatureID::Troll, PlayerActionType::Kill), 0);
}

TEST_F(Paddock, ACritterRunsFromTheHeroAndSettlesWhereItStopped) {
    auto snake = Put<Critter>("Snake/Critter", 8);
    ASSERT_TRUE(RunUntil([&] { return snake->isFleeing; }, 0.3f));
    ASSERT_TRUE(RunUntil([&] { return !snake->isFleeing; }, 5));
    // Home has moved to where the flight ended; the old one was only 8 units from the hero.
    EXPECT_GT(Distance(snake->homePosition, At(0)), snake->detectionRange);

    PutHeroAt(At(-60));
    Run(30);
    EXPECT_LT(Distance(snake->transform.Position(), snake->homePosition), snake->detectionRange);
}

TEST_F(Paddock, ACritterThatDiesWhileItCalmsDownIsStillRemoved) {
    auto snake = Put<Critter>("Snake/Critter", 8);
    snake->wanderDirectionInterval = 0.05f;
    snake->additionalFleeTime = 0.3f;
    ASSERT_TRUE(RunUntil([&] { return Distance(snake->transform.Position(), At(0)) > 15.5f; }, 3));
    // The snake must still be fleeing when it is hurt, or the death would not fall into the time
    // in which it calms down.
    ASSERT_TRUE(snake->isFleeing);
    snake->GetComponent<Health>()->Hurt(1);
    EXPECT_TRUE(RunUntil([&] { return !snake; }, 1));
}

TEST_F(Paddock, ACleansedGoatLeavesTheHeroAlone) {
    auto goat = Put("Goat/Creature", 25);
    ASSERT_TRUE(Becomes(goat, Alert));
    goat->creatureFSM->SendEvent("TurnGreen");
    // Sent twice on purpose: the cleansing may be counted only once.
    goat->creatureFSM->SendEvent("TurnGreen");
    Run(4);
    EXPECT_EQ(goat->behaviorState.Get(), Stopped);
    EXPECT_EQ(goat->skeletonAnimation->Skin(), "Cleansed");
    EXPECT_EQ(Counted(CreatureID::BullyGoat, PlayerActionType::Complete), 1);
}
