#pragma once

#include <deque>
#include <memory>
#include <vector>

#include "engine/core/Component.h"
#include "engine/render/Camera.h"
#include "game/drawing/SheetFinger.h"

// Scatters sparkles under the finger, on a layer above the drawing.
class GlitterDrawing : public Component {
public:
    std::vector<int> brushSizes{100, 50, 10};        // in pixels
    std::vector<Color> colorGradient{Color::White};  // evenly from one end to the other
    std::shared_ptr<Texture> brushTexture;           // the shape of a sparkle
    float minBrushSize = 5;                          // twice the distance between two places of a line
    float cooldown = 0.1f;                           // seconds from one burst to the next
    int onTimeCount = 3;                             // sparkles around the one in the middle …
    int spread = 5;                                  // … and how far away, in pixels
    int textureWidth = 512, textureHeight = 512;
    int maxUndoSteps = 10;

    bool HasDrawing() const { return !undoList.empty(); }
    std::shared_ptr<Texture> Picture() const { return texture; }
    void Undo();
    void Clear();
    void ForgetUndo() { undoList.clear(); }

    void DrawSprite(int centerX, int centerY, const Texture& brush, Color color);

    void OnCreate() override;
    void OnStart() override;
    void OnFrame() override;

private:
    Vector2 InPixels(Vector2 place) const;
    void FollowFinger(Vector2 point, float seconds);  // to one of the places of a frame
    void PushUndoState();
    void Show(const Texture& state);
    void DrawWithRandomParams(Vector2 point);
    void DrawLineWithCooldown(Vector2 start, Vector2 end);

    Ref<Camera> camera;
    SheetFinger finger;
    std::shared_ptr<Texture> texture;
    std::vector<std::shared_ptr<Texture>> brushTextures;
    std::deque<std::shared_ptr<Texture>> undoList;
    Vector2 lastPos;  // in pixels
    bool isDrawing = false;
    float timer = 0;
};
