/*
 * Turns the finger's positions into lines, shows them and finishes the drawing.
 * FindCameraAndShader comes before ConnectToInput; from then on each position runs through
 * FollowFinger, DrawNewLine and ExtendLine until StepFrame finds that the stroke has ended.
 * UpdateLines shows either the separate lines or the combined mesh. Complete shuts out further
 * input, may move lines to new drawings, and then combines and measures what is left here.
 */
#include "game/drawing/Drawing.h"

#include <tuple>

#include "engine/core/Log.h"
#include "engine/core/Reflection.h"
#include "engine/core/SceneObject.h"
#include "engine/ui/FrameMeshes.h"
#include "engine/ui/Pointer.h"
#include "game/audio/FMODController.h"
#include "game/drawing/CombinedMesh.h"
#include "game/drawing/DrawingManager.h"
#include "game/drawing/DrawingUtilities.h"
#include "game/foundation/ChannelLogger.h"
#include "game/foundation/PalloColors.h"
#include "game/hero/Inputs.h"
#include "game/playerdata/DrawingData.h"

REFLECT(Drawing) {
    FIELD(drawingType);
    FIELD(thickness);
    FIELD(lineColor);
    FIELD(decayColor);
    FIELD(fadeTime);
    FIELD(lineDeathType);
    FIELD(lineMeshType);
    FIELD(useCombinedMesh);
    FIELD(splitMode);
    FIELD(splitDistance);
    OPERATION(IsFull);
    OPERATION(Complete);
    OPERATION(Clear);
    OPERATION(Die);
}

static constexpr float INPUT_DEPTH = 10;  // beyond the camera's near plane
static constexpr float SMALLEST_SIZE = 0.001f;

Drawing::Drawing() : lineColor(PalloColors::DarkGray) {}

// The finger.

void Drawing::FindCameraAndShader() {
    mainCamera = Camera::Main();
    if (!mainCamera) mainCamera = Find::First<Camera>();
    if (!mainCamera) ChannelLogger::LogChannel("info", LogSeverity::Error, "Drawing has no main camera");
    lineShader = Resources::Load<Shader>("Shaders/BlackLine");
}

void Drawing::ConnectToInput() {
    // Without a camera so far, the search is repeated at the end of the frame; until then
    // ParseInputPosition leaves the input point unchanged.
    if (!mainCamera)
        StartRoutine(AfterWait(FrameEnd(), [this] { mainCamera = drawingCamera = Camera::Main(); }));
    drawingCamera = mainCamera;
    // The callback may come later, when this drawing is already gone, so it holds a Ref and checks
    // it.
    Inputs::WaitFor([self = Ref<Drawing>(this)] {
        if (self) self->SetupScreenToPoint();
    });
}

void Drawing::SetupScreenToPoint() {
    auto inputs = Inputs::Instance();
    drawingInput += inputs->StrokeBegins.Subscribe(this, [this] { DropOpenStroke(); });
    drawingInput +=
        inputs->StrokePosition.Subscribe(this, [this](Vector3 position) { FollowFinger(position); });
}

void Drawing::FollowFinger(Vector3 screenPoint) {
    // A position of exactly zero counts as no finger. Once maxVertsReached is set, Undo or Clear
    // has to bring the count down before drawing goes on.
    if (screenPoint == Vector3::Zero || completed || maxVertsReached || IsPaused()) return;
    if (!AllowedToDrawHere()) return;
    ParseInputPosition(screenPoint);
    DrawNewLine();
}

// A new stroke begins while the last one is still open: the open line is thrown away. It is the
// last in the list, so Undo removes just that one and puts the z index right.
void Drawing::DropOpenStroke() {
    if (completed || !lineStarted) return;
    StopDrawingAudio();
    currentLine = nullptr;
    lineStarted = false;
    lastInputPoint.reset();
    Undo();
}

void Drawing::ParseInputPosition(Vector3 screenPoint) {
    if (!mainCamera) return;
    inputPoint = mainCamera->ScreenToWorld(Vector3(screenPoint.XY(), mainCamera->nearest + INPUT_DEPTH));
}

bool Drawing::AllowedToDrawHere() const {
    auto inputs = Inputs::Instance();
    return !inputs || Pointer::Under(inputs->Finger().Position()).empty();
}

void Drawing::StepFrame() {
    if (completed) {
        if (destroy) DestroyDrawingObject();
        return;
    }
    if (!drawingStarted || !currentLine || currentLine->complete) return;
    auto inputs = Inputs::Instance();
    // The stroke lives while the finger is down, the game is not paused and nothing lies under the
    // finger. The first of these to fail completes the line, even if the finger is still down.
    if (inputs && inputs->Finger().IsDown() && !IsPaused() && AllowedToDrawHere()) return;
    CompleteCurrentLine();
    if (auto manager = DrawingManager::instance) manager->StrokeEnded(*this);
}

bool Drawing::CreateNewLine() {
    if (TooManyVerts()) return false;
    currentLine = std::make_shared<Line>(lineShader, lineColor, thickness, lineMeshType, transform);
    currentLine->zIndex = zIndex;
    lines.push_back(currentLine);
    lineStarted = drawingStarted = true;
    return true;
}

void Drawing::DrawNewLine() {
    // With a minDrawDelta of 0.1, a move of 0.25 gives a speed of 0.15. A shorter move is skipped
    // without changing lastInputPoint, so slow moves add up until they are long enough.
    float speed = 0;
    if (lastInputPoint) {
        speed = Distance(inputPoint.XY(), lastInputPoint->XY()) - minDrawDelta;
        if (speed <= 0) return;
    }
    if (ExtendLine()) PlayDrawingAudio(speed);
}

bool Drawing::ExtendLine() {
    if (!lineStarted) {
        if (!CreateNewLine()) return false;
        // The first position has no predecessor to connect to, so a single point starts the line
        // and even a tap leaves one.
        currentLine->AddSinglePoint(inputPoint);
    }
    if (lastInputPoint) currentLine->AddSegment(*lastInputPoint, inputPoint);
    lastInputPoint = inputPoint;
    if (auto manager = DrawingManager::instance; manager && manager->drawParticles)
        manager->drawParticles->transform.SetPosition(inputPoint);
    return true;
}

void Drawing::CompleteCurrentLine() {
    if (currentLine) {
        StopDrawingAudio();
        currentLine->Complete();
    }
    lineStarted = false;
    // Otherwise the next stroke would be joined to the end of this one.
    lastInputPoint.reset();
}

void Drawing::PlayDrawingAudio(float drawingSpeed) {
    auto sounds = FMODController::Instance();
    if (!sounds) return;
    EventInstance& noise = IsErasing() ? erasingNoise : drawingNoise;
    auto sound = IsErasing() ? AudioReference::Erasing : AudioReference::DrawingNoise;
    // The instance is made at its first use and kept for later strokes. Drawing and erasing have
    // one each.
    if (!noise.IsValid() && sounds->AddEventInstanceFromReference(sound, noise))
        sounds->ConnectToSceneObject(noise, &object);
    if (noise.IsValid() && !noise.IsPlaying())
        sounds->Play(noise, AudioConstants::AudioParameter_DrawSpeed, drawingSpeed);
}

void Drawing::StopDrawingAudio() {
    if (auto sounds = FMODController::Instance())
        sounds->Stop(IsErasing() ? erasingNoise : drawingNoise, false);
}

// Counted when a line starts, not while it grows, so a running stroke may go past the limit and
// the next one is refused. Undo and Clear call this to renew maxVertsReached.
bool Drawing::TooManyVerts() {
    size_t count = 0;
    for (auto& line : lines) count += line->mesh->vertices.size();
    maxVertsReached = count > MAX_VERTICES;
    return maxVertsReached;
}

// Showing it.

void Drawing::DrawMesh(const DrawingMesh& mesh, const Matrix& place) const {
    FrameMeshes::Show(object, mesh.mesh, place, materialOverride ? materialOverride : mesh.material);
}

void Drawing::UpdateLines() {
    const Matrix& place = transform.ToWorld();
    if (useCombinedMesh && combinedMesh) {
        combinedMesh->Update();
        DrawMesh(*combinedMesh, place);
        // StepFrame destroys the completed drawing when it next sees this.
        destroy = combinedMesh->dead;
    } else {
        for (auto& line : lines) {
            line->Update();
            DrawMesh(*line, place);
        }
        // Dead lines go after the loop, since erasing within it would break the iteration.
        std::erase_if(lines, [](auto& line) { return line->dead; });
    }
    drawn = true;
}

// Its end.

void Drawing::Complete() {
    // Splitting comes before combining, so the combined mesh and the extents cover just the lines
    // that stay here. Pieces arrive with wasSplit set and are not split again.
    completed = true;
    if (!wasSplit) switch (splitMode) {
            case DrawingSplitMode::None: break;
            case DrawingSplitMode::ByInteractable: SplitLinesByInteractable(); break;
            case DrawingSplitMode::LineAABB: SplitLinesByAABB(); break;
            case DrawingSplitMode::PerLine: SplitLinePerLine(); break;
            case DrawingSplitMode::ByIntersection: SplitLinesByIntersection(); break;
            case DrawingSplitMode::ByDistance: SplitLinesByDistance(splitDistance); break;
        }
    if (useCombinedMesh) combinedMesh = CombinedMesh::Get(*this, lineShader, lines);
    FindExtents();
}

void Drawing::FindExtents() {
    std::optional<Bounds> extents;
    for (auto& line : lines) {
        if (line->mesh->vertices.empty()) continue;
        if (extents)
            extents->Encapsulate(line->mesh->GetBounds());
        else
            extents = line->mesh->GetBounds();
    }
    if (extents) {
        Vector3 min = extents->Min(), max = extents->Max();
        std::tie(xMin, yMin, zMin) = std::tie(min.x, min.y, min.z);
        std::tie(xMax, yMax, zMax) = std::tie(max.x, max.y, max.z);
        width = xMax - xMin;
        height = yMax - yMin;
        depth = zMax - zMin;
    }
    // A flat drawing has a depth of 0 and gets 0.001 instead, so no size is exactly zero. The
    // centre follows: with zMin = 0 it lies at z = 0.0005.
    for (float* size : {&width, &height, &depth})
        if (*size == 0) *size = SMALLEST_SIZE;
    center = {xMin + width / 2, yMin + height / 2, zMin + depth / 2};
}

void Drawing::SetColor(Color color) {
    if (color == lineColor) return;
    // The z index rises when the brush leaves the last line's colour and falls when it comes back
    // unused. After a red line at 1, choosing blue gives 2, green after that keeps 2, and red
    // again gives 1.
    if (!lines.empty()) {
        Color last = lines.back()->material->color;
        if (lineColor == last)
            zIndex++;
        else if (color == last)
            zIndex--;
    }
    lineColor = color;
}

void Drawing::Clear() {
    zIndex = 1;
    drawingStarted = false;
    lines.clear();
    TooManyVerts();
}

UndoResult Drawing::Undo() {
    if (lines.empty()) return UndoResult::UndoFailed;
    Color removed = lines.back()->material->color;
    lines.pop_back();
    TooManyVerts();
    if (lines.empty()) {
        drawingStarted = false;
        zIndex = 1;
        return UndoResult::FinalLineRemoved;
    }
    // Puts the brush one above the line that is now last. With red at 1 and blue at 2, undoing
    // blue gives 2 again, so a brush that is still blue goes on above red.
    if (!(removed == lines.back()->material->color)) zIndex = lines.back()->zIndex + 1;
    return UndoResult::LineRemoved;
}

void Drawing::Die() {
    // The lines fade around the centre that FindExtents has set; a timer of the same length then
    // removes the object.
    for (auto& line : lines) line->Die(lineDeathType, decayColor, fadeTime, 1, center);
    StartRoutine(AfterWait(Seconds(fadeTime), [this] { DestroyDrawingObject(); }));
}

void Drawing::DestroyDrawingObject() {
    lines.clear();
    object.Destroy();
}

// Takes over the name, type, time and last brush from the data, but makes no lines itself. The
// manager is told at the end, when these values are in place.
bool Drawing::LoadDrawing(std::shared_ptr<DrawingData> drawingData, bool skipComplete, bool, bool) {
    completed = true;
    linesLoaded = true;
    if (!drawingData) {
        ChannelLogger::LogChannel("info", LogSeverity::Warning,
                                  "{0} {1} attempted to load drawingData with no lines", object.name,
                                  object.Id());
        // With skipComplete the drawing stays open for the finger even though there was nothing to
        // load.
        completed = !skipComplete;
        return false;
    }
    SetLastModified(drawingData->lastModified);
    object.name = drawingData->name;
    drawingType = drawingData->type;
    lineColor = PalloColors::GetColorFromEnum(drawingData->lastLineColor);
    thickness = drawingData->lastLineThickness;
    linesLoaded = true;
    if (auto manager = DrawingManager::instance; manager && manager->currentDrawing == Ref<Drawing>(this))
        manager->DrawingUpdated();
    return true;
}

// One drawing becomes several.

Ref<Drawing> Drawing::NewDrawingOfThisType() {
    return SceneObject::Create("drawing")->AddComponent<Drawing>();
}

Ref<Drawing> Drawing::NewPiece(bool parented) {
    auto piece = NewDrawingOfThisType(*this);
    // Keeps Complete from splitting the piece once more.
    piece->wasSplit = true;
    if (parented) piece->object.SetParent(object.Parent());
    return piece;
}

void Drawing::FinishPiece(Drawing& piece) {
    piece.Complete();
    if (auto manager = DrawingManager::instance) manager->AddToCurrentDrawings(&piece);
}

// Each group becomes a new drawing, and lines in no group stay here. The groups need their own
// pointers to the lines, because the list here shrinks on the way. An empty group would make an
// empty drawing, so callers leave those out.
void Drawing::MoveToPieces(const std::vector<Lines>& groups, bool parented) {
    std::vector<Ref<Drawing>> pieces;
    for (auto& group : groups) {
        auto piece = NewPiece(parented);
        for (auto& line : group) std::erase(lines, line);
        piece->lines = group;
        pieces.push_back(piece);
    }
    // Pieces are completed after the loop, when all of them have their lines.
    for (auto& piece : pieces) FinishPiece(*piece);
}

void Drawing::SplitLinePerLine() {
    wasSplit = true;
    std::vector<Lines> groups;
    // Starts at 1, so the first line stays here: three lines make two new drawings.
    for (size_t i = 1; i < lines.size(); i++) groups.push_back({lines[i]});
    MoveToPieces(groups, false);
}

void Drawing::SplitLinesByAABB() {
    wasSplit = true;
    std::vector<Rect> rectangles;
    for (auto& line : lines) rectangles.push_back(line->abstractBounds2d);
    std::vector<Lines> groups;
    Lines left = lines;
    for (const Rect& rectangle : DrawingUtilities::MergeRectangles(std::move(rectangles))) {
        Lines group;  // equal rectangles are still there several times: the first takes the lines
        // A line is taken out of left by the first rectangle that it touches, so it cannot land in
        // two groups.
        std::erase_if(left, [&](auto& line) {
            bool inside = line->abstractBounds2d == rectangle || line->abstractBounds2d.Overlaps(rectangle);
            if (inside) group.push_back(line);
            return inside;
        });
        if (!group.empty()) groups.push_back(group);
    }
    if (!groups.empty()) groups.pop_back();  // stays here
    MoveToPieces(groups, true);
}

void Drawing::SplitLinesByInteractable() {
    wasSplit = true;
    std::vector<Lines> groups;
    for (auto& line : lines) {
        // Lines that touched nothing, or this drawing itself, stay here.
        if (!line->interactionObject || line->interactionObject == Ref<SceneObject>(&object)) continue;
        auto group = std::find_if(groups.begin(), groups.end(), [&](const Lines& lines) {
            return lines[0]->interactionObject == line->interactionObject;
        });
        if (group == groups.end())
            groups.push_back({line});
        else
            group->push_back(line);
    }
    MoveToPieces(groups, false);
    // Every line belonged to some other object, so nothing is left to keep.
    if (lines.empty()) DestroyDrawingObject();
}

void Drawing::SplitLinesByIntersection() {
    wasSplit = true;
    // Each line starts as a group of its own, and groups[i] begins with line i. Merging empties
    // the source, so a line is in one group at a time.
    std::vector<std::vector<size_t>> groups(lines.size());
    for (size_t i = 0; i < lines.size(); i++) groups[i] = {i};
    auto has = [&](size_t group, size_t line) {
        return std::count(groups[group].begin(), groups[group].end(), line) > 0;
    };
    auto merge = [&](size_t into, size_t from) {
        for (size_t line : std::exchange(groups[from], {}))
            if (!has(into, line)) groups[into].push_back(line);
    };
    for (size_t i = 0; i < lines.size(); i++)
        for (size_t j = i + 1; j < lines.size(); j++) {
            if (!DrawingUtilities::Intesects2d(*lines[i], *lines[j], true)) continue;
            merge(i, j);
            for (size_t k = 0; k < i; k++)
                if (!groups[i].empty() && (has(k, i) || has(k, j))) merge(k, i);
        }
    std::vector<Lines> pieces;
    for (auto& group : groups) {
        if (group.empty()) continue;
        Lines& piece = pieces.emplace_back();
        for (size_t line : group) piece.push_back(lines[line]);
    }
    MoveToPieces(pieces, true);
    // Here all lines move to pieces, even if they form one group, so this drawing ends up empty.
    DestroyDrawingObject();
}

void Drawing::SplitLinesByDistance(float distance) {
    wasSplit = true;
    std::vector<Lines> runs;
    for (size_t i = 1; i < lines.size(); i++) {
        if (!DrawingUtilities::Near(*lines[i - 1], *lines[i], distance)) runs.emplace_back();
        if (!runs.empty()) runs.back().push_back(lines[i]);
    }
    MoveToPieces(runs, true);
    if (lines.empty()) DestroyDrawingObject();
}
