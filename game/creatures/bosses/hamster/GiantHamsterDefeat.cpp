/*
 * Takes him from lost health to defeat, tameness and death. WatchDamage turns drops in health into
 * HamsterDamaged and a dead health state into Dying, whose entry runs HamsterDefeated. That starts
 * a rest of 5 s in which StateEnter only remembers requests, and CountDownDefeat ends it through
 * ReenterState. HamsterDied is the last stop, after which StateEnter starts nothing more.
 */
#include <utility>

#include "game/audio/MusicController.h"
#include "game/creatures/bosses/hamster/GiantHamster.h"
#include "game/gameplay_ui/hud/HealthBar.h"
#include "game/level/collectibles/RewardSpawner.h"
#include "game/pencils/things/Health.h"
#include "game/pencils/things/StatInteractables.h"

void GiantHamster::SetSkin(std::string newSkin) {
    Creature::SetSkin(newSkin);
    // A skin with any other name leaves the modifier as it was.
    if (newSkin == skin_normal) HamsterSetPickaxeDamageModifier(hamsterDmgModifierNormalSkin);
    if (newSkin == skin_corrupted) HamsterSetPickaxeDamageModifier(hamsterDmgModifierCorruptedSkin);
}

void GiantHamster::HamsterSetPickaxeDamageModifier(float value) {
    if (health) health->SetModifier(Health::AttributeType::Pickaxe, value);
}

void GiantHamster::WatchDamage() {
    if (!health) return;
    health->healthState.Is(Health::HealthState::Dead).Once(this, [this] {
        hamsterState = HamsterState::Dying;
    });
    health->health.Pairwise().Subscribe(this, [this](std::pair<int, int> change) {
        if (change.second < change.first) HamsterDamaged(change.first - change.second);
    });
}

void GiantHamster::HamsterDamaged(int dmg) {
    if (dmg > 1) {
        SetAnimation(animTrack_Hit, damageAnimation, false);
        PlayOnce(AudioReference::GiantHamsterCorrupted_Hurt);
    } else if (health->WasLastDamageBy(Health::AttributeType::Pickaxe)) {
        PlayOnce(AudioReference::PickaxeFailHit);
    }
    DamagedInteraction();
    if (healthBar) healthBar->UpdateScale(health->health, health->maxHealth);
    if (IsDefeated()) return;  // a burn that outlasts him does not bring the battle's music back
    // Multiplied as a float before the division, so the fraction is kept. Out of 100, a health of
    // 76 gives phase 0, 75 gives 1, 49 gives 2 and 32 gives 3.
    float percent = health->health * 100.0f / health->maxHealth;
    SetMusicPhase(percent < 33 ? 3 : percent < 50 ? 2 : percent < 76 ? 1 : 0);
}

void GiantHamster::SetMusicPhase(int phase) {
    auto music = MusicController::Instance();
    if (music && music->BossEventEmitter) music->BossEventEmitter->SetParameter("Phase", phase);
}

void GiantHamster::ShowHealthBar(bool shown) {
    if (healthBar) healthBar->object.SetActive(shown);
}

void GiantHamster::HandleAnimationComplete(const Skeleton::Track& trackEntry) {
    if (trackEntry.animation == defeatedAnimation) return SpawnRewardItem();
    if (trackEntry.animation == damageAnimation && trackEntry.number == animTrack_Hit && !trackEntry.loop)
        skeletonAnimation->Clear(animTrack_Hit);
}

void GiantHamster::HamsterDefeated() {
    constexpr int VICTORY_PHASE = 4;
    constexpr float UNTIL_LEVEL_MUSIC = 10;
    Thaw();
    FleeEnd();
    StopMoveAudio(false);
    StopChargeAudio(false);
    // From here StateEnter only notes what is asked. The timer below and CountDownDefeat both take
    // 5 s and either may finish first: an Idle asked for before the countdown ends is remembered
    // and entered by ReenterState, a later one is entered directly.
    hamsterDefeatedTime = HAMSTER_DEFEATED_TIME;
    battle = Battle::Lost;
    ShowHealthBar(false);
    ChangeAwarenessState(AwarenessState::Unaware);
    SetMusicPhase(VICTORY_PHASE);
    PlayOnce(AudioReference::GiantHamsterCorrupted_Defeated);
    if (auto music = MusicController::Instance()) music->PlayLevelMusicAfterDelay(UNTIL_LEVEL_MUSIC);
    After(HAMSTER_DEFEATED_TIME).Subscribe(this, [this] {
        SetSkin(skin_normal);
        patrolIndex = 0;
        if (patrolPath.size() > 2) patrolPath.resize(2);
        ChangeAwarenessState(AwarenessState::Unaware);
        hamsterState = HamsterState::Idle;
    });
}

void GiantHamster::CountDownDefeat(float seconds) {
    if (hamsterDefeatedTime <= 0) return;
    hamsterDefeatedTime -= seconds;
    if (hamsterDefeatedTime > 0) return;
    behaviorState = BehaviorState::Stopped;  // a dying creature plays nothing but its death
    ReenterState();
}

void GiantHamster::ReenterState() {
    // StateEnter is called directly here, not through a change of hamsterState, so what still runs
    // for the state is ended first or it would go on beside the new entry.
    hamsterState.EndStreams();
    StateEnter(std::exchange(lastState, HamsterState::Idle));
}

void GiantHamster::SpawnRewardItem() {
    HamsterState state = CurrentState();
    if (!IsDefeated() && state != HamsterState::InWheel) return;
    if (rewardSpawner) rewardSpawner->SpawnItems();
    if (!statInteractables) return;
    // The first call passes him to OnKilled and later ones pass null, while the reward spawner is
    // asked every time.
    bool isCounted = std::exchange(Stat_Killed, true);
    statInteractables->OnKilled(isCounted ? nullptr : this);
}

void GiantHamster::HamsterDied() {
    aliveStreams.Dispose();
    hamsterState.EndStreams();
    // This sets the pickaxe's modifier to the normal skin's, so it has to come before the loop
    // that sets the modifiers to 0.
    SetSkin(skin_normal);
    playMakerOverride = true;
    StopAllHamsterAudio();
    StopChargeAudio(false);
    if (health)
        for (auto& modifier : health->modifiers) modifier.modAmount = 0;
    battle = Battle::Dead;
    ShowHealthBar(false);
}

void GiantHamster::HamsterCleansed() {
    StopMoveAudio(false);
    StartAudioIdle();
    PlayOnce(AudioReference::Level1_Boss_Cleansed);
}

void GiantHamster::HamsterFinishedCleansing() {
    StopAudioIdle(false);
    StartAudioMove();
}

void GiantHamster::HamsterEatingFlowers() { PlayOnce(AudioReference::GiantHamster_Eat); }
