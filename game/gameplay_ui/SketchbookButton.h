#pragma once

#include "engine/core/Component.h"

// Opens the sketchbook in a level, and closes it.
class SketchbookButton : public Component {
public:
    bool sketchbookOpen = false;

    virtual bool Available() const = 0;
    virtual void OnClick() = 0;
};
