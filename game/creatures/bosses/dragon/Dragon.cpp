#include "game/creatures/bosses/dragon/Dragon.h"

#include <utility>

#include "engine/animation/Skeleton.h"
#include "engine/core/Random.h"
#include "engine/core/Reflection.h"
#include "engine/core/SceneObject.h"
#include "engine/core/Template.h"
#include "engine/physics/Collider.h"
#include "game/creatures/bosses/BossMoves.h"
#include "game/creatures/bosses/Hazards.h"
#include "game/creatures/bosses/SummonGrid.h"

REFLECT(Dragon) {
    FIELD(dragonState);
    FIELD(attackPrepTime);
    FIELD(disruptedTime);
    FIELD(skeletonAnimation);
    FIELD(mouthSpot);
    FIELD(dragonChangePositionsTime);
    FIELD(dragonPositionA);
    FIELD(dragonPositionB);
    FIELD(curDragonPosition);
    FIELD(flameStreamDamage);
    FIELD(flameStreamObj);
    FIELD(flameStreamTarget);
    FIELD(flameStreamTargetBegin);
    FIELD(flameStreamTargetEnd);
    FIELD(freezeGrenadePrefab);
    FIELD(freezeGrenadeDamage);
    FIELD(freezeGrenadeCount);
    FIELD(freezeGrenadeInterval);
    FIELD(summonGrid);
    FIELD(lightningStrikePrefab);
    FIELD(lightningStrikeDamage);
    FIELD(lightningStormVolleys);
    FIELD(lightningStrikesPerVolley);
    FIELD(lightningStormInterval);
    FIELD(lightningStrikeLifetime);
    OPERATION(CurrentVulnerability);
    OPERATION(AnnouncedAction);
    OPERATION(CurrentAction);
    OPERATION(BeginBattle);
    OPERATION(PM_HitWithDrawing);
    OPERATION(Stop);
    OPERATION(SetAnimation);
    OPERATION(StopAnimationTrack);
}

void Dragon::OnStart() {
    deathSource = "Boss_Dragon";
    dragonState.Subscribe(this, [this](DragonState state) { Enter(state); });
}

void Dragon::BeginBattle() {
    if (std::exchange(battleBegun, true)) return;
    dragonState = DragonState::Attacking;
}

Dragon::Action Dragon::AnnouncedAction() const {
    if (dragonState.Get() != DragonState::Attacking) return Action::None;
    return turns.Announced().value_or(Action::None);
}

bool Dragon::PM_HitWithDrawing(DrawingType type) {
    if (dragonState.Get() != DragonState::Attacking || !turns.Disrupt(type)) return false;
    dragonState = DragonState::Disrupted;
    return true;
}

void Dragon::Stop() {
    dragonState = DragonState::Idle;
    EndAttacks();
    turns.CancelPreparation();
    recoveries.Dispose();
    diver.Cancel();
}

void Dragon::Enter(DragonState state) {
    switch (state) {
        case DragonState::Idle: return;
        case DragonState::Attacking: return EnterAttacking();
        case DragonState::Disrupted: return EnterDisrupted();
        case DragonState::ChangePositions: return EnterChangePositions();
    }
}

void Dragon::EnterAttacking() {
    Clear();
    turns.Begin(attackPrepTime);
}

void Dragon::EnterDisrupted() {
    Clear();
    recoveries += After(disruptedTime).Subscribe(this, [this] { dragonState = DragonState::Attacking; });
}

void Dragon::EnterChangePositions() {
    EndAttacks();
    curDragonPosition = curDragonPosition == dragonPositionA ? dragonPositionB : dragonPositionA;
    diver.DiveTo(&object, curDragonPosition, dragonChangePositionsTime, [self = Ref<Dragon>(this)] {
        if (self) self->dragonState = DragonState::Attacking;
    });
}

// A dive that this begins is entered before the rest of the entry that called it.
void Dragon::Clear() {
    EndAttacks();
    RollDive();
}

void Dragon::EndAttacks() {
    turns.Clear();
    EndFlame();
}

void Dragon::RollDive() {
    if (Diver::RollDive()) dragonState = DragonState::ChangePositions;
}

void Dragon::SelectAttack() {
    float chance = Random::Range(0.0f, 1.0f);
    if (chance < 0.33f) return turns.Add(Action::FlameStream);
    turns.Add(chance < 0.67f ? Action::FreezeGrenades : Action::LightningStorm);
}

DrawingType Dragon::WeaknessOf(Action action) {
    switch (action) {
        case Action::FlameStream: return DrawingType::Rain;
        case Action::FreezeGrenades: return DrawingType::Fire;
        case Action::LightningStorm: return DrawingType::Lodestone;
        default: return DrawingType::None;
    }
}

void Dragon::Perform(Action action) {
    switch (action) {
        case Action::FlameStream: return FlameStream();
        case Action::FreezeGrenades: return FreezeGrenades();
        case Action::LightningStorm: return LightningStorm();
        case Action::None: return;
    }
}

void Dragon::FlameStream() {
    constexpr float SWEEP_TIME = 10;
    Hazards::Blow blow{flameStreamDamage, DamageSource::Fire, deathSource};
    turns.attackStreams += Hazards::Contacts(*flameStreamObj, Hazards::Hurts::WhileInside)
                               .Subscribe(this, [blow](const Ref<Collider>& other) { blow.Hit(*other); });

    Vector3 from = flameStreamTargetBegin->transform.Position();
    Vector3 to = flameStreamTargetEnd->transform.Position();
    AimFlame(from);
    flameStreamObj->SetActive(true);
    sweep = Tween::Value(this, from, to, SWEEP_TIME, [this](Vector3 target) { AimFlame(target); });
    sweep.OnDone([this] {
        EndFlame();
        RollDive();
        turns.attackStreams.Dispose();
        turns.FinishAction();
    });
}

void Dragon::AimFlame(Vector3 target) {
    flameStreamTarget->transform.SetPosition(target);
    Hazards::AimFlame(*mouthSpot, *flameStreamObj, target);
}

void Dragon::EndFlame() {
    sweep.Cancel();
    if (flameStreamObj) flameStreamObj->SetActive(false);
}

void Dragon::FreezeGrenades() {
    Hazards::Grenade grenade{.prefab = freezeGrenadePrefab,
                             .blow = {freezeGrenadeDamage, DamageSource::Freeze, deathSource},
                             .lingers = true};
    turns.attackStreams +=
        Interval(freezeGrenadeInterval)
            .Take(freezeGrenadeCount)
            .WhenCompleted([this] { turns.FinishAction(); })
            .Subscribe(this, [this, grenade] { Hazards::Throw(grenade, mouthSpot->transform.Position()); });
}

void Dragon::LightningStorm() {
    turns.attackStreams += After(attackPrepTime).Subscribe(this, [this] {
        turns.attackStreams += NowAndEvery(lightningStormInterval)
                                   .Take(lightningStormVolleys)
                                   .WhenCompleted([this] { turns.FinishAction(); })
                                   .Subscribe(this, [this] { LightningVolley(); });
    });
}

void Dragon::LightningVolley() {
    for (auto& strike : summonGrid->SpawnObjectOnGrid(lightningStrikePrefab, lightningStrikesPerVolley))
        Hazards::Strike(strike, {lightningStrikeDamage, DamageSource::Storm, deathSource},
                        lightningStrikeLifetime, Hazards::Hurts::WhileInside);
}

void Dragon::SetAnimation(int track, std::string name, bool loop) {
    BossMoves::SetAnimation(skeletonAnimation, "Dragon", track, name, loop);
}

void Dragon::StopAnimationTrack(int track) {
    if (skeletonAnimation) skeletonAnimation->Clear(track);
}
