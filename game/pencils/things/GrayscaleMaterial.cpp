/*
 * Drives the "_EffectAmount" of a sprite's material, either directly or frame by frame in a
 * routine.
 */
#include "game/pencils/things/GrayscaleMaterial.h"

#include <cmath>

#include "engine/core/Reflection.h"
#include "engine/core/SceneObject.h"
#include "engine/core/Time.h"
#include "engine/render/Renderer.h"

REFLECT(GrayscaleMaterial) {
    FIELD(duration);
    OPERATION(StartGrayscaleRoutine);
    OPERATION(ResetGrayscaleRoutine);
    OPERATION(SetGrayscale);
}

void GrayscaleMaterial::OnCreate() {
    spriteRenderer = GetComponent<SpriteRenderer>();
    // The copy keeps the fade to this sprite; otherwise others that share the material would turn
    // grey with it.
    if (spriteRenderer && spriteRenderer->material)
        spriteRenderer->material = spriteRenderer->material->Copy();
}

void GrayscaleMaterial::SetGrayscale(float amount) {
    if (spriteRenderer && spriteRenderer->material) spriteRenderer->material->Set("_EffectAmount", amount);
}

Routine GrayscaleMaterial::Fade(float from, float to) {
    for (float elapsed = 0; elapsed < duration; elapsed += Time::Delta()) {
        SetGrayscale(std::lerp(from, to, elapsed / duration));
        co_await NextFrame();
    }
    // The loop stops short of the goal: with a duration of 1 and frames of 0.4 it sets 0, 0.4 and
    // 0.8. A duration of 0 skips the loop, and its division, and lands here at once.
    SetGrayscale(to);
}
