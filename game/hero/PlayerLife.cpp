/*
 * Takes the hero through harm, death and return, and keeps its hearts on record for the next
 * start. Hurt passes a blow to the base class and, if the hero lives, adds status effects and
 * blinking. Die takes control away at once, opens the death overlay and brings up the menu only
 * after a delay; Respawn undoes all that. On a first spawn the hearts come from the record through
 * ResetMaxHealth, later from RespawnHealth. Pausing, losing focus and quitting end in the same
 * save.
 */
#include "engine/audio/EventEmitter.h"
#include "engine/particles/ParticleSystem.h"
#include "game/appflow/GameScreen.h"
#include "game/appflow/TimeController.h"
#include "game/audio/FMODController.h"
#include "game/backend/PlayerTitleData.h"
#include "game/creatures/CreatureManager.h"
#include "game/drawing/DrawingManager.h"
#include "game/foundation/Constants.h"
#include "game/gameplay_ui/GamePlayController.h"
#include "game/hero/MainCamera.h"
#include "game/hero/PickupTally.h"
#include "game/hero/Player.h"
#include "game/hero/PlayerJetpack.h"
#include "game/hero/RararadiDrawing.h"
#include "game/hero/StatusEffects.h"
#include "game/level/DungeonManager.h"
#include "game/playerdata/PlayerData.h"
#include "game/progress/LevelStateManager.h"
#include "game/progress/UntakenLoot.h"
#include "game/services/AnalyticsManager.h"

// IsDead is read only after the base class has dealt with the blow, so a deadly one brings no
// status effect or blinking.
void Player::Hurt(int amount, DamageSource damageSource, std::string deathSource) {
    if (CutSceneInvincible || DebugInvincible || !rararadiDrawing) return;
    Rararadi::Hurt(amount, damageSource, std::move(deathSource));
    if (IsDead) return;  // its death is shown instead
    statusEffects->CheckForStatusEffect(damageSource, amount > 0);
    if (auto rig = Rig()) rig->SetHurtAnimation();
    Blink();
}

void Player::Blink() {
    // The drawing is captured by itself, so the tint goes back on the figure that was hurt even if
    // the hero has been given another meanwhile.
    auto tint = [drawing = rararadiDrawing](bool original) {
        if (drawing) drawing->SwitchMaterialTint(original);
    };
    blink.Dispose();
    // Six ticks of 0.1 s keep the hurt tint for about 0.6 s; a new blow starts the count again.
    blink = Interval(0.1f).Take(6).Finally([tint] { tint(true); }).Subscribe(this, [tint] { tint(false); });
}

DamageSource Player::CurrentDamageSource() const { return statusEffects->Current(); }

void Player::EndDamageSource(DamageSource type) { statusEffects->EndDamageSource(type); }

void Player::Die() {
    AnalyticsManager::PlayerDeathEvent(lastDeathSource);
    if (auto creatures = CreatureManager::Instance()) creatures->StopCreatures();
    playerReady = false;
    // Stays open until Respawn closes it, and SaveForNextStart reads it to tell a fallen hero from
    // a living one.
    death = Overlays::Open({.name = "the hero is dying", .inWorld = true, .back = [] {}});
    DisableControl(&object);
    playerSpawned = false;
    blink.Dispose();
    move.Cancel();  // its end would give control to the dead
    // A flight would end the same way: its onComplete gives control back.
    if (jetpack) jetpack->Cancel();
    if (auto manager = DrawingManager::instance; manager && manager->currentDrawing)
        manager->CancelCurrentDrawing();  // it brings the display back
    // Has to follow the cancelled drawing, or the display would be back on the screen.
    if (auto game = GamePlayController::Instance()) game->HideGameUI(false);
    if (!PlayerData::Instance().playerDataLoaded) return;

    StopMovement();
    errand.reset();
    if (auto rig = Rig()) rig->SetDeathAnimation();
    Rararadi::Die();
    // Also when a heart has fallen on it since: nothing else would give the player a way on.
    dying.Dispose();
    // Real time, so that a stopped game can't hold up the menu. The member dying holds first this
    // delay and then the wait for time to run, so one Dispose in Respawn ends whichever is
    // pending.
    dying = After(deathTimer, ClockKind::Real).Subscribe(this, [this] {
        statusEffects->StopPreviousStatusEffects();             // nothing is left to burn
        dying = Overlays::StopTime().Is(false).Once(this, [] {  // one menu after the other
            auto game = GamePlayController::Instance();
            if (game && GameScreen::Instance()) game->SetPlayerDead();
        });
    });
}

void Player::Respawn(Vector3 position, bool firstSpawn, float) {
    // First of all, so that a death menu still on its way can't open over a hero that is back.
    dying.Dispose();
    death.Close();
    // It may still hang on a vine or ride a log.
    object.SetParent(nullptr);
    Unshrink();
    object.SetActive(true);
    AnalyticsManager::PlayerSpawnEvent();
    transform.SetPosition(position);
    if (firstSpawn)
        BeginStage();
    else
        health = std::min(std::exchange(RespawnHealth, 0), maxHealth.Get());

    statusEffects->StopPreviousStatusEffects();
    PlaySoundAt(AudioReference::SpawnIn, &object);
    invincibile = false;
    LoadRararadi(false, GetLastSketchbookDrawingType());
    PlayLandingParticle();
    // On a first spawn the scene decides about control; after a death the hero gets it in any
    // case.
    if (!firstSpawn || playerHasControlInitially) ForceEnableControl();
    lastDamage = DamageSource::Generic;
    interactTarget = nullptr;
    currentInteractables.clear();
    playerSpawned = true;
    // Listeners find the hero placed, but on a first spawn its health follows only at the end of
    // the frame.
    onRespawn.Raise();
    if (auto creatures = CreatureManager::Instance()) creatures->ResumeCreatures();
    if (MainCamera::instance) MainCamera::instance->LockedOnPlayer();
    TimeController::ResumeTime("Player:Respawn", !Overlays::StopTime());
}

void Player::BeginStage() {
    DungeonManager::HeroArrived();
    UntakenLoot::Credit();
    if (LevelStateManager::Enabled) {
        std::string stage = Constants::GetActiveSceneName();
        PlayerData::Instance().SaveContinueStage(stage);
        LevelStateManager::Instance().CheckContinuedStage(stage);
        LevelStateManager::Instance().CreateDrawnWires();
    }
    ResetMaxHealth();
}

void Player::SetPositionByForce(Vector3 position) {
    playerReady = true;  // first: whoever waited for that moves the hero
    transform.SetPosition(position);
    object.SetActive(false);
}

// Stored hearts count only in a stage, with level states enabled and without forceMax. With a
// maximum of 5, a stored 3 gives 3, a stored 8 gives 5, and 0 or no entry gives 5.
void Player::ResetMaxHealth(bool forceMax) {
    maxHealth = PlayerData::Instance().GetPlayerMaxHealth();
    int value = maxHealth;
    if (!forceMax && LevelStateManager::Enabled && Constants::IsStage(Constants::GetActiveSceneType())) {
        int stored = PlayerTitleData::Instance().GetPlayerHealthTitleData().value_or(0);
        if (stored > 0) value = std::min(stored, value);
    }
    EveryFrameEnd().Once(this, [this, value] { health = value; });
}

// The last heart lost is written through at once; other changes only update the values.
void Player::UpdatePlayerHealthTitleData(int value) { SaveHealth(value, value < 1); }

void Player::SaveHealth(int value, bool immediately) {
    SceneType scene = Constants::GetActiveSceneType();
    // Scenes that are neither a stage nor the hub leave the stored hearts alone.
    if (!Constants::IsStage(scene) && scene != SceneType::Hub) return;
    auto& values = PlayerTitleData::Instance();
    values.AddOrUpdatePlayerTitleData(PlayerTitleData::PlayerTitleData_Key_PlayerHealth,
                                      std::to_string(value));
    if (immediately) values.SaveInBackground();  // there may be no next frame
}

// A fallen hero has what the death menu gave, or else all its hearts, as after "Try again": with none the
// next start would lead home, and the flag be lost.
void Player::SaveForNextStart() {
    // With a maximum of 5, a living hero with 2 hearts saves 2, and a fallen one with
    // RespawnHealth at 0 saves 5.
    int hearts = death.IsOpen() ? RespawnHealth : health.Get();
    SaveHealth(hearts > 0 ? hearts : maxHealth.Get(), true);
}

void Player::OnApplicationFocus(bool focused) { OnApplicationPause(!focused); }

void Player::OnApplicationPause(bool paused) {
    // Ready keeps a hero that isn't in play yet from overwriting the stored hearts.
    if (paused && Ready) SaveForNextStart();
}

void Player::OnApplicationQuit() { OnApplicationPause(true); }

void Player::PlayLandingParticle() {
    PlaySound(AudioReference::PlayerLand);
    if (!landingParticle) return;
    // Stopped first, so that a landing soon after another starts the effect again.
    landingParticle->Stop();
    landingParticle->Play();
}

void Player::EnableWalkingParticle(bool isEnable) {
    if (!walkingParticle) return;
    isEnable ? walkingParticle->Play() : walkingParticle->Stop();
    if (auto steps = walkingParticle->GetComponent<EventEmitter>()) isEnable ? steps->Play() : steps->Stop();
}

void Player::PickedUpInk(int amount) { pickups->AddInk(amount); }

void Player::PickedUpPage() { pickups->AddPage(); }
