/*
 * Switches glitter drawing on in the SketchbookController when the Button beside it is clicked,
 * and off when the component is disabled; without a controller neither has an effect.
 */
#include "game/drawing/GlitterButton.h"

#include "engine/core/Reflection.h"
#include "engine/ui/Button.h"
#include "game/sketchbook/SketchbookController.h"

REFLECT(GlitterButton) { OPERATION(StartGlitter); }

void GlitterButton::OnStart() {
    if (auto button = GetComponent<Button>())
        button->clicked.AddListener(this, [this](auto&) { StartGlitter(); });
}

void GlitterButton::StartGlitter() {
    if (auto sketchbook = SketchbookController::Instance()) sketchbook->EnableGlitterDrawing(true);
}

void GlitterButton::OnDisable() {
    if (auto sketchbook = SketchbookController::Instance()) sketchbook->EnableGlitterDrawing(false);
}
