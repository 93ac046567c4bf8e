/*
 * Follows the hero through a level: hits and lasting effects, loss of control, death and return,
 * tools, pickups and the camera that watches it. HerosLife opens a level for each test and adds
 * Hit, which hurts the hero from a chosen source. Time is then run in measured pieces, so the
 * order and length of the waits are part of what is checked. Calling Open again within a test
 * stands for the next start of the game, and Scenes::Load for a change of scene that the same hero
 * survives.
 */
#include "engine/core/Scene.h"
#include "engine/core/Time.h"
#include "engine/input/Input.h"
#include "engine/render/Texture.h"
#include "engine/render/Window.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "game/audio/FMODController.h"
#include "game/drawing/DrawingManager.h"
#include "game/hero/MainCamera.h"
#include "game/hero/PlayerDebugController.h"
#include "game/hero/PlayerLoaders.h"
#include "game/hero/Playground.h"
#include "game/hero/RararadiDrawing.h"
#include "game/hero/SpriteMaskSwapper.h"
#include "game/hero/ToolDrawing.h"
#include "game/menus/hub/HubEditController.h"
#include "game/playerdata/CurrencyManager.h"
#include "game/playerdata/DrawingData.h"
#include "game/sketchbook/SketchbookMenu.h"
#include "game/sketchbook/grid/BlueprintGridEntry.h"
#include "game/sketchbook/grid/EnhancementSketchbookGridPage.h"
#include "tests/support/HeroLevel.h"

struct HerosLife : HeroLevel {
    HerosLife() { Open(); }
    // With the default amount of 0, what is lost comes from the source's own lasting effect.
    void Hit(DamageSource source, int amount = 0) { hero->Hurt(amount, source, "Test"); }
};

TEST_F(HerosLife, AHitIsFollowedByASecondOfPeaceAndHealingEndsAtTheMost) {
    // Health goes from 30 to 27. The hit after half a second is ignored, and the one at 1.1
    // seconds counts and leaves 24. Healing by 50 then stops at 30.
    Hit(DamageSource::Generic, 3);
    Run(0.5f);
    Hit(DamageSource::Generic, 3);
    EXPECT_EQ(hero->health, 27);
    Run(0.6f);
    Hit(DamageSource::Generic, 3);
    EXPECT_EQ(hero->health, 24);
    hero->GainHealth(50);
    EXPECT_EQ(hero->health, 30);
}

TEST_F(HerosLife, WhatLingersTicksItsDamageAndEnds) {
    // Without this, the peace after the first hit would swallow the second, and the test would not
    // show that an effect is not restarted.
    hero->invincibilityTime = 0;
    // Each number is the total an effect takes. Fire takes 6 in all and leaves 24, although it hit
    // twice. Corruption alone also slows the hero until it ends.
    for (auto [source, damage] :
         {std::pair{DamageSource::Fire, 6}, {DamageSource::Poison, 5}, {DamageSource::Corruption, 20}}) {
        hero->health = 30;
        Hit(source);
        Run(1.5f);
        Hit(source);  // does not begin it anew
        EXPECT_EQ(hero->CurrentDamageSource(), source);
        EXPECT_EQ(hero->speedMod < 1, source == DamageSource::Corruption);
        Run(6);
        EXPECT_EQ(hero->health, 30 - damage);
        EXPECT_EQ(hero->CurrentDamageSource(), DamageSource::Generic);
        EXPECT_EQ(hero->speedMod, 1);
    }
}

// Fire runs out during the last wait. Its end must not set the source back to Generic while the
// poison still works.
TEST_F(HerosLife, AnEffectThatEndsLeavesALaterOneCurrent) {
    Hit(DamageSource::Fire);
    Run(1);
    Hit(DamageSource::Poison);
    Run(3);
    EXPECT_EQ(hero->CurrentDamageSource(), DamageSource::Poison);
}

TEST_F(HerosLife, IceHoldsItForTwoSecondsUnlessFireMeltsIt) {
    Hit(DamageSource::Freeze);
    Run(1.9f);
    EXPECT_FALSE(hero->playerInControl);
    Run(0.2f);
    // At 2.1 seconds the ice has just let go, and a new freeze does not hold the hero. Another 1.3
    // seconds later it does so again, and fire then frees the hero at once.
    Hit(DamageSource::Freeze, 1);
    EXPECT_TRUE(hero->playerInControl) << "it may step out of a row of shots first";
    Run(1.3f);
    Hit(DamageSource::Freeze);
    EXPECT_FALSE(hero->playerInControl);
    Hit(DamageSource::Fire);
    EXPECT_TRUE(hero->playerInControl);
}

TEST_F(HerosLife, AThawEndsNoJumpAndAJumpNoDialog) {
    auto dialog = SceneObject::Create("Dialog");
    Hit(DamageSource::Freeze);
    // Ice, jump and dialog each hold control for themselves. After 2.5 seconds the ice has thawed
    // but the jump still holds. The jump then ends while the dialog holds, so control returns when
    // the dialog lets go.
    hero->PM_JumpToPoint(Feet(), 3);
    Run(2.5f);
    EXPECT_FALSE(hero->playerInControl);
    hero->DisableControl(dialog);
    Run(1);
    EXPECT_FALSE(hero->playerInControl);
    hero->EnableControl(dialog);
    // Control is back, but movement waits a moment longer, less than 0.15 seconds.
    EXPECT_FALSE(hero->AllowMovement()) << "not for the press that closed the dialog";
    Run(0.15f);
    EXPECT_TRUE(hero->AllowMovement());
}

TEST_F(HerosLife, CorruptionSlowsAndHurtsExceptWhereItIsNegated) {
    hero->InCorruptionVolume = true;
    EXPECT_FLOAT_EQ(hero->speedMod, 0.35f);
    Run(1);
    EXPECT_EQ(hero->health, 20);
    // The hero is still in the corruption. Negating wins over it, so the 10 points lost in the
    // first second stay the whole loss and the speed is normal again.
    hero->InCorruptionNegateVolume = true;
    Run(3);
    EXPECT_EQ(hero->health, 20);
    EXPECT_EQ(hero->speedMod, 1);
}

TEST_F(HerosLife, ItDiesAndComesBackWholeWithItsTool) {
    ASSERT_TRUE(DrawingManager::instance->EquipTool(ToolType::Sword));
    // The hero comes back once after a long rest and once 0.2 seconds after dying, so a return
    // soon after death must work too. It dies poisoned each time, and that poison must not go on
    // hurting it afterwards.
    for (float lying : {2.0f, 0.2f}) {
        Hit(DamageSource::Poison);
        Run(1.5f);
        hero->health = -1;
        EXPECT_TRUE(hero->IsDead);
        EXPECT_FALSE(hero->playerInControl || hero->playerSpawned || hero->playerReady);
        Run(lying);
        EXPECT_TRUE(hero->playerReady);

        // A quarter of 30 is 7.5, which becomes 8. The share is set before Respawn, and five
        // seconds later the health must still be 8.
        hero->RespawnHealPercent(0.25f);
        hero->Respawn(Mark("Spawn") + Vector3::Up * 6, false);
        Run(5);
        EXPECT_EQ(hero->health, 8);
        EXPECT_TRUE(hero->playerInControl);
        ASSERT_TRUE(hero->CurrentRararadiDrawing());
        ASSERT_TRUE(hero->activeTool);
        EXPECT_EQ(hero->activeTool->GetToolType(), ToolType::Sword);
    }
}

TEST_F(HerosLife, HealthIsKeptForTheNextStartButDeathIsNot) {
    Hit(DamageSource::Generic, 13);
    // The pause of the application saves the health, so 17 is there at the next start. The later
    // hit brings it to 0, and then the next start gives the full 30.
    hero->OnApplicationPause(true);
    Open();
    EXPECT_EQ(hero->health, 17);
    Hit(DamageSource::Generic, 17);
    Open();
    EXPECT_EQ(hero->health, 30);
}

TEST_F(HerosLife, InTheNextSceneTheSameHeroIsRidOfTheLastAndObeysAgain) {
    // Leaves the hero in as many unfinished states as possible before the scene changes: lava,
    // poison, an animation, collecting and invincibility. The checks below would each fail if one
    // of them came along.
    hero->TakingLavaDamage = true;
    Hit(DamageSource::Poison);
    hero->PM_BeginLogAnimation(SceneObject::Create("Log"));
    hero->playerCollecting = true;
    hero->CutSceneInvincible = true;
    hero->Deactivate();
    Scenes::Load("Level_9x2");
    Run(0.2f);
    ASSERT_EQ(Player::instance, hero);
    FMODController::Instance()->TurnOnSounds();
    hero->Respawn(Mark("Spawn") + Vector3::Up * 4, true);
    Run(2.5f);
    EXPECT_EQ(hero->health, 30);
    Vector3 there = Feet() + hero->transform.Forward() * 15;
    Tap(there);
    Run(1.5f);
    EXPECT_LT(Distance(Feet(), there), 1);
    EXPECT_FALSE(hero->playerCollecting) << "or every creature would stand still";
    // This hit has to count, which shows that the cutscene's invincibility has ended.
    Hit(DamageSource::Generic, 5);
    EXPECT_EQ(hero->health, 25);
}

TEST_F(HerosLife, WaterInTheNextSceneDoesNotSendItBackToWhereItWasInTheLast) {
    Vector3 left = Feet();
    hero->Deactivate();
    Scenes::Load("Level_9x2");
    ASSERT_TRUE(RunUntil([this] { return hero->object.IsActive(); }, 1));
    // Water puts the hero back on a remembered place. One kept from the last level would be near
    // left, so the distance tells the two apart.
    hero->HitWater();
    EXPECT_GT(Distance(Feet(), left), 20);
}

TEST_F(HerosLife, ToolsAreBuiltOnceAndAgainOnlyWhenRedrawn) {
    auto& manager = *DrawingManager::instance;
    manager.EquipTool(ToolType::Sword);
    // Kept to compare by identity. Changing tools deactivates the sword and leaves it in the
    // dictionary, so taking it up again gives the same object.
    auto sword = hero->activeTool;
    EXPECT_EQ(sword->ToolPower(), 3) << "as the catalog says";
    manager.EquipTool(ToolType::Pickaxe);
    EXPECT_FALSE(hero->ToolDrawingDictionary[ToolType::Sword]->object.IsActive());
    manager.EquipTool(ToolType::Sword);
    EXPECT_EQ(hero->activeTool, sword);

    // A newer drawing of the same kind makes the built tool out of date. EquipTool builds another,
    // and after a step the old reference tests false because its object is gone.
    Playground::Lend({DrawingType::Sword, "Another", Resources::Load<Texture>("Levels/Playground/Sword")});
    manager.EquipTool(ToolType::Sword);
    Step();
    EXPECT_FALSE(sword);
    EXPECT_TRUE(hero->activeTool);
}

TEST_F(HerosLife, AnInkWorksAtOnceOnTheToolInItsHand) {
    Open(R"({ "template": "Interface/Sketchbook" })");
    auto sword = PlayerData::Instance().GetSketchbookDrawings(SketchbookDrawingType::Sword).at(0);
    sword->lastModified = DateTime::Min;  // long before the purchase
    PlayerData::Instance().HasTool(ToolType::Sword, LoadoutState::InLoadout);
    // The sword is built before the ink is applied, so the change has to reach a tool that already
    // exists.
    DrawingManager::instance->EquipTool(ToolType::Sword);
    // Pays for the ink bought below.
    PlayerData::Instance().currencyManager->PurchaseCurrency(20, CurrencyType::GM);
    SketchbookMenu::Instance()->ToggleActive(true);
    SketchbookMenu::Instance()->TabToEnhancements(BlueprintType::Tool);
    Run(1);
    for (auto& entry : Find::All<BlueprintGridEntry>())
        if (entry->drawing == sword) entry->onClick.Raise();
    auto inks = Find::First<EnhancementSketchbookGridPage>();
    inks->object.GetComponentInChildren<EnhancementGridEntry>()->onClick.Raise();
    inks->applyButton->Click();
    auto attributes = hero->activeTool->GetToolAttributes();
    // Exactly one, so the attribute is neither missing nor added twice.
    EXPECT_EQ(std::ranges::count(attributes, DrawingAttributes::AttributeType::Fire), 1);
}

TEST_F(HerosLife, AnotherHeroTakesUpTheAxeWhichIsNotBuiltAhead) {
    Playground::Lend({DrawingType::Axe, "Axe", Resources::Load<Texture>("Levels/Playground/Pickaxe")});
    ASSERT_TRUE(DrawingManager::instance->EquipTool(ToolType::Axe));
    // There is no drawing of this kind to load yet, so the call returns false. Once one is lent it
    // succeeds, and the new hero takes over the drawing's name and the axe in hand.
    EXPECT_FALSE(hero->LoadRararadi(false, SketchbookDrawingType::Rararadi));
    Playground::Lend({DrawingType::Rararadi, "Blade", Resources::Load<Texture>("Levels/Playground/Sword")});
    EXPECT_TRUE(hero->LoadRararadi(false, SketchbookDrawingType::Rararadi));
    Step();
    EXPECT_EQ(PlayerData::Instance().playerName.Get(), "Blade");
    ASSERT_TRUE(hero->activeTool);
    EXPECT_EQ(hero->activeTool->GetToolType(), ToolType::Axe);
}

TEST_F(HerosLife, PickupsAreCreditedOnce) {
    auto& purse = *PlayerData::Instance().currencyManager;
    int ink = purse.Balance(CurrencyType::IK);
    for (int i = 0; i < 3; i++) hero->PickedUpInk(5);
    hero->PickedUpPage();
    EXPECT_EQ(purse.Balance(CurrencyType::IK), ink + 15);
    // Gives a delayed credit time to arrive. Three times 5 is 15, and the balance must not grow
    // beyond that.
    Run(2);
    EXPECT_EQ(purse.Balance(CurrencyType::IK), ink + 15);
    EXPECT_EQ(PlayerTitleData::Instance().TryGetPlayerTitleData("PageCollected"), "1");
}

TEST_F(HerosLife, TheCameraGlidesBackWhileTimeStandsStill) {
    auto& camera = *MainCamera::instance;
    Vector3 home = camera.transform.Position();
    camera.transform.Translate({50, 0, 0});
    // With the scale at 0 the glide cannot depend on game time. The camera is not locked on the
    // player until it has arrived.
    Time::SetScale(0);
    camera.ResetToSpawn();
    EXPECT_FALSE(camera.lockedOnPlayer);
    Run(0.3f);
    EXPECT_TRUE(camera.lockedOnPlayer);
    EXPECT_LT(Distance(camera.transform.Position(), home), 0.5f);
}

TEST_F(HerosLife, InTheHubsEditorADragPansWithinItsBounds) {
    auto& camera = *MainCamera::instance;
    Vector3 home = camera.transform.Position();
    hero->DisableControl(&camera.object);
    camera.SetFollowPlayer(false);
    camera.minMaxZoom = {20, 60};
    // The camera may move 5 units either way. A drag of 800 pixels asks for far more, so it stops
    // exactly on the bounds, and one sideways drag reaches them on both x and z.
    camera.minMaxPanX = {home.x - 5, home.x + 5};
    camera.minMaxPanZ = {home.z - 5, home.z + 5};
    DrawingManager::instance->drawingTransformPoint = nullptr;
    camera.EditModeChanged(HubEditMode::Edit);
    Press({100, 300});
    Drag({900, 300});
    EXPECT_LT(Distance(camera.transform.Position(), home + Vector3(-5, 0, 5)), 0.01f);
    // Outside edit mode the same drag back must leave the camera where it is.
    camera.EditModeChanged(HubEditMode::None);
    Drag({100, 300});
    EXPECT_LT(Distance(camera.transform.Position(), home + Vector3(-5, 0, 5)), 0.01f);
}

TEST_F(HerosLife, InTheHubsEditorEveryNotchAndSpreadFingersComeCloser) {
    auto& camera = *MainCamera::instance;
    hero->DisableControl(&camera.object);
    camera.SetFollowPlayer(false);
    float height = camera.transform.Position().y;
    camera.minMaxZoom = {height - 10, height + 10};
    camera.EditModeChanged(HubEditMode::Edit);
    // Compares the camera's height with that at the last call, not with the start. exchange stores
    // the new height and hands back the old one, so each call judges just the latest movement.
    auto cameCloser = [&] {
        float before = std::exchange(height, camera.transform.Position().y);
        return height < before;
    };
    for (int notch = 0; notch < 6; notch++) {
        Input::Feed({.kind = Input::Happening::Wheel, .amount = 1});
        for (int frame = 0; frame < 4; frame++) Step();
        EXPECT_TRUE(cameCloser()) << notch;
    }
    // Finger 0 stays at 600 while finger 1 moves from 700 to 800, so the gap grows from 100 to 200
    // pixels.
    Input::Feed({Input::Happening::TouchDown, 0, {600, 300}});
    Press({700, 300}, 1);
    Drag({800, 300}, 1);
    EXPECT_TRUE(cameCloser());
    Drag({5000, 300}, 1);
    EXPECT_FALSE(cameCloser()) << "beyond its bounds";
}

TEST_F(HerosLife, InATallWindowTheHubsEditorComesCloserFromWhereItStandsBack) {
    auto& camera = *MainCamera::instance;
    float height = camera.transform.Position().y;
    camera.minMaxZoom = {height - 10, height + 10};
    Window::SetResolution({720, 1280}, false);
    Run(2);
    height = camera.transform.Position().y;
    // The tall window has moved the camera above its upper zoom bound. That is the case under
    // test, so there is no point in going on without it. A notch from there must still lower the
    // camera.
    ASSERT_GT(height, camera.minMaxZoom.y);
    hero->DisableControl(&camera.object);
    camera.SetFollowPlayer(false);
    camera.EditModeChanged(HubEditMode::Edit);
    Input::Feed({.kind = Input::Happening::Wheel, .amount = 1});
    Run(0.2f);
    EXPECT_LT(camera.transform.Position().y, height);
}

TEST_F(HerosLife, AKnockCarriesItAwayUntilItStands) {
    Vector3 from = Feet(), away = hero->transform.Forward();
    // The blow comes from a point one unit behind the hero, so it pushes forward. The dot product
    // measures how far it went in that direction, and the second after that shows it has stopped.
    hero->Knockback(hero->transform.Position() - away, 15);
    Run(2);
    Vector3 rest = Feet();
    EXPECT_GT(Dot(rest - from, away), 2);
    Run(1);
    EXPECT_LT(Distance(Feet(), rest), 0.05f);
}

TEST_F(HerosLife, ShrunkToNothingItIsWholeAtItsNextSpawn) {
    int spawns = 0;
    auto watcher = SceneObject::Create()->AddComponent<OnPlayerSpawn>();
    watcher->action.Subscribe(watcher, [&] { spawns++; });
    hero->Shrink(0.5f, false);
    // The shrinking ends at a scale of zero and stays there until Respawn restores it.
    Run(1);
    EXPECT_EQ(hero->transform.Scale(), Vector3::Zero);
    hero->Respawn(Mark("Spawn") + Vector3::Up * hero->walkTargetOffset, true);
    Run(1);
    EXPECT_EQ(hero->transform.Scale(), Vector3::One);
    EXPECT_LT(Distance(Feet(), Mark("Spawn")), 0.5f);
    // One return must be told to the watcher once.
    EXPECT_EQ(spawns, 1);
}

TEST_F(HerosLife, ThePortalKeyIsHeldOnlyForItsPortal) {
    Playground::Lend({DrawingType::Portal_Key, "Key", Resources::Load<Texture>("Levels/Playground/Sword")});
    DrawingManager::instance->EquipTool(ToolType::Sword);
    hero->UsePortalKey();
    auto key = hero->activeTool;
    EXPECT_EQ(hero->toolInHand, ToolType::Portal_Key);
    // Using the key hands the sword back, and the key object is destroyed after the step.
    hero->UseCurrentTool();
    Step();
    EXPECT_EQ(hero->toolInHand, ToolType::Sword);
    EXPECT_FALSE(key);

    // The next start comes while the key is in hand. The hero then holds nothing, so the key is
    // not remembered as its tool.
    hero->UsePortalKey();
    Open();
    EXPECT_FALSE(hero->activeTool);
}

TEST_F(HerosLife, TheSwitchesForTryingItOutActOnce) {
    auto switches = hero->object.AddComponent<PlayerDebugController>();
    switches->walkLocation = Feet() + hero->transform.Forward() * 15;
    // Both switches are set together and must reset after acting: a damage switch that stayed on
    // would take more than the single point in 2.5 seconds.
    switches->damageTrigger = switches->walkTrigger = true;
    Run(2.5f);
    EXPECT_EQ(hero->health, 29);
    EXPECT_LT(Distance(Feet(), switches->walkLocation), 1);
}

TEST_F(HerosLife, AMenuShowsItsPictureAndAMaskBoils) {
    auto loader = SceneObject::Create()->AddComponent<PlayerSpriteLoader>();
    complaints.Take();  // it has no image yet
    loader->playerImage = loader->object.AddComponent<Image>();
    auto swapper = SceneObject::Create()->AddComponent<SpriteMaskSwapper>();
    swapper->mask = swapper->object.AddComponent<SpriteMask>();
    swapper->spritesToMaskWith = {Resources::Load<Sprite>("Things/Nest"),
                                  Resources::Load<Sprite>("Things/Chick")};
    // The mask moves on about every 0.28 seconds, and with two sprites the index wraps from 1 to 0
    // and back.
    for (int shown : {1, 0, 1}) {
        Run(0.28f);
        EXPECT_EQ(swapper->mask->sprite, swapper->spritesToMaskWith[shown]);
    }
    std::shared_ptr<Sprite> picture = loader->playerImage->sprite;
    EXPECT_TRUE(picture);
}

TEST_F(HerosLife, AHeroOfLinesWalksAndDies) {
    auto drawing = SceneObject::Create("Lines")->AddComponent<RararadiDrawing>();
    Step();
    // The first line spans x from -2 to 2, and the second reaches up to y 8. The drawing is thus
    // about 4 wide and 8 high, which gives the ratio of 2 below; the tolerance leaves room for the
    // lines' own width.
    for (auto points : {std::vector<Vector3>{{-2, 0, 0}, {0, 3, 0}, {2, 0, 0}}, {{0, 3, 0}, {0, 8, 0}}}) {
        auto line = std::make_shared<Line>(nullptr, Color::Black, 0.2f, LineMeshType::XY, drawing->transform);
        line->LoadVector3List(points);
        line->Complete();
        drawing->lines.push_back(line);
    }
    hero->SetRararadiDrawing(drawing);
    drawing->Complete();
    EXPECT_NEAR(drawing->drawingScale.y / drawing->drawingScale.x, 2, 0.2f);
    Vector3 there = Mark("Spawn") + hero->transform.Forward() * 15;
    WalkTo(there);
    EXPECT_LT(Distance(Feet(), there), 1);
    hero->health = 0;
    Run(4);
    // After death either the drawing itself is gone or its lines have been taken out of it.
    EXPECT_TRUE(!drawing || drawing->lines.empty());
}
