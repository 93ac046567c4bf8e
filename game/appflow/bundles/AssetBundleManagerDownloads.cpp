/*
 * Brings the cached bundles up to date with the catalog and enters the intro scene once enough of
 * them are there. LoadLocalManifest builds the list from the cached manifest and starts Update,
 * which waits for a login, renews the manifest, compares each offered bundle with the player's
 * items and the cache, and queues what is missing. Downloads run one at a time: the end of one
 * starts the next, while the routines only watch the downloading flag. States are worked out from
 * the files in the cache, so they must be refreshed after files come or go.
 */
#include <algorithm>

#include "engine/core/Scene.h"
#include "engine/core/Time.h"
#include "engine/data/Files.h"
#include "engine/services/Application.h"
#include "game/appflow/bundles/AssetBundleItem.h"
#include "game/appflow/bundles/AssetBundleManager.h"
#include "game/backend/PlayFabWrapper.h"
#include "game/backend/PlayerLogin.h"
#include "game/foundation/ChannelLogger.h"
#include "game/playerdata/AssetBundleItemInstance.h"
#include "game/playerdata/CatalogCustomData.h"
#include "game/playerdata/CatalogData.h"
#include "game/playerdata/CatalogInfo.h"
#include "game/playerdata/IPlayerDataLoader.h"
#include "game/playerdata/PlayerData.h"
#include "game/services/AnalyticsManager.h"

namespace {

constexpr const char* MANIFEST = "AssetBundleManifest";
constexpr const char* BUNDLE_PLATFORM = "android";  // names the folder in the cache and in content storage
constexpr float SECONDS_TO_GET_ONLINE = 10;

struct ListedBundle {
    std::string name;
    std::vector<std::string> dependencies;
};

struct BundleManifest {
    std::vector<ListedBundle> bundles;
};

// The place of a bundle's file; empty for a name that would leave the cache.
std::string CachePath(const std::string& name) {
    if (!std::ranges::all_of(Split(name, '/'), Files::IsPlainName) || name.empty()) return {};
    return Format(Constants::FileLocation_AssetBundles, Files::Folder(), BUNDLE_PLATFORM) + "/" + name;
}

bool IsCached(const std::string& name) { return !CachePath(name).empty() && Files::Exists(CachePath(name)); }

AssetBundleCustomData BundleDataOf(const CatalogItem& offer) {
    return CatalogData::GetAssetBundleCustomData(&offer).value_or(AssetBundleCustomData());
}

// The player's item for that version of the bundle, or for a later one.
std::shared_ptr<ItemInstance> CurrentInstanceOf(const CatalogItem& offer) {
    // A version that is missing or not a number counts as 0. With 7 in the catalog an owned 6 is
    // too old, while 7 or 8 will do.
    auto wanted = ParseInteger(BundleDataOf(offer).AssetBundleVersion).value_or(0);
    for (auto& owned :
         PlayerData::Instance().GetInventoryByItemClass(CatalogInfo::Catalog_Item_AssetBundle)) {
        std::string version;
        InventoryUtils::TryGetCustomData(owned.get(), Constants::CustomData_Key_AssetBundleVersion, version);
        if (owned->ItemId == offer.ItemId && ParseInteger(version).value_or(0) >= wanted) return owned;
    }
    return nullptr;
}

bool IsOnline() {
    return PlayFabWrapper::Instance().LoggedInToPlayFab() && CatalogData::Instance().catalogDataLoaded &&
           PlayerData::Instance().playerDataLoaded;
}

// The lower, the earlier it is downloaded; none for a bundle that is not.
std::optional<int> DownloadRank(const CatalogItem& offer) {
    // The order of the tests decides: a name with core in it is -1 even if it also names a level,
    // levels_shared is 0, and levels/level_2x1 gives 2.
    auto has = [](const std::string& text, const std::string& part) { return text.find(part) != text.npos; };
    std::string name = BundleDataOf(offer).AssetBundleName;
    if (has(name, "core") || has(name, "ftue")) return -1;
    if (has(offer.ItemId, "levels_shared")) return 0;
    for (int level = 1; level <= Constants::NumberOfLevels; level++)
        if (has(name, Format("levels/level_{0}", level))) return level;
    return {};
}

}  // namespace

REFLECT(ListedBundle) {
    FIELD(name);
    FIELD(dependencies);
}

REFLECT(BundleManifest) { FIELD(bundles); }

void AssetBundleManager::OnSingletonAwake() { manifestItem = MakeEntry(MANIFEST); }

void AssetBundleManager::OnStart() {
    object.KeepAcrossScenes();
    SetProgress("Dialogs/ProgressBarText", 0);
}

AssetBundleManager::Entry AssetBundleManager::MakeEntry(const std::string& name) const {
    auto entry = std::make_shared<AssetBundleItem>();
    entry->name = name;
    entry->path = CachePath(name);
    entry->unloadObjects = name == MANIFEST;
    return entry;
}

void AssetBundleManager::CopyManifest() {
    if (IsCached(MANIFEST)) return;
    auto shipped = Resources::LoadFile(Format("AssetBundles/{0}/{1}", BUNDLE_PLATFORM, MANIFEST));
    if (!shipped || !Files::Write(CachePath(MANIFEST), *shipped))
        ChannelLogger::LogChannel(
            "asset_bundle", LogSeverity::Error,
            "No AssetBundleManifest file found in streamingAssets or persistentDataPath");
}

void AssetBundleManager::LoadLocalManifest() {
    SetProgress("Dialogs/ProgressBarText", 0.1f);
    // Opened directly because the list is read from it in the next step, whereas LoadBundle may
    // take until the next frame; the state is therefore set by hand.
    manifestItem->bundle = Bundle::Open(manifestItem->path);
    manifestItem->state = manifestItem->bundle ? AssetBundleState::Loaded : AssetBundleState::Unavailable;
    InitAssetBundleItemList();
    PlayerData::Instance().playerLogin->WhenLoggedInToService([] {}, [] {});
    // A retry from the dialog comes through here again, and two Update routines must not share the
    // queue and flags.
    update.Stop();
    update = StartRoutine(Update());
}

void AssetBundleManager::InitAssetBundleItemList() {
    BundleManifest manifest;
    // Without an open manifest the record stays empty and only the manifest's own entry remains,
    // so CanPlay is false.
    if (auto text = manifestItem->bundle ? manifestItem->bundle->Read(MANIFEST) : nullptr)
        ReadRecord(*text, manifest);
    for (auto& entry : assetBundles)
        if (entry != manifestItem) entry->UnloadBundle();
    assetBundles = {manifestItem};
    for (auto& listed : manifest.bundles) {
        if (CachePath(listed.name).empty()) {
            LOG_WARNING("This is no name for a bundle: {0}", listed.name);
            continue;
        }
        assetBundles.push_back(MakeEntry(listed.name));
        assetBundles.back()->dependencies = listed.dependencies;
    }
    UpdateAssetBundleStates();
}

void AssetBundleManager::UpdateAssetBundleStates() {
    using enum AssetBundleState;
    // Goes through a copy, so that the loop holds even if something that follows a state changes
    // the list.
    for (auto& entry : std::vector(assetBundles)) {
        if (!IsCached(entry->name)) continue;
        bool complete = std::ranges::all_of(entry->dependencies, IsCached);
        // With core/intro cached but its core/corebundle not, intro is Incomplete; the next call
        // after that file arrives makes it Available.
        entry->state = !complete ? Incomplete : entry->bundle ? Loaded : Available;
    }
}

Routine AssetBundleManager::Update() {
    float deadline = Time::Now() + SECONDS_TO_GET_ONLINE;
    while (!IsOnline() && Time::Now() < deadline) co_await NextFrame();
    if (IsOnline()) {
        co_await LoadOnlineManifest();
        if (manifestItem->bundle) co_await CheckAndHandleCatalogPurchase();
    }
    if (CanPlay())
        LoadIntroScene();
    else
        ShowMissingCoreBundles();
}

// Afterwards the manifest is open and current, or else closed.
Routine AssetBundleManager::LoadOnlineManifest() {
    auto offer = CatalogData::Instance().Find(MANIFEST, CatalogInfo::Catalog_Item_AssetBundle);
    if (!offer) {
        manifestItem->UnloadBundle();
        InitAssetBundleItemList();
        co_return;
    }
    if (CurrentInstanceOf(*offer) && manifestItem->bundle) co_return;

    // Discard comes before Grant, since it makes the entry unavailable and would undo the
    // Purchased state.
    manifestItem->Discard();
    Grant(manifestItem, offer);
    abDownloadQueue.push_back(MANIFEST);
    // The next download starts inside the call that ends the last one, so the loop below sees the
    // flag down only when the queue has run out.
    StartCDNDownload();
    while (downloading) co_await NextFrame();
    manifestItem->LoadBundle();
    while (manifestItem->Is(AssetBundleState::Available)) co_await NextFrame();
    InitAssetBundleItemList();
}

// Ends when there is enough to play, or nothing more to download.
Routine AssetBundleManager::CheckAndHandleCatalogPurchase() {
    SetProgress("Dialogs/Loading_CheckingCatalog", 0.2f);
    // Sorted by rank, with equal ranks in catalog order: offers for level 2, core and level 1 are
    // downloaded as core, 1, 2.
    std::multimap<int, std::string> downloads;
    for (auto& offer : CatalogItems(CatalogData::Instance().catalog)) {
        if (offer->ItemClass != CatalogInfo::Catalog_Item_AssetBundle) continue;
        std::string name = BundleDataOf(*offer).AssetBundleName;
        // Both are needed: an item without its file, or a file whose item is of an older version,
        // means starting over with this bundle.
        if (CurrentInstanceOf(*offer) && IsCached(name)) continue;
        Entry entry = Named(name);
        // A bundle that the manifest does not list cannot be opened through an entry, so its file
        // is removed from the cache.
        if (!entry) {
            if (IsCached(name)) Files::Delete(CachePath(name));
            continue;
        }
        entry->Discard();
        Grant(entry, offer);
        if (auto rank = DownloadRank(*offer)) downloads.emplace(*rank, name);
    }
    UpdateAssetBundleStates();
    for (auto& [rank, name] : downloads) abDownloadQueue.push_back(name);
    // The wait stops at enough to play; the rest of the queue goes on by itself through
    // FinishedCDNDownload.
    StartCDNDownload();
    while (downloading && !CanPlay()) co_await NextFrame();
}

// Unless the player has that version already. The purchase is answered inside the call.
void AssetBundleManager::Grant(const Entry& entry, const std::shared_ptr<CatalogItem>& offer) {
    entry->item.SetItem(offer, true);
    // Set before the item is given, because UpdateCustomData must write the version during that
    // call; without it the second CurrentInstanceOf below could miss the new item.
    entry->item.onPurchaseFinished = {[this](const ItemInstances& granted) {
        for (auto& instance : granted) UpdateCustomData(instance);
    }};
    if (!CurrentInstanceOf(*offer)) entry->GiveItemToPlayer(CurrencyType::None);
    auto owned = CurrentInstanceOf(*offer);
    if (!owned) return;
    entry->itemInstance = std::make_shared<AssetBundleItemInstance>(owned);
    entry->state = AssetBundleState::Purchased;
}

void AssetBundleManager::UpdateCustomData(const std::shared_ptr<ItemInstance>& instance) {
    auto offer = CatalogData::Instance().Find(instance->ItemId, instance->ItemClass);
    if (!offer) return;
    AssetBundleCustomData bundle = BundleDataOf(*offer);
    TextMap data = {{Constants::CustomData_Key_AssetBundleVersion, bundle.AssetBundleVersion},
                    {Constants::CustomData_Key_AssetBundleName, bundle.AssetBundleName},
                    {"CDNFile", Format(bundle.CDNFile, BUNDLE_PLATFORM)}};
    if (!instance->CustomData) instance->CustomData.emplace();
    for (auto& [key, value] : data) (*instance->CustomData)[key] = value;
    PlayerData::Instance().GetDataLoader().UpdateCustomData(instance, CustomDataType::Collection, data);
    PlayerData::Instance().SavePlayerData();  // or the next start takes the bundle for an old one
}

void AssetBundleManager::StartCDNDownload() {
    if (downloading || abDownloadQueue.empty()) return;
    std::string name = abDownloadQueue.front();
    abDownloadQueue.pop_front();
    bool core = name.find("core") != name.npos;
    // The first name taken gets 0.5, the second 0.51, and so on; SetProgress takes up the number
    // only when the text changes too.
    SetProgress(core ? "Dialogs/Loading_CoreBundles" : "Dialogs/Loading_LevelBundles", progressBuffer + 0.5f);
    progressBuffer += 0.01f;

    Entry entry = Named(name);
    // A name without an entry or an owned item is passed over; each call has removed one name, so
    // the chain ends with the queue.
    if (!entry || !entry->itemInstance) return StartCDNDownload();
    ChannelLogger::LogChannel("asset_bundles", LogSeverity::Message, "Starting AssetBundle download: {0}",
                              name);
    downloading = true;
    entry->state = AssetBundleState::Downloading;
    entry->itemInstance->localpath = entry->path;
    // Subscribed before the download begins, so that even an end within the starting call is
    // noticed.
    entry->itemInstance->downloadEnded.Once(
        this, [this, entry](bool succeeded) { FinishedCDNDownload(entry, succeeded); });
    entry->itemInstance->InitAssetBundleDownload(BUNDLE_PLATFORM);
}

void AssetBundleManager::FinishedCDNDownload(const Entry& entry, bool succeeded) {
    ChannelLogger::LogChannel("asset_bundles", LogSeverity::Message, "Finished AssetBundle download: {0}",
                              entry->name);
    downloading = false;
    // Incomplete is only the first step: the refresh below raises it to Available when the file
    // and all its dependencies are cached. A failed bundle is not queued again here.
    entry->state = succeeded ? AssetBundleState::Incomplete : AssetBundleState::Unavailable;
    UpdateAssetBundleStates();
    StartCDNDownload();
}

void AssetBundleManager::LoadIntroScene() {
    SetProgress("Dialogs/Loading_MainMenu", 0.99f);
    auto enter = [] {
        Scenes::Load(Constants::Scene_Intro);
        AnalyticsManager::SetActiveScene(Constants::Scene_Intro);
    };
    // The scene is entered only after its bundles are open; a file that fails to open leads to the
    // dialog, whose confirmation starts again from the local manifest.
    LoadBundlesForScene("core/intro", enter, [this] { ShowMissingCoreBundles(); });
}

void AssetBundleManager::ShowMissingCoreBundles() {
    ShowDialog(
        "Dialogs/ERR_NoInternet_MissingCoreBundles", [this] { LoadLocalManifest(); }, Application::Quit);
}
