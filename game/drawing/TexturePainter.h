#pragma once

#include <memory>
#include <vector>

#include "engine/core/Component.h"
#include "engine/render/Camera.h"
#include "game/drawing/SheetFinger.h"

// Paints with the finger onto the surface that it lies on: into a mask while the finger moves,
// and puts the brush through the mask onto the picture when the finger lifts.
class TexturePainter : public Component {
public:
    static constexpr int SIZE = 1024;
    static constexpr float THINNEST = 0.2f, THICKEST = 1;  // lines that can be chosen

    std::shared_ptr<Shader> texturePainterShader;
    std::vector<std::shared_ptr<Texture>> brushTextures;  // patterns, as large as the picture
    uint32_t paintingLayerMask = ~0u;                     // what the finger may touch
    bool toggleTextureDrawing = true;                     // off: the finger paints nothing

    bool HasDrawing() const { return !undoStack.empty(); }
    Color CurrentColor() const { return currentColor; }
    float BrushSize() const { return brushSize; }
    std::optional<Vector2> BrushPlace() const;  // none while it is not on the sheet
    std::shared_ptr<Texture> Result() const { return result; }

    void ChangeBrush(int index);
    void ChangeBrush(Color color);
    void UpdateBrushSize(float thickness) { brushSize = ConvertRange(thickness); }
    static float ConvertRange(float thickness);  // a line's thickness as a share of the picture's width
    void ToggleTextureDrawing(bool on) { toggleTextureDrawing = on; }

    bool IsInStroke() const { return isDrawing; }
    void Undo();
    void Clear();
    void ForgetUndo() { undoStack.clear(); }

    // A stroke, in texture coordinates; what lies outside the sheet is lost.
    void Paint(Vector2 from, Vector2 to);
    void FinishStroke();

    void OnStart() override;
    void OnFrame() override;
    void OnDisable() override;

private:
    template <class>
    friend class TypeBuilder;

    struct Area {  // in pixels; the upper end is outside
        int left = SIZE, bottom = SIZE, right = 0, top = 0;
        int Width() const { return right - left; }
        int Height() const { return top - bottom; }
        bool IsEmpty() const { return left >= right || bottom >= top; }
    };
    struct Run {  // of neighbours in the picture's pixels
        int first, count;
    };
    struct State {  // what a stroke painted over, and no more: a child draws hundreds
        Area area;
        std::vector<Run> runs;
        std::vector<Color32> pixels;
    };
    void ClearMask();
    void UseBrush(std::shared_ptr<Texture> brush);

    Ref<Camera> cam;
    SheetFinger finger;
    std::shared_ptr<Material> material;
    std::shared_ptr<Texture> mask, result, currentBrush, flatBrush;
    float brushSize = 0.0225f;
    Color currentColor{0, 0, 0, 0};
    Area stroke;  // stamped since the last stroke
    Vector2 lastUV;
    bool isDrawing = false;
    std::vector<State> undoStack;
};
