#pragma once

#include "engine/core/Component.h"
#include "engine/core/Maths.h"

// Rocks a picture of the title about its pivot, or lets it drift to and fro, in real time.
class Sway : public Component {
public:
    float degrees = 0;
    Vector2 drift;
    float seconds = 4;  // there and back

    void OnStart() override;
    void OnFrame() override;

private:
    Vector2 home;
};
