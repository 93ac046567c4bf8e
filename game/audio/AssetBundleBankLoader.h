#pragma once

#include <memory>
#include <vector>

#include "engine/core/Component.h"

class BankAsset;

using BankAssets = std::vector<std::shared_ptr<BankAsset>>;

// Where content comes in bundles, the banks are taken from there, and one that no open bundle holds is left
// out. Gives those that were loaded.
BankAssets LoadBankAssets(const BankAssets& assets);
void UnloadBankAssets(const BankAssets& assets);

// Keeps banks loaded for as long as its scene lasts.
class AssetBundleBankLoader : public Component {
public:
    static constexpr const char* BankSuffix = ".bytes";  // of a bank in a bundle

    BankAssets audioBankAssets;

    void LoadBanks();
    void UnloadBanks();

    void OnStart() override { LoadBanks(); }
    void OnDestroy() override { UnloadBanks(); }

private:
    bool loaded = false;
    BankAssets loadedBanks;
};
