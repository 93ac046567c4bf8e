#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/core/Maths.h"
#include "game/foundation/Question.h"

class Sprite;

// One button of a standard box.
struct DialogButtonGroup {
    std::string name, text;
    std::function<void()> eve;  // on a click
    std::shared_ptr<Sprite> sprite;
    std::optional<Color> color;
};

struct Message {
    std::string title, text;
    std::vector<DialogButtonGroup> buttons;  // none: "OK"
    std::function<void()> onHide;
};

// Tells or asks the player something, in a standard box. False when there is no game screen to show it.
inline Question<bool(const Message&)> ShowMessage;
