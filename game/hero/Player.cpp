/*
 * Takes the hero from creation through waiting for a drawing to play, and parks him between
 * scenes. Control is the state that the parts share: callers who name themselves go through the
 * ControlStack, whose events lead to the DisableControl and EnableControl without arguments, and
 * these switch movement, gravity, collision and camera together. Open overlays switch it too,
 * unless the stack is held. Each frame counts down a delay before the hero becomes ready and his
 * usual update runs.
 */
#include "game/hero/Player.h"

#include "engine/core/Scene.h"
#include "engine/core/Template.h"
#include "engine/core/Time.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/physics/Body.h"
#include "engine/physics/Collider.h"
#include "engine/render/Camera.h"
#include "engine/ui/Overlays.h"
#include "engine/ui/Text.h"
#include "game/drawing/DrawingManager.h"
#include "game/foundation/ChannelLogger.h"
#include "game/gameplay_ui/GamePlayController.h"
#include "game/gameplay_ui/hud/ControlStack.h"
#include "game/gameplay_ui/hud/ToolPanel.h"
#include "game/hero/MainCamera.h"
#include "game/hero/PickupTally.h"
#include "game/hero/PlayerController.h"
#include "game/hero/PlayerJetpack.h"
#include "game/hero/RararadiDrawing.h"
#include "game/hero/StatusEffects.h"
#include "game/hero/WalkTarget.h"
#include "game/level/RespawnController.h"
#include "game/pencils/things/Interactable.h"
#include "game/pencils/things/InteractableData.h"
#include "game/playerdata/PlayerData.h"
#include "game/sketchbook/SketchbookController.h"

REFLECT(Player) {
    BASE(Rararadi);
    FIELD(onRespawn);
    FIELD(playerHasControlInitially);
    FIELD(CutSceneInvincible);
    FIELD(DebugInvincible);
    FIELD(toolInHand);
    FIELD(interactable);
    FIELD(interactableData);
    FIELD(jetpack);
    FIELD(drawingCamera);
    FIELD(debugField);
    FIELD(nextLevelTrigger);
    FIELD(walkTarget);
    FIELD(landingParticlePrefab);
    FIELD(walkParticlePrefab);
    FIELD(jumpCurve);
    FIELD(jumpToCurve);
    FIELD(jumpFromCurve);
    FIELD(invincibile);
    OPERATION(isPlayerReady);
    OPERATION(AllowMovement);
    // The listed forms of DisableControl and EnableControl are the ones that take an object, so a
    // call by name goes through the stack and is counted there.
    OVERLOAD(DisableControl, void(Ref<SceneObject>));
    OVERLOAD(EnableControl, void(Ref<SceneObject>));
    OPERATION(ForceEnableControl);
    OPERATION(EnableMovement);
    OPERATION(DisableMovement);
    OPERATION(EnableGravityAndCollision);
    OPERATION(UsePortalKey);
    OPERATION(UseCurrentTool);
    OPERATION(PlayAnimation);
    OPERATION(GetInkTotal);
    OPERATION(CurrentDamageSource);
    OPERATION(MeltIceBlock);
    OPERATION(PutFireOut);
    OPERATION(PlayLandingParticle);
    OPERATION(PM_MoveToPoint);
    OVERLOAD(PM_JumpToPoint, void(Ref<SceneObject>));
    OVERLOAD(PM_JumpToPoint, void(Vector3, float));
    OVERLOAD(PM_JumpToPoint, void(Ref<SceneObject>, float, float));
    OVERLOAD(PM_JumpToPoint, void(Ref<SceneObject>, Ref<SceneObject>, float));
    OVERLOAD(PM_JumpToPoint, void(Vector3, Vector3, float, bool));
    OPERATION(PM_JumpToMushroom);
    OPERATION(PM_JumpToLedge);
    OPERATION(PM_ClimbVines);
    OPERATION(PM_ClimbVinesAndMove);
    OPERATION(PM_BeginLogAnimation);
    OPERATION(PM_AttachToSwingingVine);
    OPERATION(PM_JumpFromVine);
    OPERATION(PM_UpdateCollectDrawingPool);
    OPERATION(PM_IsPlayerPassedLevel);
}

static void LogControl(std::string_view what, const Ref<SceneObject>& by = {}) {
    ChannelLogger::LogChannel("playfab", LogSeverity::Message, what, by ? by->name : "");
}

// With a hero present the action runs before this returns; otherwise it runs once, in a late frame
// after one has appeared, and is bound to actionObject. Callers must cope with both.
void Player::WaitFor(std::function<void()> action, Owner actionObject) {
    if (instance) return action();
    EveryLateFrame().Where([] { return bool(instance); }).Once(actionObject, std::move(action));
}

void Player::OnCreate() {
    instance = this;
    PlayerData::Instance().StartDefaultLogin();
    if (debugField) debugField->text = std::string();
    initRotation = transform.Rotation();
    MakeParticles();
    controlStack = object.GetOrAddComponent<ControlStack>();
    controlStack->onEnableControl.Subscribe(this, [this] { EnableControl(); });
    controlStack->onDisableControl.Subscribe(this, [this] { DisableControl(); });
    // Skip(1) passes over the state at the time of subscribing, so that only a later opening or
    // closing of an overlay switches control.
    Overlays::TakeControl().Skip(1).Subscribe(this, [this](bool taken) {
        if (controlStack->IsHeld()) return;  // a leap or a swing goes on as it was
        taken ? DisableControl() : EnableControl();
    });
    if (!jetpack) jetpack = GetComponent<PlayerJetpack>();
    statusEffects = object.GetOrAddComponent<StatusEffects>();
    pickups = object.GetOrAddComponent<PickupTally>();
    Rararadi::OnCreate();
    // The call runs through the stack's event to DisableMovement, which sets playerNotification.
    // The subscriptions to the stack must therefore be in place before it.
    DisableControl(&object);  // until it spawns; this also tells of the new hero
    object.KeepAcrossScenes();
}

void Player::MakeParticles() {
    auto particles = SceneObject::Create("Particles", &object);
    // A prefab that is not set gives a null particle system, so users of landingParticle and
    // walkingParticle must check for that.
    auto make = [&](const std::shared_ptr<Template>& source) -> Ref<ParticleSystem> {
        return source ? source->Instantiate(particles)->GetComponent<ParticleSystem>() : nullptr;
    };
    landingParticle = make(landingParticlePrefab);
    walkingParticle = make(walkParticlePrefab);
}

void Player::OnStart() {
    PlayerData::Instance().playerDataLoaded.Is(true).Subscribe(this, [this] { ResetMaxHealth(); });
    playerReady.Is(true).Subscribe(this, [] { GamePlayController::PlayerReady(true); });
    // The health at the start is passed over; only later changes are written to the title data.
    health.Skip(1).Subscribe(this, [this](int now) { UpdatePlayerHealthTitleData(now); });
    Scenes::WhenLoaded().Subscribe(this, [this] {
        if (!SketchbookController::Instance()) loadingRararadi = false;  // it went before it had an answer
        // A hero who has died is built anew now, and not in the frame in which he appears.
        if (deathTimer > 0 && LoadRararadi(false, GetLastSketchbookDrawingType()))
            rararadiDrawing->object.SetActive(false);
    });
    WalkTarget::Show(false);
    if (auto body = interactable ? interactable->GetComponent<Body>() : nullptr) {
        body->FreezePosition(Axes::All);
        body->FreezeRotation(Axes::All);
    }
    WatchParent();
    Rararadi::OnStart();
    WaitForDrawing();
    // The controller may turn up after this hero is gone or has already spawned, hence the Ref and
    // both checks. Placing him then would throw a spawned hero back to the start.
    RespawnController::WaitFor([self = Ref<Player>(this)] {
        if (self && !self->playerSpawned)
            self->transform.SetPosition(RespawnController::Instance()->GetActiveSpawnLocation());
    });
}

// The camera follows more loosely while something carries the hero.
void Player::WatchParent() {
    Watch([this] { return object.Parent(); }).Subscribe(this, [this](const Ref<SceneObject>& carrier) {
        if (!carrier) object.KeepAcrossScenes();
        auto camera = MainCamera::instance;
        if (!camera) return;
        // An unfinished change is stopped first, or two tweens would write posLerpPerc in turn.
        // The value is the share of the remaining way covered in a physics step: of a gap of 8
        // units, 0.25 leaves 6 and 0.75 leaves 2.
        cameraLooseness.Cancel();
        cameraLooseness =
            Tween::Value(camera, camera->posLerpPerc, carrier ? 0.25f : 0.75f, carrier ? 0.25f : 0.5f,
                         [camera](float share) { camera->posLerpPerc = share; });
    });
}

// A player who has no hero is asked to draw one, as soon as there is a sketchbook.
void Player::WaitForDrawing() {
    if (!rararadiDrawing) LoadRararadi(false, GetLastSketchbookDrawingType());
    // Tries again each frame until there is a drawing. That frame sets Ready, which ends the loop,
    // and hides the drawing if the hero has not spawned yet.
    EveryFrame().TakeWhile([this] { return !Ready; }).Subscribe(this, [this] {
        if (!rararadiDrawing) LoadRararadi(false, GetLastSketchbookDrawingType());
        if (!rararadiDrawing) return;
        if (!playerSpawned) rararadiDrawing->object.SetActive(false);
        Ready = true;
    });
}

void Player::OnFrame() {
    if (walkTargetDelay > 0) walkTargetDelay -= Time::Delta();
    // While control is away the rotation is written anew each frame, so nothing else can turn the
    // hero for longer than that unless lockRotation is off.
    if (!playerInControl && lockRotation) transform.SetRotation(initRotation);
    Rararadi::OnFrame();
}

void Player::UpdateAlive() {
    // Both playerReady and the usual update wait for the delay that OnFrame counts down. With 0.05
    // s left and frames of 0.02 s it reads 0.03, 0.01, then -0.01, which passes and is set back to
    // 0.
    if (walkTargetDelay > 0) return;
    walkTargetDelay = 0;
    playerReady = true;
    auto manager = DrawingManager::instance;
    // An unfinished drawing holds back the usual update, though the hero already counts as ready.
    if (!manager || !manager->currentDrawing || manager->currentDrawing->completed) Rararadi::UpdateAlive();
}

void Player::OnDestroy() {
    // OnCreate lets a newer hero take over instance, so an older one that is destroyed later must
    // not clear it.
    if (instance.Id() == Id()) {
        instance = nullptr;
        playerNotification = Ref<Player>();
    }
    DestroyToolDrawings();
}

void Player::Initialize() {
    // A walk target that is already there is used again, so a further call does not add a second
    // one.
    if (!WalkTarget::instance && walkTarget) walkTarget->Instantiate();
    allowMovement = false;
}

// Nothing of this scene may cling to it.
void Player::Deactivate() {
    dying.Dispose();
    death.Close();
    move.Cancel();
    if (jetpack) jetpack->Cancel();
    statusEffects->StopPreviousStatusEffects();
    for (auto* flag :
         {&InCorruptionVolume, &InCorruptionNegateVolume, &TakingLavaDamage, &InIceVolume, &InHeatZone})
        *flag = false;
    // Nor does a find or a flight that the player has left half way.
    playerCollecting = false;
    CutSceneInvincible = false;
    // Until it spawns there, it waits at the next scene's origin, which may be a river or nowhere.
    playerSpawned = false;
    invincibile = true;
    // This form switches everything off directly and leaves the holders in the stack as they are.
    // It also still writes to the errand, which is dropped right after.
    DisableControl();
    errand.reset();
    object.SetParent(nullptr);
    object.KeepAcrossScenes();
    object.SetActive(false);
    if (MainCamera::instance) MainCamera::instance->DisableLockedOnPlayer();
}

// A hero who is dead or has a parent does not count as busy, even while the stack is held from
// within his own object.
bool Player::IsBusy() const { return !IsDead && !object.Parent() && controlStack->IsHeldWithin(object); }

// Only registers the holder; the switching itself is done by the form without arguments, when the
// stack raises its event.
void Player::DisableControl(Ref<SceneObject> from) {
    LogControl("DisableControl called by {0}", from);
    controlStack->DisableControl(from);
}

void Player::EnableControl(Ref<SceneObject> from) {
    LogControl("EnableControl called by {0}", from);
    controlStack->EnableControl(from);
}

void Player::ForceEnableControl() {
    LogControl("ForceEnableControl called");
    controlStack->ForceEnableControl();
}

void Player::DisableControl() {
    LogControl("DisableControl is starting...");
    // Noted before DisableMovement stops the hero, while moving still tells whether he was on his
    // way.
    if (moving && errand) errand->leftOffAt = transform.Position();
    // At 0 the slightest move wakes a resting camera; EnableControl sets 1, so in play the hero
    // can go up to a unit before it follows.
    if (MainCamera::instance) MainCamera::instance->moveThresh = 0;
    DisableMovement();
    DisableGravity();
    DisableCollision();
    if (interactable) interactable->object.SetActive(false);
    turning.Cancel();
    turning = Tween::Turn(&object, initRotation, 0.25f);
    playerInControl = false;
}

void Player::EnableControl() {
    // A request made while an overlay is open is dropped here. When the overlay closes, the
    // subscription in OnCreate asks again, provided nothing holds the stack.
    if (!object.IsActive() || Overlays::TakeControl()) return;
    LogControl("EnableControl is starting...");
    if (auto camera = MainCamera::instance) {
        camera->ResetToPlayer();
        camera->moveThresh = 1;
    }
    EnableMovement();
    EnableGravityAndCollision();
    if (auto game = GamePlayController::Instance(); game && game->toolBar) game->toolBar->Show();
    if (interactable) interactable->object.SetActive(true);
    lockRotation = true;
    playerInControl = true;
    // Comes last, when gravity, collision and playerInControl are back. In Classic style
    // allowMovement may still be 0.1 s away.
    GoOn();
}

void Player::EnableMovement() {
    LogControl("EnableMovement called");
    // Init has to run before Style() is asked below, as the controller may not have its
    // movementControls yet.
    if (pc && !pc->movementControls) pc->Init();
    movementDelay.Dispose();
    if (pc && pc->Style() == MovementControls::MovementStyle::Classic)  // the press that closed a dialog
        movementDelay = After(0.1f).Subscribe(this, [this] { allowMovement = true; });
    else
        allowMovement = true;
}

void Player::DisableMovement() {
    LogControl("DisableMovement called");
    // Without this, a wait begun by EnableMovement less than 0.1 s ago would still fire and allow
    // movement again after it was forbidden.
    movementDelay.Dispose();
    allowMovement = false;
    StopMovement();
    SetAction(RararadiAction::Idle);
    playerNotification = Ref<Player>(this);
}

void Player::EnableGravity() { rigidbody->SetGravity(true); }

void Player::DisableGravity() { rigidbody->SetGravity(false); }

void Player::EnableCollision() {
    myCollider->SetTrigger(false);
    rigidbody->SetKinematic(false);
    rigidbody->SetInterpolated(true);
}

void Player::DisableCollision() {
    // As a trigger the collider no longer blocks or is blocked, and as a kinematic body the hero
    // is not pushed by forces, so tweens can carry him through things. EnableCollision must undo
    // all three settings.
    myCollider->SetTrigger(true);
    rigidbody->SetKinematic(true);
    rigidbody->SetInterpolated(false);
}

void Player::EnableGravityAndCollision() {
    EnableGravity();
    EnableCollision();
}
