/*
 * Connects the hub's buttons to the screens they open and picks which of them are offered. OnStart
 * does the wiring; Refresh chooses by the active scene between SetAsHub and SetAsInGame and
 * updates the mission alert. Screens and dialogs are looked up at the moment of a press, so a
 * missing one makes the press do nothing.
 */
#include "game/gameplay_ui/hud/HubPanel.h"

#include "engine/ui/Button.h"
#include "game/appflow/GameScreen.h"
#include "game/foundation/Constants.h"
#include "game/gameplay_ui/DialogController.h"
#include "game/gameplay_ui/GamePlayController.h"
#include "game/level/DungeonManager.h"
#include "game/menus/missions/HubMissionMenu.h"
#include "game/menus/panels/MenuButton.h"
#include "game/services/VersionManager.h"

REFLECT(HubPanel) {
    BASE(HideableUI);
    FIELD(RewardAdPagesButton);
    FIELD(SketchbookButton);
    FIELD(BookShelfButton);
    FIELD(MOTDButton);
    FIELD(MissionButton);
    OPERATION(HideBookshelfDialog);
}

static bool IsInPlayerHub() { return Constants::GetActiveSceneName() == Constants::Scene_PlayerHub; }

static bool OffersPagesForAds() { return VersionManager::Instance().RemoteSettingsRewardAdPagesEnabled; }

static void Offer(const Ref<SceneObject>& button, bool offered) {
    if (button) button->SetActive(offered);
}

void HubPanel::OnStart() {
    MarkInitialized();
    const std::pair<Ref<SceneObject>, void (HubPanel::*)()> actions[] = {
        {BookShelfButton, &HubPanel::OnClickBookShelf},
        {MissionButton, &HubPanel::OnClickMission},
        {SketchbookButton, &HubPanel::OnClickSketchbook}};
    // A holder that is unset or has no Button is passed over; the others still get their action.
    for (auto& [holder, action] : actions)
        if (auto button = holder ? holder->GetComponent<Button>() : nullptr)
            button->clicked.Subscribe(this, std::bind(action, this));
    // Takes the button away at the start; SetAsHub reads the setting again and may offer it later.
    if (!OffersPagesForAds()) Offer(RewardAdPagesButton, false);
    SetupPointerEnterVisual(false);
}

void HubPanel::OnClickBookShelf() { ShowBookshelfDialog(); }

void HubPanel::OnClickSketchbook() {
    if (auto screen = GameScreen::Instance()) screen->ShowSketchbook(true);
}

void HubPanel::OnClickMission() {
    if (auto screen = GameScreen::Instance()) screen->ShowHubMission(true);
}

void HubPanel::ShowBookshelfDialog() {
    if (auto dialogs = DialogController::GetInstance()) dialogs->ShowBookshelfDialog();
}

void HubPanel::HideBookshelfDialog() {
    // Outside the hub scene, this leaves the game's display as it is.
    if (auto game = GamePlayController::Instance(); game && IsInPlayerHub()) game->ShowGameUI();
}

void HubPanel::Refresh(bool totalRefresh) {
    if (IsInPlayerHub())
        SetAsHub();
    else
        SetAsInGame();
    // Ends in Show(), so a total refresh also brings back a panel that was hidden before.
    if (totalRefresh) {
        Hide();
        Show();
    }
    RefreshMissionAlert();
}

void HubPanel::SetAsHub() {
    Offer(BookShelfButton, true);
    Offer(MOTDButton, true);
    if (OffersPagesForAds()) Offer(RewardAdPagesButton, true);
}

void HubPanel::SetAsInGame() {
    for (auto& button : {BookShelfButton, MOTDButton, RewardAdPagesButton}) Offer(button, false);
    // Missions stay on offer in a level, but not in a dungeon.
    if (DungeonManager::IsInDungeon()) Offer(MissionButton, false);
}

void HubPanel::RefreshMissionAlert() {
    auto missions = HubMissionMenu::Instance();
    auto button = MissionButton ? MissionButton->GetComponent<MenuButton>() : nullptr;
    // All three are needed first, so RefreshAlerts() is not run without a badge to carry its
    // answer.
    if (!missions || !button || !button->messageAlert) return;
    button->messageAlert->SetActive(missions->RefreshAlerts());
}
