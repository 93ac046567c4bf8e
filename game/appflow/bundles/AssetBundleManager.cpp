/*
 * Finds bundles by name, tells whether those for the core or a level can be used, and opens the
 * set that a scene or level asks for. The scene and level loaders lead to LoadAssetBundles, which
 * picks the usable matches, adds their dependencies, closes the others if told to, and then
 * watches the picked entries until opening has succeeded or failed. Lookups work on the shared
 * list assetBundles, so they find nothing before the manifest has filled it. Sound banks are read
 * from bundles that are already open.
 */
#include "game/appflow/bundles/AssetBundleManager.h"

#include <algorithm>

#include "engine/core/Scene.h"
#include "engine/data/Localization.h"
#include "engine/ui/Text.h"
#include "game/appflow/GameScreen.h"
#include "game/appflow/LoadingBar.h"
#include "game/appflow/bundles/AssetBundleItem.h"
#include "game/audio/AssetBundleBankLoader.h"
#include "game/backend/PlayFabWrapper.h"
#include "game/foundation/ChannelLogger.h"
#include "game/gameplay_ui/dialogs/DialogBox_AssetBundle.h"
#include "game/services/AnalyticsManager.h"

REFLECT(AssetBundleManager) {
    FIELD(loadingText);
    FIELD(loadingBar);
    FIELD(errorDialog);
}

AssetBundleManager::Entry AssetBundleManager::Named(const std::string& name) const {
    auto found = std::ranges::find(assetBundles, name, &AssetBundleItem::name);
    return found == assetBundles.end() ? nullptr : *found;
}

std::vector<AssetBundleManager::Entry> AssetBundleManager::Containing(const std::string& part) const {
    auto found = assetBundles;
    std::erase_if(found, [&](auto& entry) { return entry->name.find(part) == std::string::npos; });
    return found;
}

// The count matters because all_of is true for an empty list: with no manifest read, nothing would
// be listed and everything would seem ready.
static bool EnoughAndUsable(const std::vector<AssetBundleManager::Entry>& entries, size_t least) {
    return entries.size() >= least && std::ranges::all_of(entries, &AssetBundleItem::IsUsable);
}

bool AssetBundleManager::HasCoreBundles() const {
    constexpr size_t CORE_BUNDLES = 4;  // the common one, game screen, title and bookshelf
    return EnoughAndUsable(Containing("core"), CORE_BUNDLES);
}

bool AssetBundleManager::HasLevelBundles(int level) const {
    constexpr size_t LEVEL_BUNDLES = 5;
    auto needed = Containing(Format("level_{0}", level));
    // The shared bundle counts towards the five, so four matches for the level and one shared are
    // enough, provided all of them are usable.
    if (auto shared = Containing("levels_shared"); !shared.empty()) needed.push_back(shared.front());
    return EnoughAndUsable(needed, LEVEL_BUNDLES);
}

bool AssetBundleManager::HasAllLevelBundles() const {
    return HasLevelBundles(1) && HasLevelBundles(2) && HasLevelBundles(3);
}

bool AssetBundleManager::IsBundleAvailable(const std::string& name) const {
    Entry entry = Named(name);
    return entry && entry->IsUsable();
}

AssetBundleState AssetBundleManager::GetBundleState(const std::string& name) const {
    Entry entry = Named(name);
    return entry ? entry->state.Get() : AssetBundleState::Unavailable;
}

std::vector<std::string> AssetBundleManager::GetAssetBundleDependencies(const std::string& name) const {
    Entry entry = Named(name);
    return entry ? entry->dependencies : std::vector<std::string>();
}

void AssetBundleManager::UpdateAssetBundleState(const std::string& name, AssetBundleState state) {
    if (Entry entry = Named(name)) entry->state = state;
}

void AssetBundleManager::UpdateAssetBundleState(const Bundle& open, AssetBundleState state) {
    for (auto& entry : assetBundles)
        if (entry->bundle.get() == &open) entry->state = state;
}

void AssetBundleManager::Prepare(const std::string& scene, Owner owner, Action action) {
    // Without a manager the action runs inside this call; otherwise the wait may outlast the
    // owner, which is why it is asked first.
    if (!Instance()) return action();
    auto goOn = [owner, action] {
        if (!owner.IsGone()) action();
    };
    Instance()->LoadBundlesForScene(scene, goOn, goOn);
}

void AssetBundleManager::LoadBundlesForScene(const std::string& sceneName, Action onLoaded, Action onFailed) {
    auto fail = [name = ToLower(sceneName), onFailed] {
        ChannelLogger::LogChannel("asset_bundles", LogSeverity::Error,
                                  "Failed to load asset bundles for scene: {0}", name);
        if (onFailed) onFailed();
    };
    bool liesOnTop = sceneName == Constants::Scene_GameScreen;
    // A false result means that neither action will be run, so fail is called here; otherwise
    // LoadAssetBundles calls it itself, and a failure is reported once.
    if (!LoadAssetBundles(sceneName, std::move(onLoaded), !liesOnTop, fail)) fail();
}

// Nothing when one of them is not usable.
std::vector<AssetBundleManager::Entry> AssetBundleManager::WithDependencies(std::vector<Entry> wanted) const {
    // Goes by index because the list grows during the walk, which also brings in the dependencies
    // of dependencies. {intro} with a dependency on corebundle becomes {intro, corebundle}, and
    // corebundle is then looked at in turn.
    for (size_t i = 0; i < wanted.size(); i++) {
        for (auto& name : wanted[i]->dependencies) {
            // An exact name wins even if that bundle is unusable; only a name that is not listed
            // is tried as a part of others.
            auto fitting = Named(name) ? std::vector{Named(name)} : Containing(name);
            auto usable = std::ranges::find_if(fitting, &AssetBundleItem::IsUsable);
            if (usable == fitting.end()) return {};
            if (!std::ranges::count(wanted, *usable)) wanted.push_back(*usable);
        }
    }
    return wanted;
}

bool AssetBundleManager::LoadAssetBundles(const std::string& bundleName, Action onLoaded, bool unload,
                                          Action onFailed) {
    auto wanted = Containing(ToLower(bundleName));
    std::erase_if(wanted, [](auto& entry) { return !entry->IsUsable(); });
    wanted = WithDependencies(std::move(wanted));
    // Leaving before anything is closed keeps the open bundles as they were when nothing fits or a
    // dependency is unusable.
    if (wanted.empty()) return false;

    for (auto& entry : assetBundles)
        if (unload && !std::ranges::count(wanted, entry)) entry->UnloadBundle();
    std::vector<Stream<AssetBundleState>> states;
    for (auto entry = wanted.rbegin(); entry != wanted.rend(); ++entry) {  // dependencies first
        (*entry)->LoadBundle();
        states.push_back((*entry)->state);
    }
    // An entry stays Available until its file is open or has been discarded, so none left in that
    // state means that every attempt has ended.
    auto settled = [](auto& all) { return !std::ranges::count(all, AssetBundleState::Available); };
    Stream<AssetBundleState>::CombineAll(states).First(settled).Subscribe(this, [=, this](auto& all) {
        // Each one must be Loaded: of three, two Loaded and one discarded count as 2 < 3, and the
        // whole request fails.
        if (std::ranges::count(all, AssetBundleState::Loaded) < std::ssize(all)) {
            if (onFailed) onFailed();
            return;
        }
        LOG_INFO("Loaded asset bundles: ");
        for (auto& entry : assetBundles)
            if (entry->bundle) LOG_INFO("{0}", entry->name);
        if (onLoaded) onLoaded();
    });
    return true;
}

AssetBundleManager::Entry AssetBundleManager::LoadAssetBundle(const std::string& name) {
    if (!IsBundleAvailable(name)) return nullptr;
    Entry entry = Named(name);
    entry->LoadBundle();
    return entry;
}

void AssetBundleManager::LoadBundlesForLevel(int level, int stage, Action onLoaded) {
    LoadBundlesForLevel(Format("level_{0}x{1}", level, stage), std::move(onLoaded));
}

static void LeaveForIntro() {
    if (auto screen = GameScreen::Instance()) return screen->LoadSceneByDefaults(Constants::Scene_Intro);
    Scenes::Load(Constants::Scene_Intro);
    AnalyticsManager::SetActiveScene(Constants::Scene_Intro);
}

void AssetBundleManager::LoadBundlesForLevel(const std::string& levelName, Action onLoaded) {
    Entry level = Named(levelName);
    if (level && !level->IsUsable() && PlayFabWrapper::Instance().LoggedInToPlayFab()) {  // it is on its way
        for (auto& name : level->dependencies)
            if (Entry needed = Named(name)) needed->DoOnAvailable(this, [=, this] { LoadAssetBundle(name); });
        return level->DoOnAvailable(this, [=, this] { LoadAssetBundles(levelName, onLoaded, true); });
    }
    // Reached when the level is usable, not listed, or out of reach without a login; the dialog's
    // confirmation repeats the whole call with the same action.
    if (LoadAssetBundles(levelName, onLoaded, true)) return;
    ShowDialog(
        "Dialogs/ERR_NoInternet_MissingRequestedLevelBundles",
        [=, this] { LoadBundlesForLevel(levelName, onLoaded); }, LeaveForIntro);
}

// An empty optional says there is no manager to ask; a null pointer inside a filled one says that
// no open bundle has the bank.
static std::optional<BankBytes> FindBank(const std::string& assetName) {
    auto bundles = AssetBundleManager::Instance();
    return bundles ? std::optional(bundles->GetFMODAsset(assetName)) : std::nullopt;
}
static const AnswerTo BANKS_IN_BUNDLES(FindBankInBundles, &FindBank);

std::shared_ptr<const std::string> AssetBundleManager::GetFMODAsset(const std::string& assetName) {
    for (auto& entry : assetBundles) {
        if (!entry->bundle || entry->bundle->HoldsScenes()) continue;
        if (auto bytes = entry->bundle->Read("assets/music/" + assetName)) return bytes;
    }
    return nullptr;
}

void AssetBundleManager::ShowDialog(const char* message, Action confirm, Action cancel) {
    if (!errorDialog) return;
    errorDialog->object.SetActive(true);
    errorDialog->Show(Localization::Get("Dialogs/GeneralWarning_Title"), Localization::Get(message),
                      std::move(confirm), std::move(cancel));
}

void AssetBundleManager::SetProgress(const std::string& term, float amount) {
    // A step back is ignored together with its text, and so is a repeated text even with a higher
    // amount. With the bar at 0.5, a call for 0.2 changes nothing.
    if ((loadingBar && amount < loadingBar->Value()) || term == loadingStr) return;
    loadingStr = term;
    loadingDisp.Dispose();
    loadingDisp = Interval(0.33f).Subscribe(this, [this, amount](int tick) {
        if (!loadingText) return;
        // The dots run from none to three and start again: tick 3 gives three, tick 4 none.
        loadingText->text = Localization::Get(loadingStr) + std::string(tick % 4, '.');
        if (loadingBar && amount >= 0) loadingBar->UpdateValue(amount);
    });
}

void AssetBundleManager::OnApplicationQuit() {
    for (auto& entry : assetBundles) entry->UnloadBundle();
}
