#pragma once

#include <memory>
#include <string>

#include "engine/core/Component.h"
#include "engine/core/Maths.h"

class Button;
class Image;
class Sprite;
class Text;

// A button whose words, icon and colour the game chooses. It may lack any of them.
class ButtonWithText : public Component {
public:
    Ref<Text> title;  // else the first one here or below
    Ref<Image> icon, background;
    Ref<Button> button;

    void SetTitle(const std::string& words);
    void SetIcon(std::shared_ptr<Sprite> sprite);
    void SetBgColor(Color color);

    void OnCreate() override;
};

// A button that also presses another one.
class ButtonDuplicate : public Component {
public:
    Ref<Button> thisButton, buttonParent;

    void OnCreate() override;
};
