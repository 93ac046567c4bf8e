#pragma once

#include "engine/core/Component.h"

class LayoutGroup;

// Sizes the cells of a grid so that so many columns or rows fill it.
class LayoutSizeController : public Component {
public:
    Ref<LayoutGroup> layout;
    int columns = 0, rows = 0;  // 0: as the grid says; where both count, rows win
    int padding = 10;
    bool overridePadding = true, overrideSpacing = false, squareCells = true;

    virtual void CalculateGridSize();
};
