#pragma once

#include "engine/core/Component.h"

class Rectangle;

// Takes the width of another rectangle whenever the screen has another.
class RectDynamicWidth : public Component {
public:
    Ref<Rectangle> referenceRectTransform;

    void OnStart() override;

protected:
    virtual void Follow(float width);
};

// Pads a row by half of that width at each end, so that its first and last entry can reach the middle.
class CenterChallengesPrizesVersus : public RectDynamicWidth {
protected:
    void Follow(float width) override;
};
