#pragma once

#include "engine/core/Component.h"

// Grows pale, with all that is below it, while its drawings hide the hero: nobody should lose sight of
// himself.
class ShowsHero : public Component {
public:
    bool whileDrawing = false;  // also while the player draws, perhaps on what is behind it
    float pale = 0.35f;         // what is left of it

    void OnLateFrame() override;

private:
    bool HidesHero() const;

    float strength = 1;
};
