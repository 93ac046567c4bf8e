#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/core/Maths.h"
#include "game/foundation/Singleton.h"

class Dialog;
class Sprite;

// One button of a dialog box.
struct DialogButtonGroup {
    std::string name, text;
    std::function<void()> eve;  // on a click
    std::shared_ptr<Sprite> sprite;
    std::optional<Color> color;
};

// Opens the game's dialogs. There is none before the game screen.
class DialogController : public Singleton<DialogController> {
public:
    virtual bool AnyDialogsOpen() const = 0;
    virtual Ref<Dialog> ShowDialogBox(const std::string& title, const std::string& message,
                                      std::vector<DialogButtonGroup> buttons,
                                      std::function<void()> onHide = {}) = 0;  // any button closes it
};
