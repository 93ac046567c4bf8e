#pragma once

#include <functional>
#include <string>

#include "engine/ui/Button.h"
#include "game/foundation/DrawingTypes.h"
#include "game/gameplay_ui/hud/HideableUI.h"

class Text;

// The bar that says with which pencil the player draws, and leads back.
class DrawBarPanel : public HideableUI {
public:
    Ref<Text> drawBarLabel, backButtonLabel;
    Ref<Button> backButton;

    static Ref<DrawBarPanel> Instance() { return instance; }
    static void WaitFor(std::function<void()> action);  // at once when there is one

    void SetDrawingLabel(DrawingType type, bool isFull = false);  // then no more can be drawn
    static std::string GetDrawingLabel(DrawingType type);

    void OnCreate() override;
    void OnStart() override;

private:
    static inline Ref<DrawBarPanel> instance;
};
