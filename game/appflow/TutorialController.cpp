/*
 * Builds a tutorial from page templates, shows it over the world and takes it down again.
 * OnSingletonAwake hides the parts and sets up the listener that ends it all, OnStart builds the
 * pages and sets setup, and Show waits for setup and an uncovered world before ShowNow opens the
 * overlay. Confirm and Cancel publish their action and call Close, which starts the hiding; End
 * follows when the parts have hidden. The page buttons and the breadcrumbs both work through
 * selectedPage, an index into pages that counts from 0.
 */
#include "game/appflow/TutorialController.h"

#include <algorithm>

#include "engine/core/Template.h"
#include "engine/data/Localization.h"
#include "engine/ui/AnimatedElement.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Text.h"
#include "game/appflow/GameScreen.h"
#include "game/appflow/TutorialPage.h"
#include "game/foundation/ChannelLogger.h"
#include "game/foundation/SceneParts.h"
#include "game/gameplay_ui/hud/TopTitlePanel.h"
#include "game/menus/widgets/TextController.h"
#include "game/playerdata/PlayerData.h"

REFLECT(TutorialController) {
    FIELD(pageTemplates);
    FIELD(cancelButton);
    FIELD(confirmButton);
    FIELD(breadcrumbLayout);
    FIELD(pageLayout);
    FIELD(previousPageButton);
    FIELD(nextPageButton);
    FIELD(pageNumberText);
    FIELD(breadcrumb);
    FIELD(uiElements);
    FIELD(topTitlePanel);
    FIELD(defaultTitle);
    FIELD(showOnStart);
    FIELD(pauseTimeOnShow);
    OPERATION(AnyTutorialsOpen);
    AddOperation("ShowTutorialOnGameScreen", static_cast<void (*)(std::shared_ptr<Template>)>(
                                                 &TutorialController::ShowTutorialOnGameScreen));
    OPERATION(Show);
    OPERATION(Close);
}

static void ReportTutorialFault(const std::string& fault) {
    ChannelLogger::LogChannel("info", LogSeverity::Error, "{0}", fault);
}

// A tutorial whose pages aren't built yet doesn't count as open; one that fades does, as long as a
// part is visible.
bool TutorialController::AnyTutorialsOpen() {
    auto tutorial = Instance();
    return tutorial && tutorial->setup &&
           std::ranges::any_of(tutorial->uiElements, [](auto& part) { return part && part->IsVisible(); });
}

Ref<TutorialController> TutorialController::ShowTutorial(const std::shared_ptr<Template>& tutorial,
                                                         Ref<Canvas> canvas) {
    if (tutorial && canvas) return tutorial->Instantiate(&canvas->object)->GetComponent<TutorialController>();
    ReportTutorialFault("A tutorial needs a template and a canvas");
    return {};
}

void TutorialController::ShowTutorialOnGameScreen(std::shared_ptr<Template> tutorial,
                                                  TutorialCompleteAction onceFound) {
    if (!tutorial) return ReportTutorialFault("A tutorial needs a template");
    // The canvas is asked for inside the callback, when there is one. The template is held by
    // value so that it lasts until then.
    GameScreen::WaitForCanvas([tutorial, onceFound] {
        auto made = ShowTutorial(tutorial, GameScreen::Instance()->canvas);
        // Called even if nothing could be made, so onceFound has to check what it gets.
        if (onceFound)
            onceFound(made);
        else if (made)
            made->Show();
    });
}

void TutorialController::ShowTutorialOnGameScreen(std::shared_ptr<Template> tutorial) {
    // A missing template passes on to the other overload, which reports it.
    if (tutorial && PlayerData::Instance().IsTutorialAlreadySeen(tutorial->Original().name)) return;
    ShowTutorialOnGameScreen(std::move(tutorial), nullptr);
}

void TutorialController::OnSingletonAwake() {
    showConfirmButton.Subscribe(this, [this](bool shown) { SetShown(confirmButton, shown); });
    if (topTitlePanel)
        topTitlePanel->textController->defaultLocalizationString = defaultTitle;
    else
        ReportTutorialFault("Tutorial top title panel not hooked up " + object.name);

    std::vector<Stream<Nothing>> hidden;
    for (auto& part : uiElements) {
        hidden.push_back(part->hideFinished);
        part->Hide(true);  // now, or an empty card would flash up
    }
    // The hiding above is instant and doesn't signal an end, so only a later Close leads to End.
    Stream<Nothing>::CombineAll(hidden).Once(this, [this] { End(); });
}

void TutorialController::OnStart() {
    if (Instance().Get() != this) return;  // another one is open
    auto bind = [this](Ref<Button> button, void (TutorialController::*deed)()) {
        if (button) button->clicked.Subscribe(this, [this, deed] { (this->*deed)(); });
    };
    bind(cancelButton, &TutorialController::Cancel);
    bind(confirmButton, &TutorialController::Confirm);
    bind(previousPageButton, &TutorialController::PreviousPage);
    bind(nextPageButton, &TutorialController::NextPage);
    for (auto& source : pageTemplates)
        if (source) AddPage(*source);
    // Comes after the pages are built, because the text also gives their count.
    selectedPage.Subscribe(this, [this](int page) { SetPageNumber(page); });
    // Releases a Show that was called before the pages existed.
    setup = true;
    SetupPointerEnterVisual(true);
    if (showOnStart) Show();
}

void TutorialController::AddPage(const Template& source) {
    auto page = source.Instantiate(pageLayout)->GetComponent<TutorialPage>();
    pages.push_back(page);
    // The page is in the list by now, so the names count from 1: the page at index 0 is
    // TutorialPage_1.
    page->object.name = Format("TutorialPage_{0}", pages.size());
    page->SetParent(this);
    if (breadcrumb && breadcrumbLayout)
        breadcrumb->Instantiate(breadcrumbLayout)->GetComponent<Breadcrumb>()->SetPage(page);
}

void TutorialController::OnFrame() {
    Vector2 screen = Graphics::ScreenSize();
    // Worked out each frame, so it follows a turned screen: 1080 by 1920 gives 1.2, and 1920 by
    // 1080 gives 1.
    float scale = screen.y > screen.x ? 1.2f : 1;
    transform.SetLocalScale({scale, scale, scale});
}

void TutorialController::Show() {
    setup.OnceTrue(this, [this] {
        Overlays::CoverWorld().Is(false).Once(this, [this] { ShowNow(); });  // under a menu nobody reads it
    });
}

void TutorialController::ShowNow() {
    // Held until Close puts another hold in its place. Going back counts as a cancel, so listeners
    // to onCancelAction hear of it.
    overlay = Overlays::Open(
        {.name = "a tutorial is open", .on = &object, .stopsTime = pauseTimeOnShow, .back = [this] {
             Cancel();
         }});
    for (auto& part : uiElements) part->Show();
    ShowSelected();
    EveryFrameEnd().Once(this, [this] {
        if (topTitlePanel) topTitlePanel->hasInitialized.OnceTrue(this, [this] { ShowTitle(); });
    });
}

void TutorialController::ShowTitle() {
    if (topTitlePanel) topTitlePanel->Show();
}

// Returns false and changes nothing for a page that isn't in the list. ShowSelected may still
// settle on another page if this one is switched off.
bool TutorialController::Select(Ref<TutorialPage> page) {
    auto found = std::ranges::find(pages, page);
    if (found == pages.end()) return false;
    selectedPage = int(found - pages.begin());
    ShowSelected();
    return true;
}

// Passes over pages that are switched off.
void TutorialController::TurnPage(int by) {
    // With three pages and the middle one switched off, a step of 1 from index 0 passes 1 and
    // selects 2. At either end the loop runs out and the selection stays. The step must not be 0,
    // or a page that is switched off would hold the loop for ever.
    for (int index = selectedPage + by; index >= 0 && index < int(pages.size()); index += by) {
        if (!pages[index]->OnSelection()) continue;
        Select(pages[index]);
        return;
    }
}

void TutorialController::ShowSelected() {
    std::vector<int> valid;
    // Hides the content of every page and learns from the same call which of them count.
    for (int index = 0; index < int(pages.size()); index++)
        if (pages[index]->Show(false)) valid.push_back(index);
    if (valid.empty()) {
        ReportTutorialFault("Tutorial Controller has no valid pages");
        return Cancel();
    }
    // Takes the last valid page that isn't beyond the selected one, or else the first valid one.
    // With 1, 2 and 4 valid, a selection of 3 becomes 2, and a selection of 0 becomes 1.
    auto beyond = std::ranges::upper_bound(valid, selectedPage.Get());
    selectedPage = beyond == valid.begin() ? valid.front() : beyond[-1];
    pages[selectedPage]->Show(true);
    // Not taken back here, so the button stays when the reader turns back from the last valid
    // page.
    if (selectedPage.Get() == valid.back()) showConfirmButton = true;
    SetPageButtons();
}

void TutorialController::SetPageButtons() {
    SetShown(previousPageButton, selectedPage > 0);
    SetShown(nextPageButton, selectedPage < int(pages.size()) - 1);
    // A single page needs no number and no breadcrumbs.
    if (pages.size() > 1) return;
    SetShown(pageNumberText, false);
    SetShown(breadcrumbLayout, false);
}

void TutorialController::SetPageNumber(int pageNum) {
    if (!pageNumberText) return;
    std::string format = Localization::Get("Tutorial/PageNumber");
    // A text without a place for the number would lose it. The fallback reads 1 / 3 for index 0 of
    // three pages.
    if (format.find("{0}") == format.npos) format = "{0} / {1}";
    pageNumberText->text = Format(format, pageNum + 1, pages.size());
}

void TutorialController::Confirm() {
    onConfirmAction.Publish(true);
    Close();
}

void TutorialController::Cancel() {
    onCancelAction.Publish(true);
    Close();
}

void TutorialController::Close() {
    for (auto& part : uiElements) part->Hide();
    // Replaces the hold from ShowNow. Time stays stopped during the fade if pauseTimeOnShow is
    // set, but there is no back action any more, so going back can't cancel a second time.
    overlay = Overlays::Open({.name = "a tutorial fades", .inWorld = true, .stopsTime = pauseTimeOnShow});
}

// The instance and the overlay are given up before onCloseAction, so a listener finds neither in
// its way. The object goes last, because the subject that is published belongs to it.
void TutorialController::End() {
    object.SetActive(false);
    ReleaseInstance();  // a listener may open the next tutorial
    overlay.Close();
    onCloseAction.Publish(true);
    object.Destroy();
}
