#pragma once

#include <deque>
#include <optional>
#include <random>
#include <string>
#include <vector>

#include "engine/input/Input.h"

// A careless player: taps on controls, on things and on nothing, scribbles, and presses keys. Two fingers and
// a hand on the keyboard do so without minding each other, so a key may fall into a stroke.
class Fumbler {
public:
    // It keeps off the controls and keys of these names. Its whims follow from the game's seed.
    explicit Fumbler(std::vector<std::string> spared);

    void Act();     // before each frame
    bool WindUp();  // in place of Act: begins nothing new, and is false once everything has been let go

private:
    // What one hand does in each of the next frames.
    using Plan = std::deque<std::vector<Input::Happening>>;

    Plan PlanTouch(int finger);
    Plan PlanKey();
    std::vector<Vector2> Way();
    std::vector<Vector2> Scribble();
    std::vector<Vector2> Ring();
    std::optional<Vector2> SomeControl();
    std::optional<Vector2> SomeThing();
    Vector2 Anywhere();
    bool IsSpared(Vector2 pixel) const;

    float Between(float least, float most);
    size_t Below(size_t limit) { return size_t(chance() % limit); }
    bool OneIn(size_t cases) { return Below(cases) == 0; }

    std::vector<std::string> spared;
    std::mt19937 chance;  // its own: what it does never depends on how often the game rolls
    Plan firstFinger, secondFinger, keyboard;
};
