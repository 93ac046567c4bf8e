/*
 * Plays whole rounds of the moth's fight and checks how its power level drives them. A round opens
 * with wind and icicles, spends the power on frosts, and ends in Absorb, where the moth drinks
 * from the hero or from a flower in a pot. What it drinks decides whether it goes on to power up,
 * to the shrine, or down to the ground where it can be hurt. Wake starts a fight with a chosen
 * power; Offer and LetItCatchTheHero lead on from there to the two kinds of drink.
 */
#include "game/creatures/bosses/moth/IceMoth.h"

#include <gtest/gtest.h>

#include <set>

#include "game/drawing/DrawingManager.h"
#include "game/pencils/things/FlowerPot.h"
#include "tests/game/creatures/Paddock.h"

namespace {

using MothState = IceMoth::IceMothState;
using MothAttack = IceMoth::Attack;

// The hero stands in front of the lair, where nothing falls.
struct IceMothFight : Paddock {
    void SetUp() override {
        Paddock::SetUp();
        PutHeroAt(At(0, -24));
        // The maximum goes up along with the health, so that long fights and drains do not kill
        // the hero.
        hero->maxHealth = 1000;
        hero->health = 1000;
        // The lair is turned by 50 degrees, so places inside it have to be measured along its own
        // axes and not along the world's.
        lair = Resources::Load<Template>("Creatures/IceMoth/Lair")
                   ->Instantiate(At(0), Quaternion::Euler(0, 50, 0));
        moth = lair->GetComponentInChildren<IceMoth>(true);
    }
    void Wake(int power) {
        // The power has to be in place before the moth is activated, as its first step may already
        // act on it.
        moth->curPowerLevel = power;
        moth->object.SetActive(true);
        Step();
    }
    bool Enters(MothState state, float seconds = 60) {
        return RunUntil([&] { return moth->CurrentState() == state; }, seconds);
    }
    bool Makes(MothAttack attack) {
        return RunUntil([&] { return moth->CurrentAttack() == attack; }, 60);
    }
    // Until it looks for a drink among pots that all hold that flower.
    void Offer(FlowerList flower) {
        PutHeroAt(At(0, -50));  // farther away than any pot
        Wake(0);
        ASSERT_TRUE(Enters(MothState::Absorb));
        // With the same flower in all pots it does not matter which one the moth picks.
        for (auto& pot : moth->FlowerPots()) {
            pot->currentFlower = flower;
            FlowerOf(pot)->SendEvent("Grow");
        }
    }
    // The machine that takes events such as Grow sits on the flower object, not on the pot.
    static Ref<StateMachine> FlowerOf(Ref<FlowerPot> pot) {
        return pot->currentFlowerObj->GetComponent<StateMachine>();
    }
    // Without pots the hero is the only drink left. On return the moth has power 1 and the player
    // has lost control. A failing ASSERT leaves only this helper, so the calling test would still
    // go on.
    void LetItCatchTheHero() {
        moth->potSummonCount = 0;
        Wake(0);
        ASSERT_TRUE(Enters(MothState::Absorb));
        ASSERT_TRUE(RunUntil([&] { return moth->curPowerLevel.Get() == 1; }, 9));
        ASSERT_FALSE(hero->playerInControl.Get());
    }
    Ref<SceneObject> lair;
    Ref<IceMoth> moth;
};

}  // namespace

TEST_F(IceMothFight, EveryRoundOpensAndClosesAlikeAndSpendsItsPowerOnAllThreeFrosts) {
    using enum IceMoth::Attack;
    moth->icicleVolleyCount = 1;
    moth->potSummonCount = 0;
    Wake(4);
    std::set<MothAttack> frosts;
    // A single round need not show all three frosts, so rounds are played until the set is
    // complete, ten at most.
    for (int round = 0; round < 10 && frosts.size() < 3; round++) {
        ASSERT_TRUE(Enters(MothState::Powered));
        std::vector<MothAttack> made;
        RunUntil(
            [&] {
                // Only changes are recorded, so an attack made twice in a row counts once. The
                // attack is noted before the state is tested, which is why the None at the end of
                // a round gets into the list.
                if (made.empty() || made.back() != moth->CurrentAttack())
                    made.push_back(moth->CurrentAttack());
                return moth->CurrentState() == MothState::Absorb;
            },
            60);
        // Two opening attacks, at least one frost and the three closing entries make six. The
        // check also keeps the iterator arithmetic below within the list.
        ASSERT_GE(made.size(), 6u);
        EXPECT_EQ(std::vector(made.begin(), made.begin() + 2), std::vector({WindBlast, IcicleSummon}));
        EXPECT_EQ(std::vector(made.end() - 3, made.end()), std::vector({IcicleSummon, PotSummon, None}));
        EXPECT_EQ(moth->curPowerLevel.Get(), 0);
        frosts.insert(made.begin() + 2, made.end() - 3);
    }
    EXPECT_EQ(frosts, std::set({FreezeRay, FreezeGrenades, AreaFreeze}));
}

TEST_F(IceMothFight, EachFrostFreezesTheHeroUnlessABrazierBurnsBesideIt) {
    moth->icicleVolleyCount = 1;
    auto brazier = Resources::Load<Template>("Levels/Glacier/Brazier")->Instantiate(At(0, -31));
    // Power 1000 lets the frosts go on without a pause for a drink.
    Wake(1000);
    for (bool warm : {false, true}) {
        // A wind event ends the brazier's warmth, as the end of this test shows, so the fire is
        // lit only when no WindBlast is under way.
        ASSERT_TRUE(RunUntil([&] { return moth->CurrentAttack() != MothAttack::WindBlast; }));
        if (warm) brazier->GetComponent<StateMachine>()->SendEvent("FireInteractionEvent");
        Run(5);
        ASSERT_EQ(hero->InHeatZone.Get(), warm);
        for (auto frost : {MothAttack::FreezeRay, MothAttack::FreezeGrenades, MothAttack::AreaFreeze}) {
            // A frost of this kind may already be running. Waiting for it to end and then to begin
            // makes the times below count from its start.
            ASSERT_TRUE(RunUntil([&] { return moth->CurrentAttack() != frost; }, 100));
            ASSERT_TRUE(RunUntil([&] { return moth->CurrentAttack() == frost; }, 200));
            Run(4.5f);  // what the attack before did has worn off
            auto isFrozen = [&] { return hero->CurrentDamageSource() == DamageSource::Freeze; };
            // RunUntil returns false when time runs out, so in the warm the whole 1.4 seconds must
            // pass without a freeze.
            EXPECT_EQ(RunUntil(isFrozen, 1.4f), !warm) << ToText(frost);
        }
    }
    brazier->GetComponent<StateMachine>()->SendEvent("WindInteractionEvent");
    EXPECT_FALSE(hero->InHeatZone.Get());
}

TEST_F(IceMothFight, IciclesHurtEvenInTheWarmAndPotsLandAllOverTheLair) {
    moth->icicleSummonCount = moth->potSummonCount = 24;  // every cell
    moth->icicleVolleyCount = 1;
    PutHeroAt(At(7, 8));
    hero->InHeatZone = true;
    Wake(0);
    ASSERT_TRUE(Makes(MothAttack::PotSummon));
    // Ten of the 1000 are lost although InHeatZone is set: warmth does not help against icicles.
    EXPECT_EQ(hero->health, 990);
    PutHeroAt(At(0, -24));
    ASSERT_TRUE(Enters(MothState::Absorb));
    std::set<std::pair<long, long>> cells;
    for (auto& pot : moth->FlowerPots()) {
        // Projecting onto the lair's right and forward axes undoes its turn. The rounded pairs
        // must all differ, and the set's order puts the lowest corner first and the highest last.
        Vector3 way = pot->transform.Position() - At(0);
        cells.insert({std::lround(Dot(way, lair->transform.Right())),
                      std::lround(Dot(way, lair->transform.Forward()))});
        EXPECT_NEAR(way.y, 0, 1);
    }
    ASSERT_EQ(cells.size(), 24u);
    EXPECT_EQ(*cells.begin(), std::pair(-35L, -16L));
    EXPECT_EQ(*cells.rbegin(), std::pair(35L, 20L));
}

TEST_F(IceMothFight, ItDrinksItsFillFromTheHeroAndStartsAfresh) {
    LetItCatchTheHero();
    int health = hero->health;
    // The catch left the power at 1; by the time the moth leaves for the shrine it has reached 4
    // and given the player control back.
    ASSERT_TRUE(Enters(MothState::ShrineAbsorb, 3.2f));
    EXPECT_LT(hero->health, health);
    EXPECT_EQ(moth->curPowerLevel.Get(), 4);
    EXPECT_TRUE(hero->playerInControl.Get());
    // Starting the battle again in the middle of a fight must not disturb the current state.
    moth->BeginBattle();
    EXPECT_EQ(moth->CurrentState(), MothState::ShrineAbsorb);
    ASSERT_TRUE(Enters(MothState::Powered));
    EXPECT_FALSE(moth->AbsorbTarget());  // or it would face the shrine, and go back there for its next drink
}

TEST_F(IceMothFight, ItNeitherCatchesNorDrainsAHeroWhoDraws) {
    LetItCatchTheHero();
    int health = hero->health;
    auto& drawings = *DrawingManager::instance;
    // As long as the drawing is open the drain pauses; after the cancel it goes on within 1.2
    // seconds.
    ASSERT_TRUE(drawings.StartWorldDrawing(DrawingType::Wind));
    Run(1.5f);
    EXPECT_EQ(hero->health, health);
    drawings.CancelCurrentDrawing();
    EXPECT_TRUE(RunUntil([&] { return hero->health < health; }, 1.2f));

    ASSERT_TRUE(Enters(MothState::Powered));
    // Taking its power away leaves nothing to spend, so the moth comes to its next drink.
    moth->curPowerLevel = 0;
    ASSERT_TRUE(Enters(MothState::Absorb));
    ASSERT_TRUE(drawings.StartWorldDrawing(DrawingType::Fire));
    // Nine seconds are also what LetItCatchTheHero allows for a catch, so a moth that ignored the
    // drawing would have caught him by now.
    Run(9);
    EXPECT_TRUE(hero->playerInControl.Get());
    EXPECT_EQ(moth->curPowerLevel.Get(), 0);
}

TEST_F(IceMothFight, WindBreaksOffItsDrinkAndItRefillsAtTheShrine) {
    LetItCatchTheHero();
    int health = hero->health;
    auto machine = moth->GetComponent<StateMachine>();
    // The variable is set before the event is sent, so that whatever the event starts can already
    // read it.
    machine->Set("drawingObject", SceneObject::Create("Wind"));
    machine->SendEvent("WindInteractionEvent");
    ASSERT_TRUE(Enters(MothState::ShrineAbsorb, 10));
    EXPECT_EQ(hero->health, health);
    // Unlike after a full drink, it arrives at the shrine with power 1 and gets the rest there,
    // reaching 4 before it is Powered.
    EXPECT_EQ(moth->curPowerLevel.Get(), 1);
    EXPECT_TRUE(hero->playerInControl.Get());
    ASSERT_TRUE(Enters(MothState::Powered));
    EXPECT_EQ(moth->curPowerLevel.Get(), 4);
}

TEST_F(IceMothFight, AColdFlowerFeedsItAndTheNextWindClearsThePots) {
    Offer(FlowerList::Sunflower);
    ASSERT_TRUE(RunUntil([&] { return moth->curPowerLevel.Get() == 1; }, 9));
    // This list is kept from before the wind, so its references can be tested for being empty once
    // the pots are destroyed.
    auto pots = moth->FlowerPots();
    EXPECT_EQ(std::ranges::count_if(pots, [](auto& pot) { return pot->IsFlowerAlive(); }), 4);
    ASSERT_TRUE(Enters(MothState::Powered));
    Run(2.2f);
    for (auto& pot : pots) EXPECT_FALSE(pot);
}

TEST_F(IceMothFight, AnEmberFlowerOpensItForTenSeconds) {
    Offer(FlowerList::Emberflower);
    // This deals a real blow of 5 and tells whether it cost health, so a call that returns true
    // also weakens the moth.
    auto wounds = [&] {
        int before = moth->health->health;
        moth->health->Hurt(5, {});
        return moth->health->health < before;
    };
    ASSERT_TRUE(Enters(MothState::Falling, 9));
    EXPECT_FALSE(wounds());
    ASSERT_TRUE(Enters(MothState::Injured, 2.6f));
    EXPECT_LT(Distance(moth->transform.Position(), moth->fallSpot->transform.Position()), 0.1f);
    // 9.8 seconds on the ground it can still be hurt, and it must rise within the next 0.4, which
    // puts the end at about ten.
    Run(9.8f);
    EXPECT_TRUE(wounds());
    ASSERT_TRUE(Enters(MothState::Raising, 0.4f));
    EXPECT_FALSE(wounds());
    EXPECT_TRUE(Enters(MothState::Powered));
}

TEST_F(IceMothFight, BlowsWithBreezeInkDoNotKeepItFromAHotFlower) {
    Offer(FlowerList::Emberflower);
    EXPECT_TRUE(RunUntil(
        [&] {
            // The event goes out at every check of the condition, so the moth is under constant
            // wind while it drinks. The same event does break off a drink from the hero.
            moth->GetComponent<StateMachine>()->SendEvent("WindInteractionEvent");
            return moth->CurrentState() == MothState::Falling;
        },
        9));
}

TEST_F(IceMothFight, ATapOnItStrikesAsSoonAsItLies) {
    ASSERT_TRUE(DrawingManager::instance->EquipTool(ToolType::Pickaxe));
    Offer(FlowerList::Emberflower);
    ASSERT_TRUE(Enters(MothState::Falling, 9));
    // The hero is moved while the moth is still falling, so that he is already in place when it
    // lands. Subtracting At(0) turns the paddock position into a plain offset.
    PutHeroAt(moth->fallSpot->transform.Position() + At(0, -10) - At(0));
    ASSERT_TRUE(Enters(MothState::Injured, 3));
    Step();
    int whole = moth->health->health;
    Tap(moth->transform.Position() + Vector3::Up * 5);
    EXPECT_TRUE(RunUntil([&] { return moth->health->health < whole; }, 0.6f));
}

TEST_F(IceMothFight, ALitSunflowerBringsItDownAndABeatenMothStaysDown) {
    Offer(FlowerList::Sunflower);
    for (auto& pot : moth->FlowerPots()) {
        // Pots whose flower did not catch fire lose it, which leaves only lit sunflowers to drink
        // from.
        FlowerOf(pot)->SendEvent("FireInteractionEvent");
        if (!pot->IsFlowerLit()) pot->currentFlowerObj->Destroy();  // fire melts what grew as a frost flower
    }
    ASSERT_TRUE(Enters(MothState::Injured, 13));
    moth->health->Hurt(1000, {});
    // Longer than the ten seconds after which a living moth gets up again.
    Run(13);
    EXPECT_EQ(moth->CurrentState(), MothState::Dead);
}
