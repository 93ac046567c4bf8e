#pragma once

#include <map>
#include <string>

#include "engine/core/Layers.h"
#include "game/drawing/Drawing.h"
#include "game/drawing/Line.h"
#include "game/pencils/PencilEffect.h"

class Interactable;
class InteractableData;
class ParticleSystem;
class Template;
struct PencilKind;

enum class LineDrawMode { Standing = 50, Angled = 90, Flat = 140 };  // the canvas's tilt in degrees

// A drawing made with a pencil inside a level. It grows on a canvas close before the camera, and rests while
// another pencil is in use. Completed, it lands on what lies behind it, as large on the screen as it was, and
// gets a volume in which it acts. Activated, it lives for its effect time and fades.
class WorldDrawing : public Drawing {
public:
    Rect screenBounds;  // in pixels, set by its completion
    Ref<PencilEffect> pencilEffect;
    Ref<SceneObject> effectBoundsInst;  // the volume
    std::shared_ptr<Template> effectParticlesObject;
    std::shared_ptr<Template> interactionEffectParticleObject;  // for the things that it reaches
    Color effectTint;                                           // likewise
    std::string drawingInteractionEvent;                        // it lands on things that know this event
    float effectTime = 4;                                       // seconds
    bool drawingActive = false, fading = false;
    bool hasInteractionObject = false;  // it landed on a thing
    // What became of it. Who needs a closed line vanishes when it is left open, and all but rain over a void.
    enum class Outcome { None, LeftOpen, OffTheGround, TakenUp } outcome = Outcome::None;
    std::vector<Ref<InteractableData>> refusedBy;  // who was touched and had no use for it
    std::vector<Ref<WorldDrawing>> intersectingDrawings;
    std::shared_ptr<DrawingMesh> fillMesh;
    Color fillDecay{0, 0, 0, 0};
    float initialThickness = 0;  // of lines at the canvas's middle

    enum class Origin { Pencil, Combination };
    // A new object with the drawing of that pencil or combination, or none.
    static Ref<WorldDrawing> Create(DrawingType type, Origin origin = Origin::Pencil);

    WorldDrawing();

    bool IsPaused() const override { return drawingPaused; }
    virtual void PauseDrawing();
    virtual void ResumeDrawing();
    UndoResult Undo() override;  // a whole stroke
    void Complete() override;
    bool IsClosedLoop() const;  // it crosses itself, or its ends touch as far as one can see

    virtual void Activate();
    virtual void EnableEffect();
    virtual bool CanInteractWith(const SceneObject& thing) const;
    virtual void CreateFillMesh();
    void DestroyEffectBounds();
    void Blow(Ref<PencilEffect> wind);  // one that has a body drifts away
    void Die() override;
    void DestroyDrawingObject() override;

    bool IsDying() const { return !lines.empty() && lines.front()->dying; }
    Color FillColor() const { return fillColor; }
    void SetFillColor(Color color);
    void SetLinesColor(Color color);  // also of those that are drawn already
    void SetLinesShader(std::shared_ptr<Shader> shader);
    // Other pencils reach it from now on, through a machine from that template on the drawing's body.
    void MakeInteractable(std::string_view machineTemplate);

protected:
    using Strokes = std::vector<std::shared_ptr<Line>>;

    void Become(DrawingType type);  // takes its settings from the table of pencils
    void FindCameraAndShader() override;
    void ConnectToInput() override;
    void ParseInputPosition(Vector3 screenPoint) override;
    void DrawNewLine() override;
    bool CreateNewLine() override;
    void CompleteCurrentLine() override;
    void StepFrame() override;
    void UpdateLines() override;
    void SplitLinesByAABB() override;
    Ref<Drawing> NewDrawingOfThisType() override;
    Ref<Drawing> NewDrawingOfThisType(const Drawing& original) override;

    virtual Vector3 GetProjectedPosition(Vector3 screenPoint);
    // The first ground, water or willing thing behind that point of the screen.
    struct Landing {
        Vector3 point;
        Ref<SceneObject> thing;  // none on ground and water
    };
    std::optional<Landing> FindLanding(Vector3 screenPoint, LayerMask layers);
    Vector3 VanishOffTheGround();  // and stays where it is until then
    // For weather: it notes the thing that it lands on, and stays at the other point above the void.
    Vector3 LandOnThing(Vector3 screenPoint, Vector3 otherwise);
    void CenterTransform();
    bool IsLeftOpen();  // then that is its outcome

    virtual void CreateEffectBounds();
    virtual void GetWorldLineBounds();
    virtual std::shared_ptr<Mesh> GetOutlineMesh() const;
    virtual void ActiveUpdate();
    virtual void PlayAudioEffect();
    void LoadTemplates();
    void StopDrawingSound();
    Ref<SceneObject> CreateZone(const char* name);  // a wide sphere around it, switched off
    std::vector<Vector3> AbstractPoints() const;
    float SeenWidth() const;        // in pixels
    static Quaternion LevelTurn();  // into the frame in which X runs across the screen

    // The look of the finished drawing.
    void Dress(const Strokes& strokes) const;
    std::shared_ptr<DrawingMesh> MakeFill(std::shared_ptr<Mesh> fan) const;
    void Show(DrawingMesh& part, const Matrix& place) const;

    const PencilKind* kind;
    LayerMask interactionLayerMask;  // objects on these layers tag the lines drawn over them
    Vector3 worldPoint;              // the point of the drawing that lands
    float canvasDist = 15;
    std::map<Ref<Interactable>, int> interactionsHit;

    std::shared_ptr<Template> effectBoundsObj;
    Vector3 effectBounds, effectOffset;
    Ref<SceneObject> effectParticleSystem;
    Ref<ParticleSystem> effectParticleEmitter;  // on that very object
    float effectTimer = 0;
    bool hasFill = false;
    EventInstance audioEffectInstance;

private:
    void TiltCanvas();
    bool BreakLine();  // false when there is no room for another
    void ShowBarsUnlessTouched();
    void Land();
    Vector2 OnScreen(Vector3 local) const;
    std::vector<Vector3> Hull() const;
    void CreateEffectParticles();

    bool drawingPaused = true;
    std::vector<size_t> lineIndicesForUndo;  // the first line of every stroke
    Color fillColor{0, 0, 0, 0};
    EventInstance audioDrawingInstance;
    Subscription audioInputTouchDisp;
};
