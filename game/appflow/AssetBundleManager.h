#pragma once

#include <memory>
#include <string>

#include "game/foundation/Singleton.h"

// Opens the bundles in which content can come. A game without it has all its content with it.
class AssetBundleManager : public Singleton<AssetBundleManager> {
public:
    // The bytes of a sound bank, from the first open bundle that holds it; or none.
    virtual std::shared_ptr<const std::string> GetFMODAsset(const std::string& assetName) = 0;
};
