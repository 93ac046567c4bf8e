/*
 * Fetches an asset bundle in steps that the backend drives through callbacks. The constructor
 * reads the path from the catalog, InitAssetBundleDownload puts the platform in and asks for the
 * address, ReceivedCDNPath starts the download, and DownloadComplete keeps and stores the content.
 * A shared_ptr must own the instance before the download begins, because shared_from_this throws
 * otherwise.
 */
#include "game/playerdata/AssetBundleItemInstance.h"

#include "engine/core/Text.h"
#include "engine/data/Files.h"
#include "game/backend/PlayFabWrapper.h"
#include "game/playerdata/CatalogCustomData.h"
#include "game/playerdata/CatalogInfo.h"
#include "game/playerdata/InventoryItem.h"

AssetBundleItemInstance::AssetBundleItemInstance(std::shared_ptr<ItemInstance> item)
    : ItemInstanceWrapper(std::move(item)) {
    // An item of another class is dropped, which leaves the wrapper empty.
    if (IsType(CatalogInfo::Catalog_Item_AssetBundle))
        PopulateFromCatalogData();
    else
        itemInstance = nullptr;
}

void AssetBundleItemInstance::PopulateFromCatalogData() {
    InventoryItem item;
    item.SetItemByCatalogItemId(CatalogInfo::Catalog_Item_AssetBundle, GetItemId());
    if (auto data = item.GetCatalogItemAssetBundleCustomData()) CDNpath = data->CDNFile;
}

void AssetBundleItemInstance::InitAssetBundleDownload(std::string_view platform) {
    CDNpath = Format(CDNpath, platform);
    // Not through the player's loader: the one of this device's files would never answer.
    PlayFabWrapper::Instance().GetCDNFileURLFromPlayFab(CDNpath, shared_from_this());
}

void AssetBundleItemInstance::ReceivedCDNPath(const DownloadEvent& event, const std::string& address) {
    if (!event.Success() || address.empty()) return;
    downloadEvent = std::make_shared<DownloadEvent>(event);
    PlayFabWrapper::Instance().DownloadAssetBundleFromCDN(event);
}

void AssetBundleItemInstance::DownloadComplete(const DownloadEvent& event, const Downloaded& downloaded) {
    assetBundle = event.Success() ? downloaded.bundle : nullptr;
    // It takes both the content and a successful write to count as downloaded, so localpath must
    // be set by then. If the write fails, the bundle still stays in memory.
    if (assetBundle && Files::Write(localpath, *assetBundle)) isDownloaded = true;
    downloadEnded.Publish(isDownloaded);
}

void AssetBundleItemInstance::LogError() {}
