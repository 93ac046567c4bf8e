#pragma once

#include "game/pencils/SwipeCounter.h"
#include "game/pencils/WorldDrawing.h"

// A gust that blows the way its stroke was swiped, or any way when it was not.
class WindDrawing : public WorldDrawing {
public:
    static inline int maxWindParticles = 30;

    Vector3 windDirection;

    WindDrawing() { Become(DrawingType::Wind); }
    void SetDirection(Inputs::GestureType swipe);
    static Inputs::GestureType GetRandomDirection();
    static Inputs::GestureType CheckGestureDirection(const Inputs::GestureCallback& /*first*/,
                                                     const Inputs::GestureCallback& second) {
        return second.type;
    }
    void Complete() override;
    void Activate() override;
    void DestroyDrawingObject() override;

protected:
    void ConnectToInput() override;
    using WorldDrawing::NewDrawingOfThisType;
    Ref<Drawing> NewDrawingOfThisType(const Drawing& original) override;
    void GetWorldLineBounds() override;
    void CreateEffectBounds() override;

private:
    std::vector<Vector2> Course(float beyond) const;  // the pixels of its strokes, and so far past them
    void ReachWhoAsksForIt();

    SwipeCounter directionCounts;
};
