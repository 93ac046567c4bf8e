/*
 * Keeps one tool's button in step with the player's data. Refresh works out from the blueprints
 * held and the tool's stored state whether it is found or still waiting to be drawn, then sets
 * picture, colours, activity and outline from that. The alert it leaves behind steers the rest:
 * Blink flashes the icon while it is set, and Press opens the sketchbook instead of toggling the
 * tool. A finished forced drawing leads back into Refresh.
 */
#include "game/gameplay_ui/hud/ToolButton.h"

#include <algorithm>

#include "engine/core/Loop.h"
#include "engine/render/Texture.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "game/drawing/DrawingManager.h"
#include "game/drawing/DrawnPicture.h"
#include "game/foundation/Constants.h"
#include "game/gameplay_ui/GamePlayController.h"
#include "game/gameplay_ui/hud/ToolPanel.h"
#include "game/hero/Player.h"
#include "game/level/collectibles/CollectBlueprint.h"
#include "game/playerdata/DrawingData.h"
#include "game/playerdata/PlayerData.h"
#include "game/sketchbook/SketchbookController.h"

REFLECT(ToolButton) {
    FIELD(type);
    FIELD(disabledColor);
    FIELD(button);
    FIELD(background);
    FIELD(icon);
    FIELD(selected);
}

void ToolButton::OnStart() {
    if (button) button->clicked.Subscribe(this, [this] { Press(); });
    Interval(0.5f).Subscribe(this, [this] { Blink(); });
}

void ToolButton::Press() {
    if (isAlert.Get()) {
        auto sketchbook = SketchbookController::Instance();
        if (!sketchbook) return;
        return sketchbook->CreateNewDrawing(Constants::GetSketchbookDrawingType(type), false, true,
                                            [self = Ref<ToolButton>(this)] {
                                                if (self) self->OnFinishedForceDrawing();
                                            });
    }
    if (DrawingManager::instance) DrawingManager::instance->ToggleTool(type);
    // The hand is read after ToggleTool, so a press that put the tool away hands the panel
    // nullptr.
    if (toolPanel) toolPanel->SetTool(IsInHand() ? Ref<ToolButton>(this) : nullptr);
}

void ToolButton::OnFinishedForceDrawing() {
    Refresh();
    if (auto game = GamePlayController::Instance()) game->ShowGameUI();
}

void ToolButton::Refresh() {
    if (!button || !icon || type == ToolType::None) return;
    bool hasBlueprint = std::ranges::count(CollectBlueprint::GetBlueprintsPlayerHas(),
                                           Constants::GetSketchbookDrawingType(type)) > 0;
    // The comparison is strict: a tool whose state is just Has is not found here, and with its
    // blueprint held it raises the alert.
    bool found = PlayerData::Exists() && PlayerData::Instance().HasTool(type) > LoadoutState::Has;
    isAlert = hasBlueprint && !found;
    ShowDrawing();
    Enable(found, hasBlueprint);
    if (!hasBlueprint && IsInHand() && DrawingManager::instance) DrawingManager::instance->ToggleTool(type);
    if (selected) selected->object.SetActive(IsInHand());
}

// On a button, the lines of a whole page would be hairs.
static std::shared_ptr<Sprite> IconOfDrawing(const Texture& page) {
    constexpr float BOLDER = 4.5f;
    auto cut = DrawnPicture::CutOutOfPage(page, BOLDER);
    return cut ? Sprite::Create(cut) : nullptr;
}

void ToolButton::ShowDrawing() {
    auto kind = Constants::GetSketchbookDrawingType(type);
    std::shared_ptr<DrawingData> drawing;
    bool drawn = PlayerData::Exists() && PlayerData::Instance().GetSelectedData(kind, drawing);
    auto picture = drawn ? drawing->GetSprite() : nullptr;
    // Cutting the drawing out of its page is skipped while the sprite is the same one. A null
    // picture never stops here, so the stock sprite is set again each time.
    if (picture && picture == shownDrawing) return;
    shownDrawing = picture;
    auto bold = picture ? IconOfDrawing(*picture->texture) : nullptr;
    icon->sprite = bold ? bold : Constants::GetSprite(kind);
}

void ToolButton::Enable(bool found, bool hasBlueprint) {
    button->SetEnabled(found || hasBlueprint);
    icon->color = found ? Color::White : disabledColor;
    if (background) background->color = found ? Color::White : disabledColor;
    // A blueprint makes the button appear, but being found only keeps it as it was. With found
    // true and no blueprint, a visible button stays and a hidden one stays hidden; with neither it
    // is hidden.
    object.SetActive(hasBlueprint || (found && object.IsActiveSelf()));
}

void ToolButton::Blink() {
    if (!isAlert.Get() || !icon) return;
    // The current colour is the only memory of the blink's phase: disabledColor turns red, and
    // anything else turns back to disabledColor. Enable puts the proper colour back on the next
    // Refresh.
    icon->color = Color(icon->color) == disabledColor ? Color::Red : disabledColor;
    Tween::Punch(&icon->object, {0.15f, 0.15f, 0}, 0.5f);
}

bool ToolButton::IsUsable() const { return button && button->IsEnabled(); }

bool ToolButton::IsInHand() const { return Player::instance && Player::instance->toolInHand == type; }
