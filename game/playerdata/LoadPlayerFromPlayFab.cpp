#include "game/playerdata/LoadPlayerFromPlayFab.h"

#include "engine/data/Files.h"
#include "engine/data/Settings.h"
#include "game/backend/PlayerLogin.h"
#include "game/foundation/ChannelLogger.h"
#include "game/playerdata/CurrencyManager.h"
#include "game/playerdata/FileService.h"
#include "game/playerdata/PlayerData.h"
#include "game/playerdata/SavePlayerData.h"

// What the last login brought, or none when that has been played with already.
const LoginResult::Payload* LoadPlayerFromPlayFab::NewPayload() const {
    auto& login = playerData().playerLogin->lastLoginResult;
    return login && login != loaded && login->InfoResultPayload ? &*login->InfoResultPayload : nullptr;
}

// What was played on this device before its first login stays readable in a folder of its own.
void LoadPlayerFromPlayFab::SetAsideLocalFiles() const {
    static constexpr const char* DONE = "LocalPlayerSetAside";
    if (Settings::Has(DONE)) return;
    for (auto& file : {FileService::File_JSON_Inventory, FileService::File_JSON_PlayerTitleData,
                       FileService::File_JSON_VirtualCurrencies})
        if (auto text = Files::Read(file); text && !Files::Write("LocalPlayer/" + file, *text))
            Files::SetAside(file);
    Settings::SetInteger(DONE, 1);
    Settings::Save();
}

void LoadPlayerFromPlayFab::LoadPlayerData() {
    ChannelLogger::LogChannel("playfab", LogSeverity::Message, "LoadFromPlayfab: LoadPlayerData");
    PlayerDataLoader::LoadPlayerData();
    loaded = playerData().playerLogin->lastLoginResult;
    SavePlayer();
    ChannelLogger::LogChannel("playfab", LogSeverity::Message, "LoadFromPlayfab: Done");
}

void LoadPlayerFromPlayFab::SetInventory() {
    SetAsideLocalFiles();
    if (auto* payload = NewPayload()) ReplaceInventory(payload->UserInventory.value_or(ItemInstances()));
}

void LoadPlayerFromPlayFab::ProcessCurrency() {
    auto* payload = NewPayload();
    if (!payload) return;
    auto& manager = *playerData().currencyManager;
    manager.SetCurrency(payload->UserVirtualCurrency);
    // For the next start, which may be without the service.
    SavePlayerData::SaveVirtualCurrencies(*manager.currencyValues);
}
