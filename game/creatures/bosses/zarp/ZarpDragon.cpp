/*
 * Runs the dragon's fight as a machine on zarpDragonState. OnStart subscribes Enter to it, so
 * writing the state starts that state's work, and timers, hits, broken parts and finished dives
 * write the next one. Short-lived timers sit in actionStreams, which EndActions empties, while
 * lastingStreams keeps the watches on shown parts until Stop. A dive is a state of its own that
 * remembers the one it interrupted and puts it back afterwards. Health chooses the stations of
 * body and tail.
 */
#include "game/creatures/bosses/zarp/ZarpDragon.h"

#include <algorithm>

#include "engine/core/Random.h"
#include "engine/core/Reflection.h"
#include "engine/core/SceneObject.h"
#include "engine/core/Template.h"
#include "game/creatures/bosses/SummonGrid.h"
#include "game/pencils/things/Health.h"

REFLECT(ZarpDragon) {
    BASE(Boss);
    FIELD(zarpDragonState);
    FIELD(attackPrepTime);
    FIELD(disruptedTime);
    FIELD(morphedTime);
    FIELD(health);
    FIELD(dragonBreakables);
    FIELD(posOneHealthVal);
    FIELD(posTwoHealthVal);
    FIELD(posThreeHealthVal);
    FIELD(dragonChangePositionsTime);
    FIELD(tailObj);
    FIELD(dragonPositionA);
    FIELD(dragonPositionB);
    FIELD(dragonTailPosition1);
    FIELD(dragonTailPosition2);
    FIELD(dragonTailPosition3);
    FIELD(dragonTailPosition4A);
    FIELD(dragonTailPosition4B);
    FIELD(mouthSpot);
    FIELD(flameGrenadePrefab);
    FIELD(explosionPrefab);
    FIELD(flameGrenadeDamage);
    FIELD(flameGrenadeCount);
    FIELD(flameGrenadeInterval);
    FIELD(areaFreezeObj);
    FIELD(areaFreezeDamage);
    FIELD(freezeSphereActiveRadius);
    FIELD(areaFreezeExpandTime);
    FIELD(areaFreezeShrinkTime);
    FIELD(lightningStrikePrefab);
    FIELD(lightningStrikeDamage);
    FIELD(lightningFollowCount);
    FIELD(lightningFollowInterval);
    FIELD(lightningStrikeLifetime);
    FIELD(spawnAngles);
    FIELD(summonGrid);
    FIELD(debrisPrefabs);
    FIELD(debrisBurstPrefab);
    FIELD(iceMirrorPrefab);
    FIELD(thornyBushPrefab);
    FIELD(debrisDamage);
    FIELD(debrisVolleyCount);
    FIELD(debrisPerVolley);
    FIELD(iceMirrorCount);
    FIELD(thornyBushCount);
    FIELD(debrisSummonInterval);
    FIELD(attackTarget);
    FIELD(scourgeJet);
    FIELD(scourgeAttackPoints);
    FIELD(scourgeAttackPasses);
    FIELD(scourgeAttackTime);
    FIELD(scourgeAttackDelay);
    OPERATION(CurrentState);
    OPERATION(CurrentVulnerability);
    OPERATION(AnnouncedAction);
    OPERATION(CurrentAction);
    OPERATION(PM_HitWithDrawing);
    OPERATION(BreakableDestroyed);
    OPERATION(BreakableSurvived);
    OPERATION(MoveTail);
    OPERATION(ScourgeAttack);
    OPERATION(Stop);
}

void ZarpDragon::OnStart() {
    // Set before the subscription, so that an entry finds both stations in place. They are the
    // pair of the highest health band.
    dragon.station = dragonPositionA;
    tail.station = dragonTailPosition1;
    zarpDragonState.Subscribe(this, [this](ZarpDragonState state) { Enter(state); });
}

void ZarpDragon::Enter(ZarpDragonState state) {
    switch (state) {
        case ZarpDragonState::Idle: return;
        case ZarpDragonState::Attacking: return EnterAttacking();
        case ZarpDragonState::ChangePositions: return EnterChangePositions();
        case ZarpDragonState::ScourgeAttack: return EnterScourge();
        case ZarpDragonState::BeamAttack: return EnterBeam();
        case ZarpDragonState::Morphed: return EnterMorphed();
        case ZarpDragonState::Disrupted: return EnterDisrupted();
    }
}

// A dive begins inside this call, and the entry that made it goes on meanwhile.
void ZarpDragon::ClearActionStreams() {
    EndActions();
    if (Diver::RollDive()) ChangeStation();
}

void ZarpDragon::EndActions() {
    actionStreams.Dispose();
    turns.Clear();
}

void ZarpDragon::EnterAttacking() {
    ClearActionStreams();
    turns.Begin(attackPrepTime);
}

DrawingType ZarpDragon::CurrentVulnerability() const {
    return CurrentState() == ZarpDragonState::Attacking ? turns.CurrentVulnerability() : DrawingType::None;
}

void ZarpDragon::PM_HitWithDrawing(DrawingType type) {
    // The state is tested first, so a drawing that lands in another state never reaches the turns.
    if (CurrentState() == ZarpDragonState::Attacking && turns.Disrupt(type))
        zarpDragonState = ZarpDragonState::Disrupted;
}

void ZarpDragon::EnterDisrupted() {
    ClearActionStreams();
    actionStreams +=
        After(disruptedTime).Subscribe(this, [this] { zarpDragonState = ZarpDragonState::Attacking; });
}

void ZarpDragon::ChangeStation() {
    // A second call during a dive must not overwrite previousState, or the dragon would return to
    // ChangePositions itself.
    if (CurrentState() == ZarpDragonState::ChangePositions) return;
    previousState = CurrentState();
    zarpDragonState = ZarpDragonState::ChangePositions;
}

void ZarpDragon::EnterChangePositions() {
    EndActions();
    VerifyTailPosition();
    // Restoring previousState runs that state's entry afresh, so a scourge or beam that asked for
    // the dive checks its station once more. The Ref is tested because the dragon may be gone when
    // the dive ends.
    dragon.DiveTo(&object, dragon.Other(dragonPositionA, dragonPositionB), dragonChangePositionsTime,
                  [self = Ref<ZarpDragon>(this)] {
                      if (self) self->zarpDragonState = self->previousState;
                  });
}

// The three limits have to fall from one to three, and each is inclusive. With 75, 50 and 25, a
// health of 50 gives B and the second tail station, while 24 keeps the dragon where it is and
// picks the tail station to match. Callers check health first.
ZarpDragon::Band ZarpDragon::HealthBand() const {
    int left = health->health.Get();
    if (left >= posOneHealthVal) return {dragonPositionA, dragonTailPosition1};
    if (left >= posTwoHealthVal) return {dragonPositionB, dragonTailPosition2};
    if (left >= posThreeHealthVal) return {dragonPositionA, dragonTailPosition3};
    return {dragon.station, dragon.station == dragonPositionA ? dragonTailPosition4A : dragonTailPosition4B};
}

void ZarpDragon::VerifyTailPosition() {
    if (health) MoveTail(HealthBand().tailStation);
}

void ZarpDragon::MoveTail(Ref<SceneObject> newPosition) {
    if (tail.station != newPosition) tail.DiveTo(tailObj, newPosition, dragonChangePositionsTime);
}

// The passes are set up only at A; from elsewhere the dragon dives first and this entry comes
// round again. With a time of 2 and a delay of 1 they come 3 seconds apart, and Attacking follows
// when scourgeAttackPasses is used up.
void ZarpDragon::EnterScourge() {
    ClearActionStreams();
    if (dragon.station != dragonPositionA) return ChangeStation();
    actionStreams += Interval(scourgeAttackTime + scourgeAttackDelay)
                         .Take(scourgeAttackPasses)
                         .WhenCompleted([this] { zarpDragonState = ZarpDragonState::Attacking; })
                         .Subscribe(this, [this] { ScourgeAttack(); });
}

void ZarpDragon::EnterBeam() {
    if (!health) return;
    // In the lowest band beamStation is the present station, so no dive is asked for here.
    if (dragon.station != HealthBand().beamStation) return ChangeStation();
    VerifyTailPosition();
}

void ZarpDragon::EnterMorphed() {
    auto standing = dragonBreakables;
    std::erase_if(standing, [](const Ref<SceneObject>& part) {
        auto left = part ? part->GetComponent<Health>() : nullptr;
        return !part || (left && left->healthState.Get() == Health::HealthState::Dead);
    });
    if (standing.empty()) return;

    auto part = standing[Random::Range(0, int(standing.size()))];
    part->SetActive(true);
    auto partHealth = part->GetComponent<Health>();
    if (!partHealth) return;
    actionStreams += After(morphedTime).Subscribe(this, [this] { BreakableSurvived(); });

    // One death watch for each part is enough however often it is shown; a second would hurt the
    // dragon twice for one break. It goes to lastingStreams because actionStreams is emptied on
    // the way into other states.
    if (std::ranges::count(shownParts, partHealth) > 0) return;
    shownParts.push_back(partHealth);
    lastingStreams += partHealth->healthState.Is(Health::HealthState::Dead).Take(1).Subscribe(this, [this] {
        BreakableDestroyed();
    });
}

void ZarpDragon::BreakableDestroyed() {
    if (health) health->Hurt(HEALTH_OF_A_PART);
    // Entering Disrupted empties actionStreams, and with it the morph timer that would otherwise
    // call BreakableSurvived.
    zarpDragonState = ZarpDragonState::Disrupted;
}

void ZarpDragon::BreakableSurvived() { zarpDragonState = ZarpDragonState::ScourgeAttack; }

void ZarpDragon::Stop() {
    // Enter does nothing for Idle, so the clearing is done here step by step. Once both streams
    // are disposed, no timer or broken part held in them can write the state again.
    zarpDragonState = ZarpDragonState::Idle;
    EndActions();
    turns.CancelPreparation();
    lastingStreams.Dispose();
    dragon.Cancel();
    tail.Cancel();
    sweep.Cancel();
    ShowScourge(false);
    freeze.Cancel();
    if (areaFreezeObj) areaFreezeObj->transform.SetLocalScale(Vector3::Zero);
}
