/*
 * Polls the drawing in progress once a frame, colours undo by it, and reminds of the done button
 * while the player rests. Completing and undoing are handed to DrawingManager, which may be
 * absent, as may its current drawing. FollowDrawing drives the rest: it feeds RemindOfTick and
 * takes the Return key as done.
 */
#include "game/gameplay_ui/hud/DrawControls.h"

#include "engine/animation/Tween.h"
#include "engine/core/Loop.h"
#include "engine/core/Time.h"
#include "engine/input/Input.h"
#include "engine/ui/Image.h"
#include "engine/ui/Overlays.h"
#include "game/drawing/Drawing.h"
#include "game/drawing/DrawingManager.h"
#include "game/foundation/Constants.h"
#include "game/sketchbook/SketchbookController.h"

REFLECT(DrawControls) {
    BASE(HideableUI);
    FIELD(UndoImage);
    FIELD(DoneImage);
    OPERATION(Complete);
    OPERATION(Undo);
}

static Ref<Drawing> DrawingInProgress() {
    return DrawingManager::instance ? DrawingManager::instance->currentDrawing : nullptr;
}

// By frames: the world runs slowly while the player draws, and its physics steps are rare.
void DrawControls::OnCreate() {
    BindUIElement();
    EveryFrame().Subscribe(this, [this] { FollowDrawing(); });
    Hide();
}

void DrawControls::OnStart() {
    MarkInitialized();
    SetupPointerEnterVisual(false);
}

void DrawControls::FollowDrawing() {
    auto drawing = DrawingInProgress();
    // Leaving here holds the reminder's count where it is, besides ignoring Return.
    if (!drawing || Overlays::CoverWorld()) return;
    if (UndoImage)
        UndoImage->color = drawing->HasDrawing() ? Constants::DrawingControl_Undo_Button_Color
                                                 : Constants::DisabledButton_Color;
    RemindOfTick(drawing->HasDrawing() && !Input::PointerDown());
    if (!Input::WentDown("Return")) return;
    Complete();
    Hide();
}

void DrawControls::RemindOfTick(bool isWaiting) {
    constexpr float PATIENCE = 3, PAUSE = 1.2f;
    waited = isWaiting ? waited + Time::RealDelta() : 0;
    if (!DoneImage || waited < PATIENCE) return;
    // Not back to zero: 3 - 1.2 leaves 1.8, so the first swell comes after 3 seconds of rest and
    // each further one 1.2 later.
    waited = PATIENCE - PAUSE;
    Tween::Punch(&DoneImage->object, Vector3::One * 0.3f, 0.8f).OfInterface();
}

void DrawControls::Complete() {
    if (DrawingInProgress()) DrawingManager::instance->CompleteCurrentDrawing();
}

void DrawControls::Undo() {
    if (DrawingManager::instance) DrawingManager::instance->UndoCurrentDrawing(true);
}
