/*
 * Moves a vine between rest and swinging. StartSwinging hangs the hero on the grab point and runs
 * a tween to and fro that keeps swing up to date; a touch, the hero's death or an application
 * pause calls Jump, which reads swing to choose where he lands. At rest, a check every half second
 * brings the vine to the ledge nearer the hero. The movements share the one tween in motion, so
 * each start cancels the one before.
 */
#include "game/pencils/things/SwingingVines.h"

#include <cmath>

#include "game/foundation/Extensions.h"
#include "game/foundation/Utilities.h"
#include "game/gameplay_ui/GamePlayController.h"
#include "game/hero/Inputs.h"
#include "game/hero/Player.h"
#include "game/hero/PlayerController.h"
#include "game/pencils/things/StatInteractables.h"

REFLECT(SwingingVines) {
    FIELD(vinePivotPoint);
    FIELD(vineGrabPoint);
    FIELD(ledgeOne);
    FIELD(ledgeTwo);
    FIELD(swingingTime);
    FIELD(jumpSuccessAmount);
    OPERATION(IsSwinging);
    OPERATION(StartSwinging);
    OPERATION(StartWhereItRests);
    OPERATION(HasCrossed);
    OPERATION(Jump);
    OPERATION(CheckRestingSide);
}

void SwingingVines::OnCreate() {
    // The inputs may not exist yet when the vine is created, so the subscription waits for the
    // first late frame that has them.
    EveryLateFrame().Where([] { return bool(Inputs::Instance()); }).Once(this, [this] {
        Inputs::Instance()->Touch.Is(true).Subscribe(this, [this] {
            if (isSwinging && !Player::instance->pc->resetInput && !Utilities::IsInputOverUI()) Jump();
        });
    });
}

void SwingingVines::OnStart() {
    // Has to be read before anything turns the vine: this angle stands for the first ledge and its
    // mirror image for the second, so 30 here means -30 there.
    rotateFrom = Angle();
    Interval(0.5f).Subscribe(this, [this] {
        if (Player::instance && !isSwinging) CheckRestingSide();
    });
}

float SwingingVines::Angle() const {
    // Brings the angle into -180 to 180, so that 350 becomes -10. The mirrored ledge angles could
    // not be compared with it otherwise.
    return std::remainder(vinePivotPoint->transform.LocalEulerAngles().z, 360.0f);
}

void SwingingVines::SetAngle(float degrees) {
    Vector3 angles = vinePivotPoint->transform.LocalEulerAngles();
    vinePivotPoint->transform.SetLocalRotation(Quaternion::Euler(angles.x, angles.y, degrees));
    vineGrabPoint->transform.SetRotation(transform.Rotation());  // the camera would roll with the hero
}

Tween& SwingingVines::SettleAt(const Ref<SceneObject>& ledge) {
    motion.Cancel();
    motion = Tween::Value(this, Angle(), AngleAt(ledge), 0.25f, [this](float now) { SetAngle(now); });
    return motion;
}

void SwingingVines::CheckRestingSide() {
    // The tween that Jump starts brings the buttons back when it is done, and must not be replaced
    // halfway.
    if (motion.Running()) return;
    Vector3 hero = Player::instance->transform.Position();
    bool atFirst =
        (hero - ledgeOne->transform.Position()).Length() < (hero - ledgeTwo->transform.Position()).Length();
    auto near = atFirst ? ledgeOne : ledgeTwo;
    // The tolerance of one degree keeps a vine already in place from starting a new tween at each
    // check.
    if (std::abs(Angle() - AngleAt(near)) > 1) SettleAt(near);
}

void SwingingVines::StartSwinging(Ref<SceneObject> start, Ref<SceneObject> other) {
    auto hero = Player::instance;
    if (!hero) return;
    if (auto level = GamePlayController::Instance()) {
        level->HideSketchbookButton();
        level->HideTopRightPanel(true);
    }
    startLedge = start;
    otherLedge = other;
    isSwinging = true;
    swing = 0;
    SetAngle(AngleAt(start));

    // A share of 0 is the start's side and 1 the other: from -30, a share of 0.75 gives 15
    // degrees. As swing takes the same share, it measures the angle covered, not the time.
    auto swingTo = [this, from = start == ledgeTwo ? -rotateFrom : rotateFrom](float share) {
        swing = share;
        SetAngle(std::lerp(from, -from, share));
    };
    motion.Cancel();
    motion = Tween::Value(this, 0.0f, 1.0f, swingingTime, swingTo).Ease(Ease::InOutQuad).Yoyo();

    hero->PM_AttachToSwingingVine(vineGrabPoint);
    Extensions::Later(*this, [this, hero] {
        // A jump may have come in the meantime; the hero must not be hung up again after it.
        if (isSwinging) hero->PM_AttachToSwingingVine(vineGrabPoint);
    });
    heroDeath = hero->IsDead.OnceTrue(this, [this] { Jump(); });
    if (auto counted = GetComponent<StatInteractables>()) counted->OnComplete();
}

void SwingingVines::StartWhereItRests() {
    // RestLedges switches the ledges off for two seconds after a jump, so an inactive one means
    // that the vine has just been left.
    if (isSwinging || !ledgeOne->IsActive()) return;
    bool atFirst = std::abs(Angle() - AngleAt(ledgeOne)) < std::abs(Angle() - AngleAt(ledgeTwo));
    StartSwinging(atFirst ? ledgeOne : ledgeTwo, atFirst ? ledgeTwo : ledgeOne);
}

void SwingingVines::Jump() {
    if (!isSwinging) return;
    // Cleared first, so that a second cause to jump, such as a tap and a death together, finds
    // nothing left to do.
    isSwinging = false;
    heroDeath.Dispose();
    StartRoutine(RestLedges());

    Ref<SceneObject> ledge;
    // With 0.6, a swing above 0.6 reaches the other ledge and one below 0.4 the start. In between
    // the ledge stays empty: the hero is given none to land on, and AngleAt sends the vine to the
    // second ledge's side.
    if (swing > jumpSuccessAmount)
        ledge = otherLedge;
    else if (swing < 1 - jumpSuccessAmount)
        ledge = startLedge;
    hasCrossed = ledge == otherLedge;
    if (Player::instance) Player::instance->PM_JumpFromVine(ledge);

    SettleAt(ledge).OnDone([] {
        auto level = GamePlayController::Instance();
        if (!level) return;
        level->ShowTopRightPanel();
        level->ShowSketchbookButton();
    });
}

// So that the one on which the hero lands does not hang it up again.
Routine SwingingVines::RestLedges() {
    for (auto& ledge : {ledgeOne, ledgeTwo}) ledge->SetActive(false);
    co_await Seconds(2);
    for (auto& ledge : {ledgeOne, ledgeTwo}) ledge->SetActive(true);
}
