#pragma once

#include <deque>
#include <memory>
#include <vector>

#include "engine/core/Component.h"
#include "engine/core/Template.h"
#include "engine/render/Texture.h"
#include "engine/ui/Overlays.h"
#include "game/drawing/IColorPicker.h"
#include "game/foundation/DrawingTypes.h"

class BlueprintGridEntry;
class ComboDrawing;
class DrawBarPanel;
class DrawControls;
class Drawing;
class DrawingData;
class DrawnMesh;
class GlitterDrawing;
class LeafDrawing;
class RararadiDrawing;
class SketchbookDrawing;
class TexturePainter;
class WireDrawing;
class WorldDrawing;

// Owns the drawing in progress, in a level or in the sketchbook, and everything that is done to it: colour,
// thickness, undo, completion. It also equips the hero with drawn tools.
class DrawingManager : public Component, public IColorPicker {
public:
    enum class ActionType { AddLine, AddTexture, AddGlitter };
    struct Action {
        ActionType type;
        Ref<Drawing> drawing = {};  // that got the line
    };

    static inline Ref<DrawingManager> instance;

    Ref<DrawControls> drawControls;
    Ref<DrawBarPanel> drawBarPanel;
    Property<DrawingType> currentDrawingType{DrawingType::None};
    Ref<Drawing> currentDrawing;
    Color selectedColor;
    float selectedThickness = 0.2f;
    Ref<SceneObject> drawings;                      // "WorldDrawings"
    Ref<SceneObject> drawParticles;                 // the trail of the pencil in use
    Ref<SceneObject> drawingTransformPoint;         // the frame in which pencils measure the level
    std::shared_ptr<RenderTexture> mRenderTexture;  // shows the sketchbook's drawing
    Ref<TexturePainter> texturePainter;
    Ref<GlitterDrawing> glitterDrawing;
    std::vector<Action> actionHistory;  // the latest last
    std::vector<Ref<LeafDrawing>> leaves;
    std::deque<Ref<WireDrawing>> wires;  // a blackout takes them from the front, in the order of their laying

    // The drawing in progress.
    void StartDrawing(DrawingType type);
    void CancelCurrentDrawing();
    void CompleteCurrentDrawing();
    bool CompleteCurrentSketchbookDrawing();  // false: it could not be kept, and the player was told
    void SaveCurrentSketchbookDrawing();      // and goes on drawing
    void ClearCurrentDrawing();
    void UndoCurrentDrawing(bool undoCanRemoveDrawing);
    void UndoMostCurrentDrawing();
    void StrokeEnded(Drawing& drawing);
    bool HasDrawing() const;
    bool HasUndoStack() const;
    bool IsDrawingStarted() const { return HasUndoStack(); }
    static bool PM_HasDrawing();  // for the levels' state machines
    void SetColor(Color color) override;
    void SetThickness(float thickness);  // 0: the last one that the player picked
    void DrawingUpdated();               // its stored values were loaded

    // The display around it.
    void ShowDrawUI(bool show);
    void ShowDrawPanel();
    void HideDrawPanel();
    void ShowDrawControls();
    void HideDrawControls();
    void SetDrawingLabel();
    void SetParticles(DrawingType type);
    void ShowDrawParticles(bool show);
    void StopDrawNoise();

    // Pencil drawings. Several may be open at once; they are completed together.
    static bool IsPencilInUse();  // until its drawing is completed, although that comes alive a step later
    bool StartWorldDrawing(DrawingType type);
    Ref<Drawing> NewWorldDrawing(DrawingType type);
    void AddToCurrentDrawings(Ref<Drawing> drawing);
    void RemoveFromCurrentDrawings(Ref<Drawing> drawing);
    void CompleteCurrentWorldDrawings();
    void ActivateCurrentWorldDrawings();
    Ref<ComboDrawing> NewComboDrawingOfType(DrawingType type);
    Ref<Drawing> CreateWireDrawing(DrawingType type, const DrawnMesh& stored);
    const std::vector<Ref<WorldDrawing>>& CurrentWorldDrawings() const { return currentWorldDrawings; }

    // Pictures of stored drawings, made one after another.
    std::shared_ptr<Template> DrawingCapture;  // an object tagged "Drawing" and a camera that looks at it
    std::shared_ptr<RenderTexture> exportRenderTexture;  // what that camera draws into
    void GeneratePNGFromLineData(std::shared_ptr<DrawingData> data, Ref<BlueprintGridEntry> entry);
    void ShareDrawing();  // a greeting from the game

    // The hero.
    bool EquipTool(ToolType type);
    void ToggleTool(ToolType type);
    void EquipSelections();
    void RararadiLoaded();
    bool SetPlayerRararadi(Ref<RararadiDrawing> drawing);

    void OnCreate() override;
    void OnStart() override;
    void OnFrame() override { HandlePNGQueue(); }
    void OnDestroy() override;

private:
    struct WaitingPicture {
        std::shared_ptr<DrawingData> data;
        Ref<BlueprintGridEntry> entry;
    };
    using Group = std::vector<Ref<WorldDrawing>>;

    Ref<SketchbookDrawing> CurrentSketchbookDrawing() const;  // complains when there is none
    std::shared_ptr<DrawingData> StoreSketchbookDrawing(SketchbookDrawing& drawing, bool destroy);
    void UndoLine(Ref<Drawing> drawing, bool canRemoveDrawing);
    void Discard(Ref<Drawing> drawing);
    void ForgetLines();
    void ForgetPainting();
    void FindOverlaps();
    Group GroupToCombine() const;
    void Combine(Group group);
    void HandlePNGQueue();
    void GeneratePNGFile(const WaitingPicture& picture);
    void SaveDrawingToPng(const WaitingPicture& picture);
    void TakeAndShare();

    std::vector<Ref<WorldDrawing>> currentWorldDrawings;
    Overlays::Hold overlay;  // while the player draws in the level
    std::deque<WaitingPicture> waitingPictures;
    Ref<SceneObject> capture;  // while a picture is made
    Ref<SketchbookDrawing> exportDrawing;
};
