/*
 * Declares a guide picture as an inventory item that can also receive its own download.
 */
#pragma once

#include "game/backend/IPlayFabNotify.h"
#include "game/foundation/DrawingTypes.h"
#include "game/playerdata/ItemInstanceWrapper.h"

class Sprite;
class Texture;

// A picture to draw along, as an item.
class GuideItemInstance : public ItemInstanceWrapper, public IPlayFabNotify {
public:
    explicit GuideItemInstance(std::shared_ptr<ItemInstance> item);

    SketchbookDrawingType sketchbookDrawingType = SketchbookDrawingType::None;
    // As the catalog gives it; a downloaded PNG is saved under a path made from it.
    std::string filepath;
    // Set only from the resources; a download goes to disk.
    std::shared_ptr<Sprite> sprite;

    bool ValidateParseItemType(const std::type_info&) const override { return false; }
    void PopulateFromCatalogData();
    void SaveLocally(const std::shared_ptr<Texture>& texture);
    void SavePNGFile(const std::string& bytes);

    void DownloadComplete(const DownloadEvent& event, const Downloaded& downloaded) override;
    void ReceivedCDNPath(const DownloadEvent& event, const std::string& address) override;
    void LogError() override;
};
