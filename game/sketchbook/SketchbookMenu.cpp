// The book itself: its spreads and tabs, and how it opens and turns.

#include "game/sketchbook/SketchbookMenu.h"

#include <algorithm>

#include "engine/core/Template.h"
#include "engine/ui/AnimatedElement.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "game/appflow/GameScreen.h"
#include "game/audio/FMODController.h"
#include "game/foundation/ChannelLogger.h"
#include "game/foundation/Constants.h"
#include "game/foundation/Enumerations.h"
#include "game/gameplay_ui/GamePlayController.h"
#include "game/gameplay_ui/hud/TopTitlePanel.h"
#include "game/level/collectibles/CollectBlueprint.h"
#include "game/menus/widgets/TextController.h"
#include "game/playerdata/CurrencyManager.h"
#include "game/playerdata/DrawingData.h"
#include "game/playerdata/PlayerData.h"
#include "game/sketchbook/SketchbookButton.h"
#include "game/sketchbook/SketchbookButtonController.h"
#include "game/sketchbook/SketchbookParts.h"
#include "game/sketchbook/grid/BlueprintGridEntry.h"
#include "game/sketchbook/spreads/BlueprintTabController.h"
#include "game/sketchbook/spreads/SketchbookSpreadBlueprint.h"
#include "game/sketchbook/spreads/SketchbookTab.h"
#include "game/sketchbook/spreads/TurningPage.h"

// Builds the sketchbook from templates, keeps one spread open and turns between spreads. Awakening
// creates the spreads, listens to the player's data and only then starts the login; the start adds
// the tabs. Requests to turn to another spread meet in TurnTo, which sets the open spread and the
// direction and then refreshes. A refresh swaps the spreads at once in a closed book and behind a
// turning leaf in an open one. Title, tabs and sketch controls are set from the open spread
// whenever it is shown.
REFLECT(SketchbookMenu::TabInfo) {
    FIELD(type);
    FIELD(position);
}

// The list of spreads, the tabs by type and the open spread are not among these fields, since they
// are built at run time from the templates and types listed here.
REFLECT(SketchbookMenu) {
    FIELD(uiElement);
    FIELD(titleText);
    FIELD(topTitlePanel);
    FIELD(HasSettings);
    FIELD(spreadTemplates);
    FIELD(includedTabTypes);
    FIELD(includedBlueprintTypes);
    FIELD(spreadContainer);
    FIELD(spreadCoverLeft);
    FIELD(spreadCoverRight);
    FIELD(pageTurnAnimator);
    FIELD(menuTab);
    FIELD(menuTabPlaceholder);
    FIELD(includedTabInfo);
    FIELD(TabsContainer);
    FIELD(leftTabs);
    FIELD(rightTabsInactive);
    FIELD(rightTabsActive);
    FIELD(blueprintTabController);
    FIELD(sketchControls);
    FIELD(uibSketchTabs);
    FIELD(previousPageButton);
    FIELD(nextPageButton);
    FIELD(editSketchButton);
    FIELD(copySketchButton);
    FIELD(eraseSketchButton);
    FIELD(copySketchButtonNormal);
    FIELD(copySketchButtonCopy);
    FIELD(focusedPicture);
    FIELD(noPicture);
    FIELD(focusedName);
    OPERATION(isSketchbookActive);
    OPERATION(ToggleMenu);
    OPERATION(CloseSketchbook);
    OPERATION(NextPage);
    OPERATION(PreviousPage);
    OPERATION(OnClickEditSketchButton);
    OPERATION(OnClickDeleteSketchButton);
    OPERATION(OnClickCopySketchButton);
    OPERATION(NextScroll);
    OPERATION(PreviousScroll);
}

// Building.

void SketchbookMenu::OnSingletonAwake() {
    for (auto& spreadTemplate : spreadTemplates)
        if (spreadTemplate && spreadContainer) SetupSpreadTemplates(*spreadTemplate);
    // The book opens at the first spread that was really created, which need not come from the
    // first template.
    if (!spreads.empty()) activeSpread = spreads.front();
    ListenToPlayerData();
    // Comes last: a drawing announced earlier would find no listener, or no page to go to.
    PlayerData::Instance().StartDefaultLogin();
}

void SketchbookMenu::ListenToPlayerData() {
    auto& player = PlayerData::Instance();
    player.drawingAdded.Subscribe(this, [this](const std::shared_ptr<DrawingData>& drawing) {
        AddDrawing(drawing);
        RefreshDrawing(drawing);
    });
    // Only turns to the market; a closed book stays closed and shows it when it is next opened.
    player.currencyManager->marketWanted.Subscribe(this, [this] { TabToPage(SketchbookTabType::Market); });
}

// An ordinary template gives one spread. One with SketchbookSpreadBlueprint gives a spread for
// each included type, so two included types make two spreads. They follow the order of the
// enumeration, not that of includedBlueprintTypes.
void SketchbookMenu::SetupSpreadTemplates(const Template& spreadTemplate) {
    if (!spreadTemplate.Original().GetComponent<SketchbookSpreadBlueprint>()) {
        if (auto spread = CreateNewSpread(spreadTemplate)) spread->SetupPages();
        return;
    }
    for (auto type : EnumValues<BlueprintType>()) {
        if (type == BlueprintType::None || std::ranges::count(includedBlueprintTypes, type) == 0) continue;
        if (auto spread = CreateNewSpread(spreadTemplate))
            spread->GetComponent<SketchbookSpreadBlueprint>()->SetType(type);
    }
}

Ref<SketchbookSpread> SketchbookMenu::CreateNewSpread(const Template& spreadTemplate) {
    auto original = spreadTemplate.Original().GetComponent<SketchbookSpread>();
    // Checked on the original, so that a spread the book leaves out is never instantiated. Callers
    // must expect an empty result.
    if (!original || std::ranges::count(includedTabTypes, original->tabType) == 0) return {};
    auto spread = spreadTemplate.Instantiate(spreadContainer)->GetComponent<SketchbookSpread>();
    // Stays off until it is the open one; otherwise new spreads would lie on top of each other.
    spread->object.SetActive(false);
    spreads.push_back(spread);
    return spread;
}

void SketchbookMenu::OnStart() {
    if (!activeSpread)
        return ChannelLogger::LogChannel("info", LogSeverity::Error, "Sketchbook Check page setup.");
    // A type listed twice gets one tab, at the position of its first entry, because CreateTab
    // gives nothing for the second.
    for (int i = 0; i < int(includedTabInfo.size()); i++)
        if (auto tab = CreateTab(includedTabInfo[i].type, i, TabsContainer))
            tab->transform.SetLocalPosition(includedTabInfo[i].position);
    for (auto& tab : uibSketchTabs)
        tab->GetComponent<Button>()->clicked.Subscribe(this, [this, tab] { OnClickSketchButton(tab); });
    RefreshSketchbookUI();
    SetupPointerEnterVisual(true);
}

// Makes at most one tab for a type and gives an empty reference when there is one already, when
// the template is not set or when it has no SketchbookTab.
Ref<SketchbookTab> SketchbookMenu::CreateTab(SketchbookTabType type, int index, Ref<SceneObject> parent) {
    auto tab =
        menuTab && !HasTab(type) ? ComponentOrDestroy<SketchbookTab>(menuTab->Instantiate(parent)) : nullptr;
    if (!tab) return {};
    includedTabs[type] = tab;
    tab->SetType(type, index, tab);
    return tab;
}

// A missing type gives the size of the list: among three types the second gives 1 and an unknown
// one 3. Callers compare with the size before they use the index.
static int TabIndexIn(const std::vector<SketchbookTabType>& types, SketchbookTabType type) {
    return int(std::ranges::find(types, type) - types.begin());
}

void SketchbookMenu::SetupTab(SketchbookTabType type) {
    int index = TabIndexIn(includedTabTypes, type);
    if (!rightTabsInactive || index == int(includedTabTypes.size())) return;
    // A new tab starts in the column for spreads still to come; SetTabLocationBasedOnActive moves
    // it later.
    auto tab = CreateTab(type, index, &rightTabsInactive->object);
    // Each column gets a placeholder for this index. When the type had a tab already, none are
    // added a second time.
    for (auto& column : {leftTabs, rightTabsActive, rightTabsInactive})
        if (tab && column) SetPlaceholder(index, tab, column->object);
}

void SketchbookMenu::SetPlaceholder(int index, Ref<SketchbookTabBase> tab, SceneObject& column) {
    if (!menuTabPlaceholder)
        return ChannelLogger::LogChannel("info", LogSeverity::Error, "menuTabPlaceholder is not set");
    if (auto placeholder =
            ComponentOrDestroy<SketchbookTabPlaceholder>(menuTabPlaceholder->Instantiate(&column)))
        placeholder->SetType(includedTabTypes[index], index, tab);
}

// The tabs of the spreads that are turned over lie on the left.
void SketchbookMenu::SetTabLocationBasedOnActive(SketchbookTabType type) {
    if (!HasTab(type) || !activeSpread) return;
    int own = TabIndexIn(includedTabTypes, type), open = TabIndexIn(includedTabTypes, activeSpread->tabType);
    // With the open spread's type at index 2, tabs 0 and 1 go left, tab 2 goes to the active
    // column and tab 3 to the inactive one.
    auto column = own < open ? leftTabs : own > open ? rightTabsInactive : rightTabsActive;
    if (!column || own == int(includedTabTypes.size())) return;
    includedTabs[type]->object.SetParent(&column->object, false);
    includedTabs[type]->Refresh();
}

// Opening and closing.

bool SketchbookMenu::isSketchbookActive() const { return uiElement && uiElement->IsVisible(); }

void SketchbookMenu::ToggleActive(bool active) {
    // True from opening to closing, in spite of the name.
    sketchbookClosing = active;
    // Runs both ways, so that a copy begun before closing is not still waiting at the next
    // opening.
    SetCopyMode(false);
    if (!active) {
        uiElement->Hide();
        if (topTitlePanel) topTitlePanel->Hide();
        return;
    }
    uiElement->Show();
    if (topTitlePanel) topTitlePanel->Show();
    ShowSketchTabs();
    if (auto sketches = SketchesSpread()) ShowSketches(sketches->currentSketchDrawingType);
    // The sketches were refreshed just above, even if another spread is open, so only a different
    // spread needs its own refresh.
    if (activeSpread && activeSpread != Ref<SketchbookSpread>(SketchesSpread())) activeSpread->Refresh();
    if (auto level = GamePlayController::Instance()) level->HideTopRightPanel(true);
    disablePauseTemp = true;
    if (focusedGridEntry) Selection::Select(&focusedGridEntry->object);  // the keys start there
}

// Heroes may always be drawn. Everything else needs its blueprint, or a first drawing from the village.
void SketchbookMenu::ShowSketchTabs() {
    auto owned = CollectBlueprint::GetBlueprintsPlayerHas();
    for (auto& tab : uibSketchTabs)
        SetShown(tab, tab->type == BlueprintType::Rararadi ||
                          std::ranges::count(owned, tab->sketchDrawingType) > 0 ||
                          PlayerData::Instance().HasADrawingOfType(tab->sketchDrawingType));
}

void SketchbookMenu::ToggleMenu() {
    auto screen = GameScreen::Instance();
    if (!screen) return;
    // The order of these checks matters. An open book is closed first and leaves disablePauseTemp
    // alone, so the flag set at opening still holds for the next call, which uses it up on the
    // display's button. After that the call pauses as usual.
    if (isSketchbookActive()) return screen->HidePauseMenu();
    if (!disablePauseTemp) return screen->ShowPauseMenu(false, false);
    disablePauseTemp = false;
    auto level = GamePlayController::Instance();
    if (level && level->topRightPanelController) level->topRightPanelController->sketchbookButton->Toggle();
}

void SketchbookMenu::CloseSketchbook() {
    if (auto screen = GameScreen::Instance()) screen->HidePauseMenu();
}

// Without a game screen the book is opened directly, and both arguments have no effect.
void SketchbookMenu::ShowPauseMenu(bool showSketchbookButton, bool justPauseGame) {
    if (auto screen = GameScreen::Instance())
        screen->ShowPauseMenu(showSketchbookButton, justPauseGame);
    else if (auto book = Instance())
        book->ToggleActive(true);
}

// Turning pages.

template <class Spread, class Test>
static Ref<Spread> FirstSpread(const std::vector<Ref<SketchbookSpread>>& spreads, Test test) {
    // Searches in the book's order and takes the first spread that is of the wanted class and
    // passes the test; the result is empty if there is none.
    for (auto& spread : spreads)
        if (auto* found = dynamic_cast<Spread*>(spread.Get()); found && test(*found)) return found;
    return {};
}

Ref<SketchbookSpreadBlueprintBeta> SketchbookMenu::SketchesSpread() const {
    return FirstSpread<SketchbookSpreadBlueprintBeta>(spreads, [](auto&) { return true; });
}

// Gives the number of spreads when the open one is not in the list.
int SketchbookMenu::ActiveSpreadIndex() const {
    return int(std::ranges::find(spreads, activeSpread) - spreads.begin());
}

void SketchbookMenu::NextPage() {
    // With four spreads, index 3 gives 4, which is logged, and the book stays where it is.
    int next = ActiveSpreadIndex() + 1;
    if (next < int(spreads.size())) return TurnTo(spreads[next]);
    ChannelLogger::LogChannel("info", LogSeverity::Error,
                              "Next page ({0}) is out of bounds. Check page setup. Current page = {1}", next,
                              activeSpread->object.name);
}

void SketchbookMenu::PreviousPage() {
    int previous = ActiveSpreadIndex() - 1;
    if (previous >= 0) return TurnTo(spreads[previous]);
    ChannelLogger::LogChannel("info", LogSeverity::Error,
                              "Previous page ({0}) is out of bounds. Check page setup. Current page = {1}",
                              previous, activeSpread->object.name);
}

// Changes only which spread counts as open. Nothing on screen follows until RefreshSketchbookUI
// runs.
void SketchbookMenu::TurnPage(int pageIndex) {
    if (pageIndex < 0 || pageIndex >= int(spreads.size()))
        return ChannelLogger::LogChannel("info", LogSeverity::Error,
                                         "Next page does not exist! Check page set up.");
    activeSpread = spreads[pageIndex];
}

// None: the open one stays.
void SketchbookMenu::TurnTo(Ref<SketchbookSpread> spread) {
    // Must be read before the open spread changes, as the direction comes from comparing the two:
    // from 1 to 3 turns right, from 3 to 1 left. Turning to the same spread counts as left.
    int before = ActiveSpreadIndex();
    if (spread) activeSpread = spread;
    turnRight = before < ActiveSpreadIndex();
    RefreshSketchbookUI();
}

// When no spread has this tab, TurnTo gets an empty reference, keeps the open spread and still
// refreshes.
void SketchbookMenu::TabToPage(SketchbookTabType tabType) {
    // Several may share a tab, such as the inks for heroes and those for tools.
    if (activeSpread && activeSpread->tabType == tabType) return TurnTo(activeSpread);
    TurnTo(FirstSpread<SketchbookSpread>(spreads, [&](auto& spread) { return spread.tabType == tabType; }));
}

void SketchbookMenu::TabToPage(BlueprintType type) {
    auto sketches = FirstSpread<SketchbookSpreadBlueprintBeta>(
        spreads, [&](auto& spread) { return std::ranges::count(spread.blueprintTypes, type) > 0; });
    // Sketches go before enhancements. TabToEnhancements has already turned the page when it gives
    // true, and a second TurnTo would start another leaf and lose the direction.
    if (sketches || !TabToEnhancements(type)) TurnTo(sketches);
}

bool SketchbookMenu::TabToEnhancements(BlueprintType type) {
    auto spread =
        FirstSpread<SketchbookSpreadBlueprint>(spreads, [&](auto& one) { return one.blueprintType == type; });
    if (spread) TurnTo(spread);
    return bool(spread);
}

void SketchbookMenu::SetPageTurnTrigger(bool right) {
    if (pageTurnAnimator) pageTurnAnimator->SetTrigger(right ? pageTurnRightTrigger : pageTurnLeftTrigger);
    PlaySound(AudioReference::UI_TurnPage);
}

// The covers fade in and the leaf turns at once, hide runs after 0.25 seconds, and show runs at
// 0.5 seconds while the covers fade out. So hide has to do its work on the old page and show on
// the new one, both under blank paper at first.
void SketchbookMenu::TurnLeaf(bool right, Owner owner, std::function<void()> hide,
                              std::function<void()> show) {
    static constexpr float STEP = 0.25f;
    auto cover = [this](bool covered) {
        for (auto& one : {spreadCoverLeft, spreadCoverRight})
            if (one) one->Fade(covered, STEP);
    };
    cover(true);
    SetPageTurnTrigger(right);
    After(STEP, ClockKind::Real).Subscribe(owner, std::move(hide));
    // The lambda is copied, because this method has returned long before the timer fires. It is
    // subscribed for the book and not for the caller's owner, as the covers belong to the book.
    After(2 * STEP, ClockKind::Real).Subscribe(this, [cover] { cover(false); });
    After(2 * STEP, ClockKind::Real).Subscribe(owner, std::move(show));
}

void SketchbookMenu::RefreshSketchbookUI() {
    if (!activeSpread) return;
    if (!isSketchbookActive()) {  // nobody would see it
        HideOtherSpreads();
        return ShowActiveSpread();
    }
    // Both steps read activeSpread when they run, not now. If the player turns again within the
    // half second, the earlier steps already work with the newer spread.
    TurnLeaf(
        turnRight, this, [this] { HideOtherSpreads(); }, [this] { ShowActiveSpread(); });
}

void SketchbookMenu::HideOtherSpreads() {
    for (auto& spread : spreads)
        if (spread != activeSpread) spread->object.SetActive(false);
    // The sketch controls leave together with their page, under the covers. Leaving the sketches
    // also ends copying, since its target could no longer be tapped.
    if (activeSpread != Ref<SketchbookSpread>(SketchesSpread())) {
        SetShown(sketchControls, false);
        SetCopyMode(false);
    }
}

// Needs an open spread; RefreshSketchbookUI checks that before it gets here.
void SketchbookMenu::ShowActiveSpread() {
    activeSpread->Select();
    if (blueprintTabController) blueprintTabController->SetTabActive(*activeSpread);
    SetShown(sketchControls, activeSpread == Ref<SketchbookSpread>(SketchesSpread()));
    SetTabActive(activeSpread->tabType);
    SetTitleDetails();
}

void SketchbookMenu::SetTitleDetails() {
    if (!titleText) return;
    // Taken from the tab and not from the spread, so spreads that share a tab also share title,
    // icon and colour.
    SketchbookTabType type = activeSpread->tabType;
    titleText->SetTitleFromLocalization(Enumerations::TermOf(type));
    titleText->SetIcon(Constants::GetSprite(type));
    if (titleText->iconBackground) titleText->iconBackground->color = Constants::GetTypeBackgroundColor(type);
}

// Marks one tab and clears the others. A type without a tab clears them all.
void SketchbookMenu::SetTabActive(SketchbookTabType tabType) {
    for (auto& [type, tab] : includedTabs) {
        tab->SetActive(type == tabType);
        tab->Refresh();
    }
}

void SketchbookMenu::SetTabActive(Ref<SketchbookTab> tab) {
    if (!tab) return;
    // Marks the tab at once, as an open book would otherwise do so only after the leaf has turned.
    // If no spread has this type, the refresh marks the open spread's tab again.
    SetTabActive(tab->type);
    TabToPage(tab->type);
}

// Drawings of all types share the Sketches tab, so the argument makes no difference. This marks
// the tab but turns no page.
void SketchbookMenu::SetTabActiveBySketchbookDrawingType(SketchbookDrawingType) {
    SetTabActive(SketchbookTabType::Sketches);
}
