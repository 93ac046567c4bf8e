#pragma once

#include <deque>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "game/foundation/Singleton.h"

class AssetBundleItem;
class Bundle;
class DialogBox_AssetBundle;
class LoadingBar;
class Text;
enum class AssetBundleState : int;
struct CatalogItem;
struct ItemInstance;

// Keeps the bundles in which content can come up to date with the catalog, and opens those that a scene
// needs. A game without it has all its content with it. Outlives scenes.
//
// The manifest is a bundle too, whose file "AssetBundleManifest" lists the others:
//   { "bundles": [ { "name": "core/intro", "dependencies": ["core/corebundle"] } ] }
class AssetBundleManager : public Singleton<AssetBundleManager> {
public:
    using Entry = std::shared_ptr<AssetBundleItem>;
    using Action = std::function<void()>;

    Ref<Text> loadingText;
    Ref<LoadingBar> loadingBar;
    Ref<DialogBox_AssetBundle> errorDialog;

    // Runs the action when the scene's bundles are open, or cannot be opened: it may ship with the game.
    static void Prepare(const std::string& scene, Owner owner, Action action);

    // Brings the manifest, then the bundles that are missing or old; goes to the title once enough are there.
    void BeginAssetBundleLoad() { LoadLocalManifest(); }
    void CopyManifest();  // the one that ships with the game, when the cache has none

    bool HasCoreBundles() const;
    bool HasLevelBundles(int level) const;
    bool HasAllLevelBundles() const;
    bool IsBundleAvailable(const std::string& name) const;
    AssetBundleState GetBundleState(const std::string& name) const;
    std::vector<std::string> GetAssetBundleDependencies(const std::string& name) const;
    void UpdateAssetBundleState(const std::string& name, AssetBundleState state);
    void UpdateAssetBundleState(const Bundle& open, AssetBundleState state);

    void LoadBundlesForScene(const std::string& sceneName, Action onLoaded, Action onFailed = {});
    void LoadBundlesForLevel(int level, int stage, Action onLoaded);
    void LoadBundlesForLevel(const std::string& levelName, Action onLoaded);
    // All whose names contain this one, with their dependencies. After false neither action runs.
    bool LoadAssetBundles(const std::string& bundleName, Action onLoaded, bool unload, Action onFailed = {});
    Entry LoadAssetBundle(const std::string& name);
    // The bytes of a sound bank, from the first open bundle that holds it; or none.
    virtual std::shared_ptr<const std::string> GetFMODAsset(const std::string& assetName);

    void OnStart() override;
    void OnApplicationQuit() override;

protected:
    void OnSingletonAwake() override;

private:
    Entry Named(const std::string& name) const;
    std::vector<Entry> Containing(const std::string& part) const;
    std::vector<Entry> WithDependencies(std::vector<Entry> wanted) const;
    Entry MakeEntry(const std::string& name) const;
    bool CanPlay() const { return HasCoreBundles() && HasAllLevelBundles(); }

    void LoadLocalManifest();
    void InitAssetBundleItemList();
    void UpdateAssetBundleStates();
    Routine Update();
    Routine LoadOnlineManifest();
    Routine CheckAndHandleCatalogPurchase();
    void Grant(const Entry& entry, const std::shared_ptr<CatalogItem>& offer);
    void UpdateCustomData(const std::shared_ptr<ItemInstance>& instance);
    void StartCDNDownload();
    void FinishedCDNDownload(const Entry& entry, bool succeeded);
    void LoadIntroScene();

    void SetProgress(const std::string& term, float amount);
    void ShowDialog(const char* message, Action confirm, Action cancel);
    void ShowMissingCoreBundles();

    std::vector<Entry> assetBundles;  // the manifest first
    Entry manifestItem;
    std::deque<std::string> abDownloadQueue;
    bool downloading = false;
    RoutineHandle update;

    std::string loadingStr;
    float progressBuffer = 0;
    Subscription loadingDisp;
};
