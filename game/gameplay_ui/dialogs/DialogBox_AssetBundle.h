#pragma once

#include <functional>
#include <string>

#include "engine/core/Component.h"

class Button;
class Text;

// Asks whether content may be downloaded. Whoever asks activates it first.
class DialogBox_AssetBundle : public Component {
public:
    Ref<Button> confirmButton, cancelButton;
    Ref<Text> titleText, messageText;

    void Show(const std::string& title, const std::string& message, std::function<void()> confirmAction,
              std::function<void()> cancelAction);
    void Hide();

private:
    void Bind(Button& button, std::function<void()> action);

    Subscriptions answers;
};
