/*
 * Sweeps a burning beam back and forth over the terrain. The state Attacking starts a tween that
 * moves facingAngle, Aim turns the angle into facingDirection, and the beam made by FireBeam
 * follows that direction to the ground. Initialize has to run first, as it ties the sweep to the
 * state. While Boss::LetsHeroDraw holds, the sweep stands still and the beam does no harm.
 */
#include "game/creatures/bosses/tree/GuardianTreeFireBeam.h"

#include <algorithm>

#include "engine/core/Loop.h"
#include "engine/core/Reflection.h"
#include "engine/core/SceneObject.h"
#include "engine/core/Template.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"
#include "game/creatures/bosses/Hazards.h"
#include "game/foundation/Constants.h"

REFLECT(GuardianTreeFireBeam) {
    FIELD(treeState);
    FIELD(facingAngle);
    FIELD(maxAngle);
    FIELD(facingDirection);
    FIELD(fireBeamDamage);
    FIELD(deathSource);
    FIELD(fireSpawnPosition);
    FIELD(fireBeamPrefab);
    OPERATION(Initialize);
    OPERATION(FireBeam);
}

void GuardianTreeFireBeam::Initialize() {
    deathSource = Format(Constants::DeathSource_Obstacle, "TreeBoss");
    treeState.Subscribe(this, [this](TreeBoss::TreeState state) {
        if (state == TreeBoss::TreeState::Attacking) Sweep();
    });
}

void GuardianTreeFireBeam::Sweep() {
    constexpr float SECONDS_EACH_WAY = 5;
    auto turnTo = [this](float angle) {
        facingAngle = angle;
        facingDirection = Aim();
    };
    turnTo(0);
    sweep.Cancel();
    sweep = Tween::Value(this, 0.0f, maxAngle, SECONDS_EACH_WAY, turnTo).Yoyo();
}

void GuardianTreeFireBeam::OnFrame() { sweep.Pause(Boss::LetsHeroDraw()); }

// Sideways runs from -1 to 1, while ahead, counted against Forward, rises to 1 at the middle and
// falls back to 0. At 45 of 180 the share is 0.25, which gives half a unit to the left and half
// ahead. A maxAngle of 0 gives the left end instead of a division by zero.
Vector3 GuardianTreeFireBeam::Aim() const {
    constexpr float DOWNWARDS = -0.5f;
    float share = maxAngle == 0 ? 0 : facingAngle / maxAngle;
    float sideways = 2 * std::clamp(share, 0.0f, 1.0f) - 1;
    float ahead = 2 * std::min(share, 1 - share);
    Vector3 aim = transform.Right() * sideways - transform.Forward() * ahead;
    return {aim.x, DOWNWARDS, aim.z};
}

void GuardianTreeFireBeam::FireBeam() {
    if (!fireBeamPrefab || !fireSpawnPosition) return;
    auto beam = fireBeamPrefab->Instantiate(fireSpawnPosition);
    beam->transform.SetLocalPosition({});
    Hazards::Contacts(*beam, Hazards::Hurts::WhileInside).Subscribe(beam, [this](const Ref<Collider>& other) {
        if (!Boss::LetsHeroDraw()) Hazards::Blow{fireBeamDamage, DamageSource::Fire, deathSource}.Hit(*other);
    });
    // The subscription owns the beam: when it ends, Finally destroys it.
    attackActionDisposable = Watch([this] { return facingDirection; })
                                 .Finally([beam] {
                                     if (beam) beam->Destroy();
                                 })
                                 .Subscribe(this, [this, beam](Vector3) {
                                     if (beam) PointAtGround(*beam);
                                 });
}

void GuardianTreeFireBeam::PointAtGround(SceneObject& beam) const {
    constexpr float FARTHEST = 100;
    Ray ray{fireSpawnPosition->transform.Position(), facingDirection.Normalized()};
    // Before the first sweep the direction is zero and there is nothing to trace. A ray that meets
    // no terrain within 100 leaves the beam as it was.
    if (ray.direction == Vector3()) return;
    auto ground = Physics::Raycast(ray, FARTHEST, LayerMaskConstants::Terrain);
    if (!ground) return;
    Hazards::StretchBeam(beam, ground->distance);
    beam.transform.LookAt(ground->point);
}
