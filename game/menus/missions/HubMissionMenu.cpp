/*
 * Runs the missions menu: a strip of quest tiles and a strip of achievement tiles behind two tabs,
 * with alerts for rewards that wait and particles for a claim. A load of data rebuilds both
 * strips, while later quest changes only add missing tiles. ToggleActive starts the show or hide,
 * and Opened reveals the contents once the show has finished. The alerts and the choice of strip
 * both read the status held by the tiles, so the tiles have to be refreshed first.
 */
#include "game/menus/missions/HubMissionMenu.h"

#include <algorithm>

#include "engine/core/Random.h"
#include "engine/core/Template.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/ui/AnimatedElement.h"
#include "engine/ui/Image.h"
#include "engine/ui/ScrollView.h"
#include "game/appflow/GameScreen.h"
#include "game/foundation/ParticleRandomizer.h"
#include "game/foundation/SceneParts.h"
#include "game/gameplay_ui/GamePlayController.h"
#include "game/gameplay_ui/hud/TopTitlePanel.h"
#include "game/menus/missions/AchievementTile.h"
#include "game/menus/panels/VersusController.h"
#include "game/progress/Achievement.h"
#include "game/progress/AchievementManager.h"
#include "game/progress/NPCQuestController.h"
#include "game/services/VersionManager.h"
#include "game/services/prizes/VersusTab.h"
#include "game/sketchbook/spreads/SketchbookTab.h"

REFLECT(HubMissionMenu::Strip) {
    FIELD(tab);
    FIELD(scrollWindow);
    FIELD(content);
}

REFLECT(HubMissionMenu) {
    FIELD(uiElement);
    FIELD(topTitlePanel);
    FIELD(contents);
    FIELD(emptyContent);
    FIELD(missions);
    FIELD(achievements);
    FIELD(activeTabColor);
    FIELD(tilePrefab);
    FIELD(particles);
    FIELD(particleObject);
    FIELD(versusGUIPrefab);
    FIELD(versusTab);
    OPERATION(isHubMissionActive);
    OPERATION(OnClose);
    OPERATION(OnClickMissionTab);
    OPERATION(OnClickAchievementTab);
}

void HubMissionMenu::OnStart() {
    particleObject->SetActive(false);
    // The contents stay off during the animation, until Opened switches them on.
    uiElement->showStarted.Subscribe(this, [this] { contents->SetActive(false); });
    uiElement->showFinished.Subscribe(this, [this] { Opened(); });
    AchievementManager::Instance().dataLoaded.Is(true).Subscribe(this, [this] { DataLoaded(); });
    // Drops the first value of the flag, so only a later load rebuilds the strips from here.
    NPCQuestController::Instance().dataLoaded.Skip(1).Is(true).Subscribe(this, [this] { DataLoaded(); });
    // A quest needs its tile before the menu is opened: the tile lights the display's badge.
    NPCQuestController::Instance().dataChanged.Subscribe(this, [this] { QuestsDataLoaded(); });
    SetupPrizes();
}

void HubMissionMenu::SetupPrizes() {
    if (!VersionManager::RemoteSettingsVersusSystem)
        return SetShown(object.GetComponentInChildren<PrizeButton>(true), false);
    // Looks for an object with the template's name first, so that a second start of the menu does
    // not add another copy.
    if (versusGUIPrefab && !Find::ByName(versusGUIPrefab->Original().name)) versusGUIPrefab->Instantiate();
    // Has to be asked before Instance, which may create the controller. Only one that was there
    // already has its button set up again.
    bool existed = VersusController::Exists();
    auto& prizes = VersusController::Instance();
    if (existed) prizes.ReInitVersusButton();
}

void HubMissionMenu::RefreshVersusTab(bool forceLoggedIn, bool forceLoggedOut) {
    if (VersionManager::RemoteSettingsVersusSystem && versusTab)
        versusTab->Refresh(forceLoggedIn, forceLoggedOut);
}

// A manager that starts anew has other records than the tiles: another player's, after a change of account.
void HubMissionMenu::DataLoaded() {
    for (Strip* strip : {&missions, &achievements})
        for (auto& tile : std::exchange(strip->tiles, {})) tile->object.DestroyNow();
    for (auto& data : AchievementManager::Instance().activeAchievements) AddNewTile(achievements, data->ID);
    QuestsDataLoaded();
    // Achievements come up first only if one waits to be claimed. Opened makes the choice anew,
    // with completed quests going first.
    ShowStrip(CheckIsAnyAchievementCompleted() ? achievements : missions);
}

void HubMissionMenu::QuestsDataLoaded() {
    for (auto& id : NPCQuestController::Instance().AcceptedQuests()) AddNewTile(missions, id);
}

void HubMissionMenu::AddNewTile(Strip& strip, const std::string& goalID) {
    // Each change reports all accepted quests again, so an ID that already has a tile is passed
    // over.
    if (std::ranges::any_of(strip.tiles, [&](auto& tile) { return tile->QuestAchievementId() == goalID; }))
        return;
    auto tile = ComponentOrDestroy<AchievementTile>(tilePrefab->Instantiate(strip.content));
    if (!tile) return;
    // Listed before it is set up, because a Refresh during the set-up makes the menu recount its
    // alerts from this list.
    strip.tiles.push_back(tile);
    // The strip's address tells the kind of goal, so callers must pass one of the two members and
    // never a copy.
    tile->SetQuestOrAchievement(goalID, &strip == &achievements);
}

bool HubMissionMenu::isHubMissionActive() const { return uiElement && uiElement->IsVisible(); }

void HubMissionMenu::ToggleActive(bool active) {
    if (!active) {
        uiElement->Hide();
        if (topTitlePanel) topTitlePanel->Show();
        return;
    }
    AchievementManager::Instance().RefreshAchievements(false);  // a find or a passed stage is no statistic
    uiElement->Show();
    if (topTitlePanel) topTitlePanel->HideInstant();
    if (auto level = GamePlayController::Instance()) level->HideTopRightPanel(true);
    RefreshVersusTab(false, false);
}

void HubMissionMenu::OnClose() {
    if (auto screen = GameScreen::Instance()) screen->HideHubMission();
}

void HubMissionMenu::Opened() {
    // Must come before the refresh below, since an inactive tile skips drawing its texts and
    // rewards.
    contents->SetActive(true);
    SetupPointerEnterVisual(false);
    // Quest tiles normally wait for their changes to settle, so they are refreshed by hand to have
    // the right status when the next line chooses a strip.
    for (auto& tile : missions.tiles) tile->Refresh();
    ShowStrip(CheckIsAnyQuestCompleted() ? missions : achievements);
    RefreshAlerts();
}

void HubMissionMenu::ShowStrip(Strip& chosen) {
    // Comparing addresses leaves exactly one strip enabled; the notice for an empty list follows
    // the chosen strip alone.
    for (Strip* strip : {&missions, &achievements}) ToggleTabContent(*strip, strip == &chosen);
    emptyContent->SetActive(chosen.tiles.empty());
}

void HubMissionMenu::ToggleTabContent(Strip& strip, bool isEnabled) {
    strip.tab->SetSelected(isEnabled);
    if (strip.tab->bgSelect) strip.tab->bgSelect->GetComponent<Image>()->color = activeTabColor;
    strip.scrollWindow->object.SetActive(isEnabled);
    // Tested again because a strip that was just enabled can still be inactive while the contents
    // around it are off.
    if (strip.scrollWindow->object.IsActive()) strip.scrollWindow->SetPosition({0, 1});
}

// Does more than ask: it also sets the tab's alert, so each call brings that sign up to date.
bool HubMissionMenu::CheckIsAnyCompleted(Strip& strip) {
    bool waits = std::ranges::any_of(strip.tiles, [](auto& tile) { return tile->IsCompleted(); });
    SetShown(strip.tab->messageAlert, waits);
    return waits;
}

bool HubMissionMenu::RefreshAlerts() {
    // Both checks run before the "or". Written inside it, a waiting quest would skip the second
    // check and leave the achievement alert out of date.
    bool questWaits = CheckIsAnyQuestCompleted(), achievementWaits = CheckIsAnyAchievementCompleted();
    return questWaits || achievementWaits;
}

void HubMissionMenu::ShowVFX() { StartRoutine(Celebrate(particleObject)); }

// Works through its argument and Instance() instead of the menu's own fields, so nothing after the
// long wait depends on the menu still being there.
Routine HubMissionMenu::Celebrate(Ref<SceneObject> holder) {
    holder->SetActive(true);
    std::vector<Ref<SceneObject>> bursts;
    if (auto menu = Instance())
        for (auto& source : menu->particles) bursts.push_back(source->Instantiate(holder));
    for (auto burst : bursts) {
        burst->SetActive(false);
        if (auto scatter = burst->GetComponent<ParticleRandomizer>()) scatter->RandomizePosition();
        // Spreads the starts over half a second so the bursts do not all go off together. The real
        // clock is needed because game time stands still behind the menu.
        After(Random::Range(0.0f, 0.5f), ClockKind::Real).Subscribe(burst, [burst] {
            burst->SetActive(true);
            if (auto sparks = burst->GetComponent<ParticleSystem>()) sparks->Play();
        });
    }
    // The latest burst starts after 0.5 seconds, which leaves it at least 3.5 seconds to play.
    co_await RealSeconds(4);
    for (auto burst : bursts)
        if (burst) burst->Destroy();
    if (holder) holder->SetActive(false);
}
