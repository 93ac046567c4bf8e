#pragma once

#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/core/Event.h"
#include "engine/services/HostedRecords.h"
#include "game/foundation/DrawingTypes.h"
#include "game/playerdata/CurrencyType.h"

class CloudScriptEvent;
class CloudScriptManager;
class CurrencyManager;
class DrawingData;
class EnhancementData;
class FriendManager;
class IInventoryItem;
class IPlayerDataLoader;
class PlayerLogin;
class PlayerPageInfo;
class PurchaseManager;
struct AchProgress;
struct AchProgressContainer;
struct LevelAndStage;
struct LevelProgress;
struct LoginRequest;
struct MOTDStatus;
struct NPCQuestProgress;
struct NPCQuestProgressContainer;
struct PlayerStat;
struct SeenTutorialData;
enum class NPCType : int;
enum class PalloColor : int;
enum class SketchbookObject : int;

using DrawingList = std::vector<std::shared_ptr<DrawingData>>;

// Everything that the player owns and has done. Made by the first who asks for it; it reads and writes the
// player's data through one loader and starts the game's managers once the data is there.
class PlayerData {
public:
    static PlayerData& Instance();  // makes it; an error while it is being made
    static bool Exists();           // makes nothing, and is false while it is being made
    static void WaitForInstance(std::function<void()> action);
    static IPlayerDataLoader* Loader();  // none while there is no player data

    PlayerData();
    ~PlayerData();

    Value<bool> playerDataLoaded{true};  // false only between a restart and the login that follows
    Value<bool> playerDataNewRararadiSelected{false};
    Value<std::optional<CatalogItems>> playerCatalogItems;
    Value<std::shared_ptr<CurrencyBalances>> playerVirtualCurrencies;  // the currency manager's own
    Value<std::optional<TextMap>> playerProfileInfo;
    Value<std::optional<FriendInfos>> playerFriends;
    Property<PencilType> pencilUpdated{PencilType::None};
    Property<ToolType> toolUpdated{ToolType::None};
    Property<BlueprintType> blueprintUpdated{BlueprintType::None};
    Subject<std::shared_ptr<DrawingData>> drawingAdded;    // found, bought or from another device, not drawn
    Subject<std::shared_ptr<DrawingData>> drawingUpdated;  // its item and its files are written
    Event<> drawingsReset;
    Value<bool> unseenTitleNews{false};
    Value<std::string> playerName;
    std::string id;  // the creator of new drawings; empty before a login

    std::unique_ptr<PlayerLogin> playerLogin;
    std::unique_ptr<PurchaseManager> purchaseManager;
    std::unique_ptr<CurrencyManager> currencyManager;
    std::unique_ptr<CloudScriptManager> cloudScriptManager;
    std::unique_ptr<FriendManager> friendManager;

    std::vector<std::string> retryOps;
    std::string restartedEndpoint;
    std::vector<std::string> LoginTagList;  // the tags of this run's logins
    // What a pick-up held; the pick-up itself may be gone before UpdateCollectDrawings grants it.
    struct CollectedDrawing {
        SketchbookDrawingType sketchbookDrawingType;
        std::string catalogDrawing;
    };
    std::vector<CollectedDrawing> CollectDrawings;

    // Loading and saving.
    IPlayerDataLoader& GetDataLoader();  // chosen at the first call, for the whole run
    void LoadPlayerData();
    void SavePlayerData();
    // Whenever the game is killed, a deal has happened whole or not at all: balances, items and values.
    void SaveTogether(const std::function<void()>& deal);
    void NewGame() { SavePlayerData(); }
    void StartDefaultLogin();
    void StartLogin(LoginIdentityProvider type, const LoginRequest& request);
    const LoginResult* LastLoginResult() const;
    void Destroy();
    // For an account that makes room for another on this device, and one that has the device now. False when
    // not all of its files could be moved.
    [[nodiscard]] bool PutFilesAway(const std::string& accountId);
    [[nodiscard]] bool BringFilesBack(const std::string& accountId);
    static bool IsDeviceShared();  // the game of another player has been on it, or still is
    void SetCatalogItems(CatalogItems items) { playerCatalogItems.Set(std::move(items)); }
    void SetVirtualCurrencies(std::shared_ptr<CurrencyBalances> balances) {
        playerVirtualCurrencies.Set(std::move(balances));
    }
    void SetProfileInfo(TextMap profile) { playerProfileInfo.Set(std::move(profile)); }
    void SetFriends(FriendInfos friends) { playerFriends.Set(std::move(friends)); }
    void AddRetryOp(const std::string& endpoint);
    void UpdateRetryOp(const std::string& endpoint);
    void SetRestarted(const std::string& endpoint);
    void UpdateRestarted();
    void InventoryReport() const;

    // Drawings, by what they are. The lists are sorted and hold every kind from the start.
    const DrawingList& GetSketchbookDrawings(SketchbookDrawingType type) const;
    DrawingList GetSketchbookDrawings(BlueprintType type) const;
    static BlueprintType GetBlueprintFromDrawingType(SketchbookDrawingType type);
    int HowManySketchbookDrawings(SketchbookDrawingType type) const;
    bool HasADrawingOfType(SketchbookDrawingType type) const;
    bool HasDrawing(const DrawingData& drawing) const;
    bool HasDrawingByName(const DrawingData& drawing) const;
    // Both hand out an empty drawing when there is none.
    std::shared_ptr<DrawingData> GetDrawingData(SketchbookDrawingType type, int index) const;
    bool GetDrawingDataByCatalog(SketchbookDrawingType type, const CatalogItem* item,
                                 std::shared_ptr<DrawingData>& drawing) const;
    std::shared_ptr<DrawingData> FindDrawing(std::string_view instanceId) const;  // none: it is gone
    std::vector<std::string> GetDrawingNames(DrawingType type) const;
    std::string GetUniqueSketchbookDrawingName(const DrawingData& drawing) const;
    static std::string GetUniqueSketchbookDrawingName(std::string name,
                                                      const std::vector<std::string>& names);
    std::shared_ptr<EnhancementData> GetEnhancement(BlueprintType type,
                                                    std::string_view enhancementInstanceId);

    bool AddNewDrawingList(SketchbookDrawingType type);
    bool AddSketchbookDrawing(const std::shared_ptr<DrawingData>& drawing, bool addToLoadout);
    // False when the drawing is not on the disk; then all is as it was before.
    bool SaveNewDrawing(const std::shared_ptr<DrawingData>& drawing);
    bool SaveCopyDrawing(const std::shared_ptr<DrawingData>& drawing);
    bool SaveSelectedDrawing(SketchbookDrawingType type, const std::shared_ptr<DrawingData>& drawing);
    bool SaveDrawing(const std::shared_ptr<DrawingData>& drawing, int index);
    bool SaveDrawing(const std::shared_ptr<DrawingData>& drawing);
    bool UpdateExistingItemInstance(const std::shared_ptr<DrawingData>& drawing);
    std::shared_ptr<DrawingData> UpdateDrawingWithInstanceRef(const std::shared_ptr<DrawingData>& drawing,
                                                              const std::shared_ptr<ItemInstance>& item);
    void RemoveDrawing(const std::shared_ptr<DrawingData>& drawing);
    void RemoveSketchbookDrawing(const std::shared_ptr<DrawingData>& drawing);  // and saves
    bool DeleteDrawing(SketchbookDrawingType type, int index);                  // the same by its place
    void AddDefaultCatalogToSketchbookDrawings(SketchbookDrawingType type,
                                               const std::shared_ptr<CatalogItem>& item);
    void ResetPlayerInventory();
    void ResetAllDrawings();
    void UpdateCollectDrawings();

    // The selected drawing of every kind: the hero, the pickaxe in use …
    void SetupSelected();
    bool SelectDrawing(const std::shared_ptr<DrawingData>& drawing);
    bool CheckDrawingSelected(const std::shared_ptr<DrawingData>& drawing) const;
    int GetDrawingIndex(const std::shared_ptr<DrawingData>& drawing) const;  // -1: in no list
    void SetDrawingSelections();
    bool UpdateDrawingSelection(const std::shared_ptr<DrawingData>& drawing);  // before it leaves its list
    // Where none of the list is selected, the first one is from now on.
    void CorrectSelected(SketchbookDrawingType type);
    void CorrectSelected(SketchbookDrawingType type, const DrawingList& list);
    // An empty drawing, and false, when there is none.
    bool GetSelectedData(SketchbookDrawingType type, std::shared_ptr<DrawingData>& drawing);
    std::shared_ptr<ItemInstance> GetDrawingInstanceReference(const DrawingData* drawing) const;
    static std::string GetPlayerName();
    static std::string GetPluralPlayerName();

    bool DoesPlayerHave(SketchbookObject thing) const;
    bool DoesPlayerHave(SketchbookDrawingType type) const { return HasADrawingOfType(type); }
    bool DoesPlayerHave(PalloColor color) const;
    bool DoesPlayerHave(const IInventoryItem* item) const;

    // Pencils and tools.
    LoadoutState HasPencil(PencilType type) const;
    void HasPencil(PencilType type, LoadoutState state);
    LoadoutState HasTool(ToolType type);  // brought in line with the sketchbook first
    void HasTool(ToolType type, LoadoutState state);
    int PencilCount() const;
    int ToolCount() const;
    bool HasAnyLoadout() const;
    bool HasCollectBlueprint() const;
    bool HasCollectBlueprint(std::string_view itemId) const;
    ToolType CurrentTool();
    void SetCurrentTool(ToolType tool);
    bool IncompletedPickaxeTutorial();
    void RemovePickaxeBlueprint();

    // Items.
    void CollectInventoryItem(IInventoryItem* collectible);
    ItemInstances GetInventoryItems(std::string_view itemId) const;  // all of them for ""
    ItemInstances GetInventoryByItemClass(std::string_view itemClass) const;
    int GetInventoryCount(std::string_view itemId) const;
    void AddPurchasedItemsToInventory(const ItemInstances& items);
    void UpdatePurchasedItems(const ItemInstances& items);
    void RemovePurchasedItemFromInventory(const std::shared_ptr<ItemInstance>& item);
    void RemovePlayerInventory(std::string_view itemId);
    void ClearPlayerInventory(std::function<void(const CloudScriptEvent&)> onSucceeded,
                              std::function<void(const CloudScriptEvent&)> onFailed);
    void AddCurrencyIfOldSteamSavesLoad();
    int GetPlayerMaxHealth() const;

    // How far the player has come. Stages are called "Level_2x3".
    std::string CurrentStage();
    void SaveCurrentStage(const std::string& stage);
    void SaveFurthestStageReached(const std::string& stage);
    void SaveFurthestStagePlayed(const std::string& stage);
    void SaveCurrentScene();
    void SaveContinueStage(const std::string& stage);
    bool TryGetStage(std::string_view key, int& level, int& stage) const;
    static std::optional<LevelAndStage> FurthestStage();  // the first that is not passed: {2, 3}
    bool IsPlayerPassedLevel(std::string_view stageName) const;
    bool IsPlayerPassedLevel(int level, int stage) const;
    bool HasPlayerPlayedLevel(std::string_view stageName) const;
    bool HasPlayerPlayedLevel(int level, int stage) const;
    bool IndicateNextStage(int level, int stage) const;
    bool IsRararadiSaved() const;
    bool IsRararadiCorrupt() const;
    int GetPlayerLevelProgress(const LevelProgress* progress) const;
    static bool FoundIn(std::string_view levelFound, const LevelProgress& progress);
    PlayerPageInfo HubInfo() const;

    SeenTutorialData GetSeenTutorials() const;
    bool IsTutorialAlreadySeen(const std::string& key);  // and remembers that it is now
    void AddSeenCutscene(int level, int stage, int index);
    void RemoveSeenCutscene(int level, int stage, int index);

    bool GetCurrentRescueStatusFromPlayerTitleData(NPCType type) const;
    bool GetCurrentBuildingStatusFromPlayerTitleData(NPCType type) const;
    std::vector<NPCType> GetRebuiltBuildings() const;
    void UpdateNPCRescueStatus(NPCType type, bool remove, bool forceSave = false);
    void UpdateNPCBuildingRebuildStatus(NPCType type, bool remove, bool forceSave = false);
    // The drawing that was given a place in the village, by its instance id; empty: the place's own look.
    std::string GetDecoration(const std::string& place) const;
    void SetDecoration(const std::string& place, const std::string& instanceId);
    NPCQuestProgressContainer GetCurrentNPCQuest() const;
    void UpdateNPCQuestProgress(const NPCQuestProgressContainer& container, bool forceSave);
    void UpdateNPCQuestProgress(const NPCQuestProgress& progress, bool forceSave);
    void UpdateCompletedNPCQuests(const std::string& questId);
    std::vector<std::string> GetCompletedNPCQuests() const;

    PlayerStat GetPlayerStats() const;
    void UpdatePlayerStat(const PlayerStat& stat, bool immediateSave);
    AchProgressContainer GetCurrentAchievements() const;
    void UpdateAchProgress(const AchProgressContainer& container, bool forceSave);
    void UpdateAchProgress(const AchProgress& progress, bool forceSave);

    MOTDStatus GetTitleNewsStatus() const;
    void UpdateTitleNewsStatus(const std::string& itemId, const std::string& lastSeen);
    void UpdateTitleNewsStatus(const MOTDStatus& status);
    bool HasNewTitleNews() const;
    void UpdateAvailableTitleNews();

    bool HasAcceptedToS() const;
    void SetAcceptedToS(bool accepted);

private:
    void WatchLoadedFlags();
    void StartManagers();
    void MigratePlayerTitleData();
    bool Migrate1x1Ftue();
    void ForgetPlayer();  // all that was read from the files

    void SortDrawings(SketchbookDrawingType type);
    template <class Change>
    void KeepSelection(SketchbookDrawingType type, Change change);
    void MoveSelection(SketchbookDrawingType type, int index);

    std::map<SketchbookDrawingType, DrawingList> sketchbookDrawings;
    std::optional<std::map<SketchbookDrawingType, int>> selected;  // none until the player's values are there
    std::map<PencilType, LoadoutState> pencils;
    std::map<ToolType, LoadoutState> tools;
    std::string currentStage;
    std::optional<ToolType> currentTool;
    std::unique_ptr<IPlayerDataLoader> loader;
    Subscriptions subscriptions;
};
