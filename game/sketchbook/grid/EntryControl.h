#pragma once

#include "engine/ui/Control.h"

// Lets keys and pads reach the entry on its object, and tap it.
class EntryControl : public Control {
public:
    Ref<SceneObject> onSelectImage;  // shows where they are

    void OnSelect(bool byMove) override;
    void OnDeselect() override;
    void OnConfirm() override;
};
