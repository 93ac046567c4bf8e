#include "game/audio/AssetBundleBankLoader.h"

#include "engine/audio/Audio.h"
#include "engine/audio/SoundBank.h"
#include "engine/core/Reflection.h"
#include "game/appflow/bundles/AssetBundleManager.h"
#include "game/foundation/ChannelLogger.h"

REFLECT(AssetBundleBankLoader) { FIELD(audioBankAssets); }

BankAssets LoadBankAssets(const BankAssets& assets) {
    auto bundles = AssetBundleManager::Instance();
    BankAssets loaded;
    for (auto& asset : assets) {
        if (!asset) continue;
        auto bundled =
            bundles ? bundles->GetFMODAsset(asset->name + AssetBundleBankLoader::BankSuffix) : nullptr;
        if (bundles && !bundled) continue;
        Audio::LoadBank(asset->name, bundled ? *bundled : asset->bytes);
        loaded.push_back(asset);
    }
    return loaded;
}

void UnloadBankAssets(const BankAssets& assets) {
    for (auto& asset : assets) {
        Audio::UnloadBank(asset->name);
        ChannelLogger::LogChannel("info", LogSeverity::Message, "Unloaded bank: {0}", asset->name);
    }
}

void AssetBundleBankLoader::LoadBanks() {
    if (loaded) return;
    loaded = true;
    loadedBanks = LoadBankAssets(audioBankAssets);
}

void AssetBundleBankLoader::UnloadBanks() {
    loaded = false;
    UnloadBankAssets(std::exchange(loadedBanks, {}));
}
