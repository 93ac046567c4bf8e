/*
 * Builds the dialogs that ask about a slot of the book and carries out the answers. ShowChoices
 * turns a list of enum values into buttons, and each button passes its value to the OnClick of the
 * namespace that asked. The action and delete dialogs are registered with the DialogController
 * while they are open, which keeps a second one of the same kind from opening. The slot itself
 * does the drawing, copying and deleting.
 */
#include "game/sketchbook/dialogs/DrawingDialogs.h"

#include <algorithm>

#include "engine/data/Localization.h"
#include "engine/ui/Button.h"
#include "engine/ui/Dialogs.h"
#include "engine/ui/Image.h"
#include "game/foundation/Constants.h"
#include "game/foundation/Enumerations.h"
#include "game/foundation/PalloColors.h"
#include "game/gameplay_ui/DialogController.h"
#include "game/gameplay_ui/dialogs/DialogButton.h"
#include "game/menus/widgets/ButtonWithText.h"
#include "game/sketchbook/grid/BlueprintGridEntry.h"
#include "game/sketchbook/grid/SketchbookGridPage.h"

using DrawingDialogType = DialogController::DialogType;

// A button for cancelling, then one with an icon for each choice.
template <class Choice>
static Ref<Dialog> ShowChoices(const std::vector<Choice>& choices, bool includeCancel,
                               std::function<void(Choice)> chosen, std::function<void()> hideAction = {}) {
    auto dialogs = DialogController::GetInstance();
    // An empty result means that nothing was shown, so callers must test it before registering the
    // dialog.
    if (!dialogs || dialogs->drawingActionTemplate.empty()) return {};
    DialogRequest request;
    request.templateName = dialogs->drawingActionTemplate;
    request.title = Localization::Get("Sketches/DrawingAction_Title");
    request.message = Localization::Get("Sketches/DrawingAction_Message");
    request.hideAction = std::move(hideAction);
    // This button has no action, and it is put in first so that its index is known below.
    request.buttons.push_back({"Cancel", Localization::Get("Enumerations/Enum_AsCancel"), {}, {}});
    for (Choice choice : choices)
        request.buttons.push_back(
            {ToText(choice), Enumerations::GetLocalized(choice), [=] { chosen(choice); }, {}});

    auto dialog = Dialogs::Show(std::move(request));
    // The cancel button is there in either case and is merely disabled when the player has to
    // choose.
    dialog->buttons.front()->interactable = includeCancel;
    // Button 0 is for cancelling, so choice 0 belongs to button 1, choice 1 to button 2, and so
    // on.
    for (size_t i = 0; i < choices.size(); i++)
        if (auto look = dialog->buttons[i + 1]->template GetComponent<ButtonWithText>())
            look->SetIcon(Constants::GetSprite(choices[i]));
    return dialog;
}

namespace SelectDrawingTypeDialog {

void Show(Ref<BlueprintGridEntry> entry, bool includeCancel) {
    // A slot without a page has the type None, for which OnClick does nothing.
    OnClick(entry->GetGridPageSketchbookDrawingType(), entry, includeCancel);
}

void ShowDrawingActionDialog(std::vector<SketchbookDrawingType> types, Ref<BlueprintGridEntry> entry,
                             bool includeCancel) {
    // The list was passed by value, so the caller's order is untouched.
    std::ranges::reverse(types);
    ShowChoices<SketchbookDrawingType>(types, includeCancel,
                                       [entry](auto type) { OnClick(type, entry, true); });
}

void OnClick(SketchbookDrawingType type, Ref<BlueprintGridEntry> entry, bool includeCancel) {
    if (type == SketchbookDrawingType::None || !entry) return;
    // The type goes onto the record before the drawing mode is handed the slot.
    entry->SetDrawingType(Constants::GetDrawingType(type));
    entry->OpenDrawingMode(includeCancel, false);
}

void OnClickDefault(Ref<BlueprintGridEntry> entry, bool includeCancel) {
    // The default choice counts only where the player could also have cancelled.
    if (includeCancel) OnClick(Constants::GetDefaultDrawingType(), entry, true);
}

std::string GetLocalizedTypeName(SketchbookDrawingType type) {
    return type == SketchbookDrawingType::None ? Localization::Get("Enumerations/Enum_AsCancel")
                                               : Enumerations::GetLocalized(type);
}

}  // namespace SelectDrawingTypeDialog

namespace DrawingActionDialog {

std::vector<DrawingActionType> Actions(bool includeCancel) {
    auto actions = EnumValues<DrawingActionType>();
    if (!includeCancel) std::erase(actions, DrawingActionType::Cancel);
    return actions;
}

void Show(Ref<BlueprintGridEntry> entry, bool includeCancel) {
    auto dialogs = DialogController::GetInstance();
    // The early return keeps a second click from stacking another dialog on the open one.
    if (!dialogs || dialogs->HasDialog(DrawingDialogType::DrawingAction)) return;
    // Cancel is left out of the actions because ShowChoices adds a button of its own for it.
    auto dialog = ShowChoices<DrawingActionType>(
        Actions(false), includeCancel, [entry](auto type) { OnClick(type, entry); },
        [] { DialogController::Deregister(DrawingDialogType::DrawingAction); });
    // The hide action above takes this registration back; without that, HasDialog would block the
    // dialog from then on.
    if (dialog) dialogs->DialogOpened(DrawingDialogType::DrawingAction, dialog);
}

void OnClick(DrawingActionType type, Ref<BlueprintGridEntry> entry) {
    if (!entry) return;
    switch (type) {
        case DrawingActionType::Cancel: return;
        // None lets the copy keep the type of its original.
        case DrawingActionType::Copy: return entry->CopyThis(SketchbookDrawingType::None);
        // Deletes without a question and removes the slot too. The confirmation dialog instead
        // leaves an empty slot behind.
        case DrawingActionType::Delete: return entry->DeleteThis();
        default: return entry->OpenDrawingTypeMenu(true);
    }
}

void OnClickDefault(Ref<BlueprintGridEntry> entry, bool includeCancel) {
    if (includeCancel) OnClick(DrawingActionType::Edit, entry);
}

}  // namespace DrawingActionDialog

namespace DrawingDeleteConfirmDialog {

void Show(Ref<BlueprintGridEntry> entry) {
    constexpr auto TYPE = DrawingDialogType::DrawingDeleteConfirmDialog;
    auto dialogs = DialogController::GetInstance();
    if (!dialogs || dialogs->drawingDeleteConfirmTemplate.empty() || dialogs->HasDialog(TYPE)) return;
    DialogRequest request;
    request.templateName = dialogs->drawingDeleteConfirmTemplate;
    request.title = Localization::Get("Sketches/DrawingConfirmDelete_Title");
    request.icon = entry->mainImage->sprite;
    request.hideAction = [] { DialogController::Deregister(TYPE); };
    // A drawing that has to stay gets an explanation and a single button without an action.
    if (entry->CanWeDeleteThis()) {
        request.message = Localization::Get("Sketches/DrawingConfirmDelete_Message");
        request.buttons = {{"Yes", Localization::Get("Sketches/DrawingConfirmDelete_Yes"),
                            [entry] { OnClick(ConfirmButtonType::Yes, entry); }, PalloColors::LightGreen},
                           {"No", Localization::Get("Sketches/DrawingConfirmDelete_No"), {}, Color::Red}};
    } else {
        request.message = Localization::Get("Sketches/DrawingConfirmDelete_Rejected");
        request.buttons = {{"Ok", Localization::Get("Dialogs/ConfirmMenu_OK"), {}, {}}};
    }
    auto dialog = Dialogs::Show(std::move(request));
    dialogs->DialogOpened(TYPE, dialog);
    // The colours can only be applied once the dialog has made its buttons, which stand in the
    // order of the request.
    for (size_t i = 0; i < dialog->Request().buttons.size(); i++)
        if (auto look = dialog->buttons[i]->GetComponent<DialogButton>())
            look->SetBackingColor(dialog->Request().buttons[i].color);
}

void OnClick(ConfirmButtonType type, Ref<BlueprintGridEntry> entry) {
    // Asked again at the moment of the answer, since the page may have lost other drawings while
    // the dialog was open.
    if (type != ConfirmButtonType::Yes || !entry || !entry->CanWeDeleteThis()) return;
    // The order matters: DeleteData needs the record that ResetToDefault replaces with an empty
    // one.
    entry->DeleteData();
    entry->ResetToDefault();
    if (entry->gridPage) entry->gridPage->CheckGridContent();
}

}  // namespace DrawingDeleteConfirmDialog
