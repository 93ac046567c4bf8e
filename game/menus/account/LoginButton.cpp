#include "game/menus/account/LoginButton.h"

#include "engine/core/Log.h"
#include "engine/core/Reflection.h"
#include "engine/services/HostedBackend.h"
#include "engine/services/SignIn.h"
#include "engine/ui/InputField.h"
#include "game/backend/PlayFabWrapper.h"
#include "game/menus/account/InputForm.h"
#include "game/menus/account/PlayerInfoMenuPanel.h"
#include "game/playerdata/PlayerData.h"

using Kind = LoginIdentityProvider;

REFLECT(LoginButton) {
    FIELD(playerInfoPanel);
    FIELD(loginType);
    OPERATION(OnClick);
    OPERATION(Login);
}

std::vector<InputFieldType> LoginButton::RequiredFields() const {
    if (loginType != Kind::Organic) return {};
    return {InputFieldType::Username, InputFieldType::Email, InputFieldType::Password,
            InputFieldType::ConfirmPassword};
}

bool LoginButton::ValidateComponents(bool valid) {
    return InputButton::ValidateComponents(IsSet(playerInfoPanel, "playerInfoPanel") && valid);
}

void LoginButton::OnClick() {
    if (ValidateComponents(true)) playerInfoPanel->LoginTypeButtonPressed(this);
}

bool LoginButton::GetInputValue(InputFieldType type, const Inputs& inputs, std::string& text) {
    auto found = inputs.find(type);
    bool there = found != inputs.end() && found->second;
    text = there ? found->second->Value() : "";
    return there;
}

static std::string ValueOf(InputFieldType type, const LoginButton::Inputs& inputs) {
    std::string value;
    if (!LoginButton::GetInputValue(type, inputs, value)) LOG_ERROR("{0} input not set correctly.", type);
    return value;
}

void LoginButton::UpdateUsernamePassword(const Inputs& inputs) {
    std::string name = ValueOf(InputFieldType::Username, inputs),
                password = ValueOf(InputFieldType::Password, inputs);
    std::string email = ValueOf(InputFieldType::Email, inputs);
    if (!name.empty() && !password.empty() && !email.empty())
        PlayFabWrapper::Instance().AddUsernamePassword(name, password, email);
}

void LoginButton::UpdateEmail(const Inputs& inputs) {
    std::string email = ValueOf(InputFieldType::Email, inputs);
    if (!email.empty()) PlayFabWrapper::Instance().AddOrUpdateContactEmail(email);
}

static void ShowFailure(const Ref<PlayerInfoMenuPanel>& panel) {
    if (panel) panel->form->ShowAnswer("PlayerInfoPanel/Answer_Failed");
}

// Gives the credentials for what the button stands for, if the device has them.
void LoginButton::SignInTo(const char* purpose, std::function<void(const LoginRequest&)> then) {
    auto ask = [&](SignIn& service, LoginMethod method) {
        service.Request({"public_profile", "email"},
                        [=, &service, panel = playerInfoPanel](const std::string& refusal) {
                            if (refusal.empty()) return then({method, {}, service.Token()});
                            LOG_WARNING("{0} not able to Authenticate {1}! {2}", method, purpose, refusal);
                            ShowFailure(panel);
                        });
    };
    switch (loginType) {
        case Kind::Facebook: return ask(SignIn::Social(), LoginMethod::Facebook);
        case Kind::Google: return ask(SignIn::GameService(), LoginMethod::Google);
        case Kind::Organic: return then({LoginMethod::Username});
        case Kind::Kongregate: return then({LoginMethod::Kongregate});
        case Kind::GameCenter: return then({LoginMethod::GameCenter});
        case Kind::Twitch: return then({LoginMethod::Twitch});
        case Kind::Steam: LOG_WARNING("Steam not initialized {0}!", purpose); return;
        case Kind::IOS:
        case Kind::Android:
        case Kind::CustomId:
            LOG_WARNING("We shouldn't have a login button for a default type {0}", loginType);
            return;
    }
    LOG_ERROR("No Login details set up for {0}", loginType);
}

void LoginButton::ConnectAccount(const Inputs& inputs) {
    if (loginType == Kind::Organic) return UpdateUsernamePassword(inputs);
    auto link = [kind = loginType, panel = playerInfoPanel](const LoginRequest& request) {
        if (request.Secret.empty())
            return PlayerData::Instance().StartLogin(kind, request);  // nothing to link
        HostedBackend::Get().LinkSocial(request.Method, request.Secret, false,
                                        [=](const Done&, const ServiceError* error) {
                                            if (!error)
                                                return PlayerData::Instance().StartLogin(kind, request);
                                            LOG_WARNING("Link Error: {0}", error->ErrorMessage);
                                            ShowFailure(panel);
                                        });
    };
    SignInTo("when trying to link account", link);
}

void LoginButton::Login() {
    SignInTo("when logging in after linking", [kind = loginType](const LoginRequest& request) {
        PlayerData::Instance().StartLogin(kind, request);
    });
}
