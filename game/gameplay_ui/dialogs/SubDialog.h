#pragma once

#include <string>

#include "engine/core/Component.h"

class Button;
class Text;

// A note with an OK button, inside another dialog.
class SubDialog : public Component {
public:
    Ref<Text> titleText, bodyText;
    Ref<Button> okButton;

    void OnStart() override;
    void Show(const std::string& title, const std::string& body);
    void Hide();
};
