/*
 * Carries a drawing from its start to being stored, undone or thrown away, and hands drawn tools
 * to the hero. Most operations act on currentDrawing, which is either a sketchbook drawing or one
 * of the pencil drawings in currentWorldDrawings; cancelling and completing branch on that
 * difference. Finished pencil strokes arrive through StrokeEnded and join actionHistory, which
 * undo reads from the back to choose between lines, paint and glitter. A sketchbook drawing is
 * first made into a picture and then stored, and when either fails it stays open. The display, the
 * pencil bar and the hero may be absent, so they are looked up at each use and tested.
 */
#include "game/drawing/DrawingManager.h"

#include "engine/core/Log.h"
#include "engine/core/Reflection.h"
#include "engine/data/Localization.h"
#include "engine/ui/Dialogs.h"
#include "game/appflow/GameScreen.h"
#include "game/audio/FMODController.h"
#include "game/backend/PlayerTitleData.h"
#include "game/drawing/GlitterDrawing.h"
#include "game/drawing/SketchbookDrawing.h"
#include "game/drawing/TexturePainter.h"
#include "game/foundation/ChannelLogger.h"
#include "game/foundation/Constants.h"
#include "game/foundation/PalloColors.h"
#include "game/gameplay_ui/DialogController.h"
#include "game/gameplay_ui/GamePlayController.h"
#include "game/gameplay_ui/hud/DrawBarPanel.h"
#include "game/gameplay_ui/hud/DrawControls.h"
#include "game/gameplay_ui/hud/PencilBar.h"
#include "game/hero/Inputs.h"
#include "game/hero/Player.h"
#include "game/hero/RararadiDrawing.h"
#include "game/pencils/WorldDrawing.h"
#include "game/playerdata/DrawingData.h"
#include "game/playerdata/NotSavedYet.h"
#include "game/playerdata/PlayerData.h"
#include "game/progress/LevelStateManager.h"
#include "game/progress/StatManager.h"
#include "game/sketchbook/SketchbookController.h"
#include "game/sketchbook/SketchbookMenu.h"
#include "game/sketchbook/grid/BlueprintGridEntry.h"

REFLECT(DrawingManager) {
    FIELD(drawControls);
    FIELD(drawBarPanel);
    FIELD(DrawingCapture);
    FIELD(exportRenderTexture);
    FIELD(mRenderTexture);
    FIELD(texturePainter);
    FIELD(glitterDrawing);
    OPERATION(CancelCurrentDrawing);
    OPERATION(CompleteCurrentDrawing);
    OPERATION(SaveCurrentSketchbookDrawing);
    OPERATION(ClearCurrentDrawing);
    OPERATION(UndoCurrentDrawing);
    OPERATION(SetThickness);
    OPERATION(ShareDrawing);
    OPERATION(ShowDrawUI);
    OPERATION(SetPlayerRararadi);
    OPERATION(GeneratePNGFromLineData);
    OPERATION(PM_HasDrawing);
}

// The display's row of pencils; a scene may lack it.
static Ref<PencilBar> PencilsOnDisplay() {
    auto game = GamePlayController::Instance();
    return game ? game->pencilBar : nullptr;
}

void DrawingManager::OnCreate() {
    instance = this;
    drawings = SceneObject::Create(Constants::Drawings_WorldDrawings);
    selectedColor = PalloColors::Orange;
    if (!texturePainter) texturePainter = Find::First<TexturePainter>();
    LevelStateManager::Instance().wireStored.Subscribe(
        this, [this](const DrawnMesh& wire) { CreateWireDrawing(DrawingType::Wire, wire); });
    // A tool is itself a stored drawing, so after a reset the hero's hand is emptied before the
    // display is refreshed.
    PlayerData::Instance().drawingsReset.Subscribe(this, [] {
        if (auto player = Player::instance) player->toolInHand = ToolType::None;
        if (auto game = GamePlayController::Instance()) game->RefreshGameUI(false);
    });
}

void DrawingManager::OnStart() {
    // A second try, for a painter that could not be found yet in OnCreate.
    if (!texturePainter) texturePainter = Find::First<TexturePainter>();
    if (auto player = Player::instance)
        player->rararadiLoaded.Subscribe(this, [this](bool loaded) {
            if (loaded) RararadiLoaded();
        });
    // The label follows the property, which is why StartDrawing sets the type and never calls
    // SetDrawingLabel.
    currentDrawingType.Subscribe(this, [this](auto) { SetDrawingLabel(); });
    // The display may come later, with the game screen.
    DrawBarPanel::WaitFor([self = Ref<DrawingManager>(this)] {
        // The panel may turn up after the manager is gone; the captured reference is then empty
        // and nothing is touched.
        if (!self) return;
        if (!self->drawBarPanel) self->drawBarPanel = DrawBarPanel::Instance();
        if (!self->drawControls) self->drawControls = Find::First<DrawControls>();
        if (auto back = self->drawBarPanel->backButton)
            back->clicked.Subscribe(self, [self] { self->CancelCurrentDrawing(); });
    });

    // Pencils measure in this frame: it sits at the origin and is turned by -50 degrees about the
    // y axis.
    drawingTransformPoint = SceneObject::Create("DRAWING_TRANSFORM", &object);
    drawingTransformPoint->transform.SetPosition({});
    drawingTransformPoint->transform.SetRotation(Quaternion::Euler(0, -50, 0));

    HideDrawPanel();
    HideDrawControls();
    Inputs::WaitFor([self = Ref<DrawingManager>(this)] {
        if (!self) return;
        Inputs::Instance()->Touch.Subscribe(self, [self](bool pressed) {
            // Controls that hid come back when the finger lifts, provided a drawing is still open.
            if (!pressed && self->currentDrawing && self->drawControls && self->drawControls->Hiding())
                self->ShowDrawControls();
        });
    });
}

void DrawingManager::OnDestroy() {
    if (drawings) drawings->Destroy();
    // Cleared only if it still points here, so that another manager which has taken the place in
    // its own OnCreate keeps it.
    if (instance == Ref<DrawingManager>(this)) instance = nullptr;
}

// The drawing in progress.

void DrawingManager::StartDrawing(DrawingType type) {
    // No drawing is made here. The type, the trail and the pencil's button are switched to match a
    // drawing that is already open, so currentDrawing must be set before the call if it is to be
    // resumed.
    currentDrawingType = type;
    SetParticles(type);
    if (auto* drawing = dynamic_cast<WorldDrawing*>(currentDrawing.Get())) drawing->ResumeDrawing();
    if (auto pencils = PencilsOnDisplay()) pencils->ReselectButton(type);
}

void DrawingManager::CancelCurrentDrawing() {
    ShowDrawParticles(false);
    // The sound is reached through currentDrawing, so it has to stop before that reference is
    // dropped below.
    StopDrawNoise();
    if (!currentDrawing) return ShowDrawUI(false);

    // Kept for the whole method: after the drawing has been told to go, the pointer is only tested
    // at the end, to tell which kind was cancelled.
    auto* sketchbookDrawing = dynamic_cast<SketchbookDrawing*>(currentDrawing.Get());
    if (sketchbookDrawing) {
        auto type = sketchbookDrawing->GetSketchbookDrawingType();
        PlayerData::Instance().CorrectSelected(type);
        if (auto screen = GameScreen::Instance()) screen->ShowSketchbookAtTab(type);
        sketchbookDrawing->DestroyDrawingObject();
        ForgetPainting();
    }
    // The member is emptied before the walk, so whatever the destruction sets off cannot change
    // the list being walked.
    for (auto& drawing : std::exchange(currentWorldDrawings, {}))
        if (drawing) drawing->DestroyDrawingObject();
    // Entries for lines would name drawings that have just been destroyed. Steps of paint and
    // glitter stay in the history unless a sketchbook drawing was cancelled, which has emptied it
    // already.
    ForgetLines();
    currentDrawing = nullptr;
    ShowDrawUI(false);
    // After a sketchbook drawing the player is back in the book at its tab, so the level's display
    // is not brought up.
    if (auto game = GamePlayController::Instance(); game && !sketchbookDrawing) game->ShowGameUI();
}

void DrawingManager::CompleteCurrentDrawing() {
    ShowDrawParticles(false);
    StopDrawNoise();
    if (auto sounds = FMODController::Instance())
        sounds->PlayFromAudioReference(AudioConstants::AudioReference::CompleteDrawing);
    // With nothing current, the first uncompleted drawing found in the scene is taken; the inner
    // test makes the loop pass over the rest.
    if (!currentDrawing)
        for (auto& drawing : Find::All<Drawing>())
            if (!currentDrawing && !drawing->completed) currentDrawing = drawing;
    if (!currentDrawing) return;

    if (dynamic_cast<SketchbookDrawing*>(currentDrawing.Get())) {
        // A refusal leaves before the display is closed and with currentDrawing untouched, so the
        // player can go on drawing or try again.
        if (!CompleteCurrentSketchbookDrawing()) return;
    } else {
        CompleteCurrentWorldDrawings();
        currentDrawing = nullptr;
    }
    ShowDrawUI(false);
}

Ref<SketchbookDrawing> DrawingManager::CurrentSketchbookDrawing() const {
    // The cast gives null both for no drawing and for a pencil drawing, so the two cases are
    // logged and refused alike.
    auto* drawing = dynamic_cast<SketchbookDrawing*>(currentDrawing.Get());
    if (!drawing)
        ChannelLogger::LogChannel("info", LogSeverity::Error,
                                  "CompleteCurrentSketchbookDrawing sketchbook drawing is null");
    return drawing;
}

static void TellThatDrawingIsNotKept() {
    DialogRequest box;
    box.title = Localization::Get("Drawing/NotKept_Title");
    box.message = ExplainRefusal("Drawing/NotKept_Message");
    // The game's own dialog needs just the two texts; the button is added only for the general box
    // that stands in when there is no controller.
    if (auto dialogs = DialogController::GetInstance()) return dialogs->ShowAlert(*box.title, *box.message);
    box.buttons = {{"Ok", Localization::Get("Dialogs/ConfirmMenu_OK"), {}, PalloColors::LightGreen}};
    Dialogs::Show(std::move(box));
}

// Only a drawing that was opened from a stored one replaces the selected one. None when the disk refuses it.
std::shared_ptr<DrawingData> DrawingManager::StoreSketchbookDrawing(SketchbookDrawing& drawing,
                                                                    bool destroy) {
    auto data = drawing.GetDrawingData();
    // True without data in any case, and with data when it has no instance reference and the
    // drawing was not opened from a stored one. An edited drawing that has data therefore keeps
    // it.
    bool neverKept = !data || (!data->instanceReference && !drawing.EditsStoredDrawing());
    if (neverKept) drawing.SetDrawingData();
    std::shared_ptr<DrawingData> stored;
    // The picture comes first. If it cannot be written, nothing is stored, the result stays null
    // and the player is told below.
    if (drawing.SaveDrawingToPng(mRenderTexture))
        stored = drawing.SaveAndDestroy(drawing.EditsStoredDrawing(), destroy);
    if (stored)
        stored->SetSpriteFromLocal();
    else
        TellThatDrawingIsNotKept();
    return stored;
}

bool DrawingManager::CompleteCurrentSketchbookDrawing() {
    auto drawing = CurrentSketchbookDrawing();
    // Null has two causes: no sketchbook drawing, which is only logged, and a failed store, which
    // has already shown its message.
    auto stored = drawing ? StoreSketchbookDrawing(*drawing, true) : nullptr;
    if (!stored) return false;

    if (auto menu = SketchbookMenu::Instance()) menu->RefreshSketchbook(stored);
    // The drawing is still used here and for the statistics although SaveAndDestroy was asked to
    // destroy it, so the object has to outlive that call.
    drawing->Complete();
    ForgetPainting();
    if (StatManager::Exists()) StatManager::Instance().OnNewDrawing(drawing->drawingType);
    if (mRenderTexture) mRenderTexture->Clear();
    Resources::Forget();
    return true;
}

void DrawingManager::SaveCurrentSketchbookDrawing() {
    auto drawing = CurrentSketchbookDrawing();
    // Passing false keeps the drawing. Paint, glitter and the history are left alone too, unlike
    // on completion, so earlier steps can still be undone.
    if (!drawing || !StoreSketchbookDrawing(*drawing, false)) return;
    if (mRenderTexture) mRenderTexture->Clear();
}

void DrawingManager::ClearCurrentDrawing() {
    if (currentDrawing) currentDrawing->Clear();
    if (mRenderTexture) mRenderTexture->Clear();
    // This empties the whole history, so no entry is left for the lines just cleared.
    ForgetPainting();
}

void DrawingManager::ForgetPainting() {
    if (texturePainter) texturePainter->Clear();
    if (glitterDrawing) {
        glitterDrawing->Clear();
        // The glitter has undo steps of its own, which are dropped separately from its strokes.
        glitterDrawing->ForgetUndo();
    }
    actionHistory.clear();
}

void DrawingManager::ForgetLines() {
    // The rest keeps its order: line, glitter, line, paint becomes glitter, paint.
    std::erase_if(actionHistory, [](const Action& action) { return action.type == ActionType::AddLine; });
}

void DrawingManager::StrokeEnded(Drawing& drawing) {
    // Only strokes of pencil drawings are recorded here. The entry names its drawing because
    // several may be open and the last stroke need not belong to the current one.
    if (dynamic_cast<WorldDrawing*>(&drawing)) actionHistory.push_back({ActionType::AddLine, &drawing});
}

// Takes back whatever came last, but not while a finger draws: another may rest on the button.
void DrawingManager::UndoCurrentDrawing(bool undoCanRemoveDrawing) {
    if ((currentDrawing && currentDrawing->IsInStroke()) || (texturePainter && texturePainter->IsInStroke()))
        return;
    // Stands when the history is empty, so undo then goes to the glitter, which takes back a step
    // of its own if it has one.
    Action last{ActionType::AddGlitter};
    if (!actionHistory.empty()) {
        last = actionHistory.back();
        actionHistory.pop_back();
    }
    if (last.type == ActionType::AddLine) return UndoLine(last.drawing, undoCanRemoveDrawing);
    if (last.type == ActionType::AddGlitter) {
        if (glitterDrawing) glitterDrawing->Undo();
    } else if (texturePainter) {
        texturePainter->Undo();
    } else {
        LOG_ERROR("Can't find Texture Painter");
    }
}

void DrawingManager::UndoLine(Ref<Drawing> drawing, bool canRemoveDrawing) {
    // The order of the tests matters: the line is taken back in the middle one, whether or not the
    // drawing may go. If it may not, it stays open without lines.
    if (!drawing || drawing->Undo() != UndoResult::FinalLineRemoved || !canRemoveDrawing) return;
    // Losing the current drawing means that another must become current; any other can be
    // discarded without touching the one in use.
    if (drawing == currentDrawing) return UndoMostCurrentDrawing();
    Discard(drawing);
}

void DrawingManager::Discard(Ref<Drawing> drawing) {
    RemoveFromCurrentDrawings(drawing);
    // The type is read from the drawing, so the button is released before the drawing is
    // destroyed.
    if (auto pencils = PencilsOnDisplay()) pencils->UnselectButton(drawing->drawingType);
    drawing->DestroyDrawingObject();
}

void DrawingManager::UndoMostCurrentDrawing() {
    // The last open drawing takes the whole session with it, display included. Beyond this line at
    // least two are open, so one is left after the discard.
    if (!currentDrawing || currentWorldDrawings.size() <= 1) return CancelCurrentDrawing();
    Discard(currentDrawing);
    // Relies on Discard having taken the old one off the list. With A and B open and B current, B
    // goes, A is now at the back and is resumed with its own pencil.
    currentDrawing = currentWorldDrawings.back();
    StartDrawing(currentDrawing->drawingType);
}

bool DrawingManager::HasDrawing() const {
    // Paint or glitter without a single line counts as well, but only while a drawing is open.
    return currentDrawing && (currentDrawing->HasDrawing() || HasUndoStack());
}
bool DrawingManager::HasUndoStack() const {
    return (texturePainter && texturePainter->HasDrawing()) ||
           (glitterDrawing && glitterDrawing->HasDrawing());
}

bool DrawingManager::PM_HasDrawing() {
    if (!instance) return false;
    // Looks at pencil drawings alone, so a sketchbook drawing in progress gives false here,
    // whereas HasDrawing would count it.
    auto& open = instance->currentWorldDrawings;
    return std::any_of(open.begin(), open.end(),
                       [](auto& drawing) { return drawing && drawing->HasDrawing(); });
}

void DrawingManager::SetColor(Color color) {
    selectedColor = color;
    if (currentDrawing) currentDrawing->SetColor(color);
}

void DrawingManager::SetThickness(float thickness) {
    // A thickness of 0.3 is used as it is; 0 or a negative one is replaced by the player's last
    // pick.
    selectedThickness = thickness > 0 ? thickness : PlayerTitleData::LoadLastLineThicknessPicked();
    if (currentDrawing) currentDrawing->thickness = selectedThickness;
}

void DrawingManager::DrawingUpdated() {
    if (!currentDrawing) return;
    // The loaded values become the selected ones. The setters also write them back to the drawing,
    // so a stored thickness of 0 is replaced there too.
    SetColor(currentDrawing->lineColor);
    SetThickness(currentDrawing->thickness);
}

// The display around it.

void DrawingManager::ShowDrawUI(bool show) {
    // Closed on both paths: hiding lets go of the hold, and showing twice replaces it instead of
    // stacking a second one.
    overlay.Close();
    if (show)
        overlay =
            Overlays::Open({.name = "a pencil", .inWorld = true, .back = [this] { CancelCurrentDrawing(); }});
    if (auto game = GamePlayController::Instance()) {
        show ? game->ShowDrawingUI() : game->HideDrawingUI();
        if (game->pencilBar) game->pencilBar->MoveInOrOut(show);
    }
    if (auto screen = GameScreen::Instance()) show ? screen->ShowingDrawing() : screen->ClosingDrawing();
    show ? ShowDrawPanel() : HideDrawPanel();
}

void DrawingManager::ShowDrawPanel() {
    // currentDrawing must be set before ShowDrawUI(true), or the panel stays away.
    if (currentDrawing && drawBarPanel && !Overlays::HideDisplay()) drawBarPanel->Show();
}

void DrawingManager::HideDrawPanel() {
    if (drawBarPanel) drawBarPanel->Hide();
}

void DrawingManager::ShowDrawControls() {
    if (!currentDrawing || Overlays::HideDisplay()) return;
    if (drawControls) drawControls->Show();
    if (auto game = GamePlayController::Instance()) game->ShowDrawingUI();  // which knows then what to hide
    if (auto pencils = PencilsOnDisplay()) pencils->Show();
    ShowDrawPanel();
}

void DrawingManager::HideDrawControls() {
    if (drawControls) drawControls->Hide();
    if (auto pencils = PencilsOnDisplay()) pencils->Hide();
    HideDrawPanel();
}

void DrawingManager::SetDrawingLabel() {
    if (drawBarPanel) drawBarPanel->SetDrawingLabel(currentDrawingType);
}

void DrawingManager::SetParticles(DrawingType type) {
    auto pencils = PencilsOnDisplay();
    if (!pencils) return;
    ShowDrawParticles(false);  // of the pencil before
    drawParticles = pencils->GetTrailParticles(type);
    ShowDrawParticles(true);
}

void DrawingManager::ShowDrawParticles(bool show) {
    if (drawParticles) drawParticles->SetActive(show);
}

void DrawingManager::StopDrawNoise() {
    if (currentDrawing) currentDrawing->StopDrawingAudio();
}

// The hero.

bool DrawingManager::EquipTool(ToolType type) {
    auto player = Player::instance;
    if (!player || !player->CurrentRararadiDrawing()) {
        ChannelLogger::LogChannel("info", LogSeverity::Warning, "Equip called before stick figure assigned");
        return false;
    }
    auto sketchbookType = Constants::GetSketchbookDrawingType(type);
    std::shared_ptr<DrawingData> drawing;
    // The first test spares the lookup when the tool has no sketchbook type. The lookup fills in
    // drawing and fails when none is selected.
    if (sketchbookType == SketchbookDrawingType::None ||
        !PlayerData::Instance().GetSelectedData(sketchbookType, drawing))
        return false;
    // The choice is saved before the hero takes the tool, so it stands even if SetActiveTool
    // returns false.
    PlayerData::Instance().SetCurrentTool(type);
    PlayerData::Instance().SavePlayerData();
    return player->SetActiveTool(drawing);
}

void DrawingManager::ToggleTool(ToolType type) {
    auto player = Player::instance;
    if (!player) return;
    // Read before Unequip, which may change it; the comparison below needs the tool that was held.
    ToolType before = player->toolInHand;
    player->Unequip(true);
    // Toggling the held tool only puts it away. Another one is equipped instead, and if that fails
    // the sketchbook opens on a new drawing of its type.
    if (type != before && !EquipTool(type)) {
        auto sketchbook = SketchbookController::Instance();
        if (!sketchbook) return;
        sketchbook->NewSketchbookDrawing(Constants::GetSketchbookDrawingType(type));
    }
    PlayerData::Instance().SetCurrentTool(type);
    PlayerData::Instance().SavePlayerData();
    if (auto game = GamePlayController::Instance(); game && !SketchbookController::Visible())
        game->RefreshGameUI(false);
}

void DrawingManager::EquipSelections() {
    if (auto player = Player::instance) EquipTool(player->toolInHand);
}

void DrawingManager::RararadiLoaded() {
    auto player = Player::instance;
    // A hero who already has a figure keeps it, so a repeated load changes nothing.
    if (!player || player->CurrentRararadiDrawing()) return;
    auto& data = PlayerData::Instance();
    if (data.HasADrawingOfType(SketchbookDrawingType::Rararadi)) {
        if (!data.HasADrawingOfType(Constants::GetSketchbookDrawingType(player->toolInHand)))
            player->toolInHand = ToolType::None;
        EquipSelections();
    } else if (auto sketchbook = SketchbookController::Instance()) {
        // Without a stored figure the player is sent to draw one.
        sketchbook->NewSketchbookDrawing(SketchbookDrawingType::Rararadi);
    }
}

bool DrawingManager::SetPlayerRararadi(Ref<RararadiDrawing> drawing) {
    auto player = Player::instance;
    // Only a hero without a figure accepts one; otherwise the call returns false and leaves the
    // drawing uncompleted.
    if (!drawing || !player || player->CurrentRararadiDrawing()) return false;
    player->SetRararadiDrawing(drawing);
    drawing->Complete();
    if (auto game = GamePlayController::Instance()) game->ShowGameUI();
    player->EnableControl(&object);
    return true;
}
