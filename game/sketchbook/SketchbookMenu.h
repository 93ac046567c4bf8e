#pragma once

#include <memory>

#include "game/foundation/Enumerations.h"
#include "game/foundation/Singleton.h"

class DrawingData;

// The book with everything that the player has drawn.
class SketchbookMenu : public WaitForSingleton<SketchbookMenu> {
public:
    virtual void AddDrawing(std::shared_ptr<DrawingData> drawing) = 0;
    virtual void RefreshDrawing(std::shared_ptr<DrawingData> drawing) = 0;
    virtual void RefreshSketchbook(std::shared_ptr<DrawingData> drawing) = 0;
    virtual void TabToPage(SketchbookTabType tab) = 0;
};
