#pragma once

#include "game/drawing/Drawing.h"
#include "game/pencils/PencilEffect.h"

class ComboDrawing;

// A drawing made with a pencil inside a level. It rests while another pencil is in use.
class WorldDrawing : public Drawing {
public:
    Rect screenBounds;  // in pixels, set by its completion
    Ref<PencilEffect> pencilEffect;
    std::vector<Ref<WorldDrawing>> intersectingDrawings;

    bool IsPaused() const override { return drawingPaused; }
    virtual void PauseDrawing() { drawingPaused = true; }
    virtual void ResumeDrawing() { drawingPaused = false; }
    virtual void Activate() = 0;

    enum class Origin { Pencil, Combination };
    // A new object with the drawing of that pencil or combination, or none.
    static Ref<WorldDrawing> Create(DrawingType type, Origin origin = Origin::Pencil);
    static void AddKind(DrawingType type, Origin origin, const ComponentClass& kind);

private:
    bool drawingPaused = true;
};

// Each kind names its class in its own file:
//   static const WorldDrawingKind<FireDrawing> FIRE(DrawingType::Fire);
template <class T>
struct WorldDrawingKind {
    explicit WorldDrawingKind(DrawingType type) {
        using enum WorldDrawing::Origin;
        WorldDrawing::AddKind(type, std::is_base_of_v<ComboDrawing, T> ? Combination : Pencil,
                              ComponentClass::Of<T>());
    }
};
