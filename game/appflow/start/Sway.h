#pragma once

#include "engine/core/Component.h"
#include "engine/core/Maths.h"
#include "engine/ui/Pointer.h"

class ParticleSystem;

// Rocks a picture of the title about its pivot, or lets it drift to and fro, in real time. A tap makes it
// wobble, or splash.
class Sway : public Component, public PointerClick {
public:
    float degrees = 0;
    Vector2 drift;
    float seconds = 4;           // there and back
    Ref<ParticleSystem> splash;  // of what cannot wobble

    void OnStart() override;
    void OnFrame() override;
    void OnPointerClick(const PointerEvent&) override;

private:
    float Wobble() const;

    Vector2 home;
    float turned = 0, tappedAt = -100;
};
