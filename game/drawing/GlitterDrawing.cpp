/*
 * Paints sparkles into a texture of its own while a finger moves over the sheet. OnFrame turns the
 * finger's places into pixels and hands them to FollowFinger: the first place of a stroke saves an
 * undo state and sets one sparkle, later ones draw lines whose bursts are held back by a timer.
 * The states in undoList are copies from before each stroke, and each is announced to the
 * DrawingManager's history if there is one.
 */
#include "game/drawing/GlitterDrawing.h"

#include "engine/core/Random.h"
#include "engine/core/Reflection.h"
#include "engine/core/SceneObject.h"
#include "engine/core/Time.h"
#include "game/drawing/DrawingManager.h"
#include "game/sketchbook/SketchbookController.h"

REFLECT(GlitterDrawing) {
    FIELD(brushSizes);
    FIELD(colorGradient);
    FIELD(brushTexture);
    FIELD(minBrushSize);
    FIELD(cooldown);
    FIELD(onTimeCount);
    FIELD(spread);
    FIELD(textureWidth);
    FIELD(textureHeight);
    FIELD(maxUndoSteps);
    OPERATION(Undo);
    OPERATION(Clear);
}

// Samples at the middle of each target pixel: at size 10 the first column reads at 0.05 and the
// last at 0.95.
static std::shared_ptr<Texture> Scaled(const Texture& source, int size) {
    auto scaled = std::make_shared<Texture>(size, size);
    for (int y = 0; y < size; y++)
        for (int x = 0; x < size; x++)
            scaled->SetPixel(
                x, y, source.Sample({(float(x) + 0.5f) / float(size), (float(y) + 0.5f) / float(size)}));
    return scaled;
}

static Color AtRandom(const std::vector<Color>& gradient) {
    // With three colours a random 0.75 gives place 1.5, halfway between the second and the third.
    // The gradient must not be empty, or size() - 1 would wrap around.
    float place = Random::Value() * float(gradient.size() - 1);
    size_t before = std::min(size_t(place), gradient.size() - 1),
           after = std::min(before + 1, gradient.size() - 1);
    return Lerp(gradient[before], gradient[after], place - float(before));
}

void GlitterDrawing::OnCreate() { texture = std::make_shared<Texture>(textureWidth, textureHeight); }

void GlitterDrawing::OnStart() {
    if (auto holder = Find::ByTag("SketchbookCamera")) camera = holder->GetComponent<Camera>();
    if (auto surface = GetComponent<MeshRenderer>()) surface->OwnMaterial()->texture = texture;
    // Without a brush brushTextures stays empty, and DrawWithRandomParams then draws nothing.
    if (!brushTexture) return;
    for (int size : brushSizes) brushTextures.push_back(Scaled(*brushTexture, size));
}

void GlitterDrawing::OnFrame() {
    if (!camera) return;
    finger.Follow(object, *camera, 1u << object.layer);
    // A new stroke while one is still being drawn replaces it. isDrawing stays true, so no second
    // undo state is pushed, and the full timer lets the next line burst at once. The list may have
    // been emptied by Undo or ForgetUndo in the meantime.
    if (isDrawing && finger.BeginsStroke() && HasDrawing()) {
        Show(*undoList.back());  // without what a palm scattered
        lastPos = InPixels(finger.Places().front());
        timer = cooldown;
    }
    auto sketchbook = SketchbookController::Instance();
    bool enabled = sketchbook && sketchbook->GlitterDrawingEnabled && !sketchbook->IsCanvasCovered();
    auto way = finger.Places();
    // A resting finger still counts as one place, so that the timer runs on and it keeps
    // sparkling. The frame's time is shared out among its places: four in 0.02 seconds get 0.005
    // each.
    if (way.empty() && finger.IsDown()) way.push_back(finger.Position());
    if (enabled)
        for (Vector2 place : way) FollowFinger(InPixels(place), Time::RealDelta() / float(way.size()));
    isDrawing = enabled && finger.IsDown();
}

Vector2 GlitterDrawing::InPixels(Vector2 place) const {
    return place * Vector2(float(texture->Width()), float(texture->Height()));
}

void GlitterDrawing::FollowFinger(Vector2 point, float seconds) {
    if (isDrawing) {
        DrawLineWithCooldown(lastPos, point);
    } else {
        isDrawing = true;
        PushUndoState();
        DrawWithRandomParams(point);
    }
    lastPos = point;
    timer += seconds;
}

void GlitterDrawing::PushUndoState() {
    using Action = DrawingManager::Action;
    constexpr auto GLITTER = DrawingManager::ActionType::AddGlitter;
    undoList.push_back(texture->Copy());
    // Beyond maxUndoSteps the oldest copy goes, and with it the oldest glitter entry of the
    // history, so that the two stay in step. The entry pushed just before makes sure that the
    // search finds one.
    bool forgets = int(undoList.size()) > maxUndoSteps;
    if (forgets) undoList.pop_front();
    auto manager = DrawingManager::instance;
    if (!manager) return;
    auto& history = manager->actionHistory;
    history.push_back({GLITTER});
    if (forgets) history.erase(std::ranges::find(history, GLITTER, &Action::type));
}

// One burst at most, at the line's beginning: the next has to wait.
void GlitterDrawing::DrawLineWithCooldown(Vector2 start, Vector2 end) {
    // With a minBrushSize of 5 the places are 2.5 pixels apart, so a line of 20 pixels has 8
    // steps. A finger at rest has one.
    int steps = std::max(1, int(Distance(start, end) / (minBrushSize * 0.5f)));
    for (int i = 0; i <= steps && timer >= cooldown; i++) {
        Vector2 point = Lerp(start, end, float(i) / float(steps));
        for (int n = 0; n < onTimeCount; n++) {
            float x = float(Random::Range(-spread, spread)), y = float(Random::Range(-spread, spread));
            DrawWithRandomParams(point + Vector2{x, y});
        }
        DrawWithRandomParams(point);
        // This ends the loop unless cooldown is 0 or less; then the whole line is strewn.
        timer = 0;
    }
}

void GlitterDrawing::DrawWithRandomParams(Vector2 point) {
    if (brushTextures.empty() || colorGradient.empty()) return;
    Color color = AtRandom(colorGradient);
    auto& brush = brushTextures[size_t(Random::Range(0, int(brushTextures.size())))];
    DrawSprite(int(point.x), int(point.y), *brush, color);
}

void GlitterDrawing::DrawSprite(int centerX, int centerY, const Texture& brush, Color color) {
    int left = centerX - brush.Width() / 2, bottom = centerY - brush.Height() / 2;
    // Clips the brush to the texture: one of 50 pixels centred at 10 has its left at -15, so its
    // columns 15 to 49 land on 0 to 34.
    int firstX = std::max(0, -left), lastX = std::min(brush.Width(), texture->Width() - left);
    int firstY = std::max(0, -bottom), lastY = std::min(brush.Height(), texture->Height() - bottom);
    if (firstX >= lastX || firstY >= lastY) return;
    for (int y = firstY; y < lastY; y++) {
        const Color32* from = brush.Pixels().data() + y * brush.Width();
        Color32* to = texture->EditPixels().data() + (bottom + y) * texture->Width() + left;
        // Sparkles replace what is below them instead of blending with it; clear pixels of the
        // brush leave it alone.
        for (int x = firstX; x < lastX; x++)
            if (from[x].a > 0) to[x] = color * Color(from[x]);
    }
    texture->Changed(left + firstX, bottom + firstY, lastX - firstX, lastY - firstY);
}

void GlitterDrawing::Undo() {
    if (undoList.empty()) return;
    Show(*undoList.back());
    undoList.pop_back();
}

// Overwrites the pixels in place, because the material and whoever asked for Picture() hold this
// very texture.
void GlitterDrawing::Show(const Texture& state) {
    texture->EditPixels() = state.Pixels();
    texture->Changed();
}

// The undo states stay, so Undo can still bring back an earlier one. A finger that is still down
// starts a new stroke, with its own undo state.
void GlitterDrawing::Clear() {
    texture->Fill({0, 0, 0, 0});
    isDrawing = false;
}
