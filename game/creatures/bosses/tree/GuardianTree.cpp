/*
 * Gives TreeBoss its idle and blink animations, the pencils it leaves behind, and the attacks of
 * each phase. InitializeAttackSequence reads the phase that TreeBoss counts and sets
 * activeAttacks, which AttackNegated then counts down.
 */
#include "game/creatures/bosses/tree/GuardianTree.h"

#include <array>
#include <span>

#include "engine/core/Loop.h"
#include "engine/core/Random.h"
#include "engine/core/Reflection.h"
#include "engine/core/SceneObject.h"

REFLECT(GuardianTree) {
    BASE(TreeBoss);
    PROPERTY(guardianState, guardianState, SetGuardianState);
    OPERATION(DropSheild);
    OPERATION(SpawnDropItems);
}

void GuardianTree::OnStart() {
    std::erase_if(dropPencils, [](const auto& pencil) { return !pencil; });
    ShowDropPencils(false);
    TreeBoss::OnStart();
}

void GuardianTree::ShowDropPencils(bool shown) {
    for (auto& pencil : dropPencils)
        if (pencil) pencil->SetActive(shown);
}

// The base handles sound only; a stunned, cleansing or dying tree keeps the animation it has.
void GuardianTree::SetIdle() {
    TreeBoss::SetIdle();
    GuardianState state = guardianState();
    if (state == GuardianState::Idle || state == GuardianState::Attacking)
        SetAnimation(0, animName_Idle, true);
    if (state == GuardianState::Dead) SetAnimation(0, animName_Idle2, true);
}

void GuardianTree::OnBattleBegun() {
    constexpr float BLINK_PERIOD = 2;
    Interval(BLINK_PERIOD).Subscribe(this, [this](int) { MaybeBlink(); });
}

void GuardianTree::MaybeBlink() {
    constexpr int EYES_TRACK = 2;
    if (guardianState() == GuardianState::Attacking && Random::Value() > 0.5f)
        SetAnimation(EYES_TRACK, animName_Blink, false);
}

void GuardianTree::InitializeAttackSequence() {
    SetIdle();
    std::array attacks{lifeAttackObj, fireAttackObj, windAttackObj, waterAttackObj};
    // Phases count from 1, so phase 2 switches on the first two entries, life and fire, and sets
    // activeAttacks to 2. Phase 0 or 5 starts nothing but the idle.
    if (phase < 1 || phase > std::ssize(attacks)) return;
    activeAttacks = phase;
    for (auto& attack : std::span(attacks).first(phase)) {
        if (!attack) return;
        attack->SetActive(true);
    }
}
