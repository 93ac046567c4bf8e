#pragma once

#include <memory>

#include "engine/core/Component.h"
#include "engine/core/Maths.h"
#include "game/foundation/DrawingTypes.h"

class Button;
class Image;
class Sprite;
class ToolPanel;

// One tool in the drawer, as the player has drawn it. Pressing it takes the tool up or puts it away; one that
// was found but not yet drawn blinks, and opens the sketchbook.
class ToolButton : public Component {
public:
    ToolType type = ToolType::None;
    Color disabledColor = Color::Gray;
    Ref<Button> button;
    Ref<Image> background, icon;
    Ref<Image> selected;  // the outline of the tool in hand
    Ref<ToolPanel> toolPanel;
    Property<bool> isAlert;

    void Refresh();
    bool IsUsable() const;
    void OnFinishedForceDrawing();

    void OnStart() override;

private:
    void Press();
    void ShowDrawing();
    void Enable(bool found, bool hasBlueprint);
    void Blink();
    bool IsInHand() const;

    std::shared_ptr<Sprite> shownDrawing;  // of which the icon was made
};
