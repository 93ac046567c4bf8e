/*
 * Turns a walking target, hits and animation signals into the hero's movement, deeds and death.
 * Each physics step records the place, walks towards the target, then counts down the grace after
 * a hit; Arrive chooses between the next corner, an interaction and Idle. A deed with a fitting
 * tool has two halves: SetAction starts the swing, and the "Attack" signal later calls
 * PerformInteraction, so interactTarget must last in between. Hurt only lowers health, and Die
 * follows by subscription. A drawing has to be set first, for without one UpdateAlive and
 * SetAction return at once.
 */
#include "game/hero/Rararadi.h"

#include "engine/animation/Tween.h"
#include "engine/core/Scene.h"
#include "engine/core/Template.h"
#include "engine/core/Time.h"
#include "engine/physics/Body.h"
#include "engine/physics/Physics.h"
#include "game/audio/FMODController.h"
#include "game/foundation/ChannelLogger.h"
#include "game/foundation/Constants.h"
#include "game/foundation/VORK2ResourceManager.h"
#include "game/hero/HitSounds.h"
#include "game/hero/PlayerController.h"
#include "game/hero/RararadiDrawing.h"
#include "game/hero/ToolDrawing.h"
#include "game/pencils/things/Interactable.h"

REFLECT(Rararadi) {
    FIELD(speed);
    FIELD(speedMod);
    FIELD(cutsceneSpeedMod);
    FIELD(invincibilityTime);
    FIELD(invincibile);
    FIELD(hurtme);
    FIELD(shadowPrefab);
    FIELD(updateShadow);
    OPERATION(Hurt);
    OPERATION(GainHealth);
    OPERATION(Knockback);
    OPERATION(HealthPercent);
    OPERATION(Moving);
    OPERATION(CurrentAction);
    OPERATION(StopMovement);
    OPERATION(SetAction);
    OPERATION(CancelAction);
    OPERATION(SetFacingDirection);
    OPERATION(HitWater);
    OPERATION(SetIsKinematic);
    OPERATION(Shrink);
    OPERATION(Unequip);
    OPERATION(Hide);
}

static constexpr float FACING_DELAY = 0.25f;  // seconds between two turns
static constexpr int GIVES_UP_AT = 30;        // steps of pushing against something

void Rararadi::OnCreate() {
    rigidbody = GetComponent<Body>();
    myCollider = GetComponent<CapsuleCollider>();
    pc = GetComponent<PlayerController>();
    footOffset = SceneObject::Create("FootOffset", &object);
    // This is the squared length of the scale, so a plain scale of (1, 1, 1) already gives 3: the
    // distance becomes 0.1 * 3 * 3 * 0.75 = 0.675. At scale 2 it is 12, which gives 10.8.
    float squaredScale = transform.LocalScale().SquaredLength();
    if (squaredScale > 1) endReachedDistance *= squaredScale * squaredScale * 0.75f;
    // Else water at the place where it waits to spawn would send it back to where it was in the last scene.
    Scenes::WhenLoaded().Subscribe(this, [this] { previousPosition.clear(); });
}

void Rararadi::OnStart() {
    // Health leads to IsDead, and IsDead to Die. Whatever changes health therefore needs no death
    // check of its own.
    health.Subscribe(this, [this](int now) { IsDead = now < 1; });
    IsDead.Is(true).Subscribe(this, [this] { Die(); });
}

void Rararadi::OnPhysicsStep() {
    // Recorded before this step's walking. While the hero is pulled out of water nothing is added,
    // or the wet place would become one to return to.
    if (!playerInInvalidLocation) previousPosition.push_back(transform.Position());
    if (previousPosition.size() > 2) previousPosition.pop_front();
    bounds.center = transform.Position();
    UpdateAlive();
    UpdateHealthAndDamage();
    if (!shrinking) return;
    shrinking->elapsed += Time::PhysicsStep();
    transform.SetLocalScale(Lerp(shrinking->from, Vector3::Zero, shrinking->elapsed / shrinking->seconds));
}

void Rararadi::OnFrame() {
    if (facingDelay > 0) facingDelay -= Time::Delta();
}

void Rararadi::Shrink(float shrinkTime, bool) {
    // A second call while it shrinks is ignored. Otherwise the half-shrunk size would be kept as
    // the one that Unshrink restores.
    if (!shrinking) shrinking = Shrinking{transform.LocalScale(), shrinkTime};
}

void Rararadi::Unshrink() {
    if (shrinking) transform.SetLocalScale(shrinking->from);
    shrinking.reset();
}

void Rararadi::SetIsKinematic(bool isKinematic) {
    StartRoutine(AfterWait(PhysicsStep(), [this, isKinematic] { rigidbody->SetKinematic(isKinematic); }));
}

// Health.

float Rararadi::HealthPercent() const { return float(health) / float(std::max(maxHealth.Get(), 1)); }

bool Rararadi::LooksHealthy() const { return maxHealth - health < Constants::HealthFactor / 2; }

float Rararadi::RespawnHealthPercent() const {
    return float(RespawnHealth) / float(std::max(maxHealth.Get(), 1));
}

// Adds to what is already there, with no upper limit here. Halves round to the even number in the
// default rounding mode: a quarter of 10 is 2.5 and adds 2, three quarters are 7.5 and add 8.
void Rararadi::RespawnHealPercent(float share) {
    RespawnHealth += int(std::nearbyint(float(maxHealth) * share));
}

void Rararadi::Hurt(int amount, DamageSource damageSource, std::string deathSource) {
    // Has to be noted before health falls, because Die passes it on to the drawing to choose how
    // it dies.
    lastDamage = damageSource;
    lastDeathSource = std::move(deathSource);
    if (IsDead || invincibilityTimer > 0 || invincibile) return;
    invincibilityTimer = invincibilityTime;
    PlaySoundAt(AudioReference::PlayerHurt, &object);
    health = health - amount;
}

void Rararadi::UpdateHealthAndDamage() {
    // Goes through Hurt like any other hit, so the grace time still spaces these out.
    if (hurtme) Hurt(1, DamageSource::Generic, "");
    if (invincibilityTimer <= 0) return;
    invincibilityTimer -= Time::PhysicsStep();
    // Reached only in the step in which the timer runs out, so the override is taken off once per
    // countdown.
    if (invincibilityTimer <= 0 && rararadiDrawing) rararadiDrawing->materialOverride = nullptr;
}

void Rararadi::GainHealth(int amount) {
    PlaySoundAt(AudioReference::BasicHeal, &object);
    health = std::min(health + amount, maxHealth.Get());
}

void Rararadi::Knockback(Vector3 origin, float force) {
    // The direction is normalized, so the push is equally strong at any distance from its origin.
    if (!IsDead) rigidbody->AddVelocity((transform.Position() - origin).Normalized() * force);
}

void Rararadi::Die() {
    PlaySoundAt(AudioReference::PlayerDie, &object);
    speedMod = 1;
    StopMovement();
    if (rararadiDrawing) deathTimer = rararadiDrawing->Kill(lastDamage);
}

// Walking.

void Rararadi::UpdateAlive() {
    if (!rararadiDrawing) return;
    // Worked out anew in each step, because StepTowardsTarget multiplies it by the modifiers and
    // they would pile up. Half the default step length gives twice the speed.
    realSpeed = speed * Constants::DefaultFixedTimeScale / Time::PhysicsStep();
    if (!moving) {
        StandStill();
        if (interactTarget && interactTarget->playerIsPresent) Arrive();
        return;
    }
    // Being stuck counts as arriving. With corners left the hero tries the next one; at the last
    // it acts if the thing is in reach, or else gives up.
    bool stuck = !StepTowardsTarget();
    Vector3 feet = transform.Position() - Vector3::Up * walkTargetOffset;
    if (stuck || Distance(feet, target) < endReachedDistance) Arrive();
}

bool Rararadi::StepTowardsTarget() {
    stopped = false;
    SetFacingDirection(target);
    realSpeed *= cutsceneSpeedMod * speedMod;

    float step = Time::PhysicsStep();
    Vector3 way = target - transform.Position();
    // With a step of 0.02 s and a realSpeed of 9 this is 100 * 0.0004 * 9 = 0.36. Walking at 4 * 9
    // = 36 a second covers 0.72 in a step, so anything nearer than half a step's way is reached by
    // placing the body there instead of overshooting.
    if (way.Length() < 100 * step * step * realSpeed) {
        transform.SetPosition(target);
    } else if (!playerInInvalidLocation) {
        // The height is left out, so a target higher up neither lifts the hero nor slows it along
        // the ground. The vertical speed it already has is kept below, which lets it go on
        // falling.
        Vector3 velocity = Vector3(way.x, 0, way.z).Normalized() * 4 * realSpeed;
        rigidbody->SetVelocity(velocity + Vector3::Up * (rigidbody->Velocity().y + vertVelocity));
    }
    // Compares with the place one step ago. The first step of a walk has nothing to compare with
    // and never counts as stuck.
    auto before = std::exchange(movingLastPosition, transform.Position());
    return !before || Distance(*before, transform.Position()) >= stuckThreshold;
}

// Only once, so that a knock still carries it away.
void Rararadi::StandStill() {
    if (stopped || rigidbody->Velocity() == Vector3::Zero) return;
    rigidbody->SetVelocity({0, rigidbody->Velocity().y, 0});
    stopped = true;
}

void Rararadi::Arrive() {
    if (pathWalking && !walkPath.empty()) {
        WalkToPathPoint(walkPath.front());
        walkPath.pop_front();
        return;
    }
    // UpdateAlive also calls this for a standing hero whose target is beside it. Unless it was
    // following a path, there is nothing to finish.
    if (!pathWalking && !moving) return;
    StopMovement();
    // StopMovement leaves interactTarget alone, which is why it can still be used here.
    // CancelAction clears it and so has to come last.
    if (interactTarget && interactTarget->IsInReachOf(transform.Position()))
        return PerformInteractTargetAction();
    if (interactTarget) interactTarget->Remind();  // no way leads nearer
    CancelAction();
}

void Rararadi::WalkToPathPoint(Vector3 newTarget) {
    target = newTarget;
    movingTowardTarget = true;
}

void Rararadi::Halt() {
    if (rigidbody && !rigidbody->IsKinematic()) rigidbody->SetVelocity({});
}

void Rararadi::StopMovement() {
    moving = movingTowardTarget = pathWalking = false;
    // Else the first step of the next walk would be measured against the end of this one.
    movingLastPosition.reset();
    target = {};
    Halt();
    // Tells StandStill that the braking is done, so a later knock is not braked away.
    stopped = true;
    StopWalking();
}

// Without a controller this calls SetAction, whose Idle case calls StopMovement, which comes back
// here. The check for Idle ends that circle.
void Rararadi::StopWalking() {
    if (!pc) pc = GetComponent<PlayerController>();
    if (pc)
        pc->walking = false;
    else if (currentAction != RararadiAction::Idle)
        SetAction(RararadiAction::Idle);
}

void Rararadi::SetAction(RararadiAction newAction) {
    if (!rararadiDrawing) return;
    // Must be set before the switch: StopWalking looks at it to see that Idle has already been
    // reached, and would otherwise call back without end.
    currentAction = newAction;
    switch (newAction) {
        case RararadiAction::Idle:
            StopMovement();
            // StopMovement does not empty the path, so the corners left over are dropped here,
            // before a later walk could pick them up.
            walkPath.clear();
            executingCutsceneAction = false;
            if (auto rig = Rig()) rig->SetIdleAnimation();
            break;
        case RararadiAction::Walking:
            moving = true;
            if (auto rig = Rig()) rig->SetMovingAnimation();
            break;
        case RararadiAction::Chopping:
        case RararadiAction::Attacking:
        case RararadiAction::Unlocking:
        case RararadiAction::Interacting: PlayInteractAnimation(InteractionType::Default); break;
        default: break;
    }
}

void Rararadi::CancelAction() {
    if (auto rig = Rig()) rig->actionTrigger = false;
    interactTarget = nullptr;
    SetAction(RararadiAction::Idle);
    // SetAction does this too, but not when there is no drawing, since it then returns early.
    executingCutsceneAction = false;
}

void Rararadi::SetFacingDirection(Vector3 point) {
    // A point nearly straight ahead could otherwise flip the drawing from one step to the next.
    if (facingDelay > 0 || !rararadiDrawing) return;
    facingDelay = FACING_DELAY;
    // Slightly in favour of the right. A point 10 away and 0.4 to the left gives -0.04 and still
    // counts as right; at 0.6 to the left it is -0.06 and the hero turns.
    bool right = Dot((point - transform.Position()).Normalized(), transform.Right()) > -0.05f;
    float sign = right ? 1 : -1;
    // The sign is put on the stored right-facing scale and not on the current one, so facing the
    // same way twice does not mirror the drawing back.
    rararadiDrawing->drawingScale.x = sign * drawingScaleX;
    Vector3 scale = rararadiDrawing->transform.LocalScale();
    rararadiDrawing->transform.SetLocalScale({sign * objectScaleX, scale.y, scale.z});

    Hand hand = right ? Hand::Right : Hand::Left;
    if (hand == activeHand) return;
    activeHand = hand;
    if (activeTool) activeTool->SetHand(hand);
}

void Rararadi::HitWater() {
    if (object.Parent()) return;  // it hangs on a vine, say, and only gets wet
    // Set first: it stops the recording of places and keeps StepTowardsTarget from setting a
    // velocity until LeftWater, two physics steps later.
    playerInInvalidLocation = true;
    Halt();
    // The older place is used up. If water is hit again before recording resumes, the newer one is
    // next, and with none left the hero stays where it is.
    if (!previousPosition.empty()) {
        transform.SetPosition(previousPosition.front());
        previousPosition.pop_front();
    }
    After(2 * Time::PhysicsStep()).Subscribe(this, [this] { LeftWater(); });
    DelayWalkTarget();
    CancelAction();
}

Routine Rararadi::ReturnPlayerToOriginalPosition() {
    co_await PhysicsStep();
    playerInInvalidLocation = false;
}

void Rararadi::OnCollisionEnter(const Collision& collision) {
    if (collision.other.object.tag != "Terrain") stuckUpdates++;
}

void Rararadi::OnCollisionStay(const Collision& collision) {
    if (collision.other.object.layer == LayerConstants::Terrain || currentAction != RararadiAction::Walking)
        return;
    // Compared with the last contact: 0.05 squared is a distance of about 0.22. Staying within it
    // adds 1, while moving on takes off 5, so 12 becomes 7 and 3 becomes 0. From 0 it goes to 1,
    // which starts the count.
    if ((transform.Position() - lastStuck).SquaredLength() < 0.05f)
        stuckUpdates++;
    else
        stuckUpdates = stuckUpdates == 0 ? 1 : std::max(stuckUpdates - 5, 0);
    lastStuck = transform.Position();
    if (stuckUpdates < GIVES_UP_AT) return;
    stuckUpdates = 0;
    StopWalking();
    CancelAction();
}

// Deeds.

RararadiAction Rararadi::GetAction(ToolType tool) {
    switch (tool) {
        case ToolType::None:
        case ToolType::Wrench: return RararadiAction::Interacting;
        case ToolType::Pickaxe:
        case ToolType::Axe: return RararadiAction::Chopping;
        case ToolType::Sword: return RararadiAction::Attacking;
        default: return RararadiAction::Idle;
    }
}

void Rararadi::PerformInteractTargetAction() {
    auto thing = interactTarget;
    if (!thing) return;
    SetFacingDirection(thing->transform.Position());
    // With a fitting tool only the swing starts here. The target is kept for PerformInteraction,
    // which deals the hit when the animation reports it.
    if (activeTool && thing->CanInteract(activeTool)) return SetAction(GetAction(activeTool->GetToolType()));
    SetAction(RararadiAction::Interacting);
    thing->SelectHighlight(true);
    // Touching needs no swing, so it happens at once and the target is let go straight after.
    thing->Interact(nullptr);
    interactTarget = nullptr;
}

void Rararadi::PlayInteractAnimation(InteractionType type) {
    // A target that cannot take the tool gets no swing. With no target at all the swing is played
    // anyway.
    if (interactTarget && !interactTarget->CanInteract(activeTool)) return;
    if (auto rig = Rig()) rig->PerformAttackAnimation(activeTool.Get(), type);
}

bool Rararadi::IsSwinging() const { return Rig() && Rig()->IsAttacking(); }

void Rararadi::HandleAnimationEvent(const std::string& event) {
    if (event == "Attack") PerformInteraction();
}

void Rararadi::PerformInteraction() {
    if (auto thing = interactTarget) {
        if (!activeTool || !thing->CanInteract(activeTool)) return;
        // Read before the hit, which may destroy the thing; the effect needs the place afterwards,
        // and the reference is tested again for the same reason.
        Vector3 place = thing->transform.Position();
        // Comes before interactTarget is cleared, because the choice of sounds depends on it.
        PlayInteractAudio(activeTool->GetToolType());
        thing->Interact(activeTool);
        if (thing) thing->SelectHighlight(true);
        CreateHitEffect(place);
        interactTarget = nullptr;
        return;
    }
    ValidateCurrentInteractables();
    for (auto& thing : std::vector(currentInteractables)) {  // a hit may change the list
        if (!thing || !thing->CanInteract(activeTool)) continue;
        CreateHitEffect(thing->transform.Position());
        thing->Interact(activeTool);
    }
}

// What was hidden for a moment, or hid the hero, has entered again without ever having left.
void Rararadi::ValidateCurrentInteractables() {
    // Rebuilds the list in its order, without what is gone, inactive or no longer near. Of
    // repeated entries the first stays: A, B, A becomes A, B, so one swing hits A once.
    for (auto& thing : std::exchange(currentInteractables, {})) {
        if (!thing || !thing->object.IsActive() || !thing->playerIsPresent) continue;
        if (std::ranges::count(currentInteractables, thing) == 0) currentInteractables.push_back(thing);
    }
}

void Rararadi::PlayInteractAudio(ToolType type) {
    HitSounds sounds = HitSounds::Of(type, interactTarget.Get());
    if (sounds.swing) PlaySoundAt(*sounds.swing, &object);
    if (sounds.hit)
        After(swingDelayTime).Subscribe(this, [this, sounds] { PlaySoundAt(*sounds.hit, &object); });
}

void Rararadi::CreateHitEffect(Vector3 place) {
    auto looks = VORK2ResourceManager::Instance();
    if (!looks || !looks->playerHitEffect) return;
    looks->playerHitEffect->Instantiate(place, Quaternion::Euler(Constants::SpawnEulerAngles))
        ->DestroyAfter(1);
}

// The tool.

Ref<ToolDrawing> Rararadi::ToolDrawingInHand() const { return dynamic_cast<ToolDrawing*>(activeTool.Get()); }

// Tools from the dictionary are only hidden, as they will be needed again. Others are destroyed if
// the caller asks for it and are otherwise left as they are.
void Rararadi::PutToolAway(bool destroyUncached) {
    auto drawing = ToolDrawingInHand();
    if (!drawing) return;
    if (std::ranges::any_of(ToolDrawingDictionary, [&](auto& entry) { return entry.second == drawing; }))
        drawing->object.SetActive(false);
    else if (destroyUncached)
        drawing->DestroyDrawingObject();
}

void Rararadi::Equip(Ref<ITool> tool, bool playSound, bool removeOld) {
    if (!Rig())
        return ChannelLogger::LogChannel(
            "info", LogSeverity::Error,
            "Could not equip {0}. No stick figure drawing is assigned on level {1}", tool->GetToolType(),
            Scenes::Active().name);
    // Works on activeTool, so it has to run before the new tool takes that place.
    if (removeOld) PutToolAway(true);
    activeTool = tool;
    if (playSound) PlaySoundAt(AudioReference::EquipTool, &object);
    tool->Equip(activeHand, Rig()->toolSpot);
    // A tool from the dictionary may still be hidden, even by the line above that put the old one
    // away, if it is the same tool.
    if (auto drawing = ToolDrawingInHand()) drawing->object.SetActive(true);
}

void Rararadi::Unequip(bool remove) {
    PutToolAway(remove);
    activeTool = nullptr;
}

void Rararadi::Hide() {
    if (auto drawing = ToolDrawingInHand()) drawing->object.SetActive(false);
}

// The drawing and its shadow.

Ref<Distortion> Rararadi::Rig() const { return rararadiDrawing ? rararadiDrawing->distortion : nullptr; }

// Takes over the drawing and destroys the one before; stickFigure must not be null. The scales are
// read here as those of a drawing that faces right, and SetFacingDirection mirrors them from then
// on.
void Rararadi::SetRararadiDrawing(Ref<RararadiDrawing> stickFigure) {
    if (rararadiDrawing) rararadiDrawing->DestroyDrawingObject();
    rararadiDrawing = stickFigure;
    if (myCollider) myCollider->SetEnabled(true);
    stickFigure->SetRararadi(this);
    stickFigure->object.SetParent(&object, false);
    drawingScaleX = stickFigure->drawingScale.x;
    objectScaleX = stickFigure->transform.LocalScale().x;
    if (auto rig = Rig(); rig && rig->skeletonAnimation)
        rig->skeletonAnimation->Events().Subscribe(
            this, [this](auto& signal) { HandleAnimationEvent(signal.event); });
}

// No shape is wider than the ways allow.
void Rararadi::SetColliderSize(Vector3 scale) {
    drawingScaleX = scale.x;
    if (myCollider) {
        // A width of 0.3 gives 1.5 * 0.8 = 1.2, while 0.5 gives 2.5, is cut to 2.25 and ends at
        // 1.8. The height is at least twice the radius, since a capsule cannot be lower than it is
        // wide.
        float radius = std::clamp(5 * scale.x, 1.25f, 2.25f) * 0.8f;
        myCollider->SetRadius(radius);
        myCollider->SetHeight(std::max(scale.y * 11.5f, 2 * radius));
    }
    bounds.extents = {scale.x * 5, scale.y * 3.25f, 0.25f};
    // The 35 degrees are those by which the drawing leans, so the two must change together. For a
    // height scale of 1 the feet are 3.25 down and about 2.28 along negative z.
    footOffset->transform.SetLocalPosition(Vector3(0, -1, -std::tan(35 * DEGREES_TO_RADIANS)) *
                                           bounds.extents.y);
}

void Rararadi::AdaptToRararadi() {
    if (!shadow && shadowPrefab) {
        shadow = shadowPrefab->Instantiate(footOffset);
        // The colour is read once, before UpdateShadow fades it, and stays the one that each fade
        // starts from.
        if (auto spot = shadow->GetComponentInChildren<MeshRenderer>(true); spot && spot->material)
            shadowColor = spot->material->color;
    }
    shadowScaleY = std::max(bounds.extents.y, 3.0f);
}

void Rararadi::UpdateShadow() {
    if (!shadow || !updateShadow) return;
    auto rig = Rig();
    auto ground = Physics::Raycast({transform.Position(), Vector3::Down}, 40, LayerMaskConstants::Terrain);
    shadow->SetActive(ground && rig && rig->object.IsActive());
    // Past this line both ground and rig exist, as the shadow is active only with them; the lines
    // below rely on it.
    if (!shadow->IsActiveSelf()) return;

    // Full size up to a distance of 2.5, half of it at 12.5. The colour further down starts to
    // fade at 7.5 and is clear at 17.5.
    float size = std::min(1 / (ground->distance * 0.1f + 0.75f), 1.0f);
    float upright = rig->leftHeight / (2 * DrawnPicture::PAGE_SIZE);  // less while it ducks or dies
    shadow->transform.SetLocalScale({3.75f * size, upright * shadowScaleY * 1.5f * size, 1});
    // A hair above the ground, so that the two surfaces do not flicker through each other.
    shadow->transform.SetLocalPosition(
        {0, ground->point.y - footOffset->transform.Position().y + 0.01f, 0.25f});
    if (auto spot = shadow->GetComponentInChildren<MeshRenderer>(); spot && spot->material)
        spot->OwnMaterial()->color = Lerp(shadowColor, Color::Clear, ground->distance * 0.1f - 0.75f);
}
