/*
 * Puts live creatures into the hero's meadow and checks how they chase, take blows, get held,
 * stunned, frozen or burnt, grow and die. Each test places a creature with Put or Calm, provokes
 * it by moving the hero, calling an interaction or sending an event to creatureFSM, and then lets
 * time pass with Run, RunUntil, Becomes or Step. The seconds between calls matter, since many
 * checks depend on one effect ending while another still lasts. Results are read back from the
 * behavior state, health, position and child objects.
 */
#include "engine/audio/Audio.h"
#include "engine/navigation/Navigation.h"
#include "engine/physics/Body.h"
#include "game/foundation/Constants.h"
#include "game/level/collectibles/Pickup.h"
#include "tests/game/creatures/Paddock.h"

TEST_F(Paddock, EveryKindHasItsAnimationsHurtsTheHeroAndDiesOnce) {
    for (std::string kind :
         {"Goat", "BabyOoze", "Ooze", "BlueOoze", "BlueBabyOoze", "BushMonster", "Troll"}) {
        SCOPED_TRACE(kind);
        // All kinds share one scene, so each pass first puts the hero back and restores his health
        // to the 30 that the later checks count from.
        PutHeroAt(At(0));
        hero->health = 30;
        Run(2);
        auto one = Put(kind + "/Creature", 18);
        for (auto& animation :
             {one->ambientAnimation, one->idleAnimation, one->walkAnimation, one->chargeAnimation,
              one->attackAnimation, one->fleeAnimation, one->hitAnimation, one->deathAnimation,
              one->morphFromAnimation, one->morphToAnimation})
            EXPECT_TRUE(one->skeletonAnimation->Has(animation)) << animation;
        ASSERT_TRUE(RunUntil([&] { return hero->health.Get() < 30; }, 6));
        // Exact equality allows a single blow only: a damageAmount of 5 must leave 25, and a
        // second blow before this check would leave 20.
        EXPECT_EQ(hero->health.Get(), 30 - one->damageAmount);
        EXPECT_TRUE(one->skeletonAnimation->IsMirrored());

        // The ID is copied while the creature exists, because the reference is empty by the time
        // the kill is counted.
        CreatureID id = one->creatureID;
        size_t pickups = Find::All<Pickup>().size();
        one->Hurt(100);
        ASSERT_TRUE(RunUntil([&] { return !one; }, 2));
        // Counted adds up every matching stat, so a death that is reported twice would give 2.
        EXPECT_EQ(Counted(id, PlayerActionType::Kill), 1);
        EXPECT_GT(Find::All<Pickup>().size(), pickups);
        EXPECT_TRUE(CreatureManager::Instance()->Creatures().empty());
        Run(8);
    }
}

TEST_F(Paddock, ALostChaseLeadsBackAndOnAlongThePatrol) {
    auto goat = Put("Goat/Creature", 25);
    for (float up : {20, -25}) {
        goat->patrolPath.push_back(SceneObject::Create("Post"));
        goat->patrolPath.back()->transform.SetPosition(At(40, up));
    }
    // The path ends in an empty entry. The places expected below include nothing for it, so the
    // patrol has to get past it.
    goat->patrolPath.push_back(nullptr);
    ASSERT_TRUE(Becomes(goat, Alert));
    Run(0.5f);
    // From about 25 to -70 is some 95 units, enough to lose the chase.
    PutHeroAt(At(-70));
    EXPECT_EQ(goat->behaviorState.Get(), Patrol);
    // The goat must first come home to 25, then walk to one post, the other and back again without
    // passing home in between. Within 2.5 units counts as arrived.
    for (Vector3 place : {At(25), At(40, 20), At(40, -25), At(40, 20)})
        EXPECT_TRUE(RunUntil([&] { return Distance(goat->transform.Position(), place) < 2.5f; }, 7));
}

TEST_F(Paddock, AChaseGoesAroundTheHedge) {
    PutHeroAt(Mark("Behind the hedge"));
    auto goat = Put("Goat/Creature", 0);
    goat->transform.SetPosition(Mark("Before the hedge"));
    // Ranges of 100 keep distance from ending the chase, so the outcome depends on finding the way
    // around.
    goat->awarenessRange = goat->chaseRange = 100;
    EXPECT_TRUE(Becomes(goat, Attacking));
}

TEST_F(Paddock, AChaseStaysAtTheHeelsOfAHeroWhoRunsRoundTheHedge) {
    // At 14 units a second on a circle of radius 20 the hero turns 0.7 radians a second. A round
    // takes about 9 seconds, so the 20 seconds below cover a little over two.
    constexpr float FARTHEST = 20, RADIUS = 20, SPEED = 14;
    Vector3 hedge = (Mark("Before the hedge") + Mark("Behind the hedge")) / 2;
    auto goat = Put("Goat/Creature", 0);
    goat->transform.SetPosition(Mark("Before the hedge"));
    goat->awarenessRange = goat->chaseRange = 100;
    // Blows still land, but must neither wear the hero down nor push him off his circle.
    goat->damageAmount = goat->knockbackAmount = 0;
    float farthest = 0;
    for (float seconds = 0; seconds < 20; seconds += 0.02f) {
        float turn = seconds * SPEED / RADIUS;
        Vector3 way = hedge + Vector3(std::cos(turn), 0, std::sin(turn)) * RADIUS;
        // The point on the circle is moved to the nearest walkable one, then raised by the hero's
        // own offset. The dereference relies on such a point being found within RADIUS.
        hero->transform.SetPosition(*Navigation::NearestPoint(way, RADIUS) +
                                    Vector3::Up * hero->walkTargetOffset);
        Step();
        // The first 4 seconds do not count, as the goat needs time to close the gap it starts
        // with.
        if (seconds > 4)
            farthest = std::max(farthest, Distance(goat->transform.Position(), hero->transform.Position()));
    }
    EXPECT_LT(farthest, FARTHEST);
}

TEST_F(Paddock, ABlowMissesWhoHasSteppedAside) {
    auto goat = Put("Goat/Creature", 7);
    // The hero may only leave once the blow has begun, or there would be nothing to miss him.
    // Track 1 can be empty, hence the check before its animation is read.
    ASSERT_TRUE(RunUntil([&] {
        return goat->skeletonAnimation->FindTrack(1) &&
               goat->skeletonAnimation->FindTrack(1)->animation == "Attack";
    }));
    PutHeroAt(At(-15));
    EXPECT_TRUE(Becomes(goat, Alert));
    EXPECT_EQ(hero->health.Get(), 30);
}

TEST_F(Paddock, AHoldRefusesAllButDeath) {
    auto goat = Calm("Goat");
    // The true makes this a hold: the requests for Alert and for Maxed awareness that follow must
    // both be turned away.
    goat->ChangeBehaviorFromPlayMaker(Flee, true);
    goat->ChangeBehaviorState(Alert);
    goat->ChangeAwarenessFromPlayMaker(Creature::AwarenessState::Maxed);
    EXPECT_EQ(goat->behaviorState.Get(), Flee);
    EXPECT_EQ(goat->awarenessState, Creature::AwarenessState::Acute);

    // Die alone leaves the held state in place. Only the explicit change to Dying gets through,
    // and after it neither Patrol nor a reset of all creatures may bring the goat back.
    goat->Die();
    Run(1);
    EXPECT_EQ(goat->behaviorState.Get(), Flee);
    goat->ChangeBehaviorState(Dying);
    goat->ChangeBehaviorState(Patrol);
    CreatureManager::Instance()->ResetCreatures();
    EXPECT_EQ(goat->behaviorState.Get(), Dying);
    EXPECT_EQ(goat->creatureFSM->State(), "Beaten");
    EXPECT_TRUE(RunUntil([&] { return !goat; }, 2));
}

TEST_F(Paddock, CreaturesWaitAtHomeWhileTheHeroIsDown) {
    auto creatures = CreatureManager::Instance();
    auto goat = Put("Goat/Creature", 25);
    ASSERT_TRUE(Becomes(goat, Attacking));
    creatures->StopCreatures();
    Run(3);
    // A reset sends the goat home but does not set it free: it has to stay there for 3 more
    // seconds, with the hero in reach, until ResumeCreatures.
    creatures->ResetCreatures();
    Run(3);
    EXPECT_EQ(hero->health.Get(), 30);
    EXPECT_LT(Distance(goat->transform.Position(), At(25)), 1);
    creatures->ResumeCreatures();
    EXPECT_TRUE(RunUntil([&] { return hero->health.Get() < 30; }, 5));
}

TEST_F(Paddock, AStunThatRunsOutDuringAStopDoesNotComeBack) {
    auto goat = Calm("Goat");
    goat->StormInteraction();
    CreatureManager::Instance()->StopCreatures();
    // Long enough for the stun to run out during the stop, so resuming must not restore it.
    Run(5);
    CreatureManager::Instance()->ResumeCreatures();
    EXPECT_EQ(goat->behaviorState.Get(), Stopped);
    EXPECT_FALSE(goat->object.FindChild("Stunned"));
}

TEST_F(Paddock, AStunThatRunsOutInIceDoesNotComeBack) {
    auto goat = Calm("Goat");
    goat->LifeInteraction();
    goat->IceInteraction();
    // Outlasts both effects. The other tests here bound the stun at under 4.3 seconds and the ice
    // at under 3.2.
    Run(6);
    EXPECT_EQ(goat->behaviorState.Get(), Stopped);
}

TEST_F(Paddock, AFrozenCreatureStaysInItsBlockWhateverElseEndsMeanwhile) {
    auto goat = Put("Goat/Creature", 25);
    Run(0.3f);
    goat->LifeInteraction();
    // The stun has less than a second left when the ice comes, so it ends inside the block and
    // must not free the goat.
    Run(3.5f);
    Vector3 place = goat->transform.Position();
    goat->IceInteraction();
    for (bool collects : {true, false}) {
        Run(1);
        hero->playerCollecting = collects;
    }
    // This comes 2 seconds into the first ice and starts its time anew: the goat is still frozen
    // 2.8 seconds later, 4.8 after the first, and thaws before 3.2.
    goat->IceInteraction();
    Run(2.8f);
    EXPECT_LT(Distance(goat->transform.Position(), place), 0.1f);
    EXPECT_FALSE(goat->skeletonAnimation->object.IsActive());
    Run(0.4f);
    EXPECT_TRUE(goat->skeletonAnimation->object.IsActive());
    EXPECT_FALSE(Find::ByName("Ice block"));
    EXPECT_TRUE(Becomes(goat, Attacking));
}

TEST_F(Paddock, AChaseWaitsWhileTheHeroCollects) {
    auto goat = Put("Goat/Creature", 25);
    ASSERT_TRUE(Becomes(goat, Alert));
    hero->playerCollecting = true;
    // Gives the goat a moment to come to a halt before its place is noted.
    Run(0.1f);
    Vector3 place = goat->transform.Position();
    Run(3);
    EXPECT_LT(Distance(goat->transform.Position(), place), 0.1f);

    int health = hero->health;
    hero->playerCollecting = false;
    EXPECT_TRUE(RunUntil([&] { return hero->health < health; }, 5));
}

TEST_F(Paddock, AFireBombSetsAGoatRunningUntilAWaterBombPutsItOut) {
    auto goat = Calm("Goat");
    // Enough health to survive the fire, so that the damage can be read: 96 at the end means 4
    // points lost before the water took effect.
    goat->health->health = 100;
    auto bomb = SceneObject::Create("Bomb");
    bomb->layer = LayerConstants::WorldDrawing;
    bomb->transform.SetPosition(At(25));
    // The bomb is handed over through a variable of the machine, so it has to be set before the
    // event is sent.
    goat->creatureFSM->Set("drawingObject", bomb);
    goat->creatureFSM->SendEvent("FirebombInteractionEvent");
    Run(2.5f);
    EXPECT_GT(Distance(goat->transform.Position(), At(25)), 15);

    goat->creatureFSM->SendEvent("WaterbombInteractionEvent");
    Run(8);
    EXPECT_EQ(goat->health->health.Get(), 96);
    EXPECT_FALSE(goat->playMakerOverride);
}

TEST_F(Paddock, ACreatureKilledInIceFallsAtTheThaw) {
    auto goat = Calm("Goat");
    goat->IceInteraction();
    Run(1);
    EXPECT_FALSE(goat->skeletonAnimation->object.IsActive());
    goat->Hurt(100);
    EXPECT_TRUE(RunUntil([&] { return !goat; }, 6));
    EXPECT_FALSE(Find::ByName("Ice block"));
}

TEST_F(Paddock, FireAndBlightHurtByTheirClocks) {
    auto goat = Calm("Goat");
    goat->health->health = 100;
    goat->EnviroFireEnterInteraction();
    Run(3.5f);
    // A second fire 3.5 seconds into the first. Together they may take 20 points, and the flames
    // must be gone 8 seconds later.
    goat->EnviroFireEnterInteraction();
    Run(8);
    EXPECT_EQ(goat->health->health.Get(), 80);
    EXPECT_FALSE(goat->object.FindChild("Burning"));

    goat->EnviroFireEnterInteraction();
    goat->CoruptionEnterInteraction();
    Run(1.5f);
    // The rain must not stop every loss: health goes from 80 to 78 in these 5 seconds or before,
    // and to 76 in the 2 after them.
    goat->RainInteraction();
    Run(5);
    EXPECT_EQ(goat->health->health.Get(), 78);
    Run(2);
    EXPECT_EQ(goat->health->health.Get(), 76);
}

TEST_F(Paddock, AMorphPlaysToItsEndBeforeTheChase) {
    auto baby = Put("BabyOoze/Creature", 20);
    Run(0.2f);
    baby->creatureFSM->SendEvent("Soaked");
    ASSERT_TRUE(RunUntil([&] { return !baby; }, 2));
    auto grown = Find::First<Creature>();
    EXPECT_EQ(grown->creatureID, CreatureID::GreenPuddyOoze);
    Run(0.6f);
    EXPECT_EQ(grown->skeletonAnimation->FindTrack(1)->animation, "MorphEnd");
    EXPECT_TRUE(Becomes(grown, Attacking));
    EXPECT_TRUE(grown->creatureFSM->IsEnabled());
}

TEST_F(Paddock, ALaterReactionTakesThePlaceOfAnEarlierOne) {
    auto goat = Calm("Goat");
    goat->StormInteraction();
    Run(3);
    // The first stun would run out during the second one. It must neither end the new reaction
    // early nor leave its own child object behind.
    goat->LifeInteraction();
    Run(3.5f);
    EXPECT_FALSE(goat->object.FindChild("Stunned"));
    EXPECT_EQ(goat->behaviorState.Get(), Stunned);
    EXPECT_TRUE(goat->object.FindChild("Dizzy"));
    EXPECT_TRUE(Becomes(goat, Stopped, 0.8f));
    EXPECT_FALSE(goat->playMakerOverride);
}

TEST_F(Paddock, ItsMachineGivesBackOnlyWhatItStillHolds) {
    auto goat = Calm("Goat");
    goat->creatureFSM->SendEvent("BubbleInteractionEvent");
    Run(2);
    // The stun takes over while the bubble still lasts. When the bubble ends, the machine must not
    // release a creature that the stun now holds.
    goat->StormInteraction();
    Run(3);  // the bubble has burst
    EXPECT_EQ(goat->behaviorState.Get(), Stunned);
    EXPECT_TRUE(Becomes(goat, Stopped, 1.5f));
}

TEST_F(Paddock, WhateverComesBetweenABabyGrowsUp) {
    const std::pair<const char*, std::function<void(Creature&)>> CASES[] = {
        {"a stun", [](Creature& baby) { baby.StormInteraction(); }},
        {"ice", [](Creature& baby) { baby.IceInteraction(); }},
        {"a stop", [this](Creature&) {
             CreatureManager::Instance()->StopCreatures();
             Run(2);
             CreatureManager::Instance()->ResumeCreatures();
         }}};
    // Each interruption is tried both 0.3 seconds into the growth and before it starts, six passes
    // in all.
    for (bool comesFirst : {false, true})
        for (auto& [name, comesBetween] : CASES) {
            SCOPED_TRACE(name);
            auto baby = Calm("BabyOoze");
            if (comesFirst) comesBetween(*baby);
            baby->creatureFSM->SendEvent("Soaked");
            Run(0.3f);
            if (!comesFirst) comesBetween(*baby);
            ASSERT_TRUE(RunUntil([&] { return !baby; }, 7));
            auto grown = Find::First<Creature>();
            EXPECT_EQ(grown->creatureID, CreatureID::GreenPuddyOoze);
            EXPECT_TRUE(RunUntil([&] { return !grown->playMakerOverride; }, 3));
            // Removed at once, so that Find::First in the next pass cannot return this one.
            grown->object.DestroyNow();
        }
}

TEST_F(Paddock, AMagnetDrawsACreatureAndAReversedOneSendsItOff) {
    for (float strength : {20, -20}) {
        auto goat = Calm("Goat");
        auto magnet = SceneObject::Create("Magnet");
        magnet->transform.SetPosition(At(42));
        goat->creatureFSM->Set("drawingEffectObject", magnet);
        goat->creatureFSM->Set("lodestoneAttractionStrength", strength);
        goat->creatureFSM->SendEvent("LodestoneMagnetInteractionEvent");
        Run(1.5f);
        // The goat starts at 30, 12 units from the magnet. Ending at 35 leaves 7, so it moved 5
        // closer; ending at 25 gives -5, whose sign is turned for the reversed magnet.
        float moved = 12 - Distance(goat->transform.Position(), At(42));
        EXPECT_GT(strength > 0 ? moved : -moved, 4) << strength;
        goat->object.DestroyNow();
    }
}

TEST_F(Paddock, OneHeldSoundPlaysAtATimeAndEndsWithItsCreature) {
    auto playing = [](AudioReference sound) {
        auto all = Audio::InstancesOf(*AudioConstants::TryGetEventPath(sound));
        return std::ranges::count_if(all, &EventInstance::IsPlaying);
    };
    auto goat = Calm("Goat");
    goat->StartAudioIdle();
    // Moving must silence the idle sound, and asking for it twice must not start a second
    // instance.
    goat->StartAudioMove();
    goat->StartAudioMove();
    EXPECT_EQ(playing(AudioReference::BullyGoat_CreatureIdle), 0);
    EXPECT_EQ(playing(AudioReference::BullyGoat_CreatureMove), 1);
    goat->object.DestroyNow();
    EXPECT_EQ(playing(AudioReference::BullyGoat_CreatureMove), 0);
}
