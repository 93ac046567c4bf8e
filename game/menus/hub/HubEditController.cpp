/*
 * Runs the village's edit mode as a small state machine. ChangeEditMode stores the mode and
 * publishes an event; the subscription made in OnStart answers by opening or closing the edit
 * layer, setting the title and telling the camera. In ColorItem mode a colour is previewed on the
 * items of the current kind until it is confirmed or cancelled. In Decoration mode a
 * DecorationSelection, made on first need, serves the place that was tapped. Both use the same
 * pair of buttons, so one must let go of it before the other shows its own.
 */
#include "game/menus/hub/HubEditController.h"

#include "engine/core/Template.h"
#include "engine/data/Localization.h"
#include "engine/machines/StateMachine.h"
#include "engine/ui/Canvas.h"
#include "game/appflow/GameScreen.h"
#include "game/foundation/ChannelLogger.h"
#include "game/foundation/Constants.h"
#include "game/gameplay_ui/GamePlayController.h"
#include "game/hero/MainCamera.h"
#include "game/menus/MakePart.h"
#include "game/menus/hub/ColorItemDrawer.h"
#include "game/menus/hub/DecorationSelection.h"
#include "game/menus/hub/Story.h"
#include "game/menus/widgets/TextController.h"
#include "game/sketchbook/SketchbookButton.h"
#include "game/sketchbook/SketchbookButtonController.h"
#include "game/sketchbook/SketchbookController.h"

REFLECT(HubEditController) {
    FIELD(hubEditBackgroundParent);
    FIELD(title);
    FIELD(colorItemDrawer);
    FIELD(sketchbookButtonController);
    FIELD(hubEditConfirmPanel);
    FIELD(decorationSelectionPrefab);
    FIELD(decorationButtonPrefab);
    OPERATION(CurrentEditMode);
    OPERATION(ToggleEditMode);
    OPERATION(ShowUI);
    OPERATION(HideUI);
}

ModeChangeDecorationEvent::ModeChangeDecorationEvent(HubEditMode mode) : mode(mode) {
    ChannelLogger::LogChannel("info", LogSeverity::Message, "ModeChangeDecorationEvent: changed to {0}",
                              mode);
}

DecorationEvent::DecorationEvent() {
    ChannelLogger::LogChannel("info", LogSeverity::Message, "DecorationEvent: ");
}

void HubEditController::WhenPresent(Owner owner, std::function<void(HubEditController&)> action) {
    if (Instance()) return action(*Instance());
    // Ticks without an instance are filtered out, so Once is spent on the first tick that finds
    // one and the action runs a single time.
    Interval(1).Where([] { return bool(Instance()); }).Once(owner, [action] { action(*Instance()); });
}

bool HubEditController::IsEditing() { return Instance() && Instance()->currentEditMode != HubEditMode::None; }

void HubEditController::OnStart() {
    if (!hubEditConfirmPanel) hubEditConfirmPanel = object.GetComponentInChildren<HubEditConfirmPanel>(true);
    hubEditBackgroundParent->SetActive(false);
    // SetTitle reads currentEditMode, not the event, which works because ChangeEditMode stores the
    // mode before it publishes.
    EventStream<ModeChangeDecorationEvent>().Subscribe(this, [this](auto& event) {
        SetUIByMode(event->mode);
        SetTitle();
        if (MainCamera::instance) MainCamera::instance->EditModeChanged(event->mode);
    });

    if (!sketchbookButtonController) return;
    if (Story::IsVisit())
        return sketchbookButtonController->object.SetActive(false);  // it is not ours to edit
    sketchbookButtonController->onClickOverride.RemoveListeners();
    sketchbookButtonController->onClickOverride.AddListener(this, [this](bool) { ToggleEditMode(); });
    GamePlayController::WaitFor([button = sketchbookButtonController->sketchbookButton] {
        GamePlayController::Instance()->otherGameUI.push_back(button);  // it comes and goes with the display
    });
}

// The sketchbook lies under every overlay.
void HubEditController::OnLateFrame() {
    if (currentEditMode == HubEditMode::None) return;
    bool drawing = SketchbookController::Visible() || GameScreen::IsSketchBookMenuOpen();
    // Only the canvas is switched off; the layer's object stays active, so the editing goes on
    // when the sketchbook closes.
    hubEditBackgroundParent->GetComponent<Canvas>()->SetEnabled(!drawing);
}

void HubEditController::ChangeEditMode(HubEditMode mode) {
    // Asking for the present mode publishes nothing; OpenDecorationSelection has to allow for
    // that.
    if (mode == currentEditMode) return;
    currentEditMode = mode;
    events.Publish(std::make_shared<const ModeChangeDecorationEvent>(mode));
}

void HubEditController::ToggleEditMode() {
    ChangeEditMode(currentEditMode == HubEditMode::None ? HubEditMode::Edit : HubEditMode::None);
}

void HubEditController::ShowUI() {
    if (currentEditMode == HubEditMode::None) ChangeEditMode(HubEditMode::Edit);
}

void HubEditController::ShowEditButton() {
    if (sketchbookButtonController) sketchbookButtonController->ShowButton();
}

void HubEditController::HideEditButton() {
    if (sketchbookButtonController) sketchbookButtonController->HideButton();
}

// Each change to a mode other than None comes through BeginEditing, also from Edit to Decoration,
// so what is done there must bear being repeated.
void HubEditController::SetUIByMode(HubEditMode mode) {
    if (mode == HubEditMode::None) return EndEditing();
    BeginEditing();
    if (mode == HubEditMode::Edit && colorItemDrawer) colorItemDrawer->Show();
}

void HubEditController::BeginEditing() {
    hubEditBackgroundParent->SetActive(true);
    StateMachine::Broadcast("FallSilent");
    // Back leads through HideUI to EndEditing, which closes this hold.
    overlay = Overlays::Open({.name = "the village is edited",
                              .inWorld = true,
                              .hidesDisplay = true,
                              .takesControl = true,
                              .back = [this] { HideUI(); }});
    if (MainCamera::instance) MainCamera::instance->DisableLockedOnPlayer();
    if (auto game = GamePlayController::Instance()) {
        game->HideDrawingUI();
        game->HideTitle();
    }
}

void HubEditController::EndEditing() {
    OnCancelColorSelection();  // a colour that was only tried does not stay
    // Hide also enables the place's button again, so it can be tapped when editing next begins.
    if (decorationSelection) decorationSelection->Hide();
    hubEditBackgroundParent->SetActive(false);
    overlay.Close();
}

void HubEditController::SetTitle() {
    auto show = [this](const char* subject, std::shared_ptr<Sprite> icon, const std::string& name = {}) {
        // The title is localized here so that the name can be filled in; for Decoration the term
        // is HubEdit/Title_Decoration. The description is handed over as a bare term.
        title->SetTitle(Format(Localization::Get(Format("HubEdit/Title_{0}", subject)), name));
        title->SetDescription(Format("HubEdit/Description_{0}", subject));
        title->SetIcon(std::move(icon));
    };
    switch (currentEditMode) {
        case HubEditMode::Edit: return show("Edit", Constants::GetSprite(currentEditMode));
        case HubEditMode::ColorItem:
            return show("ColorItem", Constants::GetSprite(currentColorItem), NameOf(currentColorItem));
        case HubEditMode::Decoration:
            return show("Decoration", IconOf(currentDecoration), NameOf(currentDecoration));
        case HubEditMode::None: return;  // the title has gone with the layer
    }
}

std::vector<ColorItemType> HubEditController::GetColorItemTypes() const {
    std::vector<ColorItemType> types;
    for (auto& item : colorItems)
        if (item) types.push_back(item->Type());
    return types;
}

std::vector<Ref<IColorItem>> HubEditController::ItemsOf(ColorItemType type) const {
    // A copy, so the registered items stay; references that have become empty are dropped along
    // with the other kinds.
    auto items = colorItems;
    std::erase_if(items, [type](auto& item) { return !item || item->Type() != type; });
    return items;
}

void HubEditController::SetColorItem(Ref<ColorDrawer> colorDrawer, ColorItemType type) {
    currentColorItem = type;
    currentDecoration = DecorationType::None;
    auto items = ItemsOf(type);
    // The first item speaks for its whole kind: it gives the palette and centres the camera. With
    // no item the palette is None and the camera stays.
    if (colorDrawer) colorDrawer->ShowPaletteOf(items.empty() ? PalloColor::None : items[0]->DefaultColor());
    if (!items.empty()) items[0]->CenterCamera();
}

void HubEditController::SetColor(Color color) {
    if (currentEditMode != HubEditMode::ColorItem || currentColorItem == ColorItemType::None) return;
    // No item of the kind means nothing to confirm, so the buttons are not brought up.
    if (!PreviewColorSelection(currentColorItem, color)) return;
    ShowConfirmButton();
    ShowCancelButton();
}

bool HubEditController::PreviewColorSelection(ColorItemType type, Color color) {
    auto items = ItemsOf(type);
    for (auto& item : items) item->SetPreviewColor(color);
    if (items.empty())
        ChannelLogger::LogChannel("info", LogSeverity::Warning,
                                  "PreviewColorSelection no Color ITems of type {0}", type);
    return !items.empty();
}

void HubEditController::OnConfirmColorSelection() {
    for (auto& item : ItemsOf(currentColorItem)) item->ConfirmColor();
    EndColorSelection();
}

void HubEditController::OnCancelColorSelection() {
    // currentColorItem outlives the selection, so EndEditing can bring ResetColor to items whose
    // colour was already confirmed.
    for (auto& item : ItemsOf(currentColorItem)) item->ResetColor();
    EndColorSelection();
}

void HubEditController::EndColorSelection() {
    HideConfirmButton();
    HideCancelButton();
    if (colorItemDrawer) colorItemDrawer->HideAll();
}

Ref<DecorationButton> HubEditController::CreateDecorationButton(DecorationType type,
                                                                Ref<IDecoration> decorationObject) {
    // Leans on the order of the enum: a type whose value lies below Tree gets no button, and the
    // caller receives an empty reference.
    if (type < DecorationType::Tree) return {};
    auto button = MakePart<DecorationButton>(decorationButtonPrefab, *hubEditBackgroundParent);
    if (!button) return {};
    button->object.SetSiblingIndex(0);  // under the drawers
    button->Setup(type, decorationObject);
    return button;
}

void HubEditController::OpenDecorationSelection(Ref<DecorationButton> decorationButton) {
    if (!decorationSelection)
        decorationSelection =
            MakePart<DecorationSelection>(decorationSelectionPrefab, *hubEditBackgroundParent);
    if (!decorationSelection)
        return ChannelLogger::LogChannel("info", LogSeverity::Error,
                                         "Problem creating the decoration selection");

    // Comes before Show, because it hides the shared cancel button that Show brings up.
    OnCancelColorSelection();
    // Set before the mode changes, since the event's handler builds the title from it.
    currentDecoration = decorationButton->Type();
    ChangeEditMode(HubEditMode::Decoration);  // or dragging the list would drag the village too
    // Needed when another place is tapped with the list open: the mode is Decoration already, so
    // ChangeEditMode publishes nothing.
    SetTitle();
    decorationSelection->Show();
    decorationSelection->SetDecorationButton(decorationButton);
}

void HubEditController::CloseDecorationSelection() {
    if (decorationSelection) decorationSelection->Hide();
    // If editing has already ended, the mode is None, and setting Edit would start it again.
    if (currentEditMode == HubEditMode::Decoration) ChangeEditMode(HubEditMode::Edit);
}

void HubEditController::CenterCamera(Ref<SceneObject> target) {
    if (target && MainCamera::instance) MainCamera::instance->SetTarget(target);
}
