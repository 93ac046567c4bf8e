/*
 * Carries out the attacks that the queue hands to Perform. Follow, storm and laser share Thunder,
 * which plays the preparation, waits and then runs the given action; the others start from an
 * animation, and its events or completion call their _Action method. Timers kept in attackStreams
 * end with the attack or with a change of state, while those of the freeze ray have a list of
 * their own. An attack that never plays its closing animation would hold up the queue.
 */
#include "engine/animation/Skeleton.h"
#include "engine/core/Template.h"
#include "game/creatures/bosses/Hazards.h"
#include "game/creatures/bosses/armakillo/MechaArmakillo.h"
#include "game/hero/Player.h"

// Each attack ends with an animation, whose completion starts the next one.
void MechaArmakillo::Perform(Attack attack) {
    switch (attack) {
        case Attack::LightningFollow: return Thunder([this] { LightningFollow(); });
        case Attack::LightningStorm: return Thunder([this] { LightningStorm(); });
        case Attack::LaserEyes: return Thunder([this] { LaserEyes(); });
        case Attack::LightningSmash: return Play("Slam");
        case Attack::FlameGrenade: return FlameGrenade();
        case Attack::FreezeRay: return Play("IceTailPrep");
    }
}

// It rears up and gathers its power first.
void MechaArmakillo::Thunder(std::function<void()> action) {
    Play("ThunderstruckPrep");
    // The wait is kept in attackStreams, so a boss that is caught while rearing up does not strike
    // afterwards.
    attackStreams += After(lightningPrepTime).Subscribe(this, [this, action] {
        Play("ThunderstruckLoop", true);
        action();
    });
}

void MechaArmakillo::StrikeRepeatedly(int times, float interval, std::function<void()> strike) {
    // The first strike comes at once: five at an interval of 2 fall at 0, 2, 4, 6 and 8 seconds.
    // Completion after the last one starts the closing animation.
    attackStreams += NowAndEvery(interval)
                         .Take(times)
                         .WhenCompleted([this] { Play("ThunderstruckEnd"); })
                         .Subscribe(this, [strike] { strike(); });
}

void MechaArmakillo::LightningFollow() {
    StrikeRepeatedly(lightningFollowCount, lightningFollowInterval, [this] {
        // The target is looked up anew for each strike, which is what makes the lightning follow
        // him. Without a target the strike is left out but still counts.
        if (auto hero = Hazards::Target(transform.Position()))
            StrikeAt(hero->footOffset->transform.Position());
    });
}

void MechaArmakillo::LightningStorm() {
    StrikeRepeatedly(lightningStormVolleys, lightningStormInterval, [this] {
        // Phases count from 1 and zones from 0, so phase 3 needs three zones. With fewer the
        // volley passes without strikes, and the attack still ends in its time.
        if (!lightningStrikePrefab || phase.Get() > int(measuredZones.size())) return;
        const HazardZone& zone = measuredZones[phase.Get() - 1];
        for (int i = 0; i < lightningStrikesPerVolley; i++)
            SetupLightningStrikeDamage(hazardGrid.SpawnObjectOnGrid(*lightningStrikePrefab, zone));
        // Strikes of one volley take separate cells; clearing them gives the next volley the whole
        // grid again.
        hazardGrid.ResetGrid();
    });
}

void MechaArmakillo::LightningSmash_Action() {
    constexpr float STEP = 2.5f, SWELL_TIME = 0.25f;
    Vector3 anchor = lightningSmashCollisionTrigger->transform.Position();
    Vector3 ahead = transform.Forward() * STEP, aside = transform.Right() * STEP;
    // Three strikes form a triangle before the anchor: one 5 ahead, and two 2.5 ahead and 2.5 to
    // either side.
    for (Vector3 offset : {ahead * 2, ahead + aside, ahead - aside}) StrikeAt(anchor + offset);
    Tween::Scale(lightningSmashCollisionTrigger, lightningSmashScale, SWELL_TIME).Yoyo(2);
}

void MechaArmakillo::StrikeAt(Vector3 place) {
    if (!lightningStrikePrefab) return;
    SetupLightningStrikeDamage(
        lightningStrikePrefab->Instantiate(place, Quaternion::Euler(HazardGrid::SPAWN_ANGLES)));
}

void MechaArmakillo::SetupLightningStrikeDamage(const Ref<SceneObject>& strike) {
    Hazards::Strike(strike, Blow(lightningStrikeDamage, DamageSource::Storm), lightningStrikeLifetime,
                    Hazards::Hurts::OnEntering);
}

void MechaArmakillo::FlameGrenade() {
    flameGrenadeIndex = flameGrenadeCount;
    Play("FlameGrenadePrep");
}

void MechaArmakillo::FlameGrenade_Action() {
    Hazards::Throw({flameGrenadePrefab, Blow(flameGrenadeDamage, DamageSource::Fire), explosionPrefab},
                   mouthShotSpot->transform.Position());
    // Counts down from flameGrenadeCount. Since every second Shoot event throws, three grenades
    // take six events of the loop.
    flameGrenadeIndex--;
    if (flameGrenadeIndex <= 0) Play("FlameGrenadeEnd");
}

// What the beam does to the hero is up to its own object.
void MechaArmakillo::LaserEyes() {
    Quaternion start = laserBeamPivot->transform.Rotation();
    auto sweep = [this, start](float degrees) {
        // Each angle is applied to the rotation at the start and not to the last one, so the steps
        // do not add up and 360 degrees lead back to where the beam began.
        laserBeamPivot->transform.SetRotation(start * Quaternion::Euler({0, degrees, 0}));
        float reach = Hazards::BeamReach(*laserBeamPivot, laserBeamLength, 2 * laserBeamLength);
        Hazards::StretchBeam(*laserBeamObject, reach);
    };
    laserBeamPivot->SetActive(true);
    // A turn from an earlier attack may still be running, as a change of state does not stop it;
    // two would fight over the pivot.
    laserTurn.Cancel();
    laserTurn = Tween::Value(this, 0.0f, 360.0f, laserEyeDuration, sweep).OnDone([this] {
        laserBeamPivot->SetActive(false);
        Play("ThunderstruckEnd");
    });
}

void MechaArmakillo::FreezeRay_Action() {
    constexpr float SHOT_LIFETIME = 10;
    Play("IceTailLoop", true);
    freezeRay += Hazards::ShotsOfARay(freezeRayDuration).Subscribe(this, [this] {
        Hazards::IceShot shot{.prefab = Hazards::AnyOf(iceStreamPrefabs),
                              .blow = Blow(freezeRayDamage, DamageSource::Freeze),
                              .explosion = explosionPrefab,
                              .speed = freezeRayProjectileSpeed,
                              .lifetime = SHOT_LIFETIME};
        // The rotation is read at each shot, so the stream goes where the skeleton faces at that
        // moment.
        Hazards::Shoot(shot, *freezeRayShotSpot, skeletonAnimation->transform.Rotation());
    });
    freezeRay += After(freezeRayDuration).Subscribe(this, [this] { Play("IceTailEnd"); });
}
