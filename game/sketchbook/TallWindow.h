#pragma once

#include <optional>

#include "engine/core/Component.h"
#include "engine/core/Maths.h"

// A screen that is laid out for 1920 × 1080, and for 1080 × 1920 in a tall window. It is scaled so that all
// of it is seen, whatever the window's shape.
class FittedScreen : public Component {
public:
    static constexpr int ORDER = -30;

    void OnEnable() override { OnFrame(); }
    void OnFrame() override;
};

// Where a part of such a screen lies in a tall window.
class WhenTall : public Component {
public:
    static constexpr int ORDER = -30;

    std::optional<Vector2> position, size;
    float turn = 0;  // degrees
    float scale = 1;

    void OnEnable() override { OnFrame(); }
    void OnFrame() override;

private:
    std::optional<Vector2> widePosition;  // while it is away from there
    Vector2 wideSize;
    Vector3 wideScale;
};

// A text that lies on its side in a tall window. Chinese doesn't: there it runs down, one character below the
// other.
class StandingWord : public Component {
public:
    void OnFrame() override;

private:
    std::optional<Vector2> lyingSize;  // while it stands
};
