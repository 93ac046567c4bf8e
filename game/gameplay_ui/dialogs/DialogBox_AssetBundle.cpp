/*
 * Puts a question into the box and ties each button to its answer, which hides the box and then
 * runs the action given for it, if there is one.
 */
#include "game/gameplay_ui/dialogs/DialogBox_AssetBundle.h"

#include "engine/core/SceneObject.h"
#include "engine/ui/Button.h"
#include "engine/ui/Text.h"

REFLECT(DialogBox_AssetBundle) {
    FIELD(confirmButton);
    FIELD(cancelButton);
    FIELD(titleText);
    FIELD(messageText);
}

void DialogBox_AssetBundle::Show(const std::string& title, const std::string& message,
                                 std::function<void()> confirmAction, std::function<void()> cancelAction) {
    titleText->text = title;
    messageText->text = message;
    // Lets go of the answers to the question before. Otherwise a click would run the old action
    // along with the new one.
    answers.Dispose();
    Bind(*confirmButton, std::move(confirmAction));
    Bind(*cancelButton, std::move(cancelAction));
}

void DialogBox_AssetBundle::Bind(Button& button, std::function<void()> action) {
    answers += button.clicked.Subscribe(this, [this, action] {
        Hide();  // first: the action may ask again
        if (action) action();
    });
}

void DialogBox_AssetBundle::Hide() { object.SetActive(false); }
