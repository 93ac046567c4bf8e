#pragma once

#include <memory>
#include <optional>
#include <string>

#include "engine/core/Component.h"
#include "engine/core/Maths.h"

class Image;
class Sprite;
class Text;

// The looks of a dialog's button.
class DialogButton : public Component {
public:
    Ref<Text> text;
    Ref<Image> icon, backing;

    void SetBackingColor(std::optional<Color> color);  // none: as it is
    void SetButtonSprite(std::shared_ptr<Sprite> sprite);
    void SetButtonText(const std::string& label);
};
