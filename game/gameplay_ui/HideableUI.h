#pragma once

#include "engine/core/Component.h"

// A panel of the level's display.
class HideableUI : public Component {
public:
    virtual void Show() = 0;
    virtual void Hide() = 0;
    virtual bool Hiding() const = 0;  // it has something to show, and does not
};
