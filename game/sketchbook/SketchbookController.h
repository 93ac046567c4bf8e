#pragma once

#include <memory>

#include "engine/ui/Rectangle.h"
#include "game/foundation/Enumerations.h"
#include "game/foundation/Singleton.h"
#include "game/sketchbook/RararadiProDraws.h"

// The screen on which the player draws heroes, tools and decorations.
class SketchbookController : public WaitForSingleton<SketchbookController> {
public:
    bool GlitterDrawingEnabled = false;
    std::shared_ptr<RararadiProDraws> rararadiProDraws;

    static bool Visible() { return Instance() && Instance()->IsVisible(); }
    virtual bool IsVisible() const = 0;
    virtual void NewSketchbookDrawing(SketchbookDrawingType type) = 0;
    virtual bool IsAllowedToDraw() const = 0;
    virtual Ref<Rectangle> DrawCanvasRT() const = 0;
    virtual void EnableGlitterDrawing(bool enabled) { GlitterDrawingEnabled = enabled; }
};
