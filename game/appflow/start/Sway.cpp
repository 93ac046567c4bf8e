#include "game/appflow/start/Sway.h"

#include <cmath>
#include <numbers>

#include "engine/core/Reflection.h"
#include "engine/core/SceneObject.h"
#include "engine/core/Time.h"
#include "engine/ui/Rectangle.h"

REFLECT(Sway) {
    FIELD(degrees);
    FIELD(drift);
    FIELD(seconds);
}

void Sway::OnStart() { home = GetComponent<Rectangle>()->AnchoredPosition(); }

void Sway::OnFrame() {
    constexpr float WAVE_LENGTH = 900;  // of the wind that runs through a row of them
    float swing =
        std::sin(2 * std::numbers::pi_v<float> * (Time::RealNow() / seconds - home.x / WAVE_LENGTH));
    transform.SetLocalRotation(Quaternion::Euler({0, 0, degrees * swing}));
    GetComponent<Rectangle>()->SetAnchoredPosition(home + drift * swing);
}
