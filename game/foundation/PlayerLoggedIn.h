#pragma once

#include "engine/core/Component.h"

// Only for players who are logged in: else its object goes off.
class PlayerLoggedIn : public Component {
public:
    void OnStart() override;
};
