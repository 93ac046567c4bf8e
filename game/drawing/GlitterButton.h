#pragma once

#include "engine/core/Component.h"

// Turns glitter on, for as long as the button is there.
class GlitterButton : public Component {
public:
    void OnStart() override;
    void OnDisable() override;
    void StartGlitter();
};
