/*
 * Plays through menu panels as a player would: a test sets up the news, the player data or the
 * services, opens a panel, lets time run until replies and animations are through, and then reads
 * what the newest dialog shows or what was stored. The state lives in shared instances such as
 * TitleNews, PlayerData, HostedBackend and the list of open dialogs, so it has to be prepared
 * before the panel opens. The running time between a press and a check matters, since answers come
 * over the following frames.
 */
#include "engine/core/Template.h"
#include "engine/core/Time.h"
#include "engine/services/AdNetwork.h"
#include "engine/services/HostedBackend.h"
#include "engine/ui/Image.h"
#include "game/appflow/PauseManager.h"
#include "game/backend/DropsManager.h"
#include "game/backend/PlayFabWrapper.h"
#include "game/backend/PlayerLogin.h"
#include "game/backend/TitleNews.h"
#include "game/menus/account/PlayerInfoMenuPanel.h"
#include "game/menus/panels/GeneralBreadCrumb.h"
#include "game/menus/panels/MOTDMessage.h"
#include "game/menus/panels/MenuButton.h"
#include "game/menus/panels/RewardAdPagesButton.h"
#include "game/menus/panels/RewardedAdHealthButton.h"
#include "tests/support/DialogsDevice.h"

struct MenuPanels : DialogsDevice {
    // The button is made at the first call and kept, so a second call presses the same button
    // again, as an impatient player would.
    void OpenNews() {
        if (!newsButton) {
            auto holder = SceneObject::Create("News");
            // The holder stays inactive until the fields are filled, so that the components do not
            // start with empty ones.
            holder->SetActive(false);
            newsButton = holder->AddComponent<MessageButton>();
            newsButton->image = holder->AddComponent<Image>();
            newsButton->button = holder->AddComponent<Button>();
            newsButton->menuPrefab = "Interface/Panels/News";
            holder->SetActive(true);
        }
        newsButton->OnClick();
        Run(0.5f);
    }
    // Returns the English page for the caller to fill in. The reference stays valid when more news
    // are added, because the news hold their pages by shared pointers.
    static MOTDMessageItem& Publish(std::string id) {
        auto item = TitleNews::Instance().availableNews.emplace_back(std::make_shared<MOTDItem>());
        item->ItemID = id;
        // English comes last because the last page is what is returned. The German one before it
        // stays blank, so a panel that simply took the first page would show no title.
        for (auto language : {"de", "en"})
            item->Message.emplace_back(std::make_shared<MOTDMessageItem>())->Language = language;
        return *item->Message.back();
    }
    // Joins the identifiers in the order in which they are stored, so "ac" also says that a was
    // read before c.
    static std::string Seen() {
        std::string ids;
        for (auto& item : PlayerData::Instance().GetTitleNewsStatus().items) ids += item.ItemID;
        return ids;
    }
    template <class T>
    static auto OnPanel() {
        // Needs an open dialog; the last one in the list is the newest.
        return Dialogs::All().back()->object.GetComponentsInChildren<T>();
    }

    Ref<MenuButton> newsButton;
};

TEST_F(MenuPanels, OnlyPagesThatHaveShownCountAsRead) {
    Publish("a").Title = "In English";
    Publish("b").InternalLink = "No such scene";
    Publish("c").ExternalLink = "https://example.org";
    // Marks the news as fetched, so that the panel shows the three published here and not those of
    // the service.
    TitleNews::Instance().dataLoaded = true;
    OpenNews();
    auto pages = OnPanel<MOTDMessage>();
    auto crumbs = OnPanel<GeneralBreadCrumb>();
    ASSERT_EQ(pages.size(), 3u);
    ASSERT_EQ(crumbs.size(), 3u);
    EXPECT_EQ(pages[0]->title->text.Get(), "In English");
    // A link to a scene that does not exist gets no button, while the web link of the next page
    // does.
    EXPECT_FALSE(pages[1]->urlGroup->IsActive());
    EXPECT_TRUE(pages[2]->urlGroup->IsActive());

    // Jumps from the first page straight to the third. The second never came into view, so b must
    // be missing from what counts as read.
    crumbs[2]->button->Click();
    EXPECT_EQ(Seen(), "ac");
    for (auto& crumb : crumbs) EXPECT_EQ(crumb->activeDisplay->IsActive(), crumb->page == 2);
}

// The panel logs in to read the news, so it shows them before their pictures are here.
TEST_F(MenuPanels, ThePicturesOfTheNewsAppearOnceTheyAreHere) {
    OpenNews();
    // Time for the login, the news and the pictures to arrive one after another.
    Run(2);
    auto pages = OnPanel<MOTDMessage>();
    ASSERT_FALSE(pages.empty());
    for (auto& page : pages) EXPECT_TRUE(page->imageGroup->IsActive());
}

TEST_F(MenuPanels, NewsThatCannotBeReadAreNoNewsAndNoComplaint) {
    HostedBackend::Get().MakeFail("GetTitleNews", ServiceErrorCode::ConnectionError);
    int complaints = 0;
    // Adds one for each critical event, so a single one would already spoil the zero expected at
    // the end.
    auto watching = PlayFabWrapper::EventStream<TitleNewsEvent>().Subscribe(
        [&](auto& event) { complaints += event->CriticalError(); });
    // The second round shows that a failed attempt leaves nothing behind that would change the
    // next one.
    for (int time = 0; time < 2; time++) {
        OpenNews();
        Run(1);
        EXPECT_EQ(WordsOnTopDialog("No news"), Localization::Get("Dialogs/No_MOTD_Available"));
        Press("OK");
    }
    // Long enough for something that repeats in the background to run and complain as well.
    Run(250);
    EXPECT_EQ(complaints, 0);
}

TEST_F(MenuPanels, EachWayIntoAnAccountHasItsLine) {
    AccountInfo account;
    account.FacebookId = "12";
    account.FacebookName = "Anna Ink";
    account.GoogleId = "34";
    account.GoogleEmail = "anna@example.org";
    account.GoogleLocale = "en";
    account.KongregateId = "56";
    account.KongregateName = "Annie";
    account.SteamId = "78";
    account.SteamCountry = "CH";
    account.SteamCurrency = "CHF";
    LoginResult login;
    login.InfoResultPayload.emplace().Account = account;
    std::map<std::string, std::string> lines;
    // Lines without text are dropped here, so the comparison below also proves that accounts which
    // are not linked stay blank.
    for (auto& [name, text] : PlayerInfoMenuPanel::DetailsOf(login))
        if (!text.empty()) lines[name] = text;
    // Parts are joined with " : " even when one is missing: Google has a fourth part that is not
    // set above, so its line ends in a separator. Kongregate puts the name before the number,
    // unlike Facebook.
    EXPECT_EQ(lines, (std::map<std::string, std::string>{{"FacebookInfo", "12 : Anna Ink"},
                                                         {"GoogleInfo", "34 : anna@example.org : en : "},
                                                         {"KongregateInfo", "Annie : 56"},
                                                         {"SteamInfo", "78 : CH : CHF"}}));
    // A default login carries no payload at all, which must give blank lines rather than fail.
    for (auto& [name, text] : PlayerInfoMenuPanel::DetailsOf({}))
        EXPECT_EQ(text, "") << name << " without a login";
}

TEST_F(MenuPanels, TimeGoesOnHoweverTheNewsGo) {
    TitleNews::Instance().dataLoaded = true;
    auto pause = SceneObject::Create()->AddComponent<PauseManager>();
    // The dialog stops time, so each way of closing it has to start time again: its own button,
    // hiding all dialogs, destroying its object, or a pause of the game. The pause comes last
    // because the test does not take it back.
    const std::function<void()> ways[] = {[&] { Press("OK"); }, [] { Dialogs::HideAll(); },
                                          [] { Dialogs::All().back()->object.Destroy(); },
                                          [&] { pause->gamePaused = true; }};
    for (auto& leave : ways) {
        // Two presses in a row must still leave a single dialog, or closing it once would not be
        // enough to set time going.
        OpenNews();
        OpenNews();
        ASSERT_EQ(Dialogs::All().size(), 1u);
        EXPECT_EQ(WordsOnTopDialog("No news"), Localization::Get("Dialogs/No_MOTD_Available"));
        EXPECT_EQ(Time::Scale(), 0);
        leave();
        Run(0.5f);
        EXPECT_FALSE(Dialogs::AnyOpen());
        EXPECT_EQ(Time::Scale(), 1);
    }
}

TEST_F(MenuPanels, OnlyAWatchedFilmGivesAChestAndBeginsTheCooldown) {
    auto& network = AdNetwork::Use<LocalAdNetwork>();
    Fetch();
    DropsManager::Instance().Init();
    auto button = SceneObject::Create()->AddComponent<RewardAdPagesButton>();
    button->menuPrefab = "Interface/Panels/FreePages";
    button->CooldownText = SceneObject::Create()->AddComponent<Text>();
    // With no film to show, pressing the button leads to an apology and back to the panel, whose
    // rewards are still on offer.
    network.hasAds = false;
    button->OnClick();
    Press("Watch");
    EXPECT_EQ(WordsOnTopDialog("Title"), Localization::Get("Dialogs/DeathMenu_AdFail_Title"));
    Press("OK");
    EXPECT_THAT(WordsOnTopDialog("Rewards"), testing::MatchesRegex("Pages x[2-9]\nPages x1"));

    network.hasAds = true;
    Press("Watch");
    // Closing is refused while the film runs; otherwise the chest could be lost or gained halfway.
    dialogs->GetOpenDialog(Type::RewardAdPagesPanel)->closeButton->Click();
    EXPECT_TRUE(dialogs->HasDialog(Type::RewardAdPagesPanel));
    // Outlasts the film, after which the reward is handed over.
    Run(7);
    EXPECT_TRUE(dialogs->HasDialog(Type::ClaimRewardDialog));
    // The cooldown is four hours. Up to ten seconds may already have gone, so 03:59:50 to 03:59:59
    // are accepted too.
    EXPECT_THAT(button->CooldownText->text.Get(), testing::MatchesRegex("04:00:00|03:59:5."));
    button->OnClick();
    EXPECT_FALSE(OnTopDialog<Button>("Watch")->CanInteract());
}

TEST_F(MenuPanels, HealthIsOfferedAfterTheFirstStageWhileTheServiceAllowsIt) {
    // Builds a fresh button each time and tells whether it was left active. The component decides
    // after its holder awakes, so a change of the data shows only on a new one.
    auto isOffered = [&] {
        auto holder = SceneObject::Create();
        holder->SetActive(false);
        auto button = SceneObject::Create({}, holder)->AddComponent<Button>();
        holder->AddComponent<RewardedAdHealthButton>()->RewardHealthButton = button;
        holder->SetActive(true);
        Run(0.1f);
        return button->object.IsActive();
    };
    Fetch(R"({"REWARD_AD_HEALTH_ENABLED": true})");
    EXPECT_FALSE(isOffered());
    PlayerData::Instance().SaveFurthestStageReached("Level_1x2");
    EXPECT_TRUE(isOffered());
    // The switch of the service outweighs the progress that was saved above.
    Fetch(R"({"REWARD_AD_HEALTH_ENABLED": false})");
    EXPECT_FALSE(isOffered());
}

TEST_F(MenuPanels, ADeviceOfAnotherPlayerIsTakenOverOnlyWhenAskedFor) {
    auto& client = PlayFabWrapper::Instance();
    // Logs in with a device and returns the player it belongs to, creating the account for an
    // unknown device. The time must run before the return, because the reply fills in the player.
    auto logIn = [&](const std::string& device) {
        LoginRequest request{LoginMethod::CustomId, device};
        request.CreateAccount = true;
        std::string player;
        HostedBackend::Get().Login(request,
                                   [&](const LoginResult& result, auto*) { player = result.PlayFabId; });
        Run(0.2f);
        return player;
    };
    Dialogs::Show({.templateName = "Interface/Panels/PlayerInfo"});
    Run(0.5f);
    std::string first = logIn(client.GetUserId());
    // "No" has to come first: it leaves the device with its player, whereas "Yes" hands it over
    // for good.
    for (std::string answer : {"No", "Yes"}) {
        std::string second = logIn("another device");
        // The device still belongs to the first player, so linking it to the second raises the
        // question that is answered below.
        client.TryLinkDeviceToAccount(false);
        Run(0.5f);
        Press(answer);
        ASSERT_TRUE(PlayerInfoMenuPanel::Instance());
        EXPECT_FALSE(PlayerInfoMenuPanel::Instance()->linkUnlinkDialog->IsActive());
        // Logging in by the device itself shows who owns it now.
        EXPECT_EQ(logIn(client.GetUserId()), answer == "Yes" ? second : first);
    }
}
