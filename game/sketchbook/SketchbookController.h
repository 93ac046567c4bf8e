#pragma once

#include <functional>
#include <memory>
#include <string>

#include "engine/ui/Overlays.h"
#include "game/foundation/DrawingTypes.h"
#include "game/foundation/Singleton.h"
#include "game/playerdata/RararadiProDraws.h"

class AnimatedElement;
class BackButton;
class BlueprintGridEntry;
class Camera;
class ColorPicker;
class DrawCanvas;
class DrawingData;
class Image;
class InputField;
class Rectangle;
class RenderTexture;
class SketchbookButtonController;
class SketchbookDrawing;
class SketchbookGuidePanel;
class Template;
class Text;
class Texture;
class TexturePainter;
class ThicknessSlider;
class Toggle;

ENUM(NextSketchbookState, None, SketchbookButton, SketchbookMenu)  // where drawing mode returns to

// Drawing mode: the desk at which the player draws one hero, tool or decoration for an entry of the book.
//
//   SketchbookController::Instance()->CreateNewDrawing(SketchbookDrawingType::Pickaxe, false, true, goOn);
class SketchbookController : public WaitForSingleton<SketchbookController> {
public:
    CLASS_ENUM(SetDrawingNameResult, OK, DuplicateName, MissingName)
    static constexpr int ORDER = -20;  // it says whether the finger paints before the painters look
    static constexpr const char *UICATEGORY = "Vork", *UIELEMENT = "Sketchbook";
    static constexpr const char* UIBookShelfCanvas = "BookCanvas";

    Ref<Camera> uiCamera;
    Ref<SceneObject> sheet;          // lies behind the canvas in the world: what the finger paints on
    Ref<SceneObject> drawingHolder;  // on the sheet, measured like the canvas
    Ref<TexturePainter> texturePainter;
    std::shared_ptr<RenderTexture> sketchbookRenderTexture;  // the sheet's picture, which the canvas shows
    Ref<DrawCanvas> drawCanvas;
    Ref<SceneObject> bgPanel;  // around the canvas
    Ref<Text> drawingTitle, drawingNameHint;
    Ref<InputField> drawingName;
    Ref<AnimatedElement> drawingNameHintContainer, buttonsOverlay;
    Ref<Image> invitation;  // under the strokes of a new drawing: a figure to trace
    std::shared_ptr<Sprite> heroInvitation;
    Ref<ColorPicker> colorPicker;
    Ref<ThicknessSlider> thicknessSlider;
    Ref<SceneObject> brushDrawer;            // lies over the canvas while it is active
    Ref<SceneObject> sketchbookButtonPanel;  // only for a drawing that may be cancelled
    Ref<SceneObject> currencyPanel, revertButton, glitterButton, glitterMark;
    Ref<Image> revertButtonSprite;
    Ref<BackButton> backButton;
    Ref<SketchbookButtonController> sketchbookButtonController;
    std::shared_ptr<Template> drawingSharerTemplate, glitterDrawTemplate;
    std::shared_ptr<RararadiProDraws> rararadiProDraws;
    bool GlitterDrawingEnabled = false;

    Ref<Toggle> guideToggle, guideLayerToggle;
    Ref<SketchbookGuidePanel> guidePanel;
    Ref<Image> guideImage;
    bool guideActive = false;  // the list of guides is open
    std::string activeGuideId;

    static bool Visible() { return Instance() && Instance()->visible; }
    Ref<Rectangle> DrawCanvasRT() const;
    bool IsAllowedToDraw() const;
    bool IsCanvasCovered() const;  // by a dialog, the guides or the brushes
    static bool IsObjectUnderPointer(Ref<SceneObject> checkObject);

    // How the game asks for a drawing. The action runs once it is kept, or at once when a tool or a
    // decoration that may not be cancelled cannot be begun. A hero is asked for until it can.
    void CreateNewDrawing(SketchbookDrawingType type, bool allowCancel, bool addToLoadout,
                          std::function<void()> action = {});
    // How the book opens it: both, in this order.
    void Show(bool showMenuOnClose);
    void SetDrawingData(Ref<BlueprintGridEntry> entry, bool allowCancel, bool addToLoadout);
    void NewSketchbookDrawing(SketchbookDrawingType type);  // an empty canvas; opens drawing mode if need be
    void EditSketchbookDrawing(const std::shared_ptr<DrawingData>& drawing);
    void CloseWithPrompt(bool allowCancel);
    void Close();
    static void HandleDrawingSelectionType(const DrawingData& drawing);  // the hero becomes it, or takes it

    void OnClick_CompleteButton();
    void OnClick_BackButton();
    void OnClick_DiscardButton();
    void OnClick_ClearButton();
    void OnClick_UndoButton();
    void OnClick_ShareButton();
    void RestoreSketchbookDrawing();  // a ready-made hero as it came
    void EnableBackButton();
    void DisableBackButton();

    // The name.
    bool IsUniqueName(const std::string& name) const;
    SetDrawingNameResult SetDrawingName();
    void CheckDrawingName(const std::string& name);
    void ShowHint(const std::string& hint);
    void HideHint();
    static void HighlightUIElement(SceneObject& uiElement, bool finish);

    // The pencil.
    bool InitializeThickness();  // false without a drawing in progress
    void UpdateLineThickness(float thickness);
    void InitializeColorPicker();
    void EnableGlitterDrawing(bool enabled);

    // Guides: pictures to trace.
    bool LoadGuideSettings();
    bool LoadGuideLayerSettings();
    void SaveGuideSettings();
    void SaveGuideLayerSettings();
    void OnToggleGuidLayer(bool above);
    void OnToggleGuide(bool active);
    void OpenGuidePanel(bool active);
    void OnActiveGuide(const std::string& guideId);
    void setupGuideImage(std::shared_ptr<Sprite> picture);
    void EnableGuideImage(bool active);
    void ToggleGuidePosition();
    void ChangeRararadiToGuide(const DrawingData& drawing);
    bool IsReadyMadeHeroPaintedOn() const;  // by the player, now or before; else he is there to be traced

    void OnStart() override { SetUpControls(); }
    void OnFrame() override;
    void OnApplicationQuit() override;

protected:
    void OnSingletonAwake() override;

private:
    void SetUpControls();
    void InitToggleGuide();
    void LendPainter();
    void FitSheetToCanvas();
    void ShowLevel(bool shown);
    void ShowNameAndTitle(const DrawingData& record, bool allowCancel);
    void ShowRevertButton(const DrawingData& record);
    void GoOnWithFirstHero();
    void OnDrawStateUpdate(bool drawActive);
    static Ref<SketchbookDrawing> DrawingInProgress();
    const RararadiProDraw* ReadyMadeHero() const;  // that is being drawn, or none
    bool IsChanged() const;                        // since it was opened or shared
    bool HasPaint() const;
    bool AcceptName(const std::string& label);
    std::shared_ptr<DrawingData> Keep(SketchbookDrawing& drawing, const std::function<void()>& store);
    void HandToBook(const std::shared_ptr<DrawingData>& saved);
    void AskBeforeClosing(bool allowCancel);
    void CancelDrawing();

    Ref<BlueprintGridEntry> currentSketchbookGridEntry;
    NextSketchbookState closeState = NextSketchbookState::None;
    Ref<Camera> levelCamera;  // while it sees nothing
    uint32_t levelLayers = 0;
    Subscription nameCheck;
    std::string exampleName;    // in grey while there is none; the tick puts it there in earnest
    std::string suggestedName;  // gives way to the first letter that is typed
    std::string nameBefore;     // at the opening, or when it was shared
    bool visible = false, controlsSetUp = false, checkingName = false;
    bool reverted = false;                   // since this opening
    float tickWaits = 0;                     // seconds of real time
    std::shared_ptr<Texture> sharedPicture;  // the page as it was last stored by sharing it
    Overlays::Hold overlay;
};
