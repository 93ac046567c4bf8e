/*
 * Flies the camera through a list of points as a cutscene, during which the player has no control.
 * A trigger waits for the game controller, for time to run and for other cutscenes to end; then
 * TakeOff prepares the scene, and FlyToPoint and ReachPoint alternate, one point per round, until
 * none is left. Both the normal and the forced end go through Land. Control returns separately,
 * once the camera has locked on to the player. The CutscenePlaying flag on the controller is
 * shared with other paths and keeps two flights from overlapping.
 */
#include "game/appflow/cutscenes/CameraPath.h"

#include "engine/core/Time.h"
#include "engine/render/Camera.h"
#include "game/appflow/cutscenes/ScreenShape.h"
#include "game/creatures/CreatureManager.h"
#include "game/foundation/ChannelLogger.h"
#include "game/gameplay_ui/GamePlayController.h"
#include "game/hero/MainCamera.h"
#include "game/hero/Player.h"
#include "game/services/VersionManager.h"

REFLECT(CameraPathPoint) {
    FIELD(flythroughPoint);
    FIELD(lookAtPoint);
    FIELD(flyToTime);
    FIELD(flyStayTime);
    FIELD(onReachingPoint);
}

REFLECT(CameraPath) {
    FIELD(onCompleted);
    FIELD(mainCamera);
    FIELD(startingPoint);
    FIELD(flythroughPoints);
    FIELD(autoStart);
    FIELD(useAnimation);
    OPERATION(TriggerFlythrough);
    OPERATION(SetToStart);
    OPERATION(Cancel);
    OPERATION(Completed);
    OPERATION(ForcedCancel);
    OPERATION(ShowLetterBox);
    OPERATION(HideLetterBox);
    OPERATION(EnablePlayerControl);
    OPERATION(DisablePlayerControl);
}

void CameraPath::OnStart() { LetterboxControl::SetupLetterboxControl(); }

void CameraPath::TriggerFlythrough() {
    GamePlayController::WaitFor([self = Ref<CameraPath>(this)] {
        if (self) self->TriggerFlythroughOnceGamePlayControllerAvailable();
    });
}

void CameraPath::TriggerFlythroughOnceGamePlayControllerAvailable() {
    // The controller may be gone again by the time this runs, in which case the wait starts over.
    if (!GamePlayController::Instance()) return TriggerFlythrough();
    Overlays::StopTime().Is(false).Once(  // behind a menu nobody would see it
        this, [this] { WhenNoneFlies([this] { StartFlyThrough(); }); });
}

void CameraPath::WhenNoneFlies(std::function<void()> action) {
    if (inFlythrough || waitsForOthers) return;
    waitsForOthers = true;
    GamePlayController::OnceNoCutscenePlays(this, [=, this] {
        waitsForOthers = false;
        action();
    });
}

void CameraPath::StartFlyThrough() {
    if (inFlythrough) return;
    inFlythrough = true;
    // A return of control still pending from the last flight would otherwise arrive in the middle
    // of this one.
    controlReturn.Dispose();
    if (auto game = GamePlayController::Instance()) game->CutscenePlaying = true;
    if (!MainCamera::instance) return TakeOff();
    MainCamera::WaitFor([self = Ref<CameraPath>(this)] {
        if (self) self->TakeOff();
    });
}

void CameraPath::TakeOff() {
    ShowLetterBox();
    if (auto camera = MainCamera::instance) {
        mainCamera = camera->camera;
        // The scene says where the camera looks; from now on the points say where it is.
        for (auto& point : flythroughPoints) {
            // The shift changes the point itself, so it may happen only once: at 10 with an offset
            // of 3 it goes to 7, and a second flight without pointsShifted would make it 4.
            if (pointsShifted) break;
            Transform& place = point.flythroughPoint->transform;
            place.SetPosition(place.Position() - camera->worldRelationalPosition);
        }
        pointsShifted = true;
    }
    DisablePlayerControl();
    curPathIndex = 0;
    // With useAnimation no tween is started, and the flight lasts until Completed or one of the
    // cancelling operations is called.
    if (!useAnimation) FlyToPoint();
}

Ref<SceneObject> CameraPath::CameraObject() const {
    if (mainCamera) return &mainCamera->object;
    return MainCamera::instance ? &MainCamera::instance->object : nullptr;
}

void CameraPath::FlyToPoint() {
    if (MainCamera::instance) MainCamera::instance->SetFollowPlayer(false);
    Time::SetScale(1);
    auto camera = CameraObject();
    // A missing camera ends the flight as well, so that control is given back.
    if (IsPastLastPoint() || !camera) return Completed();

    CameraPathPoint& point = flythroughPoints[curPathIndex];
    float seconds = point.flyToTime > 0 ? point.flyToTime : 2;
    Vector3 sight = point.lookAtPoint ? point.lookAtPoint->transform.Position() : Vector3();
    bool fixed = VersionManager::Instance().RemoteSettingsDevConfig.TweenUnuseTransform;
    move = fixed ? Tween::Move(camera, point.flythroughPoint->transform.Position(), seconds)
                 : Tween::MoveTo(camera, point.flythroughPoint, seconds);
    // The stay time is spent before leaving for this point, not after reaching it; the turn below
    // has the same delay and easing to keep in step.
    move.Ease(Ease::InOutCubic).Delay(point.flyStayTime).OnDone([self = Ref<CameraPath>(this)] {
        if (self) self->ReachPoint();
    });
    // The origin stands for nothing to look at, so a target exactly there causes no turn.
    if (sight == Vector3()) return;
    // The turn starts from a spot ten units along the present view, so that it sets out from where
    // the camera already looks: from 0 facing along z, that is z = 10.
    Vector3 ahead = camera->transform.Position() + camera->transform.Forward() * 10;
    turn = Tween::Value(camera, ahead, sight, seconds, [camera](Vector3 at) { camera->transform.LookAt(at); })
               .Ease(Ease::InOutCubic)
               .Delay(point.flyStayTime);
}

void CameraPath::ReachPoint() {
    int reached = curPathIndex;
    if (mainCamera) flythroughPoints[reached].onReachingPoint.Raise();
    // Both tests count: Cancel clears inFlythrough, whereas ForcedCancel leaves it set and only
    // moves the index.
    if (!inFlythrough || curPathIndex != reached) return;  // the event has ended the flight
    curPathIndex++;
    FlyToPoint();
}

void CameraPath::StopFlying() {
    move.Cancel();
    turn.Cancel();
}

void CameraPath::SetToStart() {
    if (!MainCamera::instance || !startingPoint.flythroughPoint) return;
    MainCamera::WaitFor([this, self = Ref<CameraPath>(this), camera = MainCamera::instance] {
        if (!self || !camera) return;
        DisablePlayerControl();
        // The offset is subtracted on each call because the starting point, unlike the flight
        // points, is not changed by TakeOff.
        camera->transform.SetPosition(startingPoint.flythroughPoint->transform.Position() -
                                      camera->worldRelationalPosition);
        if (startingPoint.lookAtPoint)
            camera->transform.LookAt(startingPoint.lookAtPoint->transform.Position());
        startingPoint.onReachingPoint.Raise();
    });
}

void CameraPath::BreakOff() {
    if (auto camera = CameraObject()) Tween::CancelAll(camera);
    curPathIndex = int(flythroughPoints.size());
    SetToStart();
}

void CameraPath::Cancel() {
    BreakOff();
    Completed();
}

void CameraPath::ForcedCancel() {
    BreakOff();
    ForcedCompleted();
}

void CameraPath::Land() {
    ChannelLogger::LogChannel("cutscene", LogSeverity::Message, "CameraPath Completed");
    StopFlying();
    HideLetterBox();
    if (auto game = GamePlayController::Instance()) game->CutscenePlaying = false;
}

void CameraPath::Completed() {
    Land();
    // Listeners find CutscenePlaying already false but inFlythrough still set, so this path cannot
    // start anew until they have returned.
    onCompleted.Raise();
    GiveBackControlOnceLockedOn();
    inFlythrough = false;
}

// Listeners of onCompleted are not told of a forced end.
void CameraPath::ForcedCompleted() {
    Land();
    GiveBackControlOnceLockedOn();
}

void CameraPath::GiveBackControlOnceLockedOn() {
    if (!MainCamera::instance) return EnablePlayerControl();
    controlReturn.Dispose();
    controlReturn = MainCamera::instance->lockedOnPlayer.OnceTrue(this, [this] { EnablePlayerControl(); });
}

void CameraPath::ShowLetterBox() {
    if (auto bars = LetterboxControl::Instance()) bars->Show();
}

void CameraPath::HideLetterBox() {
    if (auto bars = LetterboxControl::Instance()) bars->Hide();
}

void CameraPath::DisablePlayerControl() {
    overlay =
        Overlays::Open({.name = "a flight", .inWorld = true, .hidesDisplay = true, .takesControl = true});
    if (Player::instance) Player::instance->CutSceneInvincible = true;
    if (auto game = GamePlayController::Instance()) game->HideDrawingUI();
    if (MainCamera::instance) MainCamera::instance->SetFollowPlayer(false);
    if (auto creatures = CreatureManager::Instance()) creatures->StopCreatures();
}

void CameraPath::EnablePlayerControl() {
    // The overlay is this path's own and closes in either case; invincibility and the halted
    // creatures are shared with the next flight and stay.
    overlay.Close();
    if (GamePlayController::IsCutscenePlaying()) return;  // the next flight has begun, and will do the rest
    if (Player::instance) Player::instance->CutSceneInvincible = false;
    if (auto creatures = CreatureManager::Instance()) creatures->ResumeCreatures();
}
