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
