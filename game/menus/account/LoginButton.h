#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/services/HostedRecords.h"
#include "game/menus/InputButton.h"

class PlayerInfoMenuPanel;

// A button of the player's info panel for one way to log in.
class LoginButton : public InputButton {
public:
    Ref<PlayerInfoMenuPanel> playerInfoPanel;
    LoginIdentityProvider loginType = LoginIdentityProvider::Organic;

    std::vector<InputFieldType> RequiredFields() const;
    void OnClick();                             // has the panel show these fields
    void ConnectAccount(const Inputs& inputs);  // links the account, then logs in with it
    void Login();
    void UpdateUsernamePassword(const Inputs& inputs);
    void UpdateEmail(const Inputs& inputs);
    static bool GetInputValue(InputFieldType type, const Inputs& inputs, std::string& text);

protected:
    bool ValidateComponents(bool valid) override;
    void ValidateOnCreate() override {}  // the panel may be set after the button is made

private:
    void SignInTo(const char* purpose, std::function<void(const LoginRequest&)> then);
};
