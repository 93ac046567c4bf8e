#pragma once

#include "engine/core/Maths.h"
#include "game/gameplay_ui/hud/HideableUI.h"

class Button;
class Image;
class SketchbookButtonController;

// The display's button that opens the sketchbook, and closes it. It starts hidden.
class SketchbookButton : public HideableUI {
public:
    Color sketchbookOpenBackgroundColor = Color::White, sketchbookClosedBackgroundColor = Color::White;
    Ref<Image> buttonImage, buttonImageOpen, buttonColorImage;
    Ref<Button> button;  // on the same object

    bool IsSketchbookReadyToOpen() const { return sketchbookOpen; }
    bool Available() const;
    void OnClick();
    void SetParent(Ref<SketchbookButtonController> controller);

    void Toggle() override;
    void Hide() override;
    void Show() override;
    void OnCreate() override;
    void OnStart() override;

private:
    void SetImageBasedOnState();

    Ref<SketchbookButtonController> parentController;
    bool sketchbookOpen = true;  // the next click opens it
};
