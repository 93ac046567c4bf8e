#pragma once

#include "engine/ui/Button.h"
#include "game/foundation/Enumerations.h"
#include "game/foundation/Singleton.h"

// The bar that says with which pencil the player draws, and leads back.
class DrawBarPanel : public WaitForSingleton<DrawBarPanel> {
public:
    Ref<Button> backButton;

    virtual void Show() = 0;
    virtual void Hide() = 0;
    virtual void SetDrawingLabel(DrawingType type) = 0;
};
