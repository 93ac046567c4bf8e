/*
 * Moves a beam from one place to another, and keeps its direction, its length and its burning
 * contacts together. Begin starts all of these, and each step of the tween aims the beam anew.
 * PutOut ends them, whether the sweep is complete or broken off.
 */
#include "game/creatures/bosses/FlameSweep.h"

#include "engine/core/SceneObject.h"
#include "engine/physics/Collider.h"

static void AimFlame(const FlameSweep::Places& places, Vector3 target) {
    constexpr float FARTHEST = 250;
    places.target->transform.SetPosition(target);
    places.mouth->transform.LookAt(target);
    places.flame->transform.LookAt(target);
    float toTarget = Distance(places.mouth->transform.Position(), target);
    Hazards::StretchBeam(*places.flame, Hazards::BeamReach(*places.mouth, FARTHEST, toTarget));
}

void FlameSweep::Begin(Component& boss, const Places& places, const Hazards::Blow& blow,
                       std::function<void()> swept) {
    constexpr float SWEEP_TIME = 10;
    // This comes before flame is replaced, so that the beam of a former sweep is the one switched
    // off.
    PutOut();
    flame = places.flame;
    burning = Hazards::Contacts(*flame, Hazards::Hurts::WhileInside)
                  .Subscribe(&boss, [blow](const Ref<Collider>& other) { blow.Hit(*other); });

    Vector3 from = places.begin->transform.Position(), to = places.end->transform.Position();
    // Aimed while still inactive, so that it does not appear with the direction and length of its
    // last use.
    AimFlame(places, from);
    flame->SetActive(true);
    sweep = Tween::Value(&boss, from, to, SWEEP_TIME, [places](Vector3 target) { AimFlame(places, target); });
    sweep.OnDone([this, swept] {
        // Put out before reporting, so that a sweep begun inside swept is not ended here.
        PutOut();
        swept();
    });
}

void FlameSweep::PutOut() {
    sweep.Cancel();
    burning.Dispose();
    if (flame) flame->SetActive(false);
}
