#pragma once

#include "engine/core/Component.h"

class Button;
class Image;

// A button that is simply there or not.
class HideableButton : public Component {
public:
    Ref<Button> button;
    Ref<Image> icon;

    void Show() { SetShown(true); }
    void Hide() { SetShown(false); }

private:
    void SetShown(bool shown);
};
