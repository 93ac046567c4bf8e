#include "game/backend/LoginAttempter.h"

#include "engine/core/Log.h"
#include "engine/core/Reflection.h"
#include "engine/core/SceneObject.h"
#include "engine/services/HostedBackend.h"
#include "engine/services/SignIn.h"
#include "game/backend/PlayFabWrapper.h"
#include "game/backend/PlayerLogin.h"
#include "game/backend/PlayerTitleData.h"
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
    attempted = true;
    auto logIn = [=, self = Ref<LoginAttempter>(this)] {
        if (self) self->StartRoutine(self->LogIn(kind, userName, password, finished));
    };
    // On the title screen nobody is logged in yet, but this device may hold what its account lacks.
    auto& login = *PlayerData::Instance().playerLogin;
    if (!login.HasAccount()) return logIn();
    login.WhenLoggedInToService(
        logIn, [finished] { finished(Code::COMMON_FAILED, "", ServiceErrorCode::ConnectionError); });
}

void LoginAttempter::StopProcess() {
    attempted = false;
    probe.Stop();
}

// The ways into an account that are tried by themselves, the best first.
static std::optional<Kind> BestWayInto(const AccountInfo& account) {
    if (!account.FacebookId.empty()) return Kind::Facebook;
    if (!account.GoogleId.empty()) return Kind::Google;
    if (!account.SteamId.empty()) return Kind::Steam;
    if (!account.AndroidDeviceId.empty()) return Kind::Android;
    if (!account.IosDeviceId.empty()) return Kind::IOS;
    return {};
}

Routine LoginAttempter::Probe() {
    while (!HostedBackend::Get().IsLoggedIn()) co_await RealSeconds(0.25f);
    HostedBackend::Get().GetAccountInfo(
        [self = Ref<LoginAttempter>(this)](const AccountInfo& account, const ServiceError* error) {
            if (!self) return;
            if (error) {
                LOG_WARNING("Could not retrieve any linked recoverable account info.");
                instance = nullptr;
                return self->object.Destroy();
            }
            if (auto kind = BestWayInto(account)) self->StartRoutine(self->LogIn(*kind, {}, {}, {}));
        });
}

Routine LoginAttempter::LogIn(Kind kind, std::string userName, std::string password,
                              ConnectFinished finished) {
    if (!finished) finished = [](Code, const std::string&, ServiceErrorCode) {};
    if (PlayFabWrapper::Instance().LoggedInToPlayFab()) {
        // The present player finds everything again, or stays.
        auto& values = PlayerTitleData::Instance();
        auto& possessions = PlayerData::Instance().playerLogin->possessions;
        possessions.Exchange();
        while (possessions.IsRunning() || values.IsReadingAccount()) co_await NextFrame();
        values.SavePlayerTitleData(true);
        while (PlayFabWrapper::Instance().IsSendingValues()) co_await NextFrame();
        if (values.HasUploadFailed() || possessions.HasFailed())
            co_return finished(Code::COMMON_FAILED, "", ServiceErrorCode::ConnectionError);
    }

    if (kind == Kind::Android || kind == Kind::IOS) {
        PlayerData::Instance().StartLogin(kind, {});
    } else if (kind == Kind::Steam) {
        constexpr float TIMEOUT = 10000, STEP = 0.25f;
        for (float waited = 0; !SteamManager::Initialized && waited < TIMEOUT; waited += STEP)
            co_await RealSeconds(STEP);
        LOG_WARNING("Steam wasn't able to initialize!");
    } else if (kind == Kind::Organic) {
        Enter({LoginMethod::Username, userName, password}, kind, std::move(finished));
    } else if (kind == Kind::Facebook) {
        SignIn::Social().Request({"public_profile", "email"}, [self = Ref<LoginAttempter>(this),
                                                               finished](const std::string& refusal) {
            if (refusal.empty() && self)
                return self->Enter({LoginMethod::Facebook, {}, SignIn::Social().Token()}, Kind::Facebook,
                                   finished);
            LOG_WARNING("Facebook wasn't able to Authenticate! {0}", refusal);
            finished(Code::FB_LOGIN_FAILED, "", ServiceErrorCode::FacebookApiError);
        });
    }
}

void LoginAttempter::Enter(LoginRequest request, Kind kind, ConnectFinished finished) {
    auto fail = [=](const ServiceError& error) {
        if (kind == Kind::Facebook)
            return finished(Code::FB_LOGIN_FAILED, "", ServiceErrorCode::FacebookApiError);
        finished(Code::COMMON_FAILED, error.ErrorMessage, error.Error);
    };
    std::string login = kind == Kind::Facebook ? request.Secret : request.Id;
    request.TitleId = PlayFabWrapper::Instance().TitleId();
    HostedBackend::Get().Login(std::move(request), [=](const LoginResult& result, const ServiceError* error) {
        if (error) return fail(*error);
        auto& client = PlayFabWrapper::Instance();
        auto& player = *PlayerData::Instance().playerLogin;
        if (!player.lastLoginResult || player.lastLoginResult->PlayFabId != result.PlayFabId)
            player.ChangeAccount();
        // The next login of this device is to find this account, so it has to wait for the link.
        client.TryLinkDeviceToAccount(true, [=](const ServiceError* unlinked) {
            if (unlinked) {
                HostedBackend::Get().Logout();  // what is bought now is not for that account
                return fail(*unlinked);
            }
            auto& client = PlayFabWrapper::Instance();
            client.SetAuthenticationMethod(ToText(kind));
            client.SetStoredLogin(login);
            finished(Code::SUCCESS, "", ServiceErrorCode::Success);
        });
    });
}

void LoginAttempter::IsThisAccountAlreadyLinkedTo(Kind kind, std::function<void(bool)> answer) {
    HostedBackend::Get().GetAccountInfo([=](const AccountInfo& account, const ServiceError* error) {
        if (error) return answer(false);
        answer((kind == Kind::Organic && !account.Username.empty()) ||
               (kind == Kind::Facebook && !account.FacebookId.empty()));
    });
}
