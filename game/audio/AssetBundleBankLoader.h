#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/core/Component.h"
#include "game/foundation/Question.h"

class BankAsset;

using BankAssets = std::vector<std::shared_ptr<BankAsset>>;
using BankBytes = std::shared_ptr<const std::string>;  // or none: no open bundle holds the bank

// Answered by a game whose content comes in bundles.
inline Question<std::optional<BankBytes>(const std::string& assetName)> FindBankInBundles;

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
