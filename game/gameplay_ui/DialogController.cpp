/*
 * Keeps track of which dialog of each type is open, and builds standard dialog boxes. Dialogs
 * enter the registry through Register or, for boxes built here, through a callback once they are
 * shown; they leave through CloseDialog or their hide action. Entries are references that can
 * outlive their dialog, so lookups test whether it still lives. The static calls go through the
 * current screen's controller and do nothing without one.
 */
#include "game/gameplay_ui/DialogController.h"

#include <algorithm>

#include "engine/core/Reflection.h"
#include "engine/core/Template.h"
#include "engine/ui/Dialogs.h"
#include "game/appflow/GameScreen.h"
#include "game/foundation/ChannelLogger.h"
#include "game/gameplay_ui/dialogs/NotificationDialogBox.h"

REFLECT(DialogController) {
    FIELD(levelTemplate);
    FIELD(dialogBoxTemplate);
    FIELD(drawingActionTemplate);
    FIELD(drawingDeleteConfirmTemplate);
    FIELD(levelCompleteTemplate);
    FIELD(loadingTemplate);
    FIELD(blackoutTemplate);
    FIELD(deathMenuTemplate);
    FIELD(settingsTemplate);
    FIELD(settingsInLevelTemplate);
    FIELD(connectTemplate);
    FIELD(debugTemplate);
    FIELD(pauseMenuTemplate);
    FIELD(tosConfirmTemplate);
    FIELD(bookshelfTemplate);
    FIELD(missionTemplate);
    FIELD(claimRewardTemplate);
    FIELD(rewardedAdHealthTemplate);
    FIELD(dungeonEntryTemplate);
    FIELD(okSprite);
    FIELD(levelCompleteSprite);
    OPERATION(AnyDialogsOpen);
    OPERATION(HasDialog);
    OPERATION(CloseDialog);
}

Ref<DialogController> DialogController::GetInstance() {
    auto screen = GameScreen::Instance();
    return screen ? screen->dialogController : nullptr;
}

void DialogController::Register(DialogType type, Ref<Dialog> dialog) {
    auto registry = GetInstance();
    if (!registry) return;
    // A living dialog is replaced directly here, because DialogOpened would turn the new one away
    // while the old one is not hiding.
    if (registry->HasDialog(type))
        registry->currentDialogs[type] = dialog;
    else
        registry->DialogOpened(type, dialog);
}

bool DialogController::Deregister(DialogType type) {
    auto registry = GetInstance();
    return registry && registry->CloseDialog(type);
}

void DialogController::DialogOpened(DialogType type, Ref<Dialog> dialog) {
    // The first dialog of a type keeps its place while it lives and is not hiding. One on its way
    // out gives way, so its successor can register before it is gone.
    if (auto open = GetOpenDialog(type); open && !open->IsHiding()) return;
    currentDialogs[type] = dialog;
}

bool DialogController::DialogClosed(DialogType type) { return currentDialogs.erase(type) > 0; }

bool DialogController::CloseDialog(DialogType type) {
    if (type == DialogType::PauseMenu) LOG_INFO("[BACK][TRACE] CloseDialog(PauseMenu) called.");
    if (!currentDialogs.contains(type)) return false;
    // Taken before the entry is erased, since Hide still needs it. An entry whose dialog is
    // already gone is cleared too, but the answer is then false.
    auto dialog = GetOpenDialog(type);
    bool lives = bool(dialog);
    DialogClosed(type);  // first: the hide action may open the next of its kind
    if (lives) dialog->Hide();
    return lives;
}

Ref<Dialog> DialogController::GetOpenDialog(DialogType type) const {
    auto entry = currentDialogs.find(type);
    return entry == currentDialogs.end() ? nullptr : entry->second;
}

bool DialogController::HasDialog(DialogType type) const { return bool(GetOpenDialog(type)); }

bool DialogController::AnyDialogsOpen() const {
    // Entries left behind by dialogs that are gone do not count as open.
    return std::ranges::any_of(currentDialogs, [](auto& entry) { return bool(entry.second); });
}

void DialogController::EnableListenForBackButton(bool isEnabled) {
    // Reaches only the dialogs registered at this moment; one that opens later keeps its own
    // setting.
    for (auto& [type, dialog] : currentDialogs)
        if (dialog) dialog->answersBackKey = isEnabled;
}

// The hide action of a dialog that is yet to be made. By the time it runs the registry may be gone, or hold
// another dialog of this kind.
DialogController::Action DialogController::Closing(DialogType type, std::shared_ptr<Ref<Dialog>> dialog,
                                                   Action onHide) {
    return [=, self = Ref<DialogController>(this)] {
        // Removes the entry only if it still holds this very dialog. After CloseDialog the entry
        // is already erased, and a successor that took its place must stay. The caller's action
        // runs in either case, even without a registry.
        if (self && self->GetOpenDialog(type) == *dialog) self->DialogClosed(type);
        if (onHide) onHide();
    };
}

Ref<Dialog> DialogController::ShowDialogBox(const std::string& title, const std::string& message,
                                            std::shared_ptr<Sprite> icon,
                                            std::vector<DialogButtonGroup> buttons, Action onHide,
                                            Action onFailure, bool hideOnClick) {
    return DoShowDialogBoxUsingStandardDialog(DialogType::DialogBox, true, title, message, icon,
                                              std::move(buttons), onHide, onFailure, hideOnClick);
}

Ref<Dialog> DialogController::DoShowDialogBoxUsingStandardDialog(
    DialogType type, bool addToQueue, const std::string& title, const std::string& message,
    std::shared_ptr<Sprite> icon, std::vector<DialogButtonGroup> buttons, Action onHide, Action onFailure,
    bool hideOnClick) {
    // Checked before anything is built, so a failure calls onFailure alone and never onHide.
    if (buttons.empty() || !Resources::Load<Template>(dialogBoxTemplate)) {
        ChannelLogger::LogChannel("info", LogSeverity::Error, "A dialog box needs its template and a button");
        if (onFailure) onFailure();
        return {};
    }
    // Shared by the show and hide callbacks, because the dialog does not exist yet: showing fills
    // it in, and hiding compares it with the registry.
    auto box = std::make_shared<Ref<Dialog>>();
    DialogRequest request{
        .templateName = dialogBoxTemplate, .title = title, .message = message, .icon = icon};
    NotificationDialogBox::NotificationDataExtra extra;
    for (auto& button : buttons) {
        // Only the button's action is moved out; its colour and sprite are still read below. Both
        // lists are filled in step, so an index means the same button in each.
        request.buttons.push_back({button.name, button.text, std::move(button.eve), {}});
        extra.buttonColors.push_back(button.color);
        extra.buttonSprites.push_back(button.sprite);
    }
    extra.showCallback = [=, self = Ref<DialogController>(this)](Dialog& shown) {
        *box = &shown;
        // Registered when shown and not when requested, as a queued box may have to wait. The
        // reference to the controller is tested because it may be gone by then.
        if (self) self->DialogOpened(type, &shown);
    };
    request.hideAction = Closing(type, box, std::move(onHide));
    request.hideOnClick = hideOnClick;
    request.queued = addToQueue;
    request.record = std::move(extra);
    return Dialogs::Show(std::move(request));
}
