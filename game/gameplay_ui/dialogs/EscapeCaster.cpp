#include "game/gameplay_ui/dialogs/EscapeCaster.h"

#include "engine/input/Input.h"
#include "engine/ui/Dialogs.h"
#include "game/menus/widgets/BackButton.h"

REFLECT(EscapeCaster) {
    FIELD(notification);
    FIELD(callAction);
}

void EscapeCaster::OnFrame() {
    if (!Input::WentDown("Escape") && !Input::WentDown("AC Back")) return;
    if (auto handler = BackButtonHandler::Instance(); handler && handler->IsHandling) return;
    if (notification && notification->object.IsActive()) return notification->Hide();
    callAction.Raise();
}
