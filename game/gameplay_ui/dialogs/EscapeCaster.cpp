/*
 * Ties the back key to this object while it is enabled, through the parent dialog if there is one
 * and otherwise through an in-world overlay that lasts until OnDisable.
 */
#include "game/gameplay_ui/dialogs/EscapeCaster.h"

#include "engine/ui/Dialogs.h"
#include "game/menus/widgets/BackButton.h"

REFLECT(EscapeCaster) {
    FIELD(notification);
    FIELD(callAction);
}

void EscapeCaster::OnEnable() {
    auto answer = [this] { Answer(); };
    if (auto dialog = object.GetComponentInParent<Dialog>())
        dialog->onBackKey = answer;
    else
        overlay = Overlays::Open({.name = object.name, .inWorld = true, .back = answer});
}

void EscapeCaster::Answer() {
    if (auto handler = BackButtonHandler::Instance(); handler && handler->IsHandling) return;
    // One press does one thing: as long as an active notification is there to hide, callAction is
    // not raised.
    if (notification && notification->object.IsActive()) return notification->Hide();
    callAction.Raise();
}
