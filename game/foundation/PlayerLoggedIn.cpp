/*
 * Checks the login once, at its start; a later login does not bring the object back by itself.
 */
#include "game/foundation/PlayerLoggedIn.h"

#include "engine/core/Reflection.h"
#include "engine/core/SceneObject.h"
#include "game/backend/PlayFabWrapper.h"

REFLECT(PlayerLoggedIn) {}

void PlayerLoggedIn::OnStart() {
    if (!PlayFabWrapper::Instance().LoggedInToPlayFab()) object.SetActive(false);
}
