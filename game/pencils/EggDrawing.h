/*
 * Declares an egg driven by one state value, with the timers and counters that its states use kept
 * beside it. The fills and the two line lists hold its halves, which are drawn apart once the
 * shell has split.
 */
#pragma once

#include "game/pencils/WorldDrawing.h"

class Nest;

// Completion leads from None to Shaking in a free nest, or else to Rotting. Shaking goes on to
// Hatching and HatchFinished.
ENUM(EggState, None, Rotting, Shaking, Hatching, HatchFinished, Eatting, Spotted)

// A closed stroke that becomes an egg and lures creatures. In a free nest it shakes, cracks and hatches.
class EggDrawing : public WorldDrawing {
public:
    EggState state = EggState::None;
    Ref<Nest> nest;
    Ref<SceneObject> attractionEffect;
    Ref<SceneObject> topObject;  // the lid that flies off
    std::shared_ptr<DrawingMesh> topFill, bottomFill;

    EggDrawing() { Become(DrawingType::Egg); }
    void Eat(Vector3 mouthPoint, float delay, float swallowTime);
    void ChangeEggState(EggState newState);
    void ExitEggState(EggState left);

    void Complete() override;
    void Activate() override;
    void CreateFillMesh() override;
    void Die() override;
    void DestroyDrawingObject() override;

protected:
    void CreateEffectBounds() override;
    void StepFrame() override;
    void ActiveUpdate() override;
    void UpdateLines() override;

private:
    void FindNest();
    void WaitToShake();
    void Shake();
    void SetupHatching();
    void SplitAtMiddle(const std::shared_ptr<Line>& line);
    void FinishHatching();
    void Swallow();
    void KillFills();

    bool shaking = false;  // in a burst
    // Seconds until the next burst, and seconds left of the present tilt.
    float shakeDelay = 0.5f, tiltTimer = 0;
    int shakesRemaining = 3, shakesInCycle = 3, totalShakeCycles = 0;
    Quaternion centerRotation;

    bool hatchSplit = false;
    // Seconds from the split until the shell melts.
    float hatchTime = 1.5f;
    Strokes topLines, bottomLines;

    Vector3 eatPoint;
    float eggEatCounter = 0, swallowTime = 0;
    bool eatAnimationStarted = false;
};
