/*
 * Stops time when its object is enabled and lets it go on when the object is disabled, while Stop
 * and Continue do the same on demand.
 */
#include "game/gameplay_ui/dialogs/TogglePause.h"

#include "engine/core/Reflection.h"
#include "engine/core/SceneObject.h"
#include "game/appflow/TimeController.h"

REFLECT(TogglePause) {
    OPERATION(Stop);
    OPERATION(Continue);
}

// Stopping and resuming have to give the same tag, and it is built from the object's name anew
// each time, so the name must not change in between.
static std::string TimeTagOf(const SceneObject& object) { return object.name + ":TogglePause"; }

void TogglePause::OnEnable() {
    Stop();
    SetupPointerEnterVisual(false);
}

void TogglePause::OnDisable() { TimeController::ResumeTime(TimeTagOf(object), false); }

void TogglePause::OnDestroy() { TimeController::ResumeTime(TimeTagOf(object) + " (Destroy)", false); }

void TogglePause::Stop() { TimeController::StopTime(TimeTagOf(object)); }

void TogglePause::Continue() { TimeController::ResumeTime(TimeTagOf(object), true); }
