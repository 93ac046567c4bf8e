#include "game/gameplay_ui/dialogs/EscapeCaster.h"

#include "engine/ui/Dialogs.h"
#include "game/menus/widgets/BackButton.h"

REFLECT(EscapeCaster) {
    FIELD(notification);
    FIELD(callAction);
}

void EscapeCaster::OnStart() {
    if (auto dialog = object.GetComponentInParent<Dialog>()) dialog->onBackKey = [this] { Answer(); };
}

void EscapeCaster::Answer() {
    if (auto handler = BackButtonHandler::Instance(); handler && handler->IsHandling) return;
    if (notification && notification->object.IsActive()) return notification->Hide();
    callAction.Raise();
}
