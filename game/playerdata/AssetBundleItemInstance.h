#pragma once

#include <string>

#include "engine/core/Stream.h"
#include "game/backend/IPlayFabNotify.h"
#include "game/playerdata/ItemInstanceWrapper.h"

// A bundle of further content as an item. Lives while its download runs.
class AssetBundleItemInstance : public ItemInstanceWrapper,
                                public IPlayFabNotify,
                                public std::enable_shared_from_this<AssetBundleItemInstance> {
public:
    explicit AssetBundleItemInstance(std::shared_ptr<ItemInstance> item);

    std::string CDNpath, localpath;
    std::shared_ptr<const std::string> assetBundle;      // what the last download brought
    std::shared_ptr<const DownloadEvent> downloadEvent;  // that told its address
    Value<bool> isDownloaded{false};
    Subject<bool> downloadEnded;  // in success or not

    bool ValidateParseItemType(const std::type_info&) const override { return false; }
    void PopulateFromCatalogData();
    void InitAssetBundleDownload(std::string_view platform);

    void DownloadComplete(const DownloadEvent& event, const Downloaded& downloaded) override;
    void ReceivedCDNPath(const DownloadEvent& event, const std::string& address) override;
    void LogError() override;
};
