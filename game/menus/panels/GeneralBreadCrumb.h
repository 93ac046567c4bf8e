#pragma once

#include <functional>

#include "engine/core/Component.h"
#include "engine/core/Event.h"

class Button;

// One of the dots below a row of pages. It leads to its page, and is marked while that shows.
class GeneralBreadCrumb : public Component {
public:
    Property<bool> active{false};
    Ref<SceneObject> activeDisplay;
    int page = 0;
    Ref<Button> button;

    void SetPage(int page, std::function<void(int)> onClick);
    void OnClick();

    void OnStart() override;

private:
    std::function<void(int)> onButtonClick;
};
