#pragma once

#include "engine/core/SceneObject.h"

// Keeps one camera on when scenes that each have their own are loaded together: the first stays.
class SceneCamera : public Component {
public:
    static inline Ref<SceneCamera> camInstance;

    static void TurnOffAllOthers();

    void OnCreate() final { ClaimSceneCamera(); }
    void OnEnable() override { SetCamInstance(); }
    void OnStart() final { OnSceneStart(); }

protected:
    virtual void ClaimSceneCamera() { SetCamInstance(); }
    virtual void OnSceneStart() {}

private:
    void SetCamInstance();
};
