#pragma once

#include "game/menus/InputButton.h"
#include "game/menus/panels/MenuButton.h"
#include "game/menus/panels/MenuPanel.h"

class InputForm;

// Adds a friend by display name, user name, e-mail address or player id: one of them at a time.
class FriendMenuPanel : public MenuPanel {
public:
    Ref<InputForm> loginInputGroup;
    Ref<InputButton> addFriendButton;

    void AddFriendButtonPressed();

    void OnStart() override;

protected:
    bool ValidateComponents(bool valid) override;
    void ValidateOnCreate() override;

private:
    void AddFriend(InputFieldType type, const std::string& friendId);
};

// Opens that panel.
class FriendMenuButton : public MenuButton {};
