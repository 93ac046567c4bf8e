#pragma once

#include "engine/core/Component.h"

// A tab of the missions menu. The one that carries the prize button shows only while prizes are switched on.
class VersusTab : public Component {
public:
    Ref<SceneObject> bgLoggedIn, bgLoggedOut, text, messageAlert;
    bool useVersus = false;

    void Refresh(bool forceLoggedIn, bool forceLoggedOut);
    void SetSelected(bool isSelected);
    void OpenVersus();

    void OnCreate() override;
    void OnStart() override { Refresh(false, false); }
};
