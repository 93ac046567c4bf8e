/*
 * Keeps the state, phase count, idle sound and shared animations of a tree boss. BeginBattle opens
 * phase 1; AttackNegated counts activeAttacks down and at zero calls DropShield, which stuns the
 * tree and raises the phase. SetIdle is the resting point: OnStart calls it, and so does
 * WatchSkeleton when a passing animation ends. OnCreate has to come before OnStart, since it makes
 * the sound that SetIdle plays.
 */
#include "game/creatures/bosses/tree/TreeBoss.h"

#include "engine/animation/Skeleton.h"
#include "engine/core/Random.h"
#include "engine/core/Reflection.h"
#include "engine/core/Template.h"
#include "engine/machines/StateMachine.h"
#include "engine/physics/Body.h"
#include "engine/render/Material.h"
#include "game/audio/FMODController.h"
#include "game/progress/StatManager.h"

REFLECT(TreeBoss) {
    BASE(Boss);
    FIELD(treeState);
    FIELD(phase);
    FIELD(activeAttacks);
    FIELD(rigidbody);
    FIELD(lightMaterial);
    FIELD(darkMaterial);
    FIELD(victoryFSM);
    FIELD(onDeadCallback);
    FIELD(lifeAttackObj);
    FIELD(fireAttackObj);
    FIELD(windAttackObj);
    FIELD(waterAttackObj);
    FIELD(finalAttackObj);
    FIELD(corruptionAttackPrefab);
    FIELD(corruptionAttackSpawn);
    FIELD(dropPencils);
    FIELD(animName_Blink);
    FIELD(animName_Death);
    FIELD(animName_Idle);
    FIELD(animName_Idle2);
    FIELD(animName_Bliss);
    FIELD(animName_Damage);
    FIELD(animName_Blow);
    FIELD(animName_BubbleWobble);
    FIELD(animName_Slam);
    OPERATION(BeginBattle);
    OPERATION(InitializeAttackSequence);
    OPERATION(AttackNegated);
    OPERATION(DropShield);
    OPERATION(CorruptionProjectileAttack);
    OPERATION(FinalAttack);
    OPERATION(TreeDying);
    OPERATION(TreeDead);
    OPERATION(StopAllAudio);
}

void TreeBoss::OnCreate() {
    if (auto sound = FMODController::Instance())
        sound->AddEventInstanceFromReference(AudioReference::TreeBossL3x3_IdleMovement, treeIdleLoopAudio);
}

void TreeBoss::OnStart() {
    if (skeletonAnimation) WatchSkeleton();
    SetIdle();
}

void TreeBoss::WatchSkeleton() {
    skeletonAnimation->Completed().Subscribe(this, [this](const Skeleton::Track& track) {
        const std::string& name = track.animation;
        bool holdsItsPose = name == animName_Death || name == animName_Damage || name == animName_Bliss;
        // Looping animations are passed over, and so are the other tracks, so a finished blink on
        // track 2 does not restart the idle.
        if (track.number == 0 && !track.loop && !holdsItsPose) SetIdle();
    });
    // Swaps only a skeleton that wears the light material; one with another material is left
    // alone.
    if (darkMaterial && skeletonAnimation->GetMaterial() == lightMaterial)
        skeletonAnimation->SetMaterial(darkMaterial);
}

void TreeBoss::SetIdle() {
    auto sound = FMODController::Instance();
    // This also keeps the loop silent once StopAllAudio has emptied the handle.
    if (treeState.Get() == TreeState::Dead || !sound || !treeIdleLoopAudio.IsValid()) return;
    sound->Attach(treeIdleLoopAudio, &object, rigidbody);
    sound->Play(treeIdleLoopAudio);
}

void TreeBoss::SetAnimation(int track, std::string name, bool loop) {
    // The time scale belongs to the whole skeleton, so only the main track may reset it.
    if (skeletonAnimation && track == 0) skeletonAnimation->timeScale = 1;
    Boss::SetAnimation(track, std::move(name), loop);
}

void TreeBoss::BeginBattle() {
    if (phase > 0) return;
    phase = 1;
    // State and phase are both set before OnBattleBegun, so an override sees Attacking and 1.
    treeState = TreeState::Attacking;
    OnBattleBegun();
}

void TreeBoss::AttackNegated() {
    // With two attacks active the first call leaves 1, and the second reaches 0 and drops the
    // shield.
    if (activeAttacks > 0) activeAttacks--;
    if (activeAttacks == 0) DropShield();
}

void TreeBoss::DropShield() {
    treeState = TreeState::Stunned;
    phase++;
}

void TreeBoss::CorruptionProjectileAttack() {
    if (!corruptionAttackPrefab || corruptionAttackSpawn.empty()) return;
    auto spawn = corruptionAttackSpawn[Random::Range(0, int(corruptionAttackSpawn.size()))];
    if (spawn) corruptionAttackPrefab->Instantiate(spawn->transform.Position());
}

void TreeBoss::FinalAttack() {
    if (finalAttackObj) finalAttackObj->SetActive(true);
}

void TreeBoss::TreeDying() {
    PlaySoundAt(AudioReference::TreeBossL3x3_Defeated, &object);
    SetAnimation(0, animName_Death, false);
}

void TreeBoss::TreeDead() {
    if (victoryFSM) victoryFSM->object.SetActive(true);
    onDeadCallback.Raise();
    // Bliss does not loop and is among the poses that WatchSkeleton leaves alone, so no SetIdle
    // follows it.
    SetAnimation(0, animName_Bliss, false);
    StopAllAudio();
    StatManager::Instance().OnCreatureKilled(CreatureID::GuardianTree, CreatureType::Boss);
}

void TreeBoss::StopAllAudio() {
    auto sound = FMODController::Instance();
    if (sound && treeIdleLoopAudio.IsValid()) sound->Stop(treeIdleLoopAudio, true);
    treeIdleLoopAudio = {};
}
