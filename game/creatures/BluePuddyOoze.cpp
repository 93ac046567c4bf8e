/*
 * Replaces an ooze by its offspring: Grow bears one large ooze in its place, Split bears small
 * ones around it. Both first hold the creature in its explode animation, wait, hide the figure,
 * and destroy the object only after the last birth. Bear puts each newborn on hold as well, and
 * the newborn's own WaitToBeReady lets it go a second after its start.
 */
#include "game/creatures/BluePuddyOoze.h"

#include "engine/core/Loop.h"
#include "engine/core/Random.h"
#include "engine/core/Reflection.h"
#include "engine/core/Template.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/physics/Body.h"
#include "game/creatures/Creature.h"
#include "game/pencils/things/ToolInteractable.h"

REFLECT(BluePuddyOoze) {
    FIELD(DepthInFamilyTree);
    FIELD(BluePuddyOozePrefab);
    FIELD(BabyPuddyOozePrefab);
    FIELD(creatureAnimation);
    FIELD(toolInteractable);
    FIELD(slimePartSys);
    FIELD(explodeAnimation);
    FIELD(spawnAnimation);
    OPERATION(ableToEvovle);
    OPERATION(ableToSplit);
    OPERATION(Grow);
    OPERATION(Split);
}

// False when the ooze is no creature.
static bool HoldOoze(const SceneObject& ooze, const std::string& animation) {
    auto creature = ooze.GetComponent<Creature>();
    if (!creature) return false;
    creature->ChangeBehaviorFromPlayMaker(Creature::BehaviorState::Stopped, true);
    creature->SetAnimation(0, animation, false);
    return true;
}

static Vector3 LandingPlaceNear(Vector3 place) {
    constexpr float FARTHEST = 4, NEAREST = 1.5f;
    Vector3 offset;
    // The zero offset makes the loop run at least once. Points come from a square of 4 to each
    // side, and those nearer than 1.5 are drawn again: (1, 0, 1) is about 1.41 away and is
    // rejected, (2, 0, 0) is kept.
    while (offset.Length() < NEAREST)
        offset = {Random::Range(-FARTHEST, FARTHEST), 0, Random::Range(-FARTHEST, FARTHEST)};
    return place + offset;
}

void BluePuddyOoze::OnStart() {
    if (toolInteractable) toolInteractable->SetEnabled(false);
    After(1).Subscribe(this, [this] { WaitToBeReady(); });
}

void BluePuddyOoze::WaitToBeReady() {
    bluePuddyReady = true;
    // Readiness does not depend on a Creature; only the release into patrol below does.
    if (toolInteractable) toolInteractable->SetEnabled(true);
    auto creature = GetComponent<Creature>();
    if (!creature) return;
    creature->ReleasePlayMakerControl();
    creature->ChangeBehaviorFromPlayMaker(Creature::BehaviorState::Patrol, false);
    creature->SetAnimation(0, creature->idleAnimation, true);
}

// The first contact ends the flight that Bear's impulse began, so a newborn stays where it lands
// instead of sliding on.
void BluePuddyOoze::OnCollisionEnter(const Collision&) {
    auto body = GetComponent<Body>();
    if (!body) return;
    body->SetVelocity({});
    body->SetAngularVelocity({});
}

void BluePuddyOoze::Grow() {
    HoldOoze(object, explodeAnimation);
    if (slimePartSys) slimePartSys->Stop();
    After(1).Subscribe(this, [this] { Growing(); });
}

void BluePuddyOoze::Growing() {
    if (object.IsDestroyed()) return;
    HideFigure();
    // Growing is no split, so the depth is passed on unchanged.
    Bear(*BluePuddyOozePrefab, transform.Position(), 0.1f, DepthInFamilyTree);
    object.Destroy();
}

void BluePuddyOoze::Split() {
    if (!bluePuddyReady || DepthInFamilyTree > MaxDepthInFamilyTree) return;
    // Without a Creature there is no animation to wait for, so the figure vanishes at once.
    if (!HoldOoze(object, explodeAnimation)) HideFigure();
    StartRoutine(Splitting());
}

Routine BluePuddyOoze::Splitting() {
    constexpr float SIZE_OF_A_BABY = 0.25f;
    co_await Seconds(1.5f);
    HideFigure();
    Vector3 place = transform.Position();
    for (int count = 0; count < splitAmount; count++) {
        // Each place is measured from the one before, so the babies form a chain rather than a
        // ring around the parent.
        place = LandingPlaceNear(place);
        auto baby = Bear(*BabyPuddyOozePrefab, place, 0.5f, DepthInFamilyTree + 1);
        baby->transform.SetLocalScale(Vector3::One * SIZE_OF_A_BABY);
        co_await Seconds(1);
    }
    // The hidden parent has to last until here, about 4.5 seconds after Split, because Bear uses
    // its parent object and its animation name.
    object.Destroy();
}

// By its size, as ice that thaws switches it on again.
void BluePuddyOoze::HideFigure() {
    if (creatureAnimation) creatureAnimation->transform.SetLocalScale(Vector3::Zero);
}

Ref<SceneObject> BluePuddyOoze::Bear(const Template& kind, Vector3 place, float push, int depth) {
    auto made = kind.Instantiate(place, kind.Original().transform.Rotation(), object.Parent());
    Vector3 way{Random::Range(-0.5f, 0.5f), 1, Random::Range(-0.5f, 0.5f)};
    made->GetOrAddComponent<Body>()->AddImpulse(way * push);
    // The depth is set on the instance and overrides the prefab's own, which keeps the count of
    // splits going from one generation to the next.
    if (auto ooze = made->GetComponent<BluePuddyOoze>()) ooze->DepthInFamilyTree = depth;
    HoldOoze(*made, spawnAnimation);
    return made;
}
