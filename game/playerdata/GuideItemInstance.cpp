/*
 * Wraps a guide item of the inventory and finds its picture. The constructor reads the drawing
 * type and file name from the catalog's custom data and tries the picture in the resources. A
 * picture that comes from the CDN goes from ReceivedCDNPath to DownloadComplete and is written as
 * a PNG to the player's files.
 */
#include "game/playerdata/GuideItemInstance.h"

#include "engine/data/Files.h"
#include "engine/render/Texture.h"
#include "game/backend/PlayFabWrapper.h"
#include "game/foundation/ChannelLogger.h"
#include "game/foundation/Utilities.h"
#include "game/playerdata/CatalogCustomData.h"
#include "game/playerdata/CatalogInfo.h"
#include "game/playerdata/DrawingData.h"
#include "game/playerdata/InventoryItem.h"

GuideItemInstance::GuideItemInstance(std::shared_ptr<ItemInstance> item)
    : ItemInstanceWrapper(std::move(item)) {
    // An item of another class is dropped: itemInstance becomes null and the other fields keep
    // their defaults.
    if (IsType(CatalogInfo::Catalog_Item_Guide))
        PopulateFromCatalogData();
    else
        itemInstance = nullptr;
}

void GuideItemInstance::PopulateFromCatalogData() {
    InventoryItem item;
    item.SetItemByCatalogItemId(CatalogInfo::Catalog_Item_Guide, GetItemId());
    auto data = item.GetCatalogItemGuideCustomData();
    // Without guide data in the catalog, type, path and sprite stay as they were.
    if (!data) return;
    sketchbookDrawingType = data->GetSketchbookDrawingType();
    filepath = data->CDNFile;
    // Resources are looked up without the extension, so "cat.png" is sought as "cat".
    auto texture = Resources::Load<Texture>(Utilities::WithoutExtension(filepath));
    if (texture) sprite = Sprite::Create(texture);
}

void GuideItemInstance::ReceivedCDNPath(const DownloadEvent& event, const std::string& address) {
    if (event.Success() && !address.empty()) PlayFabWrapper::Instance().DownloadSpriteFromCDN(event);
}

void GuideItemInstance::DownloadComplete(const DownloadEvent& event, const Downloaded& downloaded) {
    if (event.Success()) SaveLocally(downloaded.picture);
}

void GuideItemInstance::SaveLocally(const std::shared_ptr<Texture>& texture) {
    if (texture) SavePNGFile(texture->EncodePng());
}

void GuideItemInstance::SavePNGFile(const std::string& bytes) {
    // Both are needed before a write; if both are empty, the log names only the image.
    if (bytes.empty() || filepath.empty()) {
        ChannelLogger::LogChannel("png", LogSeverity::Error,
                                  bytes.empty()
                                      ? "SavePNGFile tried to save a empty image for GuideItemInstance"
                                      : "SavePNGFile tried to save a blank filename for GuideItemInstance");
        return;
    }
    if (!Files::Write(DrawingData::GetPersistentFilePath(filepath), bytes)) LogError();
}

void GuideItemInstance::LogError() {
    ChannelLogger::LogChannel("Notify Error", LogSeverity::Error, " Error Object Details: Guide {0},{1}",
                              sketchbookDrawingType, filepath);
}
