#pragma once

#include "engine/core/Component.h"
#include "game/foundation/DrawingTypes.h"

// Tells a level how far the player has come with the tool that is gained there: the blueprint is found first,
// and the game may be left before the tool is drawn.
class NewTool : public Component {
public:
    SketchbookDrawingType tool = SketchbookDrawingType::None;

    bool HasBlueprint() const;
    bool IsDrawn() const;
    void AskForDrawing();
};
