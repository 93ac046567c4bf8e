/*
 * Loads a list of sound banks, from bundles where the game provides them and otherwise from the
 * assets' own bytes, and unloads the same ones later. AssetBundleBankLoader ties this to a
 * component's life: it keeps the list that LoadBankAssets returned and hands exactly that list to
 * UnloadBankAssets.
 */
#include "game/audio/AssetBundleBankLoader.h"

#include "engine/audio/Audio.h"
#include "engine/audio/SoundBank.h"
#include "engine/core/Reflection.h"
#include "game/foundation/ChannelLogger.h"

REFLECT(AssetBundleBankLoader) { FIELD(audioBankAssets); }

BankAssets LoadBankAssets(const BankAssets& assets) {
    BankAssets loaded;
    for (auto& asset : assets) {
        if (!asset) continue;
        auto bundled = FindBankInBundles(asset->name + AssetBundleBankLoader::BankSuffix);
        // The answer has three cases: no value means that the asset's own bytes are used, a null
        // pointer means that the bank is in no open bundle and is skipped, and anything else is
        // the content to load.
        if (bundled && !*bundled) continue;
        Audio::LoadBank(asset->name, bundled ? **bundled : asset->bytes);
        const char* message = bundled ? "AssetBundle loaded bank: {0}" : "Loaded bank: {0}";
        ChannelLogger::LogChannel("info", LogSeverity::Message, message, asset->name);
        // Null and skipped entries are not recorded, so UnloadBankAssets may use each pointer
        // without a test and does not unload what was not loaded.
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
    // Guards against loading twice. A load that found no banks also counts, so it is not tried
    // again before UnloadBanks.
    if (loaded) return;
    loaded = true;
    loadedBanks = LoadBankAssets(audioBankAssets);
}

void AssetBundleBankLoader::UnloadBanks() {
    loaded = false;
    // The list is emptied in the same step, so a second call unloads nothing.
    UnloadBankAssets(std::exchange(loadedBanks, {}));
}
