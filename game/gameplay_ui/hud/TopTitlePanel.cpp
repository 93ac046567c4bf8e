#include "game/gameplay_ui/hud/TopTitlePanel.h"

#include "game/foundation/ChannelLogger.h"
#include "game/menus/widgets/TextController.h"

REFLECT(TopTitlePanel) {
    BASE(HideableUI);
    FIELD(textController);
}

void TopTitlePanel::OnCreate() {
    BindUIElement();
    if (!textController)
        ChannelLogger::LogChannel("info", LogSeverity::Error, "TopTitlePanel textController is not set");
}
