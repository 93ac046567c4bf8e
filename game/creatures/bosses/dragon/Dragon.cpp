/*
 * Drives the dragon through dragonState, whose subscriber Enter starts what belongs to each state.
 * In Attacking the turns object calls back into SelectAttack, WeaknessOf and Perform to pick an
 * attack, tell its weakness and run it. The right drawing during the announcement leads to
 * Disrupted, and a timer leads back to Attacking. Dives are rolled for on entering either of these
 * states and after a flame stream, and a finished dive returns to Attacking as well. EndAttacks is
 * the common way to drop running attacks, but Stop must also end the timers and the dive.
 */
#include "game/creatures/bosses/dragon/Dragon.h"

#include <utility>

#include "engine/core/Random.h"
#include "engine/core/Reflection.h"
#include "engine/core/SceneObject.h"
#include "engine/core/Template.h"
#include "game/creatures/bosses/Hazards.h"
#include "game/creatures/bosses/SummonGrid.h"

REFLECT(Dragon) {
    BASE(Boss);
    FIELD(dragonState);
    FIELD(attackPrepTime);
    FIELD(disruptedTime);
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
    FIELD(lightningStormDelay);
    FIELD(lightningStormInterval);
    FIELD(lightningStrikeLifetime);
    OPERATION(CurrentVulnerability);
    OPERATION(AnnouncedAction);
    OPERATION(CurrentAction);
    OPERATION(BeginBattle);
    OPERATION(PM_HitWithDrawing);
    OPERATION(Stop);
}

void Dragon::OnStart() {
    dragonState.Subscribe(this, [this](DragonState state) { Enter(state); });
}

void Dragon::BeginBattle() {
    // The mark is not taken back by Stop, so a stopped dragon cannot be started again through this
    // method.
    if (battleBegun) return;
    battleBegun = true;
    dragonState = DragonState::Attacking;
}

DrawingType Dragon::CurrentVulnerability() const {
    return dragonState.Get() == DragonState::Attacking ? turns.CurrentVulnerability() : DrawingType::None;
}

Dragon::Action Dragon::AnnouncedAction() const {
    if (dragonState.Get() != DragonState::Attacking) return Action::None;
    return turns.Announced().value_or(Action::None);
}

bool Dragon::PM_HitWithDrawing(DrawingType type) {
    // Disrupt is asked only while she is attacking, so a drawing that arrives during a dive or a
    // recovery does not reach the turns.
    if (dragonState.Get() != DragonState::Attacking || !turns.Disrupt(type)) return false;
    dragonState = DragonState::Disrupted;
    return true;
}

void Dragon::Stop() {
    // Entering Idle stops nothing by itself. A recovery or a dive left running would set Attacking
    // when it ends, so both are ended below along with the attacks and the preparation.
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
    // Kept apart from the streams of the attacks, so that EndAttacks, which a dive calls on its
    // entry, does not drop the way back to Attacking.
    recoveries += After(disruptedTime).Subscribe(this, [this] { dragonState = DragonState::Attacking; });
}

void Dragon::EnterChangePositions() {
    EndAttacks();
    // From A she goes to B, and from B or a station that is neither she goes to A. The field
    // changes before the dive, which takes it as its goal.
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
    // The breath is not one of the streams that turns holds, so it has to be put out separately.
    breath.PutOut();
}

void Dragon::RollDive() {
    if (Diver::RollDive()) dragonState = DragonState::ChangePositions;
}

void Dragon::SelectAttack() {
    float chance = Random::Range(0.0f, 1.0f);
    // One draw is split at 0.33 and 0.67: 0.2 gives FlameStream, 0.5 FreezeGrenades and 0.9
    // LightningStorm.
    if (chance < 0.33f) return turns.Add(Action::FlameStream);
    turns.Add(chance < 0.67f ? Action::FreezeGrenades : Action::LightningStorm);
}

DrawingType Dragon::WeaknessOf(Action action) {
    // CurrentVulnerability gets its answer from here through turns, so a new action needs a case,
    // or no pencil is named for it.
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
    FlameSweep::Places places{mouthSpot, flameStreamObj, flameStreamTarget, flameStreamTargetBegin,
                              flameStreamTargetEnd};
    breath.Begin(*this, places, Blow(flameStreamDamage, DamageSource::Fire), [this] {
        RollDive();
        // The breath runs outside the ticks of turns, so its end has to be reported here, or the
        // turn would stay open.
        turns.FinishAction();
    });
}

void Dragon::FreezeGrenades() {
    Hazards::Grenade grenade{.prefab = freezeGrenadePrefab,
                             .blow = Blow(freezeGrenadeDamage, DamageSource::Freeze),
                             .lingers = true};
    turns.attackStreams +=
        turns.Ticks(Interval(freezeGrenadeInterval), freezeGrenadeCount).Subscribe(this, [this, grenade] {
            Hazards::Throw(grenade, mouthSpot->transform.Position());
        });
}

void Dragon::LightningStorm() {
    turns.attackStreams += After(lightningStormDelay).Subscribe(this, [this] {
        // The inner stream joins attackStreams when the delay is over, so clearing that list ends
        // the storm at either stage. With the defaults the volleys come 3, 5 and 7 seconds after
        // the start.
        turns.attackStreams +=
            turns.Ticks(NowAndEvery(lightningStormInterval), lightningStormVolleys).Subscribe(this, [this] {
                LightningVolley();
            });
    });
}

void Dragon::LightningVolley() {
    // The call with a number gives each strike its own cell and then clears the grid, so a later
    // volley may strike the same places. By default 25 of 144 cells are hit.
    for (auto& strike : summonGrid->SpawnObjectOnGrid(lightningStrikePrefab, lightningStrikesPerVolley))
        Hazards::Strike(strike, Blow(lightningStrikeDamage, DamageSource::Storm), lightningStrikeLifetime,
                        Hazards::Hurts::WhileInside);
}
