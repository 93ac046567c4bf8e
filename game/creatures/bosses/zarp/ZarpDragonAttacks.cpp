/*
 * Picks what the dragon does in a turn and carries it out. SelectAttack queues actions in turns,
 * which also holds WeaknessOf and Perform as callbacks, and Perform starts the matching method.
 * Those methods set up ticks or a tween and return, so the harm is done later, in callbacks. The
 * scourge does not pass through Perform: it is a single tween that drags attackTarget along while
 * mouth and jet follow it.
 */
#include "engine/core/Random.h"
#include "engine/core/SceneObject.h"
#include "engine/core/Template.h"
#include "engine/physics/Collider.h"
#include "game/creatures/bosses/Hazards.h"
#include "game/creatures/bosses/SummonGrid.h"
#include "game/creatures/bosses/zarp/ZarpDragon.h"
#include "game/foundation/ChannelLogger.h"
#include "game/hero/Player.h"

// A summoning turn holds one or two actions, an attacking turn just one. A chance of 0.45 gives
// debris and mirrors when summoning, but AreaFreeze when attacking.
static std::vector<ZarpDragon::Action> TurnFor(bool summons, float chance) {
    using enum ZarpDragon::Action;
    if (summons)
        return chance < 0.5f ? std::vector{DebrisSummon, IceMirrorSummon} : std::vector{ThornyBushSummon};
    // The limits add up, so the order of the tests matters: the first three attacks get 0.3 each
    // and WingFlap the last 0.1.
    if (chance < 0.3f) return {FlameGrenade};
    if (chance < 0.6f) return {AreaFreeze};
    if (chance < 0.9f) return {LightningFollow};
    return {WingFlap};
}

void ZarpDragon::SelectAttack() {
    for (Action action : TurnFor(summonNext, Random::Range(0.0f, 1.0f))) turns.Add(action);
    summonNext = !summonNext;
}

DrawingType ZarpDragon::WeaknessOf(Action action) {
    switch (action) {
        case Action::FlameGrenade: return DrawingType::Rain;
        case Action::AreaFreeze: return DrawingType::Fire;
        case Action::LightningFollow: return DrawingType::Lodestone;
        default: return DrawingType::None;
    }
}

void ZarpDragon::Perform(Action action) {
    switch (action) {
        case Action::FlameGrenade: return FlameGrenade();
        case Action::AreaFreeze: return AreaFreeze();
        case Action::LightningFollow: return LightningFollow();
        case Action::WingFlap: return DropDebris(1);  // shaken loose
        case Action::DebrisSummon: return DropDebris(debrisVolleyCount);
        case Action::IceMirrorSummon: return IceMirrorSummon();
        case Action::ThornyBushSummon: return ThornyBushSummon();
        default: return turns.FinishAction();
    }
}

void ZarpDragon::FlameGrenade() {
    Hazards::Grenade grenade{flameGrenadePrefab, Blow(flameGrenadeDamage, DamageSource::Fire),
                             explosionPrefab};
    turns.attackStreams +=
        turns.Ticks(Interval(flameGrenadeInterval), flameGrenadeCount).Subscribe(this, [this, grenade] {
            // The mouth is read at each tick, so a grenade starts from where the head is by then.
            if (mouthSpot) Hazards::Throw(grenade, mouthSpot->transform.Position());
        });
}

void ZarpDragon::AreaFreeze() {
    // Without the sphere no tween would run to finish the action, so it is finished here.
    if (!areaFreezeObj) return turns.FinishAction();
    Subscription watch =
        Hazards::FirstColdHero(*areaFreezeObj).Subscribe(this, [this](const Ref<Collider>& hero) {
            ChannelLogger::LogChannel("info", LogSeverity::Warning, "FREEZING PLAYER");
            Blow(areaFreezeDamage, DamageSource::Freeze).Hit(*hero);
        });
    // The watch is kept twice: here until he is stopped, and in OnDone, which ends it together
    // with the freeze.
    lastingStreams += watch;
    freeze = Tween::Sequence(
        {Tween::Scale(areaFreezeObj, Vector3::One * freezeSphereActiveRadius, areaFreezeExpandTime),
         Tween::Scale(areaFreezeObj, Vector3::Zero, areaFreezeShrinkTime)});
    // He may be gone when the tween ends, so the callback holds a Ref and tests it before it
    // touches turns.
    freeze.OnDone([self = Ref<ZarpDragon>(this), watch]() mutable {
        watch.Dispose();
        if (self) self->turns.FinishAction();
    });
}

void ZarpDragon::LightningFollow() {
    turns.attackStreams +=
        turns.Ticks(NowAndEvery(lightningFollowInterval), lightningFollowCount).Subscribe(this, [this] {
            auto hero = Hazards::Target(transform.Position());
            if (!hero || !lightningStrikePrefab) return;
            auto strike = lightningStrikePrefab->Instantiate(hero->transform.Position(),
                                                             Quaternion::Euler(spawnAngles));
            Hazards::Strike(strike, Blow(lightningStrikeDamage, DamageSource::Storm), lightningStrikeLifetime,
                            Hazards::Hurts::WhileInside);
        });
}

// One volley falls at each tick. With the defaults DebrisSummon asks for 3 pieces three times
// over, WingFlap only once.
void ZarpDragon::DropDebris(int volleys) {
    lastingStreams += turns.Ticks(Interval(debrisSummonInterval), volleys).Subscribe(this, [this] {
        if (!summonGrid) return;
        for (auto& piece : summonGrid->SpawnObjectsOnGrid(debrisPrefabs, debrisPerVolley))
            Hazards::Drop(piece, Blow(debrisDamage, DamageSource::Generic), debrisBurstPrefab);
    });
}

void ZarpDragon::IceMirrorSummon() {
    // A single tick serves as the delay before the mirrors appear.
    lastingStreams += turns.Ticks(Interval(debrisSummonInterval), 1).Subscribe(this, [this] {
        if (!summonGrid) return;
        for (auto& mirror : summonGrid->SpawnObjectOnGrid(iceMirrorPrefab, iceMirrorCount))
            if (Random::Range(0, 2) == 0)
                mirror->transform.SetRotation(mirror->transform.Rotation() * Quaternion::Euler(0, 90, 0));
    });
}

void ZarpDragon::ThornyBushSummon() {
    lastingStreams += turns.Ticks(Interval(debrisSummonInterval), 1).Subscribe(this, [this] {
        if (summonGrid) summonGrid->SpawnObjectOnGrid(thornyBushPrefab, thornyBushCount);
    });
}

void ZarpDragon::ScourgeAttack() {
    constexpr int POINTS_ON = 4;  // across a ring of eight
    // With no points, count would be 0, and neither the index nor the remainder below would be
    // valid.
    if (scourgeAttackPoints.empty() || !attackTarget) return;
    int count = int(scourgeAttackPoints.size()), first = Random::Range(0, count);
    Vector3 from = scourgeAttackPoints[first]->transform.Position();
    // The remainder wraps round the ring: from point 6 of eight the sweep goes to (6 + 4) % 8 = 2,
    // which lies opposite.
    Vector3 to = scourgeAttackPoints[(first + POINTS_ON) % count]->transform.Position();

    auto moveTarget = [this](Vector3 place) {
        attackTarget->transform.SetPosition(place);
        AimScourge();
    };
    // The target is placed and aimed at before it is shown, so the jet does not appear where the
    // last sweep ended.
    moveTarget(from);
    ShowScourge(true);
    // An older sweep must not go on pulling at the same target.
    sweep.Cancel();
    sweep =
        Tween::Value(this, from, to, scourgeAttackTime, moveTarget).OnDone([this] { ShowScourge(false); });
}

void ZarpDragon::AimScourge() {
    if (!mouthSpot) return;
    Vector3 target = attackTarget->transform.Position();
    mouthSpot->transform.LookAt(target);
    if (scourgeJet) Hazards::StretchBeam(*scourgeJet, Distance(mouthSpot->transform.Position(), target));
}

// Target and jet switch together, and either may be missing. ZarpDragonCues reads from the target
// whether a sweep is on.
void ZarpDragon::ShowScourge(bool shown) {
    for (auto& piece : {attackTarget, scourgeJet})
        if (piece) piece->SetActive(shown);
}
