#pragma once

#include "engine/core/Component.h"

class AnimatedElement;
class IBlackout;

// Covers its scene for as long as that is not ready.
class Blackout : public Component {
public:
    Ref<AnimatedElement> blackoutUI;
    Ref<SceneObject> blackoutInterfaceGO;  // has the IBlackout

    void OnCreate() override;
    void OnStart() override;

    // The scene's readiness has the last word over both.
    void Show();
    void Hide();
    void Close();

private:
    void FollowReadiness();

    Ref<IBlackout> blackoutInterface;
    Subscription following;
};
