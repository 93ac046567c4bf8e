/*
 * Adds a friend by whichever one of four fields the player has filled in. Typing in a field clears
 * the others, and a press of the button checks that field and sends its value to PlayFab once the
 * login is there. The outcome comes separately, as an UpdateFriendEvent, and appears as the form's
 * answer.
 */
#include "game/menus/account/FriendMenuPanel.h"

#include "engine/ui/InputField.h"
#include "game/backend/PlayFabEvents.h"
#include "game/backend/PlayFabWrapper.h"
#include "game/backend/PlayerLogin.h"
#include "game/menus/account/InputForm.h"
#include "game/playerdata/PlayerData.h"

REFLECT(FriendMenuPanel) {
    BASE(MenuPanel);
    FIELD(loginInputGroup);
    FIELD(addFriendButton);
    OPERATION(AddFriendButtonPressed);
}

REFLECT(FriendMenuButton) { BASE(MenuButton); }

bool FriendMenuPanel::ValidateComponents(bool valid) {
    // With &= the later parts are checked even when an earlier one is missing.
    valid &= IsSet(loginInputGroup, "loginInputGroup");
    valid &= IsSet(addFriendButton, "addFriendButton");
    return MenuPanel::ValidateComponents(valid);
}

void FriendMenuPanel::ValidateOnCreate() {
    MenuPanel::ValidateOnCreate();
    dialogType = DialogController::DialogType::FriendMenuPanel;
    PlayerData::Instance().StartDefaultLogin();
}

void FriendMenuPanel::OnStart() {
    using enum InputFieldType;
    MenuPanel::OnStart();
    loginInputGroup->SetupInputs({DisplayName, Username, Email, PlayFabId});
    // The clearing is silent; otherwise each cleared field would report a change and clear the one
    // being typed in.
    loginInputGroup->typed.Subscribe(
        this, [this](InputFieldType type) { loginInputGroup->ClearOtherInputs(type); });
    PlayFabWrapper::EventStream<UpdateFriendEvent>().Subscribe(this, [this](auto& event) {
        // Error may be null, so it is tested before its code is read.
        bool unknown = event->Error && event->Error->Error == ServiceErrorCode::AccountNotFound;
        loginInputGroup->ShowAnswer(event->Success() ? "FriendPanel/Added"
                                    : unknown        ? "FriendPanel/NotFound"
                                                     : "PlayerInfoPanel/Answer_Failed");
    });
}

// Only the field that is filled in is checked: the others are empty by design. Without any it asks for a
// name.
void FriendMenuPanel::AddFriendButtonPressed() {
    auto inputs = loginInputGroup->Inputs();
    for (auto& [type, input] : inputs) {
        if (input->Value().empty()) continue;
        // Passes a map with this one field, so the empty ones cannot fail the check.
        if (loginInputGroup->Verify(*addFriendButton, {{type, input}})) AddFriend(type, input->Value());
        return;
    }
    // Reached only when all fields are empty. Checking the empty name produces the message, so the
    // result isn't needed.
    auto name = InputFieldType::Username;
    loginInputGroup->Verify(*addFriendButton, {{name, inputs[name]}});
}

void FriendMenuPanel::AddFriend(InputFieldType type, const std::string& friendId) {
    // Type and id are copied, as the login may take longer than the panel lives. The second action
    // answers when the login fails.
    PlayerData::Instance().playerLogin->WhenLoggedInToService(
        [type, friendId] { PlayFabWrapper::Instance().AddFriend(type, friendId); },
        [form = loginInputGroup] {
            if (form) form->ShowAnswer("PlayerInfoPanel/Answer_Failed");
        });
}
