/*
 * Starts the tour once the player has spawned and no menu or hub editing is in the way. The edit
 * button is hidden before the flight and comes back when the last point is passed.
 */
#include "game/appflow/cutscenes/HubCameraPath.h"

#include "engine/ui/Overlays.h"
#include "game/backend/PlayerTitleData.h"
#include "game/foundation/Constants.h"
#include "game/hero/Player.h"
#include "game/menus/hub/HubEditController.h"

REFLECT(HubCameraPath) { BASE(CameraPath); }

void HubCameraPath::OnStart() {
    CameraPath::OnStart();
    Player::WaitFor(
        [this] { Player::instance->playerSpawned.OnceTrue(this, [this] { TriggerFlythrough(); }); }, this);
}

static bool IsPlayerInAMenu() { return Overlays::CoverWorld() || HubEditController::IsEditing(); }

void HubCameraPath::TriggerFlythrough() {
    if (IsPlayerInAMenu()) {  // the letterbox would lie over it, and the tour go by unseen
        EveryFrame().Where([] { return !IsPlayerInAMenu(); }).Once(this, [this] { TriggerFlythrough(); });
        return;
    }
    auto& values = PlayerTitleData::Instance();
    auto seen = values.TryGetPlayerTitleData(Constants::TitleDataKey_SeenHubFlythrough);
    // A missing value or False lets the tour run. The mark is written before take-off, so a tour
    // that is broken off does not come back.
    if (seen && seen != Constants::False) return;
    values.AddOrUpdatePlayerTitleData(Constants::TitleDataKey_SeenHubFlythrough, Constants::True);
    if (auto editor = HubEditController::Instance()) editor->HideEditButton();
    CameraPath::TriggerFlythrough();
}

void HubCameraPath::FlyToPoint() {
    CameraPath::FlyToPoint();
    // Asked after the base class has had its turn, so the button returns only when no point is
    // left.
    if (auto editor = HubEditController::Instance(); editor && IsPastLastPoint()) editor->ShowEditButton();
}
