/*
 * Moves small animals around a home point, makes them run from the hero and handles their hits and
 * death. Two subscriptions, one for detection and one for direction, are replaced whenever a
 * critter changes between wandering and fleeing, while a third applies curDirection at each
 * physics step. Detection reads isFleeing, so the same check starts a flight and ends it.
 * CritterBird shares only the choice of audio type and handles nothing but sound here.
 */
#include "game/creatures/Critter.h"

#include "engine/animation/Skeleton.h"
#include "engine/core/Loop.h"
#include "engine/core/Random.h"
#include "engine/core/Reflection.h"
#include "engine/core/Time.h"
#include "engine/physics/Body.h"
#include "engine/terrain/Terrain.h"
#include "game/creatures/Water.h"
#include "game/foundation/ChannelLogger.h"
#include "game/hero/Player.h"
#include "game/level/liquids/LiquidPatch.h"
#include "game/pencils/things/Health.h"

REFLECT(Critter) {
    BASE(CreatureAudio);
    FIELD(critterType);
    FIELD(detectionRange);
    FIELD(additionalFleeTime);
    FIELD(wanderSpeed);
    FIELD(fleeSpeed);
    FIELD(wanderDirectionInterval);
    FIELD(idleChance);
    FIELD(idleAnimation);
    FIELD(wanderAnimation);
    FIELD(fleeAnimation);
    FIELD(hitAnimation);
    FIELD(deathAnimation);
    FIELD(isFleeing);
}

REFLECT(CritterBird) {
    BASE(CreatureAudio);
    FIELD(critterType);
    FIELD(rigidbody);
    OPERATION(StopFlee);
    OPERATION(Die);
}

static constexpr int CRITTER_HIT_TRACK = 0, CRITTER_TRACK = 1;

// A missing type is logged as an error, yet its text is still returned, so the setup goes on.
static std::string AudioTypeOf(CritterType type, const SceneObject& critter) {
    if (type == CritterType::None)
        ChannelLogger::LogChannel("setup", LogSeverity::Error,
                                  "Critter: {0} does not have their critter type set", critter.name);
    return ToText(type);
}

void Critter::OnCreate() {
    homePosition = transform.Position();
    rigidbody = GetComponent<Body>();
    audioType = AudioTypeOf(critterType, object);
    SetupAudio();
}

void Critter::OnStart() {
    // The skeleton is looked up first, because the animations that follow are played through it.
    WatchSkeleton();
    WatchHealth();
    Wander(false);
    movementDisp = EveryPhysicsStep().Subscribe(this, [this] { MoveInDirection(); });
}

void Critter::WatchSkeleton() {
    skeletonAnimation = object.GetComponentInChildren<Skeleton>();
    if (!skeletonAnimation)
        return ChannelLogger::LogChannel("info", LogSeverity::Warning, "Critter: {0} has no Skeleton",
                                         object.name);
    EveryFrame().Subscribe(this, [this] {
        // A standing critter has no direction and keeps the side it last faced.
        if (curDirection != Vector3::Zero)
            skeletonAnimation->SetMirrored(Dot(curDirection, transform.Right()) > 0);
    });
    skeletonAnimation->Completed().Subscribe(this, [this](const Skeleton::Track& track) {
        // The end of the death animation is what removes the critter; Die only starts it.
        if (track.animation == deathAnimation) object.Destroy();
    });
}

void Critter::WatchHealth() {
    health = object.GetComponentInChildren<Health>();
    if (!health)
        return ChannelLogger::LogChannel(
            "info", LogSeverity::Warning,
            "Critter: {0} has no Health component. Add one to the creature or a child object", object.name);
    health->health.Pairwise().Subscribe(this, [this](std::pair<int, int> change) {
        // Only a loss counts as a hit: 5 to 3 plays the animation, 3 to 5 does not.
        if (change.second < change.first) SetAnimation(CRITTER_HIT_TRACK, hitAnimation, false);
    });
    health->healthState.Is(Health::HealthState::Dead).Once(this, [this] { Die(); });
}

void Critter::Wander(bool forceMove) {
    detectionDisp = Detection().Once(this, [this] { StartFlee(); });
    // The timer captures forceMove, so it holds for every choice until the next call to Wander,
    // not just for the first.
    directionDisp =
        Interval(wanderDirectionInterval).Subscribe(this, [=, this] { CalcNewWanderDirection(forceMove); });
}

void Critter::CalcNewWanderDirection(bool forceMove) {
    // A rest never follows a rest, and after a walk it comes when the random value exceeds
    // idleChance: with 0.3, about 70 percent of the time.
    isIdle = !forceMove && !isIdle && Random::Value() > idleChance;
    if (isIdle) {
        curDirection = {};
        SetAnimation(CRITTER_TRACK, idleAnimation, true);
        return StartAudioIdle();
    }
    Vector3 toHome = homePosition - transform.Position();
    Vector3 whim{Random::Range(-1.0f, 1.0f), 0, Random::Range(-1.0f, 1.0f)};
    // The pull home grows with distance. With a detectionRange of 25, a critter 5 away weighs home
    // by 0.2 and the whim by 0.8; at 25 the whim drops out.
    curDirection = Lerp(whim, toHome, toHome.Length() / detectionRange).Normalized();
    SetAnimation(CRITTER_TRACK, wanderAnimation, true);
    StartAudioMove();
}

void Critter::MoveInDirection() {
    constexpr float LOOKS_AHEAD = 4;  // steps
    if (curDirection == Vector3::Zero || !rigidbody) return;
    float stride = (isFleeing ? fleeSpeed : wanderSpeed) * Time::PhysicsStep();
    Vector3 step = curDirection * Vector3{stride, 0, stride};
    // Tests a point four strides ahead but moves only one, so it stops short of lava. At speed 10
    // and a physics step of 0.02, it looks 0.8 ahead and moves 0.2. When blocked it waits for a
    // new direction.
    if (CanMove(rigidbody->Position() + step * LOOKS_AHEAD)) rigidbody->MoveTo(rigidbody->Position() + step);
}

static bool IsLava(Vector3 point) {
    auto terrain = Terrain::Active();
    const Pool* pool = terrain ? terrain->PoolAt(point) : nullptr;
    return pool && pool->object->GetComponent<LavaPatch>();
}

bool Critter::CanMove(Vector3 point) const {
    return !IsLava(point) && (!inWater || !IsSeenInWater(point, 1.25f));
}

bool Critter::CheckFlee() const {
    if (!Player::instance) return false;
    float away = Distance(transform.Position(), Player::instance->transform.Position());
    // Both comparisons are strict, so at exactly detectionRange neither a flight nor its end is
    // triggered. Without a hero the answer is false and the present state goes on.
    return isFleeing ? away > detectionRange : away < detectionRange;
}

Stream<int> Critter::Detection() const {
    // Checked about ten times a second; callers take only the first hit and then subscribe anew
    // for the opposite case.
    return Interval(0.1f).Where([this] { return CheckFlee(); });
}

void Critter::StartFlee() {
    // Reverses the meaning of CheckFlee, so the detection below waits for the hero to be far away.
    isFleeing = true;
    StartAudioFlee();
    detectionDisp = Detection().Once(this, [this] { StopFlee(); });
    directionDisp.Dispose();
    directionDisp = Interval(wanderDirectionInterval).Subscribe(this, [this] {
        if (!Player::instance) return;
        Vector3 away = transform.Position() - Player::instance->transform.Position();
        // The height is removed before normalizing, so a hero above or below does not slow the
        // flight.
        curDirection = (away * Vector3{1, 0, 1}).Normalized();
    });
    SetAnimation(CRITTER_TRACK, fleeAnimation, true);
}

void Critter::StopFlee() {
    // With no timer left to change it, the critter runs on in its last direction. isFleeing stays
    // true for additionalFleeTime, which keeps the flight speed.
    directionDisp.Dispose();
    StopMoveAudio(true);
    StartAudioIdle();
    detectionDisp = After(additionalFleeTime).Subscribe(this, [this] {
        // Home moves here so that wandering does not pull the critter back towards the place it
        // fled.
        homePosition = transform.Position();
        isFleeing = false;
        Wander(true);
    });
}

void Critter::Die() {
    StartAudioDeath();
    // Stops movement, choice of direction and detection, so that no late callback replaces the
    // death animation.
    for (auto* running : {&movementDisp, &directionDisp, &detectionDisp}) running->Dispose();
    SetAnimation(CRITTER_TRACK, deathAnimation, false);
}

void Critter::SetAnimation(int track, const std::string& name, bool loop) {
    if (skeletonAnimation && skeletonAnimation->Play(track, name, loop)) return;
    if (skeletonAnimation && !name.empty())
        ChannelLogger::LogChannel("info", LogSeverity::Warning,
                                  "Creature: {0} has no correlating animation for {1}", object.name, name);
    if (skeletonAnimation) skeletonAnimation->Clear(0);
    // An animation that could not start will never report its end, so a critter without a playable
    // death is removed here.
    if (name == deathAnimation) object.Destroy();
}

void CritterBird::OnCreate() {
    audioType = AudioTypeOf(critterType, object);
    SetupAudio();
}

void CritterBird::StartAudioOnAlert() {
    PlayOnce(audioName_OnAlert);
    StartAudioIdle();
}

void CritterBird::StopFlee() {
    StopMoveAudio(true);
    StartAudioIdle();
}
