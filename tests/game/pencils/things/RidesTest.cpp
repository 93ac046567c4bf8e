/*
 * Checks a log that floats along its stops and then starts loading the next screen, and a ruined
 * ride that must be paid for before it can be used. Both are built in code inside the running
 * game, because they act on its screen, dialogs and purse.
 */
#include "game/pencils/things/Rides.h"

#include "game/menus/missions/NPCRebuildDialog.h"
#include "game/pencils/things/InteractableRequirements.h"
#include "game/playerdata/CurrencyManager.h"
#include "tests/game/appflow/RunningGame.h"

using RidesTest = RunningGame;

TEST_F(RidesTest, TheLogFloatsAlongItsPathAndEndsTheStage) {
    auto log = SceneObject::Create("Log")->AddComponent<LogController>();
    for (Vector3 stop : {Vector3{0, 0, 0}, {20, 0, 10}, {40, 0, 0}}) {
        log->path.push_back(SceneObject::Create());
        log->path.back()->transform.SetPosition(stop);
    }
    log->AnimateAlongPath();
    Run(2.5f);
    EXPECT_LT(Distance(log->transform.Position(), {20, 0, 10}), 1);
    EXPECT_FALSE(GameScreen::Instance()->tryingToLoad);
    // The end of the path must come within 3 more seconds; a negative result fails.
    ASSERT_GE(RunUntil([] { return bool(GameScreen::Instance()->tryingToLoad); }, 3), 0);
    EXPECT_LT(Distance(log->transform.Position(), {40, 0, 0}), 0.1f);
}

TEST_F(RidesTest, ARuinedOneIsPaidForOnceAndStaysRebuilt) {
    auto makeRide = [this] {
        auto ride = SceneObject::Create("Ride")->AddComponent<InteractableRequirements>();
        ride->interactableType = NPCType::Farmer;
        ride->rebuildQuestPrefab = Resources::Load<Template>("Village/Dialogs/Rebuild");
        Run(0.1f);
        return ride;
    };
    auto answer = [this](bool yes) {
        Run(0.5f);
        auto offer = Find::First<NPCRebuildDialog>();
        // A failed ASSERT leaves only this lambda, not the whole test.
        ASSERT_TRUE(offer);
        yes ? offer->OnAccept() : offer->OnCancel();
        Run(1);
    };
    auto& purse = *PlayerData::Instance().currencyManager;
    purse.LocalAddCurrency(NPCRebuildDialog::CostOf(NPCType::Farmer), CurrencyType::IK);
    // Read after the grant, so one payment must leave exactly the cost less.
    int before = purse.Balance(CurrencyType::IK);

    auto ride = makeRide();
    for (bool yes : {false, true}) {
        // Asking also brings up the offer that `answer` looks for. It is refused first, then
        // accepted.
        EXPECT_FALSE(ride->RequirementsMet());
        answer(yes);
    }
    EXPECT_TRUE(ride->RequirementsMet());
    // A second ride of the same type needs no new payment.
    EXPECT_TRUE(makeRide()->RequirementsMet());
    EXPECT_EQ(purse.Balance(CurrencyType::IK), before - NPCRebuildDialog::CostOf(NPCType::Farmer));
}
