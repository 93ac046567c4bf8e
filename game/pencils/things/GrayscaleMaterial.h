#pragma once

#include "engine/core/Component.h"

class SpriteRenderer;

// Fades its object's sprite to grey and back. The sprite's material is "Material/Grey".
class GrayscaleMaterial : public Component {
public:
    float duration = 1;

    void StartGrayscaleRoutine() { StartRoutine(Fade(0, 1)); }
    void ResetGrayscaleRoutine() { StartRoutine(Fade(1, 0)); }
    void SetGrayscale(float amount);  // 0: in colour, 1: grey

    void OnCreate() override;

private:
    Routine Fade(float from, float to);

    Ref<SpriteRenderer> spriteRenderer;
};
