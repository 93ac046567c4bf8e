#pragma once

#include "engine/core/SceneObject.h"
#include "game/foundation/PointerEnterSettable.h"

class CutSceneCameraPath;

// Lies on the button that skips a cutscene.
class CutSceneSkipButton : public PointerEnterSettable {
public:
    void OnClick();
    void OnStart() override { SetupPointerEnterVisual(true); }
};

// Remembers where something stood when the scene began.
class CameraLookAt : public Component {
public:
    Ref<SceneObject> lookAtTransform;
    Vector3 lookAtPosition;

    void OnCreate() override;
};

// A cutscene's place among those of a scene.
struct CutsceneControl {
    Ref<CutSceneCameraPath> cameraPath;
    bool startOnLoad = false;
    int order = 0;
};
