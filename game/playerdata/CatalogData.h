/*
 * Declares the one place that holds the catalog's items, reached through Instance. The list is
 * filled by WaitForLogin or by a catalog event, after which catalogDataLoaded is true and the
 * lookups can be used. Lookups by id or type hand out shared pointers to the entries, so changing
 * an item through one of them changes it for everybody.
 */
#pragma once

#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/Stream.h"
#include "engine/services/HostedRecords.h"
#include "game/playerdata/CatalogCustomData.h"

class CatalogDataLoader;
class CatalogEvent;
class DrawingData;
class EnhancementData;
class PlayerPageInfo;
class Sprite;

// Everything that the game can hand out or sell, read once from the content.
class CatalogData {
public:
    CatalogData();
    // Defined in the source file, where CatalogDataLoader is a complete type; the unique_ptr below
    // could not delete it from here.
    ~CatalogData();
    static CatalogData& Instance();

    Value<bool> catalogDataLoaded{false};
    Value<bool> catalogDataDrawingsProcessed{false};  // the catalog's drawings are among the player's
    // Public, and replaced as a whole by each load. References and iterators into it do not
    // outlast a load, but the shared items do.
    CatalogItems catalog;

    void WaitForLogin();
    CatalogDataLoader& GetDataLoader();
    bool VerifyDataLoaded() const { return true; }
    // Drops the items alone: the two flags and lastResult keep their values.
    void Reset() { catalog.clear(); }

    // For a catalog from the service, in place of the content's.
    std::optional<CatalogItems> lastResult;
    void OnSuccessfulCatalogRequest(const CatalogEvent& event);
    void OnFailedCatalogRequest(const CatalogEvent& event);
    void ProcessCatalogItems(const CatalogItems& result);

    // Gives null when no item has both this id and this class.
    std::shared_ptr<CatalogItem> Find(std::string_view itemId, std::string_view itemClass) const;
    std::shared_ptr<CatalogItem> GetCatalogDrawing(SketchbookDrawingType type) const;
    std::shared_ptr<CatalogItem> GetCatalogItem(const DrawingData* drawing) const;
    bool GetDrawingFromCatalogItem(SketchbookDrawingType type, const std::shared_ptr<CatalogItem>& item,
                                   std::shared_ptr<DrawingData>& drawing);
    std::vector<std::shared_ptr<EnhancementData>> GetEnhancements(BlueprintType type);
    std::shared_ptr<EnhancementData> GetEnhancement(BlueprintType type, std::string_view itemId);
    CatalogItems GetToolBlueprints();
    CatalogItems GetPencils();

    std::optional<BlueprintCustomData> GetBlueprintCustomData(SketchbookDrawingType type) const;
    // The three static readers work on the item they are given and need no loaded catalog.
    static std::optional<DrawingCustomData> GetDrawingCustomData(const CatalogItem* item);
    static std::optional<GuideCustomData> GetGuideCustomData(const CatalogItem* item);
    static std::optional<AssetBundleCustomData> GetAssetBundleCustomData(const CatalogItem* item);
    // Its picture is the catalog's, not the player's.
    static bool IsCatalogDrawingItem(const ItemInstance* item);

    PlayerPageInfo RararadiHubInfo();
    std::shared_ptr<Sprite> GetRararadiHubBackground() const;
    std::shared_ptr<Sprite> GetRararadiAvatar() const;
    std::shared_ptr<Sprite> GetFriendHubBackground(const FriendInfo* friendInfo) const;
    std::shared_ptr<Sprite> GetFriendAvatar(const FriendInfo* friendInfo) const;
    std::shared_ptr<Sprite> GetPlayerAvatar() const;
    std::shared_ptr<Sprite> GetHubBackground() const;

private:
    // Empty until GetDataLoader is first called. It refers back to this object, which therefore
    // must not move.
    std::unique_ptr<CatalogDataLoader> loader;
};
