#pragma once

#include <string>
#include <vector>

#include "engine/core/SceneObject.h"

class Control;

// Lets a key click the button on its object, while every panel around that shows and listens.
class UIElementButtonHotkey : public Component {
public:
    std::string virtualButtonName, keyCode;  // a pad's button and a key, as Input names them
    float hotKeyRepeatDelay = 0;             // seconds

    bool VerifyParentElementIsInteractable() const;
    void OnFrame() override;

private:
    Subscription latch;
};

// Its objects are there while the panel on its object shows; its controls listen while that stands still.
class UIElementObjectActivator : public Component {
public:
    std::vector<Ref<SceneObject>> activatedObjects;
    std::vector<Ref<Control>> selectables;

    void OnStart() override;

private:
    void Set(bool active, bool interactable);
};
