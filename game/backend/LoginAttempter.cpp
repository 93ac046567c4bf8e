/*
 * Leads each kind of login to the part of the program that carries it out. Probe waits until the
 * player is logged in, asks which ids the account holds and picks a kind itself, while
 * TryLoginWithLinkedAccount_BeforeFrictionless takes the kind from its caller. Both end in LogIn,
 * which hands device logins to PlayerData, and user names and Facebook to AccountChange. Neither
 * way starts while the flag is set or Probe runs, and StopProcess ends both states.
 */
#include "game/backend/LoginAttempter.h"

#include "engine/core/Log.h"
#include "engine/core/Reflection.h"
#include "engine/core/SceneObject.h"
#include "engine/services/HostedBackend.h"
#include "engine/services/SignIn.h"
#include "game/backend/PlayFabWrapper.h"
#include "game/backend/PlayerLogin.h"
#include "game/backend/SteamManager.h"
#include "game/foundation/ChannelLogger.h"
#include "game/playerdata/PlayerData.h"

using Code = ConnectResultCode;
using Kind = LoginIdentityProvider;

REFLECT(LoginAttempter) {}

static Ref<LoginAttempter> instance;

Ref<LoginAttempter> LoginAttempter::Instance() { return instance; }

void LoginAttempter::OnCreate() {
    instance = this;
    object.KeepAcrossScenes();
}

void LoginAttempter::OnStart() {
    ChannelLogger::LogChannel("Achievement", LogSeverity::Message, "LoginAttempter.Start");
}

void LoginAttempter::TryLoginWithLinkedAccount() {
    if (!attempted && !probe.Running()) probe = StartRoutine(Probe());
}

void LoginAttempter::TryLoginWithLinkedAccount_BeforeFrictionless(Kind kind, const std::string& userName,
                                                                  const std::string& password,
                                                                  ConnectFinished finished) {
    if (attempted || probe.Running()) return;
    // Set before the login begins, so a second call is ignored even while the first still waits
    // for its answer.
    attempted = true;
    LogIn(kind, userName, password, finished);
}

void LoginAttempter::StopProcess() {
    attempted = false;
    // This can end only the wait in Probe; a request for the account info that has already been
    // sent still gets its answer.
    probe.Stop();
}

// The ways into an account that are tried by themselves, the best first.
static std::optional<Kind> BestWayInto(const AccountInfo& account) {
    // The first id that is filled decides: an account with both a Steam id and an Android device
    // id gives Steam.
    if (!account.FacebookId.empty()) return Kind::Facebook;
    if (!account.GoogleId.empty()) return Kind::Google;
    if (!account.SteamId.empty()) return Kind::Steam;
    if (!account.AndroidDeviceId.empty()) return Kind::Android;
    if (!account.IosDeviceId.empty()) return Kind::IOS;
    return {};
}

Routine LoginAttempter::Probe() {
    while (!PlayFabWrapper::Instance().LoggedInToPlayFab()) co_await RealSeconds(0.25f);
    HostedBackend::Get().GetAccountInfo(
        [self = Ref<LoginAttempter>(this)](const AccountInfo& account, const ServiceError* error) {
            // The answer can come after this component is gone, hence the Ref instead of a plain
            // this.
            if (!self) return;
            if (error) {
                LOG_WARNING("Could not retrieve any linked recoverable account info.");
                // Cleared before the object is destroyed, so Instance() does not hand out a
                // component on its way out.
                instance = nullptr;
                return self->object.Destroy();
            }
            // Name, password and callback stay empty, because none of the kinds BestWayInto
            // returns is entered with a user name.
            if (auto kind = BestWayInto(account)) self->LogIn(*kind, {}, {}, {});
        });
}

Routine LoginAttempter::WaitForSteam() {
    constexpr float TIMEOUT = 10000, STEP = 0.25f;
    for (float waited = 0; !SteamManager::Initialized && waited < TIMEOUT; waited += STEP)
        co_await RealSeconds(STEP);
    LOG_WARNING("Steam wasn't able to initialize!");
}

void LoginAttempter::LogIn(Kind kind, const std::string& userName, const std::string& password,
                           ConnectFinished finished) {
    // Probe passes no callback; with this empty one in its place, the branches below can call it
    // or pass it on unchecked.
    if (!finished) finished = [](Code, const std::string&, ServiceErrorCode) {};
    auto& player = PlayerData::Instance();
    if (kind == Kind::Android || kind == Kind::IOS) return player.StartLogin(kind, {});
    if (kind == Kind::Steam) return void(StartRoutine(WaitForSteam()));
    auto& change = player.playerLogin->accountChange;
    if (kind == Kind::Organic)
        return change.SignIn({LoginMethod::Username, userName, password}, kind, finished);
    if (kind != Kind::Facebook) return;
    SignIn::Social().Request({"public_profile", "email"}, [finished, &change](const std::string& refusal) {
        // An empty refusal means consent, and only then is the token used. Otherwise the caller
        // hears of the failure here, and AccountChange is never involved.
        if (refusal.empty())
            return change.SignIn({LoginMethod::Facebook, {}, SignIn::Social().Token()}, Kind::Facebook,
                                 finished);
        LOG_WARNING("Facebook wasn't able to Authenticate! {0}", refusal);
        finished(Code::FB_LOGIN_FAILED, "", ServiceErrorCode::FacebookApiError);
    });
}

// Without the service, this device still knows whether its game has a name.
void LoginAttempter::IsThisAccountAlreadyLinkedTo(Kind kind, std::function<void(bool)> answer) {
    HostedBackend::Get().GetAccountInfo([=](const AccountInfo& account, const ServiceError* error) {
        if (error) {
            if (kind == Kind::Organic)
                return answer(PlayerData::Instance().playerLogin->accountChange.HasName());
            // For the other kinds the login method that the wrapper reports is compared, as text,
            // with the kind asked for.
            return answer(PlayFabWrapper::Instance().Auth_Method() == ToText(kind));
        }
        answer((kind == Kind::Organic && !account.Username.empty()) ||
               (kind == Kind::Facebook && !account.FacebookId.empty()));
    });
}
