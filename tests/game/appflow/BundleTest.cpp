/*
 * Lets the game fetch its content in bundles from a storage folder made for the test, and checks
 * what it loads, keeps, fetches again or asks the player about. Publish packs a zip archive and
 * lists it in the manifest, and the catalog names each bundle with a version that grows whenever
 * it is packed. Begin writes the catalog, starts the game and its bundle manager, and runs the
 * loop until the title scene has replaced the question box or the box is shown. Bundles have to be
 * packed before that, while files already fetched stay in the cache for a later Begin in the same
 * test.
 */
#include <zip.h>

#include <thread>

#include "engine/audio/Audio.h"
#include "engine/audio/SoundBank.h"
#include "engine/services/HostedBackend.h"
#include "game/appflow/LoadingBar.h"
#include "game/appflow/bundles/AssetBundleIntroScreenController.h"
#include "game/appflow/bundles/AssetBundleItem.h"
#include "game/appflow/bundles/AssetBundleManager.h"
#include "game/audio/AssetBundleBankLoader.h"
#include "game/gameplay_ui/dialogs/DialogBox_AssetBundle.h"
#include "game/playerdata/CatalogData.h"
#include "tests/game/appflow/RunningGame.h"
#include "tests/support/ContentFolder.h"

// A game that ships without scenes and sounds: they lie in content storage, in bundles.
struct BundleTest : PlayersDevice {
    using Contents = std::map<std::string, std::string>;

    // Members are made in the order in which they are declared, so this sound is read before the
    // content folder below is set up.
    std::string sample = *Resources::LoadFile("Sounds/Bassoon/ask.ogg");
    ContentFolder content;
    std::vector<std::string> listed;
    std::map<std::string, int> versions;
    Ref<AssetBundleManager> manager;
    // Turns empty when the title scene replaces the one that holds the box, which is how Settle
    // and the tests see that loading went well.
    Ref<DialogBox_AssetBundle> question;

    BundleTest() {
        Publish("core/corebundle",
                {{"assets/music/Cave.bytes", "Cave/Bundled drip"}, {"Sounds/drip.ogg", sample}});
        // The list of needs is put into the manifest as it is, so the names carry their own JSON
        // quotes.
        Publish("core/intro", {{"scenes/Intro.json", R"({"objects": [{"name": "Old title"}]})"}},
                R"("core/corebundle")");
        Publish("core/gamescreen");
        Publish("core/bookshelfmenu");
        Publish("levels/levels_shared");
        // This makes sixteen bundles, from level_1 to level_4x3, each with a file of the same
        // name, "part", whose text tells which kind was loaded.
        for (int level = 1; level <= 4; level++)
            for (auto part : {"", "x1", "x2", "x3"})
                Publish(Format("levels/level_{0}{1}", level, part), {{"part", part}},
                        R"("levels/levels_shared")");
    }
    // The loop belongs to the base class and would outlive the members here; ending it first stops
    // the game while its content folder is still there.
    ~BundleTest() override { loop.reset(); }

    std::string Stored(const std::string& name) const { return Resources::Folder() + "/cdn/android/" + name; }

    void Pack(const std::string& name, const Contents& files) {
        std::filesystem::create_directories(std::filesystem::path(Stored(name)).parent_path());
        zip_t* archive = zip_open(Stored(name).c_str(), ZIP_CREATE | ZIP_TRUNCATE, nullptr);
        // The archive does not copy these bytes or take them over; they are read when it is
        // closed, so the contents must live until then.
        for (auto& [path, bytes] : files)
            zip_file_add(archive, path.c_str(), zip_source_buffer(archive, bytes.data(), bytes.size(), 0), 0);
        ASSERT_EQ(zip_close(archive), 0);
        versions[name]++;
    }
    void Publish(const std::string& name, const Contents& files = {{"filler", "1"}}, const char* needs = "") {
        Pack(name, files);
        listed.push_back(Format(R"({{"name": "{0}", "dependencies": [{1}] }})", name, needs));
        // The manifest is packed again with each bundle, so its version rises too: after the 21
        // bundles of the constructor it is 21.
        Pack("AssetBundleManifest", {{"AssetBundleManifest", "{\"bundles\": [" + Join(listed, ",") + "]}"}});
    }

    void WriteCatalog() {
        std::vector<std::string> items;
        // The doubled braces leave a {0} in the address for the game to fill in: "core/intro" gets
        // "cdn/{0}/core/intro", and its file lies under "cdn/android". CustomData is JSON within a
        // JSON text, hence the escaped quotes.
        for (auto& [name, version] : versions)
            items.push_back(Format(R"({{"ItemId": "{0}", "ItemClass": "AssetBundle", "CustomData":
                "{{\"AssetBundleName\": \"{0}\", \"AssetBundleVersion\": \"{1}\", \"CDNFile\": \"cdn/{{0}}/{0}\" }}" }})",
                                   name, version));
        for (auto& file : Resources::List("Json"))
            if (file.ends_with("atalog_items.json"))
                content.Write("Json/" + file, "{\"Catalog\": [" + Join(items, ",") + "]}");
    }

    void AddManager(bool online = true) {
        WriteCatalog();
        Start();
        if (!online) HostedBackend::Get().MakeFail("Login", ServiceErrorCode::ConnectionError, 1);
        manager = SceneObject::Create()->AddComponent<AssetBundleManager>();
        question = manager->errorDialog = AddQuestion();
    }
    static Ref<DialogBox_AssetBundle> AddQuestion() {
        auto box = SceneObject::Create();
        auto added = box->AddComponent<DialogBox_AssetBundle>();
        added->confirmButton = SceneObject::Create("Yes", box)->AddComponent<Button>();
        added->cancelButton = SceneObject::Create("No", box)->AddComponent<Button>();
        added->titleText = added->messageText = SceneObject::Create("Words", box)->AddComponent<Text>();
        box->SetActive(false);
        return added;
    }
    // Until the title is there, or the player is told that it cannot be.
    void Begin(bool online = true) {
        AddManager(online);
        manager->BeginAssetBundleLoad();
        Settle();
    }
    void Settle() {
        // The limit is in real time, as the storage's thread does not follow the game's clock.
        // Running out of it raises no failure here; the checks that come after have to notice.
        auto deadline = std::chrono::steady_clock::now() + std::chrono::seconds(5);
        while (question && !question->object.IsActive() && std::chrono::steady_clock::now() < deadline) {
            loop->Step(0.02f);
            std::this_thread::yield();  // the storage answers from a thread of its own
        }
    }
    size_t Grants() { return PlayerData::Instance().GetInventoryByItemClass("AssetBundle").size(); }
};

TEST_F(BundleTest, ASceneAndABankComeFromContentStorage) {
    Begin();
    EXPECT_TRUE(Find::ByName("Old title"));
    EXPECT_EQ(manager->GetBundleState("levels/level_3x3"), AssetBundleState::Available);
    EXPECT_EQ(manager->GetBundleState("levels/level_4x1"), AssetBundleState::Purchased);  // not fetched

    auto cave = std::make_shared<BankAsset>();
    cave->name = "Cave";
    LoadBankAssets({cave});
    EXPECT_TRUE(Audio::HasEvent("event:/Cave/Bundled"));

    bool loaded = false;
    manager->LoadBundlesForScene("GameScreen", {});
    // Asking for "GameScreen" leaves the title's bundle loaded; going to a level is what drops it,
    // as the checks below show.
    EXPECT_TRUE(Scenes::Exists("Intro"));
    manager->LoadBundlesForScene("Level_2x1", [&] { loaded = true; });
    Run(0.1f);
    ASSERT_TRUE(loaded);
    EXPECT_EQ(*Resources::LoadFile("part"), "x1");
    // Nobody asked for the shared bundle by name; it came because the level needs it.
    EXPECT_EQ(manager->GetBundleState("levels/levels_shared"), AssetBundleState::Loaded);
    EXPECT_FALSE(Scenes::Exists("Intro"));
    EXPECT_FALSE(manager->GetFMODAsset("Cave.bytes"));
}

TEST_F(BundleTest, OnlyWhatIsOldIsFetchedAgainAndTheCacheServesWithoutTheService) {
    Begin();
    size_t grants = Grants();
    // If it were fetched again, the download would fail, so this shows that an unchanged bundle is
    // taken from the cache.
    std::filesystem::remove(Stored("levels/level_1x1"));  // nobody asks for it again
    Pack("core/intro", {{"scenes/Intro.json", R"({"objects": [{"name": "New title"}]})"}});
    Begin();
    EXPECT_TRUE(Find::ByName("New title"));
    // Packing raised the version of the title's bundle alone, so a single new grant is expected.
    EXPECT_EQ(Grants(), grants + 1);

    Complaints ofTheLogin;
    Begin(false);
    EXPECT_TRUE(Find::ByName("New title"));
    // The title comes from the cache after about ten seconds of game time. At 0.02 seconds a step
    // that is some 500 steps, which must fit into Settle's five real seconds.
    EXPECT_NEAR(Time::Now(), 10, 0.2);
    ofTheLogin.Take();
}

TEST_F(BundleTest, AfterAFailedDownloadTheOthersComeAndThePlayerMayTryAgain) {
    Complaints ofTheDownload;
    std::filesystem::rename(Stored("levels/levels_shared"), Stored("away"));
    Begin();
    ASSERT_TRUE(question);
    EXPECT_EQ(manager->GetBundleState("levels/levels_shared"), AssetBundleState::Unavailable);
    // Its own file has come, but the shared bundle that it needs has not, so it cannot be loaded
    // either.
    EXPECT_EQ(manager->GetBundleState("levels/level_3x3"), AssetBundleState::Incomplete);
    EXPECT_FALSE(manager->LoadAssetBundles("level_3x3", {}, true));

    std::filesystem::rename(Stored("away"), Stored("levels/levels_shared"));
    question->confirmButton->Click();
    Settle();
    EXPECT_TRUE(Find::ByName("Old title"));
    ofTheDownload.Take();
}

TEST_F(BundleTest, NeitherAWildNameNorADamagedFileDoesHarm) {
    // Two steps up from "AssetBundles/android" lead to the folder of the player's files itself,
    // where nothing of that name may appear.
    Publish("../../core_values");
    // Written past Pack, so the version stays the same and the catalog offers the broken file like
    // any other.
    content.Write("cdn/android/levels/level_1x2", "no archive");
    Begin();
    EXPECT_TRUE(Find::ByName("Old title"));
    EXPECT_FALSE(Files::Exists("core_values"));

    bool wentOn = false;
    AssetBundleManager::Prepare("Level_1x2", {}, [&] { wentOn = true; });
    Run(0.1f);
    EXPECT_TRUE(wentOn);
    EXPECT_FALSE(Files::Exists("AssetBundles/android/levels/level_1x2"));
}

TEST_F(BundleTest, WhatIsDamagedInTheCacheIsFetchedAgain) {
    Begin();
    for (std::string name : {"AssetBundleManifest", "core/intro"}) {
        std::string path = "AssetBundles/android/" + name, whole = Files::Read(path).value();
        std::string rotten = whole;
        // Sixteen bytes are overwritten a third of the way in. The size stays the same, so a check
        // of the length alone would not notice.
        rotten.replace(whole.size() / 3, 16, 16, '?');
        for (std::string damaged :
             {whole.substr(0, whole.size() / 2), std::string(), rotten, std::string("[7]")}) {
            SCOPED_TRACE(Format("{0}, {1} bytes", name, damaged.size()));
            ASSERT_TRUE(Files::Write(path, damaged));
            Complaints ofTheDamage;
            Begin();
            // A box that is still there means that loading stopped to ask, and confirming tries
            // again. If the title has come already, the box is gone and Settle returns at once.
            if (question) question->confirmButton->Click();
            Settle();
            EXPECT_TRUE(Find::ByName("Old title"));
            // Compared inside EXPECT_TRUE so that a failure does not print the bytes of a whole
            // archive.
            EXPECT_TRUE(Files::Read(path) == whole);
            ofTheDamage.Take();
        }
    }
}

TEST_F(BundleTest, TheBundlesTitleBeginsTheDownloadsAndShowsTheirBar) {
    AddManager();
    auto holder = SceneObject::Create();
    auto title = holder->AddComponent<AssetBundleIntroScreenController>();
    title->assetBundleManager = manager;
    title->loadingBar = manager->loadingBar = SceneObject::Create("Bar", holder)->AddComponent<LoadingBar>();
    Run(1);
    // Until Show is called the title stays hidden and fetches nothing, although the manager is
    // ready.
    EXPECT_FALSE(holder->IsActive());
    EXPECT_EQ(Grants(), 0u);
    title->Show();
    EXPECT_TRUE(title->loadingBar->object.IsActive());
    Settle();
    EXPECT_TRUE(Find::ByName("Old title"));
    Run(1);  // the manager outlives the bar
}

TEST_F(BundleTest, ALevelOpensAtOnceOrWhenItHasComeAndAnUnknownOneIsAskedAbout) {
    Begin();
    std::string opened;
    // Each opening adds its part to the text, so the order and the number of openings can both be
    // read from it.
    auto note = [&] { opened += *Resources::LoadFile("part"); };
    manager->LoadBundlesForLevel(2, 3, note);
    Run(0.1f);
    EXPECT_EQ(opened, "x3");

    manager->LoadBundlesForLevel("levels/level_4x1", note);
    Run(0.1f);
    EXPECT_EQ(opened, "x3");
    // Copying the file into the cache and reporting it as available takes the place of a download,
    // and the level that was waiting then opens by itself.
    std::filesystem::copy(Stored("levels/level_4x1"), Files::Folder() + "/AssetBundles/android/levels");
    manager->UpdateAssetBundleState("levels/level_4x1", AssetBundleState::Available);
    Run(0.1f);
    EXPECT_EQ(opened, "x3x1");

    // The first box went away with the scene that held it, so the manager is given a new one to
    // ask with.
    question = manager->errorDialog = AddQuestion();
    manager->LoadBundlesForLevel(7, 1, note);
    EXPECT_TRUE(question->object.IsActive());
    question->confirmButton->Click();
    EXPECT_TRUE(question->object.IsActive()) << "it is still missing";
    EXPECT_EQ(opened, "x3x1");
}

TEST_F(BundleTest, TheShippedManifestFillsOnlyAnEmptyCache) {
    const std::string place = "AssetBundles/android/AssetBundleManifest";
    // Begin is not called, so nothing has been fetched and the first round finds the cache empty.
    // The second finds a manifest there and must leave it alone.
    AddManager();
    for (auto shipped : {"first", "second"}) {
        content.Write(place, shipped);
        manager->CopyManifest();
        EXPECT_EQ(Files::Read(place), "first");
    }
}
