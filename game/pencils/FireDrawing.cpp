/*
 * Lets fire act on a thing only if that thing's main machine waits for the fire event and the
 * thing is seen behind the middle of the drawing.
 */
#include "game/pencils/FireDrawing.h"

#include "engine/core/SceneObject.h"
#include "engine/machines/StateMachine.h"
#include "engine/render/Camera.h"
#include "game/foundation/Constants.h"
#include "game/pencils/things/Interactable.h"
#include "game/pencils/things/InteractableData.h"

bool FireDrawing::CanInteractWith(const SceneObject& thing) const {
    auto interactable = thing.GetComponent<Interactable>();
    auto data = interactable ? interactable->fsmData : nullptr;
    bool asksForIt = data && data->mainFSM && data->mainFSM->WaitsFor(Constants::FireInteractionEvent);
    // The ray is cast only for things that ask for fire.
    return asksForIt && data->IsSeenAlong(mainCamera->ScreenToRay(screenBounds.Center()));
}
