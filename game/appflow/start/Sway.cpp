/*
 * Moves a picture of the title by one sine wave, which can both turn it and shift it, and adds a
 * short wobble after a tap. OnStart keeps the resting position, which the wave uses as its centre
 * and as its phase; OnFrame sets the pose from the clock, so no movement adds up from frame to
 * frame. A picture with a particle system plays that instead of wobbling.
 */
#include "game/appflow/start/Sway.h"

#include <cmath>
#include <numbers>
#include <utility>

#include "engine/core/Reflection.h"
#include "engine/core/SceneObject.h"
#include "engine/core/Time.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/ui/Rectangle.h"
#include "game/audio/FMODController.h"

REFLECT(Sway) {
    FIELD(degrees);
    FIELD(drift);
    FIELD(seconds);
    FIELD(splash);
}

void Sway::OnStart() { home = GetComponent<Rectangle>()->AnchoredPosition(); }

void Sway::OnPointerClick(const PointerEvent&) {
    if (splash) {
        splash->Play();
        return PlaySound(AudioReference::Splash);
    }
    // A tap during a wobble starts it over at full strength.
    tappedAt = Time::RealNow();
    PlaySound(AudioReference::UI_TurnPage);  // they are of paper
}

// In degrees; it dies away.
float Sway::Wobble() const {
    constexpr float SECONDS = 1.8f, FARTHEST = 12, TIMES = 4;
    // The share of the wobble that has passed. As tappedAt begins at -100, the share is far above
    // 1 at the start, and the picture does not wobble untouched.
    float share = (Time::RealNow() - tappedAt) / SECONDS;
    if (share >= 1) return 0;
    // The strength falls with the square of the time left: after 0.1125 seconds the share is 1/16,
    // the sine is at its peak, and the turn is 12 × (15/16)², about 10.5 degrees. At half time the
    // strength is down to 3.
    return FARTHEST * (1 - share) * (1 - share) * std::sin(2 * std::numbers::pi_v<float> * TIMES * share);
}

void Sway::OnFrame() {
    constexpr float WAVE_LENGTH = 900;  // of the wind that runs through a row of them
    // Pictures 450 units apart are half a wave apart and swing in opposite directions; those 900
    // apart swing together.
    float swing =
        std::sin(2 * std::numbers::pi_v<float> * (Time::RealNow() / seconds - home.x / WAVE_LENGTH));
    float before = std::exchange(turned, degrees * swing + Wobble());
    // A picture that just drifts keeps the same angle, so its rotation is left alone.
    if (turned != before) transform.SetLocalRotation(Quaternion::Euler({0, 0, turned}));
    if (drift != Vector2{}) GetComponent<Rectangle>()->SetAnchoredPosition(home + drift * swing);
}
