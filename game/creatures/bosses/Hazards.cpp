/*
 * Turns objects into hazards that answer to their contacts. Throw and Shoot make theirs from a
 * prefab once Target has found a hero, while Strike and Drop take one that exists already. All
 * four pass the colliders they meet to Blow::Hit, which deals the damage and tells whether the
 * hero was met; apart from Strike, they use that answer to decide the hazard's end. Subscriptions
 * are tied to the hazard, not to the boss that sent it.
 */
#include "game/creatures/bosses/Hazards.h"

#include "engine/core/Loop.h"
#include "engine/core/Random.h"
#include "engine/core/Template.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/physics/Body.h"
#include "engine/physics/ContactStreams.h"
#include "engine/physics/Physics.h"
#include "game/creatures/bosses/BossMoves.h"
#include "game/creatures/bosses/HazardGrid.h"
#include "game/foundation/Constants.h"
#include "game/hero/Player.h"

namespace Hazards {
namespace {

constexpr float LINGERING = 1;

bool IsGround(const Collider& other) { return other.object.layer == LayerConstants::Terrain; }
bool IsFlamePot(const Collider& other) { return other.object.tag == "FlamePot"; }

// Looks for ContactStreams on the object itself, whereas Contacts looks among its children too.
// Without them the stream is empty, so subscribing to it is harmless.
Stream<Ref<Collider>> Collisions(SceneObject& hazard) {
    auto contacts = hazard.GetComponent<ContactStreams>();
    return contacts ? contacts->CollisionEntered() : Stream<Ref<Collider>>();
}

void Burst(SceneObject& hazard, const std::shared_ptr<Template>& explosion, float seconds,
           Quaternion look = {}) {
    if (hazard.IsDestroyed()) return;  // it has met two things in one step
    if (explosion) explosion->Instantiate(hazard.transform.Position(), look)->DestroyAfter(seconds);
    hazard.Destroy();
}

// The ring is a child and would travel with the hazard, so it is put back on the spot at every
// late frame. The call before the subscription places it at once.
void KeepRingAt(SceneObject& hazard, Vector3 spot) {
    auto ring = hazard.FindChild("Ring");
    if (!ring) return;
    auto lay = [ring, spot] { ring->transform.SetPlace(spot, {}); };
    lay();
    EveryLateFrame().Subscribe(ring, lay);
}

}  // namespace

Ref<Player> Target(Vector3 from) {
    constexpr float FARTHEST = 90;
    auto hero = Player::instance;
    return hero && Distance(hero->transform.Position(), from) < FARTHEST ? hero : nullptr;
}

// A warm hero who is spared still gives true, so a shot bursts on him without hurting him.
bool Blow::Hit(const Collider& other) const {
    auto hero = other.GetComponent<Player>();
    if (!hero) return false;
    if (sparesTheWarm && hero->InHeatZone.Get()) return true;
    bool isInIce = hero->CurrentDamageSource() == DamageSource::Freeze;  // which keeps further ice off
    // Only ice is held back from a hero who is suffering from ice: fire still hurts him.
    if (source != DamageSource::Freeze || !isInIce) hero->Hurt(damage, source, deathSource);
    return true;
}

Stream<Ref<Collider>> Contacts(SceneObject& hazard, Hurts when) {
    auto contacts = hazard.GetComponentInChildren<ContactStreams>(true);
    if (!contacts) return {};
    if (when == Hurts::OnEntering) return contacts->TriggerEntered();
    // Entering is merged in so that the first touch counts as well as the stay that follows.
    return contacts->TriggerEntered().Merge(contacts->TriggerStays());
}

// Heat is tested at the moment of entering. A warm hero does not use up the single event, so a
// later entry in the cold still counts.
Stream<Ref<Collider>> FirstColdHero(SceneObject& frost) {
    auto isColdHero = [](const Ref<Collider>& other) {
        auto hero = other->GetComponent<Player>();
        return hero && !hero->InHeatZone.Get();
    };
    return Contacts(frost, Hurts::OnEntering).Where(isColdHero).Take(1);
}

void Throw(const Grenade& grenade, Vector3 from) {
    constexpr float HEIGHT = 7.5f, FLIGHT_TIME = 2, EXPLOSION_TIME = 2;
    auto hero = Target(from);
    if (!hero || !grenade.prefab) return;

    auto thrown = grenade.prefab->Instantiate(from);
    Collisions(*thrown).Subscribe(thrown, [thrown, grenade](const Ref<Collider>& other) {
        // Hit stands first because it deals the damage; after a ground test that succeeded it
        // would be skipped.
        bool stopped = grenade.blow.Hit(*other) || IsGround(*other) || other->object.tag == "Wall";
        if (!grenade.lingers && stopped) Burst(*thrown, grenade.explosion, EXPLOSION_TIME);
        // A lingering grenade does not burst and shows no explosion; it goes on existing for a
        // second after the contact.
        if (grenade.lingers && (stopped || IsFlamePot(*other))) thrown->DestroyAfter(LINGERING);
    });

    // Read once, at the throw: the grenade and its ring keep to this spot when the hero moves on.
    Vector3 feet = hero->footOffset->transform.Position();
    KeepRingAt(*thrown, feet);
    Tween flight = BossMoves::Leap(thrown, feet, HEIGHT, FLIGHT_TIME);
    if (grenade.lingers) flight.OnDone([thrown] { thrown->DestroyAfter(LINGERING); });
}

void Shoot(const IceShot& shot, SceneObject& muzzle, Quaternion look) {
    constexpr float ABOVE_THE_MIDDLE = 0.1f, EXPLOSION_TIME = 1;
    auto hero = Target(muzzle.transform.Position());
    if (!hero || !shot.prefab) return;

    // A tenth of the collider's height above the hero's position: 0.2 for a height of 2.
    float raised = ABOVE_THE_MIDDLE * hero->myCollider->Height();
    muzzle.transform.LookAt(hero->transform.Position() + Vector3::Up * raised);
    auto ice = shot.prefab->Instantiate(muzzle.transform.Position(), look);
    if (auto collider = ice->GetComponent<Collider>()) collider->SetTrigger(true);
    if (auto body = ice->GetComponent<Body>()) {
        body->SetGravity(false);
        // The flight follows the muzzle, which has just been aimed; look only turns the ice
        // itself. Gravity is off so that the shot keeps to that line.
        body->SetVelocity(muzzle.transform.Forward() * shot.speed);
    }
    ice->DestroyAfter(shot.lifetime);
    Contacts(*ice, Hurts::OnEntering).Subscribe(ice, [ice, shot](const Ref<Collider>& other) {
        if (IsFlamePot(*other) || shot.blow.Hit(*other)) Burst(*ice, shot.explosion, EXPLOSION_TIME);
    });
}

Stream<int> ShotsOfARay(float seconds) {
    constexpr float PERIOD = 0.33f;
    // The fraction is dropped: 2 seconds give 2 / 0.33 = 6 shots, and less than 0.33 seconds gives
    // none.
    return Interval(PERIOD).Take(int(seconds / PERIOD));
}

void Strike(const Ref<SceneObject>& strike, const Blow& blow, float lifetime, Hurts when) {
    if (!strike) return;
    // Contacts are not listened to until half the life is over, so with a lifetime of 3 the
    // warning lasts 1.5 seconds.
    After(lifetime / 2).Subscribe(strike, [=] {
        Contacts(*strike, when).Subscribe(strike, [blow](const Ref<Collider>& other) { blow.Hit(*other); });
        if (auto bolt = strike->FindChild("Bolt")) bolt->SetActive(true);
    });
    // Undoes the tilt that the ring takes over from a strike spawned at an angle.
    if (auto ring = strike->FindChild("Ring")) ring->transform.SetRotation({});
    strike->DestroyAfter(lifetime);
}

void Drop(const Ref<SceneObject>& piece, const Blow& blow, const std::shared_ptr<Template>& explosion) {
    constexpr float LONGEST_LIFE = 10, EXPLOSION_TIME = 2;
    if (!piece) return;
    // Ends a piece that meets neither ground nor hero.
    piece->DestroyAfter(LONGEST_LIFE);
    Collisions(*piece).Subscribe(piece, [=](const Ref<Collider>& other) {
        if (IsGround(*other) || blow.Hit(*other))
            Burst(*piece, explosion, EXPLOSION_TIME, Quaternion::Euler(HazardGrid::SPAWN_ANGLES));
    });

    Ray down{piece->transform.Position(), Vector3::Down};
    // With no terrain below, the ring is left as it is in the template and falls with the piece.
    if (auto ground = Physics::Raycast(down, Physics::FAR, LayerMaskConstants::Terrain))
        KeepRingAt(*piece, ground->point);
}

float BeamReach(const SceneObject& muzzle, float farthest, float otherwise) {
    constexpr int STOPS =
        LayerMaskConstants::Water | LayerMaskConstants::Terrain | LayerMaskConstants::Rararadi;
    auto hit = Physics::Raycast({muzzle.transform.Position(), muzzle.transform.Forward()}, farthest, STOPS);
    // The distance to the first stop, or the caller's own length when the ray meets nothing within
    // the farthest distance.
    return hit ? hit->distance : otherwise;
}

void StretchBeam(SceneObject& beam, float length) {
    Vector3 scale = beam.transform.LocalScale();
    // Halved because the beam is two units long at scale 1: a length of 30 needs a scale of 15.
    beam.transform.SetLocalScale({scale.x, scale.y, length / 2});
    if (auto sparks = beam.GetComponentInChildren<ParticleSystem>(true)) sparks->shape.radius = length / 2;
}

// Null for an empty list, which Throw and Shoot accept as a prefab and then do nothing.
std::shared_ptr<Template> AnyOf(const std::vector<std::shared_ptr<Template>>& kinds) {
    if (kinds.empty()) return nullptr;
    return kinds[Random::Range(0, int(kinds.size()))];
}

}  // namespace Hazards
