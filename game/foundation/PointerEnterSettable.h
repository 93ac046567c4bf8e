#pragma once

#include <memory>

#include "engine/core/Component.h"

class Button;
struct Punch;

// Base of the screens and panels whose buttons answer a pointer and a game pad alike.
class PointerEnterSettable : public Component {
public:
    // Every button here and below, or a single one: it grows for a moment when it is pointed at or moved to,
    // and has the game's colour while it is selected.
    void SetupPointerEnterVisual(bool includeInactive);
    void SetupPointerEnterVisual(const Ref<Button>& button);

private:
    static void Setup(Button& button, const std::shared_ptr<Punch>& punch);
};
