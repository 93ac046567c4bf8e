/*
 * Carries out what a login button asks for: link an account, log in, or change the contact email.
 * For Organic the typed form fields go to PlayFabWrapper. For Facebook and Google, SignInTo
 * fetches a token, and the callback given to it either links that token first or starts the login
 * at once; both paths end in PlayerData::StartLogin.
 */
#include "game/backend/LoginButton.h"

#include "engine/core/Log.h"
#include "engine/core/Reflection.h"
#include "engine/services/HostedBackend.h"
#include "engine/services/SignIn.h"
#include "engine/ui/InputField.h"
#include "game/backend/PlayFabWrapper.h"
#include "game/playerdata/PlayerData.h"

using Kind = LoginIdentityProvider;

REFLECT(LoginButton) {
    FIELD(loginType);
    OPERATION(Login);
}

std::vector<InputFieldType> LoginButton::RequiredFields() const {
    if (loginType != Kind::Organic) return {};
    return {InputFieldType::Username, InputFieldType::Email, InputFieldType::Password,
            InputFieldType::ConfirmPassword};
}

// A missing entry, a null reference and an empty text all come out as an empty string and one
// logged error, so callers only test for empty.
static std::string ValueOf(InputFieldType type, const LoginButton::Inputs& inputs) {
    auto found = inputs.find(type);
    std::string value = found != inputs.end() && found->second ? found->second->Value() : "";
    if (value.empty()) LOG_ERROR("{0} input not set correctly.", type);
    return value;
}

void LoginButton::UpdateUsernamePassword(const Inputs& inputs) {
    // All three values are read before the test, so each one that is missing gets its own log
    // line, and nothing is sent unless all are there.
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

// Gives the credentials of the network or game service that the button stands for, if the device has them.
void LoginButton::SignInTo(std::function<void(const LoginRequest&)> then) {
    bool social = loginType == Kind::Facebook;
    // Organic ends here too: the callback is not called, so Login only logs a warning for such a
    // button.
    if (!social && loginType != Kind::Google) {
        LOG_WARNING("Logging in with {0} is not possible on this device", loginType);
        return;
    }
    auto& service = social ? SignIn::Social() : SignIn::GameService();
    // The answer may come after this method has returned, hence the copies of social and then. An
    // empty refusal means that the token can be used.
    service.Request({"public_profile", "email"}, [=, &service](const std::string& refusal) {
        if (refusal.empty())
            return then({social ? LoginMethod::Facebook : LoginMethod::Google, {}, service.Token()});
        LOG_WARNING("{0}", refusal);
    });
}

void LoginButton::ConnectAccount(const Inputs& inputs) {
    if (loginType == Kind::Organic) return UpdateUsernamePassword(inputs);
    // The kind is copied so that the callbacks do not need the button to be still there.
    SignInTo([kind = loginType](const LoginRequest& request) {
        HostedBackend::Get().LinkSocial(request.Method, request.Secret, false,
                                        [=](const Done&, const ServiceError* error) {
                                            if (!error)
                                                return PlayerData::Instance().StartLogin(kind, request);
                                            LOG_WARNING("Link Error: {0}", error->ErrorMessage);
                                        });
    });
}

void LoginButton::Login() {
    SignInTo([kind = loginType](const LoginRequest& request) {
        PlayerData::Instance().StartLogin(kind, request);
    });
}
