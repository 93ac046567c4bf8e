#pragma once

#include "engine/data/Localization.h"
#include "game/gameplay_ui/DialogController.h"

inline DialogButtonGroup BoxButton(std::string name, std::string_view term, std::function<void()> action = {},
                                   std::optional<Color> color = {}) {
    return {std::move(name), Localization::Get(term), std::move(action), nullptr, color};
}

// Dialogs outlive scenes, and so whoever opened them: this does nothing once the owner is gone.
inline std::function<void()> WhileAlive(Owner owner, std::function<void()> action) {
    return [owner, action = std::move(action)] {
        if (!owner.IsGone()) action();
    };
}

// The hide action for a box that the back key may close: it runs only when none of the buttons was pressed.
inline std::function<void()> UnlessAnswered(std::vector<DialogButtonGroup>& buttons,
                                            std::function<void()> action) {
    auto answered = std::make_shared<bool>(false);
    for (auto& button : buttons)
        button.eve = [answered, answer = button.eve] {
            *answered = true;
            answer();
        };
    return [answered, action = std::move(action)] {
        if (!*answered) action();
    };
}
