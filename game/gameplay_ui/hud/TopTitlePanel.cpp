/*
 * Shows the title strip and, when widest is above 0, refits its width on each change of the title.
 */
#include "game/gameplay_ui/hud/TopTitlePanel.h"

#include <algorithm>

#include "engine/core/SceneObject.h"
#include "engine/ui/Rectangle.h"
#include "engine/ui/Text.h"
#include "game/foundation/ChannelLogger.h"
#include "game/menus/widgets/TextController.h"

REFLECT(TopTitlePanel) {
    BASE(HideableUI);
    FIELD(textController);
    FIELD(widest);
}

void TopTitlePanel::OnCreate() {
    BindUIElement();
    if (!textController)
        ChannelLogger::LogChannel("info", LogSeverity::Error, "TopTitlePanel textController is not set");
}

void TopTitlePanel::OnStart() {
    HideableUI::OnStart();
    if (textController && widest > 0) textController->titleStr.Subscribe(this, [this] { FitToWords(); });
}

void TopTitlePanel::FitToWords() {
    constexpr float MARGINS = 70;
    Rectangle& strip = *GetComponent<Rectangle>();
    // Widening first lets each title be measured from the same starting width, not the one the
    // last title left. With widest at 600, words 400 wide give 470, and words 580 wide are held to
    // 600.
    strip.SetSize({widest, strip.Height()});
    strip.SetSize({std::min(textController->text->RenderedWidth() + MARGINS, widest), strip.Height()});
}
