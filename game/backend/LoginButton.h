#pragma once

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "engine/services/HostedRecords.h"
#include "game/foundation/Enumerations.h"
#include "game/foundation/PointerEnterSettable.h"

class InputField;

// A button of the player's info panel for one way to log in.
class LoginButton : public PointerEnterSettable {
public:
    using Inputs = std::map<InputFieldType, Ref<InputField>>;

    LoginIdentityProvider loginType = LoginIdentityProvider::Organic;

    std::vector<InputFieldType> RequiredFields() const;
    void ConnectAccount(const Inputs& inputs);  // links the account, then logs in with it
    void Login();
    void UpdateEmail(const Inputs& inputs);

private:
    void UpdateUsernamePassword(const Inputs& inputs);
    void SignInTo(std::function<void(const LoginRequest&)> then);
};
