#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "engine/audio/Audio.h"
#include "engine/core/Component.h"
#include "engine/core/DateTime.h"
#include "engine/render/Camera.h"
#include "game/drawing/Line.h"
#include "game/foundation/DrawingTypes.h"

class CombinedMesh;
class DrawingData;

// Turns the finger's way into strokes, shows them, and lets them die in the end. The space of the points is
// that of the drawing's object. The virtual operations named after moments are called by the loop:
// when the drawing is created, before its first frame, in every frame and after it.
class Drawing : public Component {
public:
    static constexpr int MAX_VERTICES = 30000;

    std::vector<std::shared_ptr<Line>> lines;
    DrawingType drawingType = DrawingType::Rararadi;
    float thickness = 0.2f;        // of new lines
    Color lineColor;               // of new lines; SetColor also keeps the layers in order
    Color decayColor{0, 0, 0, 0};  // what the lines fade to when they die
    float fadeTime = 1;            // seconds of dying
    float partDestroyTime = 5;     // seconds until an effect's last particles go
    LineDeaths lineDeathType = LineDeaths::None;
    LineMeshType lineMeshType = LineMeshType::XY;
    std::shared_ptr<Material> materialOverride;  // drawn with it instead of the lines' own materials
    bool useCombinedMesh = false;                // one mesh for all lines once completed
    std::shared_ptr<CombinedMesh> combinedMesh;
    DrawingSplitMode splitMode = DrawingSplitMode::None;
    float splitDistance = 0.1f;
    bool wasSplit = false;  // made by a split, or split itself
    bool drawn = false;     // shown at least once
    bool destroy = false;   // goes in the next frame after completion

    Value<bool> completed{false};
    Value<bool> linesLoaded{false};  // stored data was applied

    float xMax = 0, xMin = 0, yMax = 0, yMin = 0, zMax = 0, zMin = 0;
    float width = 0, height = 0, depth = 0;  // never 0 once found
    Vector3 center, centerOffset;
    Ref<Camera> mainCamera, drawingCamera;

    Drawing();

    bool DrawingStarted() const { return drawingStarted; }
    bool IsErasing() const { return lineColor == Color::White; }
    bool TooManyVerts();  // counts anew, and until the next count the finger draws nothing or goes on
    bool IsFull() const { return maxVertsReached; }
    bool IsInStroke() const { return lineStarted; }
    virtual bool HasDrawing() const { return !lines.empty(); }
    virtual std::optional<DateTime> LastModified() const { return lastModified; }
    virtual void SetLastModified(std::optional<DateTime> time) { lastModified = time; }

    virtual bool AllowedToDrawHere() const;
    virtual bool IsPaused() const { return false; }  // takes no input for now
    virtual void Complete();
    virtual void FindExtents();
    virtual void SetColor(Color color);
    virtual void Clear();
    virtual UndoResult Undo();
    virtual void Die();
    virtual void DestroyDrawingObject();
    virtual void StopDrawingAudio();

    virtual bool LoadDrawing(std::shared_ptr<DrawingData> drawingData, bool skipComplete, bool inSketchbook,
                             bool generateTint);
    virtual bool LoadDrawingOriginal(std::shared_ptr<DrawingData>, bool, bool, bool) { return false; }

    void OnCreate() final { FindCameraAndShader(); }
    void OnStart() final { ConnectToInput(); }
    void OnFrame() final { StepFrame(); }
    void OnLateFrame() final { RenderAfterFrame(); }

protected:
    virtual void FindCameraAndShader();
    virtual void ConnectToInput();
    virtual void SetupScreenToPoint();
    // Sets inputPoint. It and then DrawNewLine are called for every place that the finger passes, often
    // several times a frame, unless the drawing is paused, completed or not allowed there.
    virtual void ParseInputPosition(Vector3 screenPoint);
    virtual void StepFrame();
    virtual void RenderAfterFrame() { UpdateLines(); }

    virtual void UpdateLines();
    virtual bool CreateNewLine();
    virtual void DrawNewLine();
    virtual void CompleteCurrentLine();
    virtual void PlayDrawingAudio(float drawingSpeed);

    virtual void SplitLinePerLine();
    virtual void SplitLinesByAABB();
    virtual void SplitLinesByInteractable();
    virtual void SplitLinesByIntersection();
    virtual void SplitLinesByDistance(float distance);
    virtual Ref<Drawing> NewDrawingOfThisType();
    virtual Ref<Drawing> NewDrawingOfThisType(const Drawing& original) { return NewDrawingOfThisType(); }

    bool ExtendLine();                     // to inputPoint; false when no line could be begun
    Ref<Drawing> NewPiece(bool parented);  // an empty one that splits no further
    void DrawMesh(const DrawingMesh& mesh, const Matrix& place) const;

    std::shared_ptr<Shader> lineShader;
    std::shared_ptr<Line> currentLine;
    bool lineStarted = false, drawingStarted = false;
    float zSpacing = 0.01f;      // between the layers of a picture
    float minDrawDelta = 0.05f;  // the finger moves at least this far between two points
    int zIndex = 1;              // of new lines
    Vector3 inputPoint;
    std::optional<Vector3> lastInputPoint;
    Subscriptions drawingInput;
    std::optional<DateTime> lastModified;

private:
    using Lines = std::vector<std::shared_ptr<Line>>;
    void FollowFinger(Vector3 screenPoint);
    void DropOpenStroke();
    void FinishPiece(Drawing& piece);
    void MoveToPieces(const std::vector<Lines>& groups, bool parented);

    bool maxVertsReached = false;
    EventInstance drawingNoise, erasingNoise;  // sounds that go on while the finger moves
};
