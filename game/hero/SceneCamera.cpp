/*
 * One shared reference names the camera in charge; clearing it lets the next one enabled take the
 * place.
 */
#include "game/hero/SceneCamera.h"

#include "engine/core/Reflection.h"

REFLECT(SceneCamera) {}

void SceneCamera::TurnOffAllOthers() {
    if (camInstance) camInstance->object.SetActive(false);
    camInstance = nullptr;
}

void SceneCamera::SetCamInstance() {
    if (!camInstance)
        camInstance = this;
    else if (camInstance.Get() != this)
        object.SetActive(false);
}
