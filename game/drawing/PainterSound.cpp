/*
 * Compares the brush's place with that of the frame before, starts a sound while it moves, and
 * ends it when the brush has no place or has rested too long.
 */
#include "game/drawing/PainterSound.h"

#include "engine/core/Time.h"
#include "game/audio/FMODController.h"
#include "game/drawing/TexturePainter.h"

REFLECT(PainterSound) {}

void PainterSound::OnCreate() { painter = GetComponent<TexturePainter>(); }

void PainterSound::OnLateFrame() {
    constexpr float LONGEST_REST = 0.1f;  // a slow finger does not move in every frame
    auto place = painter->BrushPlace();
    // Any change of place, also from none to one, sets the rest back to 0.
    stillSeconds = place == lastPlace ? stillSeconds + Time::RealDelta() : 0;
    lastPlace = place;
    if (!place || stillSeconds > LONGEST_REST) return FallSilent();

    auto sounds = FMODController::Instance();
    // A sound that plays is left alone, so scratch and rub are chosen only when one starts.
    if (!sounds || scratch.IsPlaying()) return;
    bool erases = painter->CurrentColor() == Color::White;
    sounds->SetupAndPlayFromAudioReference(scratch,
                                           erases ? AudioReference::Erasing : AudioReference::DrawingNoise);
}

void PainterSound::FallSilent() {
    scratch.Stop();
    scratch.Release();
    scratch = {};
}
