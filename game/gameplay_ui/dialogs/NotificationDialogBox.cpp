/*
 * Applies the extra data of a request to a standard box as it shows: colours, sprites and labels
 * for the buttons, then links in the message, then the caller's callback. A box whose request
 * carries no such data is left as it is.
 */
#include "game/gameplay_ui/dialogs/NotificationDialogBox.h"

#include "engine/services/Application.h"
#include "engine/ui/Button.h"
#include "engine/ui/Text.h"
#include "game/gameplay_ui/dialogs/DialogButton.h"

REFLECT(NotificationDialogBox) {}

namespace {
// Opens the address of the link that is tapped in the text on its object.
class LinkOpener : public Component, public PointerClick {
    void OnPointerClick(const PointerEvent& event) override {
        if (auto address = GetComponent<Text>()->LinkAt(event.position)) Application::OpenLink(*address);
    }
};
}  // namespace

void NotificationDialogBox::OnShowNotification(Dialog& dialog) {
    auto extra = dialog.Record<NotificationDataExtra>();
    if (!extra) return;
    auto& wanted = dialog.Request().buttons;
    // Only buttons that are both asked for and present in the box are dressed.
    for (size_t i = 0; i < std::min(wanted.size(), dialog.buttons.size()); i++) {
        auto button = dialog.buttons[i]->GetComponent<DialogButton>();
        // The lists of colours and sprites may be shorter than the list of buttons; a button past
        // their end keeps its look.
        if (i < extra->buttonColors.size()) button->SetBackingColor(extra->buttonColors[i]);
        if (i < extra->buttonSprites.size()) button->SetButtonSprite(extra->buttonSprites[i]);
        button->SetButtonText(wanted[i].label);
    }
    if (dialog.message && dialog.message->text.Get().find("</link>") != std::string::npos) {
        // The text takes the pointer only if it holds a link, as LinkOpener needs the tap to reach
        // it.
        dialog.message->catchesPointer = true;
        dialog.message->object.AddComponent<LinkOpener>();
    }
    if (extra->showCallback) extra->showCallback(dialog);
    SetupPointerEnterVisual(false);
}
