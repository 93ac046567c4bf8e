#pragma once

#include "game/drawing/Drawing.h"
#include "game/pencils/PencilEffect.h"

// A drawing made with a pencil inside a level. It rests while another pencil is in use.
class WorldDrawing : public Drawing {
public:
    Rect screenBounds;  // in pixels, set by its completion
    Ref<PencilEffect> pencilEffect;
    std::vector<Ref<WorldDrawing>> intersectingDrawings;

    virtual void PauseDrawing() = 0;
    virtual void ResumeDrawing() = 0;
    virtual void Activate() = 0;

    // A new object with the drawing of that pencil or combination, or none.
    static Ref<WorldDrawing> Create(DrawingType type);
};

// Each kind names its class in its own file: static const WorldDrawingKind<FireDrawing>
// KIND(DrawingType::Fire);
void AddWorldDrawingKind(DrawingType type, const ComponentClass& kind);
template <class T>
struct WorldDrawingKind {
    explicit WorldDrawingKind(DrawingType type) { AddWorldDrawingKind(type, ComponentClass::Of<T>()); }
};
