#include "game/backend/AccountChange.h"

#include "engine/core/Log.h"
#include "engine/core/Loop.h"
#include "engine/data/Files.h"
#include "engine/data/Settings.h"
#include "engine/services/HostedBackend.h"
#include "game/backend/LastExchange.h"
#include "game/backend/PlayFabWrapper.h"
#include "game/backend/PlayerLogin.h"
#include "game/backend/PlayerTitleData.h"
#include "game/foundation/GameJson.h"
#include "game/playerdata/FileService.h"
#include "game/playerdata/LoadPlayerFromDisk.h"
#include "game/playerdata/PlayerData.h"
#include "game/playerdata/SavePlayerData.h"

// Kept in the settings, so that a change goes on after the program has ended.
static constexpr const char* SETTING_GAME_OF = "playfab_files_of";              // the account
static constexpr const char* SETTING_CHANGING_TO = "playfab_changing_account";  // whose game is to come
static constexpr const char* SETTING_AGREED = "playfab_agreed_account";         // the player said yes to it
static constexpr const char* SETTING_FORMER = "playfab_former_account";         // whose game made room for it

static constexpr const char* NOBODY = "player0";  // begins the names of players without an account
static constexpr const char* PROFILE_NAME = "username";

Event<>& AccountLeft() {
    struct Left : Event<> {};
    return Loop::Get().Part<Left>();
}

static bool IsChanging() { return Settings::Has(SETTING_CHANGING_TO); }

AccountChange::AccountChange(PlayerData& player)
    : player(player), state(IsChanging() ? State::Decided : State::None) {}

// The game here.

static std::string Owner() { return Settings::GetText(SETTING_GAME_OF, NOBODY); }

bool AccountChange::HasAccount() const { return !Owner().starts_with(NOBODY); }

bool AccountChange::HasGame() const { return Files::Exists(FileService::File_JSON_PlayerTitleData); }

static std::optional<UserDataRecords> ReadProfile() {
    return FileService::Load(FileService::File_JSON_ProfileInfo,
                             &GameJson::DeserializePlayerTitleInternalData);
}

// The name lies with the game, and goes and comes with it.
bool AccountChange::HasName() const {
    if (!HasAccount()) return false;
    auto profile = ReadProfile();
    if (!profile) return PlayFabWrapper::Instance().HasLinkedAccount();  // an older game
    return !(*profile)[PROFILE_NAME].Value.value_or("").empty();
}

void AccountChange::NoteName(const std::string& userName) {
    TextMap profile;
    for (auto& [key, record] : ReadProfile().value_or(UserDataRecords()))
        if (record.Value) profile[key] = *record.Value;
    auto [known, isNew] = profile.try_emplace(PROFILE_NAME, userName);
    if (!isNew && known->second == userName) return;
    known->second = userName;
    player.SetProfileInfo(profile);
    Files::Together([&] { SavePlayerData::SaveProfileInfo(profile); });
}

const char* AccountChange::Question() const {
    return HasName() ? "ConnectGame/Connect_DataKeep_OnlineConfirmation"
                     : "ConnectGame/Connect_DataKeep_NamelessConfirmation";
}

bool AccountChange::MustAsk() const {
    bool isAgreed = Settings::GetText(SETTING_AGREED) == Settings::GetText(SETTING_CHANGING_TO);
    return state == State::Decided && !isAgreed && HasGame() && !HasName();
}

void AccountChange::Agree() {
    Settings::SetText(SETTING_AGREED, Settings::GetText(SETTING_CHANGING_TO));
    Settings::Save();
}

// Signing in.

void AccountChange::SignIn(const LoginRequest& request, LoginIdentityProvider kind,
                           const ConnectFinished& finished) {
    if (!HasAccount()) return Enter(request, kind, finished);
    state = State::Parting;
    auto stay = [this, finished] {
        Settle();
        finished(ConnectResultCode::COMMON_FAILED, "", ServiceErrorCode::ConnectionError);
    };
    // On the title nobody is logged in yet, but this device may hold what its account lacks.
    player.playerLogin->WhenLoggedInToService(
        [=, this] { SendGame([=, this](bool sent) { sent ? Enter(request, kind, finished) : stay(); }); },
        stay);
}

void AccountChange::When(std::function<bool()> ready, std::function<void()> then) {
    waiting = EveryFrame().Where([ready](float) { return ready(); }).Once({}, then);
}

void AccountChange::SendGame(std::function<void(bool)> then) {
    auto& values = PlayerTitleData::Instance();
    auto& possessions = player.playerLogin->possessions;
    possessions.Exchange([&values] {
        if (values.HasExchangeFailed()) values.ReadFromService();
    });
    auto exchanged = [&values, &possessions] {
        return !possessions.IsRunning() && !values.IsReadingAccount();
    };
    When(exchanged, [=, this, &values, &possessions] {
        values.SavePlayerTitleData(true);
        When([] { return !PlayFabWrapper::Instance().IsSendingValues(); },
             [=, &values, &possessions] { then(!values.HasExchangeFailed() && !possessions.HasFailed()); });
    });
}

void AccountChange::Enter(LoginRequest request, LoginIdentityProvider kind, const ConnectFinished& finished) {
    state = State::SigningIn;
    auto fail = [=, this](const ServiceError& error) {
        Settle();
        if (kind == LoginIdentityProvider::Facebook)
            return finished(ConnectResultCode::FB_LOGIN_FAILED, "", ServiceErrorCode::FacebookApiError);
        finished(ConnectResultCode::COMMON_FAILED, error.ErrorMessage, error.Error);
    };
    std::string login = kind == LoginIdentityProvider::Facebook ? request.Secret : request.Id;
    request.TitleId = PlayFabWrapper::Instance().TitleId();
    HostedBackend::Get().Login(
        std::move(request), [=, this](const LoginResult& result, const ServiceError* error) {
            if (error) return fail(*error);
            bool isOther = result.PlayFabId != Owner();
            if (isOther) Leave();
            // Noted before the link: after a kill between the two, the next start asks whose device this is.
            if (isOther) Settings::SetText(SETTING_CHANGING_TO, result.PlayFabId);
            Settings::Remove(SETTING_FORMER);  // the game here is whole, and the one to come back to
            Settings::Save();
            PlayFabWrapper::Instance().TryLinkDeviceToAccount(true, [=, this](const ServiceError* unlinked) {
                bool mayBeLinked = !unlinked || unlinked->Error == ServiceErrorCode::ConnectionError;
                if (isOther != mayBeLinked) Settings::Remove(SETTING_CHANGING_TO);
                if (unlinked || isOther)
                    LogOut();  // what is bought until the next start is not for that account
                if (unlinked) return fail(*unlinked);
                Agree();
                auto& client = PlayFabWrapper::Instance();
                client.SetAuthenticationMethod(ToText(kind));
                client.SetStoredLogin(login);
                Settle();
                finished(ConnectResultCode::SUCCESS, "", ServiceErrorCode::Success);
            });
        });
}

void AccountChange::Settle() { state = IsChanging() ? State::Decided : State::None; }

void AccountChange::Leave() {
    player.playerLogin->lastLoginResult = nullptr;
    player.playerLogin->possessions.Stop();
    PlayFabWrapper::Instance().DropUnsent();
    AccountLeft().Raise();
}

void AccountChange::LogOut() {
    HostedBackend::Get().Logout();
    Leave();
}

void AccountChange::AccountDeleted() {
    LogOut();
    NoteName("");
    // Under a name of its own: a game that never had an account may have made room for this one.
    Settings::SetText(SETTING_GAME_OF, NOBODY + Owner());
    Settings::Save();
}

// The other game comes.

void AccountChange::LeaveGame() {
    PlayerTitleData::Instance().dataLoaded = false;
    player.playerDataLoaded = false;
}

bool AccountChange::Start() {
    if (state == State::Arriving) return true;
    if (state != State::Decided && state != State::Starting) return false;
    if (MustAsk()) return false;
    LeaveGame();
    state = State::Starting;
    player.StartDefaultLogin();
    return true;
}

// Also one whose first login was cut short.
static bool IsNewAccount(const LoginResult& login) {
    auto& payload = login.InfoResultPayload;
    bool ownsNothing = payload && payload->UserInventory && payload->UserInventory->empty();
    return login.NewlyCreated || (ownsNothing && payload->Account && payload->Account->Username.empty());
}

// Whether an older copy of the files, from before the first login, lies over the account's own. Where several
// players have been, it may be another's.
bool AccountChange::IsBackupOf(const std::string& account) const {
    return !HasAccount() && LastExchange::WasWith(account) && !PlayerData::IsDeviceShared();
}

bool AccountChange::IsPlaying() const {
    return PlayerTitleData::Instance().dataLoaded.Get() && player.playerDataLoaded.Get();
}

// A new account takes over what was played on this device. Before any other the game here makes room, but not
// in the middle of play.
std::optional<Failure> AccountChange::Admit(const LoginResult& login) {
    const std::string& account = login.PlayFabId;
    bool isBackup = IsBackupOf(account);
    bool keepsGame = account == Owner() || isBackup || IsNewAccount(login);
    if (!keepsGame) Settings::SetText(SETTING_CHANGING_TO, account);
    if (!keepsGame && IsPlaying()) {
        Settings::Save();
        state = State::Decided;
        return Failure{ServiceError{ServiceErrorCode::LinkedDeviceAlreadyClaimed,
                                    "The game of another account waits for this device"},
                       {},
                       true};
    }
    if (account != Owner()) Leave();
    if (isBackup) player.playerLogin->possessions.StartOver();
    if (keepsGame) {
        player.GetDataLoader();  // chosen before this login counts: the game goes on as it began
        Settings::SetText(SETTING_GAME_OF, account);
        if (!Settings::Has(SETTING_FORMER)) Settings::Remove(SETTING_CHANGING_TO);
        Settings::SaveInBackground();  // before whatever the account gets now
    } else if (IsWhole()) {
        Settings::SetText(SETTING_FORMER, Owner());
    }
    if (!GiveDeviceTo(account))
        return Failure{ServiceError{ServiceErrorCode::UnknownError, "The players' files cannot be moved"},
                       [] { PlayFabWrapper::Instance().DefaultLogin(); }, true};
    auto& payload = login.InfoResultPayload;
    if (payload && payload->Account) NoteName(payload->Account->Username);
    if (IsPlaying())
        Settle();
    else if (state != State::Parting)
        state = State::Arriving;
    return {};
}

bool AccountChange::GiveDeviceTo(const std::string& account) {
    std::string owner = Owner();
    if (account != owner) {
        if (!Settings::Save() || !player.PutFilesAway(owner)) return false;
        auto& values = PlayerTitleData::Instance();
        values.TotalClearPlayerTitleData();
        values.dataLoaded = false;
        Settings::SetInteger(LoadPlayerFromDisk::HAS_PRO_DRAWS, 1);  // who has kept them brings them along
        Settings::SetText(SETTING_GAME_OF, account);
        if (!Settings::Save()) {
            Settings::SetText(SETTING_GAME_OF, owner);  // as on the disk
            return false;
        }
    }
    return player.BringFilesBack(account);
}

// The values come last: they start the game, and name drawings by their places.
void AccountChange::FetchGame() {
    auto& possessions = player.playerLogin->possessions;
    possessions.Exchange([this, &possessions] {
        if (possessions.HasFailed() && state == State::Arriving) return GameMissing();
        PlayerTitleData::Instance().ReadFromService();
    });
}

// Whether the game here can be played as it is: it has not just made room for a part of another.
bool AccountChange::IsWhole() const {
    return !Settings::Has(SETTING_FORMER) || LastExchange::WasWith(Owner());
}

void AccountChange::GameArrived() {
    // What the disk has not taken is missing at the next start, which then has to ask for it again.
    if (state == State::Arriving && IsChanging() && Files::WaitForSaves()) {
        Settings::Remove(SETTING_CHANGING_TO);
        Settings::Remove(SETTING_FORMER);
        Settings::Save();
    }
    if (state == State::Arriving) state = State::None;
    PlayerTitleData::Instance().dataLoaded = true;
}

void AccountChange::GameMissing() {
    if (state != State::Arriving) return;
    if (IsWhole()) return GameArrived();
    ServiceError error{ServiceErrorCode::ConnectionError, "The game of this account cannot be fetched"};
    PlayFabWrapper::AddToEventStream(
        std::make_shared<const LoginEvent>(Failure{error, [this] { FetchGame(); }, true}));
}

// With the game that the player wants, when it has been on this device before; else with the former one.
void AccountChange::PlayOnHere() {
    if (!IsWaitedFor()) return;
    LogOut();
    std::string wanted = Settings::GetText(SETTING_CHANGING_TO, Owner());
    if (!Settings::Has(SETTING_FORMER)) Settings::SetText(SETTING_FORMER, Owner());
    std::string former = Settings::GetText(SETTING_FORMER);
    if (GiveDeviceTo(wanted) && LastExchange::WasWith(wanted))
        Settings::Remove(SETTING_CHANGING_TO);
    else if (!GiveDeviceTo(former))
        LOG_ERROR("The files of {0} cannot be moved", former);
    Settings::Remove(SETTING_FORMER);
    Settings::Remove(SETTING_AGREED);  // which didn't mean what is played from now on
    Settings::Save();
    Settle();
    player.LoadPlayerData();
    player.playerDataLoaded = true;
    PlayerTitleData::Instance().dataLoaded = true;
}
