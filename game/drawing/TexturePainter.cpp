/*
 * Turns the finger's path into strokes on a square picture. While the finger is down, OnFrame
 * joins its places with Paint, which only whitens pixels of the mask; FinishStroke then blends the
 * current brush into the picture wherever the mask is white and keeps the covered pixels for Undo.
 * The rectangle in stroke ties these steps together: it grows with each Paint, limits the work of
 * FinishStroke, and tells ClearMask what to blacken. A brush may be chosen before OnStart has made
 * the textures.
 */
#include "game/drawing/TexturePainter.h"

#include "engine/core/Log.h"
#include "engine/core/Reflection.h"
#include "engine/core/SceneObject.h"
#include "game/drawing/DrawingManager.h"

REFLECT(TexturePainter) {
    FIELD(texturePainterShader);
    FIELD(brushTextures);
    FIELD(paintingLayerMask);
    FIELD(toggleTextureDrawing);
    OPERATION(UpdateBrushSize);
    OPERATION(ToggleTextureDrawing);
    OPERATION(Undo);
    OPERATION(Clear);
}

static constexpr Color32 NOT_PAINTED(0, 0, 0), PAINTED(255, 255, 255);
static constexpr float SMALLEST = 0.0225f, LARGEST = 0.1f;

// Maps the range of line thickness evenly onto a share of the picture's width and holds values
// outside it at the ends. A thickness of 0.6 gives 0.0225 + 0.4 * 0.0775 / 0.8 = 0.06125, and 3
// gives 0.1 just as 1 does.
float TexturePainter::ConvertRange(float thickness) {
    if (thickness < THINNEST) return SMALLEST;
    return SMALLEST +
           (std::min(thickness, THICKEST) - THINNEST) * (LARGEST - SMALLEST) / (THICKEST - THINNEST);
}

void TexturePainter::OnStart() {
    if (!texturePainterShader) {
        LOG_ERROR("TexturePainter shader is not supported on this device!");
        return;
    }
    auto holder = Find::ByTag("SketchbookCamera");
    cam = holder ? holder->GetComponent<Camera>() : nullptr;
    if (!cam) {
        LOG_ERROR("Camera with tag 'SketchbookCamera' not found!");
        return;
    }

    auto surface = GetComponent<MeshRenderer>();
    auto before = surface && surface->material ? surface->material->texture : nullptr;
    mask = std::make_shared<Texture>(SIZE, SIZE, NOT_PAINTED);
    result = std::make_shared<Texture>(SIZE, SIZE);
    mask->filtering = result->filtering = Filtering::Nearest;
    // The pixels are copied as a whole, and all later indexing counts on SIZE * SIZE of them, so a
    // texture of another size is not taken over into the picture.
    if (before && before->Width() == SIZE && before->Height() == SIZE)
        result->EditPixels() = before->Pixels();
    result->Changed();

    material = std::make_shared<Material>(texturePainterShader);
    material->texture = before ? before : std::make_shared<Texture>(1, 1);
    material->Set("_MaskTex", mask);
    material->Set("_ResultTex", result);
    // UseBrush could only remember a brush chosen before there was a material; here the material
    // gets it.
    if (currentBrush) UseBrush(currentBrush);
    if (surface) surface->material = material;
}

std::optional<Vector2> TexturePainter::BrushPlace() const {
    return isDrawing && Rect{0, 0, 1, 1}.Contains(lastUV) ? std::optional(lastUV) : std::nullopt;
}

void TexturePainter::OnFrame() {
    if (!result || !cam) return;
    finger.Follow(object, *cam, paintingLayerMask);
    if (!toggleTextureDrawing) {
        if (isDrawing) FinishStroke();  // else it would take the brush that is chosen meanwhile
        return;
    }
    // With lastUV at the first place, the first Paint has no length and stamps a dot. Otherwise a
    // line would run from the end of the previous stroke.
    if (finger.BeginsStroke()) {
        ClearMask();
        lastUV = finger.Places().front();
        isDrawing = true;
    }
    if (!isDrawing) return;
    for (Vector2 uv : finger.Places()) {
        Paint(lastUV, uv);
        lastUV = uv;
    }
    // Comes after the loop so that the places of the frame in which the finger lifts still belong
    // to the stroke.
    if (!finger.IsDown()) FinishStroke();
}

// The pixel under a place; the sheet's upper edges belong to their last pixels.
static Vector2 PixelAt(Vector2 uv) {
    // A share of 0.5 gives pixel 512, but 1 would give 1024, one past the last.
    auto cut = [](float share) {
        return share == 1 ? TexturePainter::SIZE - 1 : std::floor(share * TexturePainter::SIZE);
    };
    return {cut(uv.x), cut(uv.y)};
}

// The brush pulled from one place to the other. However fast the finger is, the line has no gaps: each row is
// filled from the leftmost to the rightmost point of both circles and the edges between them.
void TexturePainter::Paint(Vector2 fromUV, Vector2 toUV) {
    Vector2 from = PixelAt(fromUV), to = PixelAt(toUV), along = (to - from).Normalized();
    // Half the width in whole pixels: a brush size of 0.0225 gives 11.52, cut to 11.
    float radius = float(int(brushSize * SIZE * 0.5f));
    Vector2 aside = Vector2{-along.y, along.x} * radius;
    // The rectangle around both circles, cut to the sheet. The added 1 is there because the upper
    // ends lie outside the area.
    Area area{std::max(int(std::min(from.x, to.x) - radius), 0),
              std::max(int(std::min(from.y, to.y) - radius), 0),
              std::min(int(std::max(from.x, to.x) + radius) + 1, SIZE),
              std::min(int(std::max(from.y, to.y) + radius) + 1, SIZE)};
    if (area.IsEmpty()) return;
    Color32* pixels = mask->EditPixels().data();
    for (int row = area.bottom; row < area.top; row++) {
        // These start values are the wrong way round, so a row that nothing reaches ends with
        // first above last and is not filled.
        float y = float(row), left = SIZE, right = -1;
        auto reach = [&](float x, float half) {
            left = std::min(left, x - half);
            right = std::max(right, x + half);
        };
        for (Vector2 center : {from, to})
            if (float up = y - center.y; std::abs(up) <= radius)
                reach(center.x, std::sqrt(radius * radius - up * up));
        for (Vector2 edge : {from + aside, from - aside}) {
            // Not finite for a level line, whose circles reach everywhere.
            float share = (y - edge.y) / (to.y - from.y);
            // An infinite or NaN share fails this test, so a level line adds no edge points.
            if (share >= 0 && share <= 1) reach(edge.x + (to.x - from.x) * share, 0);
        }
        // Rounding inwards takes only pixels within the span: from 10.3 to 14.8 it fills 11 to 14.
        int first = std::max(int(std::ceil(left)), 0), last = std::min(int(std::floor(right)), SIZE - 1);
        if (first <= last) std::fill(pixels + row * SIZE + first, pixels + row * SIZE + last + 1, PAINTED);
    }
    mask->Changed(area.left, area.bottom, area.Width(), area.Height());
    // An empty Area starts with left and bottom at SIZE and right and top at 0, so the first union
    // is simply the new area.
    stroke = {std::min(stroke.left, area.left), std::min(stroke.bottom, area.bottom),
              std::max(stroke.right, area.right), std::max(stroke.top, area.top)};
}

void TexturePainter::OnDisable() {
    for (auto& picture : {mask, result, flatBrush})
        if (picture) picture->LeaveGraphicsSide();
}

// Full alpha copies the brush as it is; less mixes it in by its share, and 0 leaves the picture's
// pixel alone.
static void Blend(Color32* picture, const Color32* brush, int first, int end) {
    for (int i = first; i < end; i++)
        if (brush[i].a == 255)
            picture[i] = brush[i];
        else
            picture[i] = Lerp(Color(picture[i]), Color(brush[i]), brush[i].a / 255.0f);
}

// Even a stroke that touched no pixel adds an entry to undoStack, and to the manager's history if
// there is a manager, so the two lists grow together. The empty case returns before the textures
// are used.
void TexturePainter::FinishStroke() {
    isDrawing = false;
    if (auto manager = DrawingManager::instance)
        manager->actionHistory.push_back({DrawingManager::ActionType::AddTexture});
    State& before = undoStack.emplace_back(State{stroke, {}, {}});
    if (stroke.IsEmpty()) return;
    // The brush is read at the same index as the picture, so it needs at least as many pixels.
    // Without such a brush the picture stays as it is, but the entry is still recorded and the
    // mask cleared.
    bool paints = currentBrush && currentBrush->Pixels().size() >= result->Pixels().size();
    if (!paints)
        LOG_ERROR("Error in UpdateResultTexture: {0}",
                  currentBrush ? "the brush is too small" : "no brush was chosen");

    Color32* picture = result->EditPixels().data();
    const Color32* masked = mask->Pixels().data();
    for (int y = stroke.bottom; y < stroke.top; y++) {
        int end = y * SIZE + stroke.right;
        for (int i = y * SIZE + stroke.left; i < end; i++) {
            // Collects neighbouring masked pixels into one run. If 5, 6 and 7 are masked, the run
            // is {5, 3} and i stops at 8, which is unmasked or the row's end, so the outer step
            // skips nothing.
            int first = i;
            while (i < end && masked[i].r > 0) i++;
            if (i == first) continue;
            before.runs.push_back({first, i - first});
            // The old pixels must be saved before Blend writes over them.
            before.pixels.insert(before.pixels.end(), picture + first, picture + i);
            if (paints) Blend(picture, currentBrush->Pixels().data(), first, i);
        }
    }
    result->Changed(stroke.left, stroke.bottom, stroke.Width(), stroke.Height());
    ClearMask();
}

void TexturePainter::ClearMask() {
    // An empty stroke means that the mask is black already. The area is reset last, since the loop
    // and the upload need it.
    if (stroke.IsEmpty()) return;
    for (int y = stroke.bottom; y < stroke.top; y++) {
        Color32* row = mask->EditPixels().data() + y * SIZE;
        std::fill(row + stroke.left, row + stroke.right, NOT_PAINTED);
    }
    mask->Changed(stroke.left, stroke.bottom, stroke.Width(), stroke.Height());
    stroke = {};
}

void TexturePainter::Undo() {
    if (undoStack.empty()) return;
    // Both references point into the top entry, so it may be popped only after the last use of
    // them. The saved pixels lie one run after another, in the order of runs.
    const State& before = undoStack.back();
    const Area& area = before.area;
    if (!area.IsEmpty()) {
        const Color32* from = before.pixels.data();
        for (auto [first, count] : before.runs) {
            std::copy_n(from, count, result->EditPixels().data() + first);
            from += count;
        }
        result->Changed(area.left, area.bottom, area.Width(), area.Height());
    }
    undoStack.pop_back();
    ClearMask();
}

void TexturePainter::Clear() {
    undoStack.clear();
    if (!result) return;
    result->Fill({0, 0, 0, 0});
    ClearMask();
    isDrawing = false;
}

void TexturePainter::ChangeBrush(int index) {
    if (index < 0 || index >= int(brushTextures.size())) return;
    UseBrush(brushTextures[index]);
}

void TexturePainter::ChangeBrush(Color color) {
    currentColor = color;
    // As large as the picture, because FinishStroke reads a brush pixel for each picture pixel;
    // later colours refill the same texture.
    if (!flatBrush) flatBrush = std::make_shared<Texture>(SIZE, SIZE);
    flatBrush->Fill(color);
    UseBrush(flatBrush);
}

void TexturePainter::UseBrush(std::shared_ptr<Texture> brush) {
    currentBrush = std::move(brush);
    if (material) material->Set("_BrushTex", currentBrush);
}
