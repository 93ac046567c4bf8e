/*
 * Runs drawing mode from opening to closing: it takes the screen over from the level, binds the
 * controls, decides which drawing is loaded or begun and whether leaving needs a question.
 * CreateNewDrawing asks the book for an entry, and the book answers with Show, which prepares
 * screen and painter, and then SetDrawingData, which puts the drawing and its name on the desk.
 * Close gives the level its camera and display back and returns to the book or the game. The
 * visible flag guards both ends, and currentSketchbookGridEntry tells the methods whose drawing is
 * in work.
 */
#include "game/sketchbook/SketchbookController.h"

#include <algorithm>

#include "engine/core/Time.h"
#include "engine/core/Unicode.h"
#include "engine/data/Localization.h"
#include "engine/input/Input.h"
#include "engine/ui/AnimatedElement.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Text.h"
#include "engine/ui/Toggle.h"
#include "game/appflow/GameScreen.h"
#include "game/audio/FMODController.h"
#include "game/drawing/ColorPicker.h"
#include "game/drawing/DrawCanvas.h"
#include "game/drawing/DrawingManager.h"
#include "game/drawing/DrawnPicture.h"
#include "game/drawing/TexturePainter.h"
#include "game/drawing/ThicknessSlider.h"
#include "game/foundation/ChannelLogger.h"
#include "game/foundation/Constants.h"
#include "game/foundation/PalloColors.h"
#include "game/gameplay_ui/DialogController.h"
#include "game/gameplay_ui/GamePlayController.h"
#include "game/menus/widgets/BackButton.h"
#include "game/playerdata/DrawingData.h"
#include "game/playerdata/PlayerData.h"
#include "game/services/AnalyticsManager.h"
#include "game/sketchbook/SketchbookButtonController.h"
#include "game/sketchbook/SketchbookMenu.h"
#include "game/sketchbook/SketchbookParts.h"
#include "game/sketchbook/grid/BlueprintGridEntry.h"
#include "game/sketchbook/guides/SketchbookGuidePanel.h"

REFLECT(SketchbookController) {
    FIELD(uiCamera);
    FIELD(sheet);
    FIELD(drawingHolder);
    FIELD(texturePainter);
    FIELD(sketchbookRenderTexture);
    FIELD(drawCanvas);
    FIELD(bgPanel);
    FIELD(drawingTitle);
    FIELD(drawingNameHint);
    FIELD(drawingName);
    FIELD(drawingNameHintContainer);
    FIELD(buttonsOverlay);
    FIELD(invitation);
    FIELD(heroInvitation);
    FIELD(colorPicker);
    FIELD(thicknessSlider);
    FIELD(brushDrawer);
    FIELD(sketchbookButtonPanel);
    FIELD(currencyPanel);
    FIELD(revertButton);
    FIELD(glitterButton);
    FIELD(glitterMark);
    FIELD(revertButtonSprite);
    FIELD(backButton);
    FIELD(drawingSharerTemplate);
    FIELD(glitterDrawTemplate);
    FIELD(guideToggle);
    FIELD(guideLayerToggle);
    FIELD(guidePanel);
    FIELD(guideImage);
    OPERATION(Visible);
    OPERATION(NewSketchbookDrawing);
    OPERATION(OnClick_CompleteButton);
    OPERATION(OnClick_BackButton);
    OPERATION(OnClick_DiscardButton);
    OPERATION(OnClick_ClearButton);
    OPERATION(OnClick_UndoButton);
    OPERATION(OnClick_ShareButton);
    OPERATION(RestoreSketchbookDrawing);
    OPERATION(UpdateLineThickness);
    OPERATION(EnableGlitterDrawing);
    OPERATION(OnToggleGuide);
    OPERATION(ToggleGuidePosition);
}

using FtueStep = Constants::Analytics_FTUE_Step;

void SketchbookController::OnSingletonAwake() {
    sketchbookButtonController = GetComponent<SketchbookButtonController>();
    if (!rararadiProDraws) rararadiProDraws = Resources::Load<RararadiProDraws>("RararadiProDraws");
    // The sheet's camera has to render into the same texture that SetUpControls gives the canvas
    // as its sprite, so a texture made here is handed to the camera at once.
    if (sheet && !sketchbookRenderTexture) {  // its file is lost
        sketchbookRenderTexture = std::make_shared<RenderTexture>(1024, 1024);
        sheet->GetComponentInChildren<Camera>(true)->target = sketchbookRenderTexture;
    }
    Selection::Select({});
}

// The game may ask for a drawing before this has had its first frame.
void SketchbookController::SetUpControls() {
    // Reached from OnStart and from Show, whichever comes first; the flag keeps the subscriptions
    // from being made twice. Without a canvas the flag stays false, so a later call tries again.
    if (controlsSetUp || !drawCanvas) return;
    controlsSetUp = true;
    drawCanvas->GetComponent<Image>()->sprite = Sprite::Create(sketchbookRenderTexture);
    drawCanvas->NotifierIsDrawing.Subscribe(this, [this](bool drawing) { OnDrawStateUpdate(drawing); });
    drawingName->selected.Subscribe(this, [this] {
        HighlightUIElement(drawingName->object, true);
        HideHint();
    });
    // The eraser waits until the picker reports that it is ready.
    colorPicker->ready.OnceTrue(this, [this] { colorPicker->AddEraser(); });
    SetShown(currencyPanel, false);
    InitToggleGuide();
    EnableGlitterDrawing(false);
}

void SketchbookController::OnDrawStateUpdate(bool drawActive) {
    if (drawActive)
        HideHint();
    else if (buttonsOverlay)
        buttonsOverlay->Show();
}

void SketchbookController::OnFrame() {
    if (!visible) return;
    // Counted in real time, because the overlay stops the game's clock while drawing mode is open.
    // The step is capped: after a frame of 3 seconds a wait of 1 falls to 0.8 and not to nothing,
    // so taps that piled up meanwhile are still ignored.
    if (tickWaits > 0) tickWaits -= std::min(Time::RealDelta(), 0.2f);  // taps queue up during a long frame
    FitSheetToCanvas();
    // Decided anew in each visible frame: the ordinary pencil rests while something covers the
    // canvas or while glitter is drawn instead.
    texturePainter->ToggleTextureDrawing(!IsCanvasCovered() && !GlitterDrawingEnabled);
    // The figure to trace needs a drawing in progress and a sprite, and gives way to a guide
    // picture, so that two figures do not lie over each other.
    SetShown(invitation,
             DrawingInProgress() && invitation->sprite.Get() && !guideImage->object.IsActiveSelf());
    // While a control is selected, such as the name field, Return does not complete the drawing.
    if (Input::WentDown("Return") && !Selection::Current() && !IsCanvasCovered()) OnClick_CompleteButton();
}

// Whatever the window's shape, the sheet is exactly as large as the canvas that shows it, and behind it.
void SketchbookController::FitSheetToCanvas() {
    auto height = [](const Rectangle& area) { return area.Height() * area.transform.Scale().y; };
    auto screen = DrawCanvasRT()->GetCanvas();
    // The size is half the height that the camera sees. If the canvas takes up half the screen's
    // height, the ratio is 2 and the size one PAGE_SIZE: the view is then two pages high, and one
    // page fills just the canvas.
    uiCamera->size =
        DrawnPicture::PAGE_SIZE / 2 * height(*screen->GetComponent<Rectangle>()) / height(*DrawCanvasRT());
    // Stands between the new camera size and the reading of the canvas's position, so that the
    // sheet is put where the canvas lies now.
    screen->Prepare();
    sheet->transform.SetPosition(drawCanvas->transform.Position());
}

Ref<Rectangle> SketchbookController::DrawCanvasRT() const {
    return drawCanvas ? drawCanvas->GetComponent<Rectangle>() : nullptr;
}

bool SketchbookController::IsCanvasCovered() const {
    return guideActive || (brushDrawer && brushDrawer->IsActive()) || Overlays::Cover(object);
}

bool SketchbookController::IsAllowedToDraw() const {
    if (!IsObjectUnderPointer(bgPanel)) return true;
    PlaySound(AudioReference::NoDrawingAllowed);
    return false;
}

bool SketchbookController::IsObjectUnderPointer(Ref<SceneObject> checkObject) {
    return std::ranges::any_of(Input::Touches(), [&](const Touch& touch) {
        auto hits = Pointer::Under(touch.position);
        // Only the foremost hit counts, so an object behind another one is not under the pointer.
        // One touch out of several is enough.
        return !hits.empty() && hits.front() == checkObject;
    });
}

// Opening.

void SketchbookController::CreateNewDrawing(SketchbookDrawingType type, bool allowCancel, bool addToLoadout,
                                            std::function<void()> action) {
    // Everything is captured by value, since the request may be repeated many frames after this
    // call has returned.
    auto askAgain = [=, this] { CreateNewDrawing(type, allowCancel, addToLoadout, action); };
    auto book = SketchbookMenu::Instance();
    // A request for the entry that is already on the desk goes on; one for another entry is put
    // off until Close clears the visible flag.
    if (visible && book && book->GetBlueprintGridEntry(type) != currentSketchbookGridEntry) {
        // It waits its turn: another drawing is on the desk.
        EveryLateFrame().Where([this] { return !visible; }).Once(this, askAgain);
        return;
    }
    SetShown(currencyPanel, false);
    if (sketchbookButtonController) sketchbookButtonController->showCurrencyButton(false);
    // Goes to the book along with the request. The analytics step of a hero or a pickaxe is
    // reported before the caller's action runs.
    auto completed = [type, action](auto&) {
        if (type == SketchbookDrawingType::Rararadi)
            AnalyticsManager::StaticMainFtueEvent(FtueStep::draw_hero_ok);
        if (type == SketchbookDrawingType::Pickaxe)
            AnalyticsManager::StaticMainFtueEvent(FtueStep::draw_pick_ok);
        if (action) action();
    };
    // A false result means that the drawing could not be begun. A request that may be cancelled
    // then ends without its action; otherwise a hero is asked for again in a later frame, and for
    // any other type the action runs at once so that the game goes on.
    if (SketchbookMenu::AddNewDrawing(type, allowCancel, addToLoadout, completed) || allowCancel) return;
    if (type == SketchbookDrawingType::Rararadi)  // nothing goes on without a hero
        EveryLateFrame().Skip(1).Once(this, askAgain);
    else if (action)
        action();
}

void SketchbookController::Show(bool showMenuOnClose) {
    // A second call while open changes nothing, so the place to return to stays the one given by
    // the first.
    if (visible) return;
    SetUpControls();
    visible = true;
    closeState = showMenuOnClose ? NextSketchbookState::SketchbookMenu : NextSketchbookState::None;
    uiCamera->object.SetActive(true);
    sheet->SetActive(true);
    LendPainter();
    ShowLevel(false);
    AnimatedElement::Show(UICATEGORY, UIELEMENT, true);
    AnimatedElement::Hide(UICATEGORY, UIBookShelfCanvas, true);
    drawingNameHintContainer->Hide(true);
    SetShown(brushDrawer, false);
    sketchbookRenderTexture->Clear();

    // A drawing that the manager still holds is cancelled here, before SetDrawingData begins the
    // next one.
    if (auto manager = DrawingManager::instance; manager && manager->currentDrawing)
        manager->CancelCurrentDrawing();
    if (auto book = SketchbookMenu::Instance()) book->ToggleActive(false);
    if (auto level = GamePlayController::Instance()) level->HideSketchbookButton();
    if (auto screen = GameScreen::Instance()) screen->ShowPauseMenu(false, true);
    // The hold is kept in a field because time has to stand still until Close releases it. Back
    // goes through OnClick_BackButton, which puts away guides and brushes before it thinks of
    // leaving.
    overlay = Overlays::Open({.name = "a Sketchbook controller is visible",
                              .on = &object,
                              .stopsTime = true,
                              .hidesDisplay = true,
                              .back = [this] { OnClick_BackButton(); }});
    if (sketchbookButtonController) sketchbookButtonController->ResetButton();

    SetupPointerEnterVisual(false);
    InitializeColorPicker();  // whose buttons keep their own colours
    EnableGlitterDrawing(false);
}

// The desk covers all of it, and the pencil follows the finger more closely when it is not drawn.
void SketchbookController::ShowLevel(bool shown) {
    // The layers are given back before they are taken again. If this is called with false twice,
    // the second call therefore stores the real layers once more and not the 0 that the first one
    // left in the camera.
    if (levelCamera) levelCamera->layers = levelLayers;
    levelCamera = shown ? nullptr : Camera::Main();
    if (levelCamera) levelLayers = std::exchange(levelCamera->layers, 0u);
    auto level = GamePlayController::Instance();  // its display lies in front, and only fades
    if (auto display = level ? level->GetComponent<Canvas>() : nullptr) display->SetEnabled(shown);
}

// The manager belongs to the level, which knows nothing of this screen.
void SketchbookController::LendPainter() {
    // NewSketchbookDrawing needs the manager as well, so without one there is no drawing to paint
    // for.
    auto manager = DrawingManager::instance;
    if (!manager) return;
    manager->texturePainter = texturePainter;
    manager->mRenderTexture = sketchbookRenderTexture;
}

void SketchbookController::SetDrawingData(Ref<BlueprintGridEntry> entry, bool allowCancel, bool) {
    // Expects Show to have run: while drawing mode is closed, NewSketchbookDrawing goes back to
    // the book instead of beginning a drawing. The drawing has to be on the desk before the name,
    // the unfinished hero and the guide are dealt with, because those steps look at it.
    if (!entry) return;
    currentSketchbookGridEntry = entry;
    reverted = false;
    auto record = entry->drawing;
    auto type = record->GetSketchbookDrawingType();
    if (type == SketchbookDrawingType::None)
        return ChannelLogger::LogChannel(
            "info", LogSeverity::Error,
            "Tried to create a sketchbook drawing from a drawing of the none type");

    SetShown(sketchbookButtonPanel, allowCancel);
    if (allowCancel)
        EnableBackButton();
    else
        DisableBackButton();
    // The button outlives the drawing, so the listener of the previous one, with its own
    // allowCancel, has to go first.
    backButton->clicked.RemoveListeners();
    backButton->clicked.AddListener(this, [this, allowCancel](auto&) { CloseWithPrompt(allowCancel); });

    auto& player = PlayerData::Instance();
    std::shared_ptr<DrawingData> stored;
    // A default entry begins with an empty page. For any other, the record is selected first,
    // because the selected data is what is fetched next; if either step fails, the page is empty,
    // too.
    if (!entry->defaultEntry && player.SelectDrawing(record) && player.GetSelectedData(type, stored)) {
        // The entry keeps its own record and takes over only the reference and the name of the
        // stored one.
        record->instanceReference = stored->instanceReference;
        record->name = stored->name;
        EditSketchbookDrawing(record);
    } else {
        NewSketchbookDrawing(type);
    }
    ShowNameAndTitle(*record, allowCancel);
    if (type == SketchbookDrawingType::Rararadi && !allowCancel) GoOnWithFirstHero();
    // Read after the suggestion or the unfinished hero's name has been filled in, so that only
    // what the player types from now on counts as renaming.
    nameBefore = drawingName->Value();
    ShowRevertButton(*record);
    ChangeRararadiToGuide(*record);
}

// Closing.

void SketchbookController::EnableBackButton() {
    if (sketchbookButtonController) sketchbookButtonController->ShowButton();
    backButton->interactable = true;
}

void SketchbookController::DisableBackButton() {
    if (sketchbookButtonController) sketchbookButtonController->HideButton();
    backButton->interactable = false;
}

void SketchbookController::OnClick_BackButton() {
    // While the canvas is covered, back closes the guides and the brushes and leaves the drawing
    // alone; on a free canvas it acts as the back button.
    if (!IsCanvasCovered()) return backButton->ExecuteOnClick();
    OnToggleGuide(false);
    SetShown(brushDrawer, false);
}

bool SketchbookController::IsChanged() const {
    const std::string& name = drawingName->Value();
    // A name without readable characters is no renaming. Going back to the original is a change
    // only if the record had changes that are lost by it.
    bool isRenamed = IsReadable(name) && name != nameBefore,
         isOriginalAgain = reverted && currentSketchbookGridEntry->drawing->hasChanges;
    if ((isRenamed || isOriginalAgain) && HasPaint()) return true;  // an empty page cannot be kept
    // Once the page has been shared, its pixels are compared and the strokes no longer matter:
    // sharing and leaving at once asks nothing, although the manager may still count the drawing
    // as started.
    if (sharedPicture) return sketchbookRenderTexture->Read()->Pixels() != sharedPicture->Pixels();
    auto manager = DrawingManager::instance;
    return texturePainter->IsInStroke() || (manager && manager->IsDrawingStarted());
}

void SketchbookController::CloseWithPrompt(bool allowCancel) {
    if (!visible) return;
    // If nothing was changed and cancelling is not allowed, the screen simply stays open, because
    // the game still waits for this drawing.
    if (IsChanged())
        AskBeforeClosing(allowCancel);
    else if (allowCancel)
        OnClick_DiscardButton();
}

void SketchbookController::AskBeforeClosing(bool allowCancel) {
    auto dialogs = DialogController::GetInstance();
    // Without a dialog nobody can be asked, so the drawing goes the way of the complete button and
    // is not thrown away.
    if (!dialogs) return OnClick_CompleteButton();
    // Makes a callback out of a method. The dialog may be answered after this controller is gone,
    // so the callback holds a Ref and tests it before the call.
    auto calling = [self = Ref<SketchbookController>(this)](void (SketchbookController::*operation)()) {
        return [=] {
            if (self) ((*self).*operation)();
        };
    };
    auto save = calling(&SketchbookController::OnClick_CompleteButton);
    std::vector<DialogButtonGroup> buttons;
    // Has no callback: the dialog goes away and the drawing stays as it is.
    buttons.push_back(
        {"Cancel", Localization::Get("Drawing/CancelDrawing_CancelButton"), {}, {}, Color32(255, 101, 8)});
    if (allowCancel)
        buttons.push_back({"Discard",
                           Localization::Get("Drawing/CancelDrawing_Negative"),
                           calling(&SketchbookController::OnClick_DiscardButton),
                           {},
                           PalloColors::LightRed});
    buttons.push_back(
        {"Save", Localization::Get("Drawing/CancelDrawing_Action"), save, {}, PalloColors::Green});
    dialogs->ShowDialogBox(Localization::Get("Drawing/CancelDrawing_Title"),
                           Localization::Get("Drawing/CancelDrawing_Question"), nullptr, std::move(buttons),
                           {}, save);
}

void SketchbookController::OnClick_DiscardButton() {
    // Has to come before Close: it withdraws the entry's drawing while the screen is still open,
    // whereas Close only puts the screen away and, if wanted, brings the book back.
    CancelDrawing();
    Close();
}

void SketchbookController::Close() {
    if (!visible) return;
    // Cleared before the rest, so that a nested call returns at once. It also lets a request that
    // waits in CreateNewDrawing go on in a later frame.
    visible = false;
    sharedPicture = nullptr;
    // Names are checked again after ShowNameAndTitle has subscribed for the next drawing.
    nameCheck.Dispose();
    HighlightUIElement(drawingName->object, true);
    drawingNameHintContainer->Hide(true);
    AnimatedElement::Show(UICATEGORY, UIBookShelfCanvas, true);
    AnimatedElement::Hide(UICATEGORY, UIELEMENT, true);
    uiCamera->object.SetActive(false);
    sheet->SetActive(false);
    sketchbookRenderTexture->LeaveGraphicsSide();
    ShowLevel(true);

    auto book = SketchbookMenu::Instance();
    // The book returns only if Show was told so. In the other case, and also when there is no
    // book, the pause menu is hidden and the game goes on.
    if (book && closeState == NextSketchbookState::SketchbookMenu)
        book->ToggleActive(true);
    else if (auto screen = GameScreen::Instance())
        screen->HidePauseMenu();
    // Released last, so time stands still until the level and the menus are back in place.
    overlay.Close();
}
