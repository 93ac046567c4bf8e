#pragma once

#include "engine/core/Component.h"

// Paints the picture of a colour wheel: a stripe for each colour that the player owns, from a thin wash at
// the top to a dark shade at the bottom. Every colour buddy adds one.
class PaintBox : public Component {
public:
    void OnEnable() override;
};
