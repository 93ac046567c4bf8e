#include "engine/terrain/Spring.h"

#include "engine/core/Time.h"

static constexpr float SECONDS = 0.7f;

void Spring::Nudge() { begun = Time::Now(); }

bool Spring::IsAtRest() const { return begun < 0 || Time::Now() - begun >= SECONDS; }

// A tall drawing moves no farther than a small one, or a house would be made of jelly.
Matrix Spring::Stretch(float height) const {
    if (IsAtRest()) return {};
    constexpr float FARTHEST = 2.4f, MOST = 0.25f;
    float share = (Time::Now() - begun) / SECONDS;
    float swing = std::sin(share * 4 * PI) * (1 - share) * (1 - share);
    float squat = std::min(MOST, FARTHEST / std::max(height, 1.0f)) * swing;
    return Matrix::Placement({}, {}, {1 + squat, 1 - squat, 1});
}
