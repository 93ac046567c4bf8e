/*
 * Runs a breathing statue from one observed property, statueState. Once there is a player, the
 * distance is checked every frame; becoming Active starts breath, sound and turning, and other
 * states stop them. The rotation mode sets facingAngle, from which facingDirection and the
 * animations follow, and the breaths read facingDirection as they fire. Subscriptions, tween and
 * audio instance are kept as members so that CancelActions can end them.
 */
#include "game/pencils/things/DragonStatue.h"

#include <algorithm>

#include "engine/animation/Skeleton.h"
#include "engine/core/Template.h"
#include "engine/machines/StateMachine.h"
#include "engine/physics/Body.h"
#include "engine/physics/ContactStreams.h"
#include "engine/physics/Physics.h"
#include "game/audio/FMODController.h"
#include "game/creatures/bosses/Hazards.h"
#include "game/foundation/Constants.h"
#include "game/foundation/Utilities.h"
#include "game/hero/Player.h"
#include "game/pencils/things/InteractableData.h"

REFLECT(DragonStatue) {
    BASE(WithInteractable);
    FIELD(statueState);
    FIELD(statueRotationMode);
    FIELD(initialFacingDirection);
    FIELD(statueBreathAction);
    FIELD(activeRange);
    FIELD(fireDamage);
    FIELD(lavaDamage);
    FIELD(laserDamage);
    FIELD(fireballSpeed);
    FIELD(lavaballForce);
    FIELD(maxAngle);
    FIELD(skeletonAnimation);
    FIELD(mouthBone);
    FIELD(headAnims);
    FIELD(shootAnims);
    FIELD(firePrefab);
    FIELD(lavaPrefab);
    FIELD(laserPrefab);
    OPERATION(Stun);
    OPERATION(Activate);
    OPERATION(Deactivate);
    OPERATION(SetupActions);
    OPERATION(CancelActions);
}

// The hero, if it was the hero that the breath met.
static Ref<Player> Scorch(const Collider& met, int damage) {
    auto hero = met.GetComponent<Player>();
    if (hero) hero->Hurt(damage, DamageSource::Fire, Format(Constants::DeathSource_Obstacle, "DragonStatue"));
    return hero;
}

void DragonStatue::OnStart() {
    Player::WaitFor([this] { Initialize(); }, this);
}

void DragonStatue::OnDestroy() {
    // Stopping comes first, because it needs an instance that is still valid.
    StopBreathAudio();
    breathAudio.Release();
}

void DragonStatue::Initialize() {
    EveryFrame().Subscribe(this, [this] { WakeOrSleep(); });
    statueState.Subscribe(this, [this](StatueState state) {
        if (state == StatueState::Active)
            SetupActions();
        else
            CancelActions();
    });
}

void DragonStatue::WakeOrSleep() {
    if (!Player::instance) return;
    float distance = (Player::instance->transform.Position() - transform.Position()).Length();
    // With a range of 20 it wakes below 20 and sleeps beyond 30; in between it keeps its state, so
    // a hero at the edge does not make it flicker. Stunned, NoBreath and Deactivated are left
    // alone.
    if (statueState.Get() == StatueState::Idle && distance < activeRange) statueState = StatueState::Active;
    if (statueState.Get() == StatueState::Active && distance > 1.5f * activeRange)
        statueState = StatueState::Idle;
}

void DragonStatue::Stun(float time) {
    statueState = StatueState::Stunned;
    // The newest stun counts: one of 2 seconds given 1 second into another ends at 3.
    stun.Dispose();
    stun = After(time).Subscribe(this, [this] {
        // If the state was changed during the stun, by Deactivate for instance, the timer must not
        // wake the statue.
        if (statueState.Get() == StatueState::Stunned) Activate();
    });
}

void DragonStatue::SetupActions() {
    // Clearing first keeps a repeated call from leaving two breaths or two sweeps running.
    CancelActions();
    SetupBreathAction();
    SetupRotationMode();
}

void DragonStatue::CancelActions() {
    StopBreathAudio();
    breathActionDisposable.Dispose();
    rotationModeDisposable.Dispose();
    sweep.Cancel();
    if (skeletonAnimation) skeletonAnimation->ClearAll();
}

void DragonStatue::SetupRotationMode() {
    constexpr float SWEEP_TIME = 5;
    switch (statueRotationMode) {
        // Returns early because this mode forces its own animation.
        case StatueMode::Static: return CalculateFacingDirectionFromSetting();
        case StatueMode::FollowPlayer:
            rotationModeDisposable =
                NowAndEveryFrame().Subscribe(this, [this] { CalculateFacingDirectionFromPlayer(); });
            break;
        case StatueMode::ConstantRotation:
            facingAngle = 0;
            // The tween only moves the angle, 5 seconds each way; the subscription below turns it
            // into a direction.
            sweep = Tween::Value(this, 0.0f, maxAngle, SWEEP_TIME, [this](float now) {
                        facingAngle = now;
                    }).Yoyo();
            rotationModeDisposable =
                EveryFrame().Subscribe(this, [this] { CalculateFacingDirectionFromAngle(); });
            break;
    }
    SetAnimationFromAngle(true);
}

void DragonStatue::CalculateFacingDirectionFromSetting() {
    // Left, Front and Right count as 0, 1 and 2, so a maxAngle of 180 gives 0, 90 and 180.
    facingAngle = maxAngle * int(initialFacingDirection) / 2;
    CalculateFacingDirectionFromAngle();
    // Leans the breath further to the front. It has to follow the calculation above, which
    // overwrites facingDirection.
    facingDirection -= transform.Forward() * 0.25f;
    SetAnimationFromAngle(true);
}

void DragonStatue::CalculateFacingDirectionFromAngle() {
    // For a maxAngle of 180, angle 0 gives -1 rightwards and 0 frontwards, 90 gives 0 and 1, and
    // 45 gives -0.5 and 0.5. A maxAngle of zero would divide by zero, so it counts as the left
    // end.
    float share = maxAngle == 0 ? 0 : facingAngle / maxAngle;
    float rightwards = 2 * std::clamp(share, 0.0f, 1.0f) - 1;
    float frontwards = 2 * std::min(share, 1 - share);
    facingDirection = transform.Right() * rightwards - transform.Forward() * frontwards;
    // A fixed downward tilt. The result is not of unit length, so the speed of a ball varies a
    // little with the angle.
    facingDirection.y = -0.5f;
    SetAnimationFromAngle(false);
}

void DragonStatue::CalculateFacingDirectionFromPlayer() {
    if (!Player::instance) return;
    Vector3 toHero = (Player::instance->transform.Position() - transform.Position()).Normalized();
    // A hero straight ahead gives 0.5 and one directly beside gives 0. On the right the value is
    // mirrored, so with a maxAngle of 180 left is 0, ahead is 90 and right is 180.
    float fromTheSide = std::clamp(-0.5f * Dot(toHero, transform.Forward()), 0.0f, 1.0f);  // 0 when behind
    facingAngle = maxAngle * (Dot(toHero, transform.Right()) > 0 ? 1 - fromTheSide : fromTheSide);
    CalculateFacingDirectionFromAngle();
}

void DragonStatue::SetAnimationFromAngle(bool force) {
    // At 180 each third is 60 wide: 59 gives 0, 60 gives 1, and 180 would give 3 but is clamped to
    // 2. Below a maxAngle of 3 the third is 0, and the index stays 0.
    int third = int(maxAngle / 3);
    size_t index = third == 0 ? 0 : std::clamp(int(facingAngle) / third, 0, 2);
    // Within the same third the running animations are not restarted. Force is for fresh starts,
    // after CancelActions has cleared the tracks.
    if (FacingDirection(index) == currentFacingDirection && !force) return;
    currentFacingDirection = FacingDirection(index);
    SetAnimation(0, headAnims.at(index), false);
    SetAnimation(1, shootAnims.at(index), true);
}

void DragonStatue::SetAnimation(int track, const std::string& name, bool loop) {
    Utilities::SetAnimation(skeletonAnimation, "DragonStatue", track, name, loop);
}

void DragonStatue::SetupBreathAction() {
    // The prefab is checked here because the repeated breath dereferences it unchecked.
    if (statueBreathAction == BreathAction::Fire && firePrefab)
        breathActionDisposable = Interval(0.15f).Subscribe(this, [this] { BreathAction_Fire(); });
    if (statueBreathAction == BreathAction::Lava && lavaPrefab)
        breathActionDisposable = Interval(0.75f).Subscribe(this, [this] { BreathAction_Lava(); });
    if (statueBreathAction == BreathAction::Laser && laserPrefab) BreathAction_Laser();
    PlayBreathAudio();
}

Ref<SceneObject> DragonStatue::Spit(const Template& original, Vector3 velocity) {
    constexpr float FLIGHT_TIME = 5, FADE_TIME = 0.5f;
    auto ball = original.Instantiate(mouthBone->transform.Position());
    ball->GetOrAddComponent<Body>()->SetVelocity(velocity);
    // A ball that meets nothing flies for 5 seconds, shrinks for half a second and is then
    // destroyed.
    Tween::Scale(ball, {}, FADE_TIME).Delay(FLIGHT_TIME).OnDone([ball] { ball->Destroy(); });
    return ball;
}

void DragonStatue::BreathAction_Fire() {
    auto ball = Spit(*firePrefab, facingDirection * fireballSpeed);
    auto contacts = ball->GetOrAddComponent<ContactStreams>();
    // The damage is copied into the handler, so a ball in flight does not need the statue.
    // Entering a trigger hurts the hero but does not end the ball.
    contacts->TriggerEntered().Subscribe(ball, [damage = fireDamage](auto& other) {
        auto hero = Scorch(*other, damage);
        if (hero && hero->interactableData && hero->interactableData->mainFSM)
            hero->interactableData->mainFSM->SendEvent(Constants::FireInteractionEvent);
    });
    contacts->CollisionEntered().Subscribe(ball, [ball](auto& other) {
        // Balls come quickly one after another, so those with this tag do not destroy each other.
        if (other->object.tag != "FireBall") ball->Destroy();
    });
}

void DragonStatue::BreathAction_Lava() {
    // With a force of 5 on an upright statue the vertical speed is -2.5 + 1 = -1.5, so the ball
    // still leaves downwards, pushed further to the front.
    auto ball = Spit(*lavaPrefab, facingDirection * lavaballForce - transform.Forward() * 2 + Vector3::Up);
    auto hit = [ball, damage = lavaDamage, statue = Ref<SceneObject>(&object)](const Ref<Collider>& other) {
        Scorch(*other, damage);
        // The ball starts at the mouth, so touching the statue itself must not end it.
        if (Ref<SceneObject>(&other->object) != statue) ball->Destroy();
    };
    ball->GetOrAddComponent<ContactStreams>()->CollisionEntered().Subscribe(ball, hit);
}

void DragonStatue::BreathAction_Laser() {
    auto beam = laserPrefab->Instantiate(mouthBone);
    beam->transform.SetLocalPosition({});
    if (auto contacts = beam->GetComponentInChildren<ContactStreams>())
        contacts->TriggerStays().Subscribe(beam,
                                           [damage = laserDamage](auto& other) { Scorch(*other, damage); });

    // Runs when the watch below ends, which is how disposing of the breath in CancelActions also
    // removes the beam.
    auto switchOff = [beam] {
        if (beam) beam->Destroy();
    };
    breathActionDisposable =
        Watch([this] { return facingDirection; }).Finally(switchOff).Subscribe(this, [this, beam] {
            Aim(*beam);
        });
}

void DragonStatue::Aim(SceneObject& beam) {
    constexpr float REACH = 100;
    // A zero vector has no direction to normalize. Here, and when no terrain lies within reach,
    // the beam keeps its last aim and length.
    if (facingDirection == Vector3{}) return;
    Ray ray{mouthBone->transform.Position(), facingDirection.Normalized()};
    auto hit = Physics::Raycast(ray, REACH, LayerMaskConstants::Terrain);
    if (!hit) return;
    beam.transform.LookAt(hit->point);
    Hazards::StretchBeam(beam, hit->distance);
}

void DragonStatue::PlayBreathAudio() {
    auto sound = FMODController::Instance();
    if (!sound) return;
    StopBreathAudio();
    // The instance is made at the first breath and then reused until OnDestroy releases it.
    if (!breathAudio.IsValid()) SetupBreathAudio();
    sound->Play(breathAudio);
}

void DragonStatue::SetupBreathAudio() {
    // Indexed by BreathAction, so the order must match that enum: Fire, Laser, Lava.
    static constexpr AudioReference SOUNDS[] = {AudioReference::DragonStatue_Fire,
                                                AudioReference::DragonStatue_Laser,
                                                AudioReference::DragonStatue_Lava};
    // Not checked for null here, as PlayBreathAudio has already done so before calling.
    auto sound = FMODController::Instance();
    if (sound->AddEventInstanceFromReference(SOUNDS[int(statueBreathAction)], breathAudio))
        sound->Attach(breathAudio, &object, GetRigidbody());
}

void DragonStatue::StopBreathAudio() {
    auto sound = FMODController::Instance();
    if (sound && breathAudio.IsValid()) sound->Stop(breathAudio, false);
}
