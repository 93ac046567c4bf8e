/*
 * Shows the news as pages with a row of dots, or a notice when there are none. On start it waits
 * for the news and, if they are not there yet, asks for them or waits for the login. Once loaded,
 * each item becomes a page, and each page gets a dot with the same index. The scroller's current
 * page decides which item is marked as seen and which dot is lit. A pause closes the panel.
 */
#include "game/menus/panels/MOTDPanel.h"

#include "engine/core/Template.h"
#include "engine/ui/Text.h"
#include "game/appflow/PauseManager.h"
#include "game/backend/PlayFabWrapper.h"
#include "game/backend/PlayerLogin.h"
#include "game/backend/TitleNews.h"
#include "game/foundation/ChannelLogger.h"
#include "game/menus/panels/GeneralBreadCrumb.h"
#include "game/menus/panels/MOTDMessage.h"
#include "game/menus/widgets/ScrollWithArrows.h"
#include "game/playerdata/PlayerData.h"

REFLECT(MOTDPanel) {
    BASE(MenuPanel);
    FIELD(titleText);
    FIELD(defaultMessageText);
    FIELD(okButtonText);
    FIELD(messagePrefab);
    FIELD(breadcrumb);
    FIELD(MessagesContainer);
    FIELD(breadcrumbLayout);
    FIELD(scroller);
}

void MOTDPanel::ValidateOnCreate() {
    MenuPanel::ValidateOnCreate();
    // Set after the base class has done its part, so that this type is the one that stays.
    dialogType = DialogController::DialogType::MessageOfTheDayMenuPanel;
}

void MOTDPanel::OnStart() {
    MenuPanel::OnStart();
    // The notice stays hidden while the news are still on their way.
    if (defaultMessageText) defaultMessageText->object.SetActive(false);
    if (titleText) titleText->term = "BookshelfMenu/MOTD_Title";
    if (okButtonText) okButtonText->term = "BookshelfMenu/MOTD_BottomButton";
    TitleNews::Instance().dataLoaded.OnceTrue(this, [this] { SetupPanel(); });
    if (!TitleNews::Instance().dataLoaded.Get()) AskForNews();
    if (scroller) scroller->currentPage.Subscribe(this, [this] { OnPageChanged(); });
    if (auto pause = PauseManager::Instance()) pause->gamePaused.OnceTrue(this, [this] { Close(); });
}

// The game starts without the service, and news come only with a login.
void MOTDPanel::AskForNews() {
    // Subscribes before asking, so a failed answer cannot be missed. A success needs nothing here,
    // because dataLoaded sets up the panel.
    PlayFabWrapper::EventStream<TitleNewsEvent>().Subscribe(this, [this](auto& event) {
        if (!event->Success()) ShowNoNews();
    });
    auto& client = PlayFabWrapper::Instance();
    if (client.LoggedInToPlayFab()) return client.GetTitleNews(false);
    // The first callback is empty for the same reason: after a login the panel still waits for
    // dataLoaded. The other may run after the panel is gone, hence the check of the reference.
    PlayerData::Instance().playerLogin->WhenLoggedInToService([] {},
                                                              [self = Ref<MOTDPanel>(this)] {
                                                                  if (self) self->ShowNoNews();
                                                              });
}

void MOTDPanel::SetupPanel() {
    if (!messagePrefab || !MessagesContainer) return;
    // A failed request may have shown the notice before the news arrived after all.
    if (defaultMessageText) defaultMessageText->object.SetActive(false);
    for (auto& item : TitleNews::Instance().availableNews) AddPage(item);
    if (messages.empty()) return ShowNoNews();
    // The scroller is told only after all pages have been added.
    if (scroller) scroller->SetupComplete();
    OnPageChanged();  // when the news come late, the scroller is at the first page already
}

void MOTDPanel::AddPage(const std::shared_ptr<MOTDItem>& item) {
    auto page = messagePrefab->Instantiate(MessagesContainer);
    auto message = page->GetComponent<MOTDMessage>();
    // A prefab without the message component is of no use as a page, so the copy is removed and
    // gets no dot.
    if (!message) return page->Destroy();
    ChannelLogger::LogChannel("MOTD", LogSeverity::Message, "MOTDPanel - Successfully created newMessage {0}",
                              page->layer);
    message->Setup(item, this);
    // The count before the page is added is its index: the first dot gets 0, the second 1.
    AddBreadCrumb(int(messages.size()));
    messages.push_back(message);
}

void MOTDPanel::AddBreadCrumb(int page) {
    auto crumb =
        breadcrumb ? breadcrumb->Instantiate(breadcrumbLayout)->GetComponent<GeneralBreadCrumb>() : nullptr;
    if (!crumb) return;
    // The dot keeps its own reference to the scroller and does nothing if that is gone.
    crumb->SetPage(page, [scroller = scroller](int wanted) {
        if (scroller) scroller->SetPage(wanted);
    });
    breadcrumbList.push_back(crumb);
}

void MOTDPanel::ShowNoNews() {
    // A late failure must not put the notice over pages that are already there.
    if (!messages.empty()) return;
    // The log tells two cases apart: there were no news at all, or there were some but none became
    // a page.
    if (TitleNews::Instance().availableNews.empty())
        ChannelLogger::LogChannel("MOTD", LogSeverity::Message, "MOTDPanel - no available news.");
    else
        ChannelLogger::LogChannel("MOTD", LogSeverity::Warning, "MOTDPanel - no page was instantiated.");
    if (!defaultMessageText) return;
    defaultMessageText->object.SetActive(true);
    defaultMessageText->term = "Dialogs/No_MOTD_Available";
}

void MOTDPanel::OnPageChanged() {
    int page = scroller ? scroller->currentPage.Get() : -1;
    // Without a scroller the page is -1. The scroller may also report a page before the messages
    // exist, and then nothing is marked.
    if (page < 0 || page >= std::ssize(messages)) return;
    if (auto& item = messages[page]->mOTDItem)
        PlayerData::Instance().UpdateTitleNewsStatus(item->ItemID,
                                                     DateTime::LocalNow().Write("yyyy-MM-dd hh:mm:ss"));
    // Compares page numbers rather than places in the list, as a page whose dot could not be made
    // leaves the list shorter.
    for (auto& crumb : breadcrumbList) crumb->active = crumb->page == page;
}
