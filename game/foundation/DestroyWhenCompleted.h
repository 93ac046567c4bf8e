#pragma once

#include <string>

#include "engine/core/Component.h"

// Its object goes when the object's animator leaves a state.
class DestroyWhenCompleted : public Component {
public:
    std::string state;  // empty: whichever it leaves first

    void OnCreate() override;
};
