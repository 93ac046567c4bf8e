/*
 * Holds the player's texts by key and moves them between memory, the player's file, the account at
 * the service and the settings of the device. A change goes through Set, waits in QueueSave for
 * others to join it, is written to the file and then uploaded. What is read from the account is
 * merged with the local values, and the outcome is sent back. Failed reads and uploads are
 * repeated every 60 seconds until they succeed or the account is left. Saving needs installed,
 * which the first load sets, while reading needs dataLoaded, which can come later when a login
 * brings another game.
 */
#include "game/backend/PlayerTitleData.h"

#include <algorithm>
#include <cmath>

#include "engine/core/Loop.h"
#include "engine/data/Files.h"
#include "engine/data/Settings.h"
#include "engine/services/Application.h"
#include "game/backend/PlayFabWrapper.h"
#include "game/backend/PlayerLogin.h"
#include "game/backend/TitleData.h"
#include "game/foundation/ChannelLogger.h"
#include "game/foundation/LoadingProgress.h"
#include "game/playerdata/CatalogData.h"
#include "game/playerdata/CurrencyManager.h"
#include "game/playerdata/PlayerData.h"
#include "game/playerdata/SavePlayerData.h"

static constexpr float ACCESS_FREQUENCY_LIMIT = 3;  // seconds from a change to its save
static constexpr float SAVE_RETRY_INTERVAL = 60;

PlayerTitleData& PlayerTitleData::Instance() { return Loop::Get().Part<PlayerTitleData>(); }

static bool IsOfPlayer(const std::shared_ptr<const TitleDataEvent>& event) {
    return event->type == TitleDataType::Player || event->type == TitleDataType::PlayerInternal ||
           event->type == TitleDataType::PlayerReadOnly;
}

void PlayerTitleData::WaitForLogin() {
    subscriptions +=
        PlayFabWrapper::EventStream<TitleDataEvent>().Where(IsOfPlayer).Subscribe([this](auto& event) {
            event->Success() ? OnRead(*event) : OnReadFailed(event->type);
        });
    subscriptions += PlayFabWrapper::EventStream<TitleDataUpdateEvent>().Subscribe([this](auto& event) {
        if (event->Success()) return OnUploaded(event->dictionary);
        if (!event->CriticalError()) OnUploadFailed();  // the player decides about the others
    });
    // A retry left running would read or send with whichever account is logged in next.
    subscriptions += AccountLeft().Subscribe([this] {
        exchange.Close();
        uploadRetry.Dispose();
        StopReading();
    });
}

// When accountChange takes over the start, nothing is loaded here and dataLoaded stays false until
// the account's game is settled. Otherwise this device's data are enough to begin with.
void PlayerTitleData::OfflineLogin() {
    auto& player = PlayerData::Instance();
    if (!player.playerLogin->accountChange.Start()) {
        player.LoadPlayerData();
        dataLoaded = true;
    }
    // Both ways end in FinishStart, as it hangs on dataLoaded and not on the branch above.
    dataLoaded.OnceTrue({}, [this] { FinishStart(); });
}

void PlayerTitleData::FinishStart() {
    CatalogData::Instance().catalogDataDrawingsProcessed = true;
    Settings::SetText(PlayFabWrapper::PLAYERPREFS_NEW_PLAYER, "True");
    Settings::Save();
}

// The entries stay in the map but count as empty, so the next failed read can start its timer
// again.
void PlayerTitleData::StopReading() {
    for (auto& [type, retry] : readRetries) retry.Dispose();
}

void PlayerTitleData::ReadFromService() {
    StopReading();
    // The exchange has to be open before the requests go out, since their answers are merged
    // through it.
    exchange.Begin();
    auto& progress = LoadingProgress::Instance();
    for (auto type : {TitleDataType::Player, TitleDataType::PlayerInternal}) {
        progress.AddInternalProgress(Format("GetTitleData {0}", type));
        PlayFabWrapper::Instance().GetTitleData(type);
    }
}

void PlayerTitleData::OnRead(const TitleDataEvent& event) {
    // The erased key is dropped whenever internal data arrive, so that it gets into neither the
    // file nor an upload.
    if (event.internalData) values.erase(PlayerTitleData_Key_MasterKey);
    if (event.playerData) TakeFromAccount(*event.playerData);
    readRetries[event.type].Dispose();
    // ReadFromService does not ask for the read-only data, so the loading progress has no step
    // that this success would complete.
    if (event.type != TitleDataType::PlayerReadOnly)
        LoadingProgress::Instance().AddInternalProgress(Format("GetTitleData {0} Success", event.type));
}

// Adds up the prices first and pays once: houses at 300 and 200 give a single payment of 500 ink.
// A negative price counts as 0, and a sum of 0 pays nothing.
static void PayBack(const std::vector<NPCType>& houses) {
    int ink = 0;
    for (auto& price : *TitleData::Instance().GetNPCRebuildDatas())
        for (NPCType house : houses)
            if (price.NPCId == ToText(house)) ink += std::max(price.RebuildCost, 0);
    if (ink) PlayerData::Instance().currencyManager->PurchaseCurrency(ink, CurrencyType::IK, true);
}

void PlayerTitleData::TakeFromAccount(const UserDataRecords& records) {
    // Before the player's file is loaded there is nothing to merge with, and the account's values
    // would be mistaken for the whole game.
    if (!installed) return;
    TextMap account;
    for (auto& [key, record] : records)
        if (record.Value) account[key] = *record.Value;
    // The merged values and the ink paid back come from the same merge. Were one kept without the
    // other, the ink could be lost or paid again.
    PlayerData::Instance().SaveTogether([&] {
        auto merged = exchange.Merge(GetPlayerTitleDataDict(), account);
        for (auto& [key, value] : merged.values) Set(key, value);
        PayBack(merged.housesPaidTwice);
    });
    // Sends what the merge left different from the account. GameArrived follows last, when the
    // merged values are in place.
    Upload();
    PlayerData::Instance().playerLogin->accountChange.GameArrived();
}

void PlayerTitleData::OnReadFailed(TitleDataType type) {
    LoadingProgress::Instance().AddInternalProgress(Format("GetTitleData {0} Failed", type));
    auto& retry = readRetries[type];
    // While the timer runs, further failures end here, so the exchange is closed and GameMissing
    // reported at the first one. A successful read disposes the timer in OnRead.
    if (retry) return;
    retry = Interval(SAVE_RETRY_INTERVAL, ClockKind::Real).Subscribe([type](int) {
        PlayFabWrapper::Instance().GetTitleData(type, false);
    });
    // The merge is fed by the Player read alone; without the other types the exchange can go on.
    if (type != TitleDataType::Player) return;
    exchange.Close();
    PlayerData::Instance().playerLogin->accountChange.GameMissing();
}

// What was written before the first load comes on top.
void PlayerTitleData::SetInitialPlayerTitleData(UserDataRecords loaded) {
    // Set also works before the first load, so values may already hold changes, which must be
    // copied before they are replaced. At a later load they belong to the load before and are
    // dropped.
    TextMap earlier = installed ? TextMap() : GetPlayerTitleDataDict();
    values = std::move(loaded);
    installed = true;
    // Cleared before the earlier changes are put on top, so that they queue a save just when they
    // differ from the file. An earlier "0.5" over a loaded "0.5" writes nothing.
    changed = false;
    AddOrUpdatePlayerTitleData(earlier);
    // A game that comes with a login begins with the account's values.
    auto change = PlayerData::Instance().playerLogin->accountChange.Now();
    if (change != AccountChange::State::Arriving) dataLoaded = true;
}

std::optional<std::string> PlayerTitleData::TryGetPlayerTitleData(std::string_view key) const {
    if (!dataLoaded.Get()) return {};
    auto found = values.find(std::string(key));
    // A record without a value reads like a missing key, while an empty text is returned as such.
    return found == values.end() ? std::nullopt : found->second.Value;
}

void PlayerTitleData::Set(const std::string& key, const std::string& value) {
    auto [record, isNew] = values.try_emplace(key);
    // Writing the same text again does not raise changed, so callers may store a value as often as
    // they like without causing a save.
    if (!isNew && record->second.Value == value) return;
    if (isNew) record->second = {{}, DateTime::Now(), UserDataPermission::Private};
    record->second.Value = value;
    changed = true;
}

void PlayerTitleData::AddOrUpdatePlayerTitleData(const std::string& key, const std::string& value,
                                                 bool immediate) {
    Set(key, value);
    if (changed) QueueSave(immediate);
}

void PlayerTitleData::AddOrUpdatePlayerTitleData(const TextMap& several) {
    for (auto& [key, value] : several) Set(key, value);
    if (changed) QueueSave(false);
}

// One save takes all changes of its window along, also those that ask for an immediate one.
void PlayerTitleData::QueueSave(bool immediate) {
    // Changes made before the first load are not lost: SetInitialPlayerTitleData puts them on top
    // and queues their save.
    if (pendingSave || !installed) return;
    // The time runs from the first change and later ones do not extend it: changes after 0, 1 and
    // 2.5 seconds are all saved at 3.
    pendingSave = After(immediate ? 0 : ACCESS_FREQUENCY_LIMIT, ClockKind::Real).Subscribe([this](int) {
        pendingSave.Dispose();
        SaveInBackground();
    });
}

// force skips the test for changes but not the one for installed, as an unloaded player would
// overwrite the file with next to nothing.
bool PlayerTitleData::SavePlayerTitleData(bool force) {
    if (!installed || (!changed && !force)) return false;
    if (!PlayerData::Exists()) {
        ChannelLogger::LogChannel("playertitledata", LogSeverity::Error, "Failed save player title data");
        return false;
    }
    // This save writes all values, so a waiting one has nothing left to do.
    pendingSave.Dispose();
    // The file comes first. When it cannot be written nothing is uploaded, and the account does
    // not get ahead of this device.
    if (!SavePlayerData::SavePlayerTitleData(GetPlayerTitleDataDict())) return false;
    Upload();
    return true;
}

void PlayerTitleData::SaveInBackground() {
    Files::Together([this] { SavePlayerTitleData(false); });
}

// The scene is noted first so that this save includes it. Before the first load the method returns
// without the finishing event, so a caller must not wait for one then.
bool PlayerTitleData::ForceSavePlayerTitleData() {
    if (PlayerData::Exists()) PlayerData::Instance().SaveCurrentScene();
    if (!installed) return false;
    bool saved = SavePlayerTitleData(true);  // who waits to quit does so also on a full disk
    // Sent later, so that a caller who subscribes after this call still receives it.
    Application::Later(
        [] { PlayFabWrapper::AddToEventStream(std::make_shared<const TitleDataUpdateFinishedEvent>()); });
    return saved;
}

// Compares the whole dictionary with what the exchange knows of the account. Changes made without
// a login, or whose upload failed, therefore go along with the next upload.
void PlayerTitleData::Upload() {
    auto& client = PlayFabWrapper::Instance();
    if (client.LoggedInToPlayFab()) client.SetPlayerTitleData(exchange.ToSend(GetPlayerTitleDataDict()));
}

void PlayerTitleData::OnUploaded(const TextMap& sent) {
    exchange.Sent(sent);
    // An ordinary upload ends here. After a failed one the timer keeps running until nothing is
    // left to send; then it stops and the account is read again.
    if (!uploadRetry || !exchange.ToSend(GetPlayerTitleDataDict()).empty()) return;
    uploadRetry.Dispose();
    // Others may have changed it meanwhile.
    PlayFabWrapper::Instance().GetTitleData(TitleDataType::Player, false);
}

void PlayerTitleData::OnUploadFailed() {
    if (uploadRetry) return;
    uploadRetry = Interval(SAVE_RETRY_INTERVAL, ClockKind::Real).Subscribe([this](int) { Upload(); });
}

TextMap PlayerTitleData::GetPlayerTitleDataDict() const {
    TextMap texts;
    for (auto& [key, record] : values)
        if (record.Value) texts[key] = *record.Value;
    return texts;
}

void PlayerTitleData::UpdateLevelStateTitleData(const std::string& json) {
    AddOrUpdatePlayerTitleData(PlayerTitleData_Key_LevelState, json, true);
}

// A missing or unreadable text gives nothing, which callers can tell from a stored health of 0.
std::optional<int> PlayerTitleData::GetPlayerHealthTitleData() const {
    auto number = ParseInteger(TryGetPlayerTitleData(PlayerTitleData_Key_PlayerHealth).value_or(""));
    return number ? std::optional<int>(int(*number)) : std::nullopt;
}

// The keys stay, with empty texts: an erased key would be absent from the dictionary that the
// upload is made from, and the account would keep its old value.
void PlayerTitleData::ClearPlayerTitleData() {
    for (auto& [key, record] : values) record.Value = "";
    changed = true;
    SavePlayerTitleData(true);
}

// The waiting save goes first, and with installed false no other can write the emptied values over
// a player's file before the next load.
void PlayerTitleData::TotalClearPlayerTitleData() {
    pendingSave.Dispose();
    uploadRetry.Dispose();
    exchange.Close();
    values.clear();
    installed = changed = false;
}

// The string_view makes this a comparison of texts, not of addresses.
bool PlayerTitleData::IsDeviceSetting(std::string_view key) {
    auto& keys = DeviceSettingKeys;
    return std::find(std::begin(keys), std::end(keys), key) != std::end(keys);
}

// A setting of the device is stored in both places unless onlyPrefs is set. With onlyPrefs, a key
// that is not of the device is stored nowhere.
void PlayerTitleData::SaveSetting(const std::string& key, const std::string& value, bool onlyPrefs) {
    if (!onlyPrefs) Instance().AddOrUpdatePlayerTitleData(key, value);
    if (!IsDeviceSetting(key)) return;
    Settings::SetText(key, value);
    Settings::Save();
}

template <>
std::optional<std::string> PlayerTitleData::TryLoadSetting(std::string_view key) {
    // A device that has no setting of its own yet falls back on the player's value.
    if (IsDeviceSetting(key) && Settings::Has(key)) return Settings::GetText(key);
    return Instance().TryGetPlayerTitleData(key);
}

// Takes whole numbers only: "3.0" gives 3, "3.5" gives nothing. The range is checked before the
// cast, because converting a double that does not fit into an int is undefined.
template <>
std::optional<int> PlayerTitleData::TryLoadSetting(std::string_view key) {
    auto number = ParseNumber(TryLoadSetting(key).value_or(""));
    if (!number || *number != std::trunc(*number) || std::abs(*number) > 2147483647.0) return {};
    return int(*number);
}

// An empty text counts as 0 here, whereas a missing key or an unreadable text gives nothing.
template <>
std::optional<float> PlayerTitleData::TryLoadSetting(std::string_view key) {
    auto text = TryLoadSetting(key);
    if (!text) return {};
    if (text->empty()) return 0;
    auto number = ParseNumber(*text);
    return number ? std::optional<float>(float(*number)) : std::nullopt;
}

// Calls loaded in either case; the returned value tells a missing text from an empty one.
bool PlayerTitleData::TryLoadSetting(std::string_view key,
                                     const std::function<void(const std::string&)>& loaded) {
    auto text = IsDeviceSetting(key) ? Settings::GetText(key) : Instance().TryGetPlayerTitleData(key);
    loaded(text.value_or(""));
    return text.has_value();
}

// "TRUE" and "true" give true, and every other text, "1" or an empty one included, gives false.
// Nothing is returned just for a missing key.
std::optional<bool> PlayerTitleData::LoadSettingBool(std::string_view key) {
    auto text = TryLoadSetting(key);
    return text ? std::optional<bool>(EqualsIgnoringCase(*text, "True")) : std::nullopt;
}

// The player's own values keep their copies, so TryLoadSetting finds those afterwards.
void PlayerTitleData::ClearDeviceSettings() {
    for (std::string_view key : DeviceSettingKeys)
        if (key != PlayerTitleData_Key_AcceptedToS) Settings::Remove(key);
    Settings::Save();
}

// Rounds to tenths and writes the point itself: 1.24 becomes 12 tenths and then "1.2". The
// thickness must not be negative, or the second part would carry a sign too.
void PlayerTitleData::SaveLastLineThicknessPicked(float thickness) {
    int tenths = int(std::lround(thickness * 10));
    Instance().AddOrUpdatePlayerTitleData(PlayerTitleData_Key_LastLineThickness,
                                          Format("{0}.{1}", tenths / 10, tenths % 10));
}

// Without a stored text the thickness is 0.2, but an unreadable one gives 0. A decimal comma is
// accepted, so "0,3" reads as 0.3.
float PlayerTitleData::LoadLastLineThicknessPicked() {
    auto text = Instance().TryGetPlayerTitleData(PlayerTitleData_Key_LastLineThickness);
    if (!text) return 0.2f;
    return float(ParseNumber(Replace(*text, ",", ".")).value_or(0));
}
