/*
 * Plants the chosen flower when the pot starts, then answers questions about it and passes on the
 * ice moth's visit by way of the state machine on that flower's object, so the pot stores nothing
 * about life or light itself.
 */
#include "game/pencils/things/FlowerPot.h"

#include "engine/core/Template.h"
#include "engine/machines/StateMachine.h"
#include "game/foundation/Constants.h"
#include "game/foundation/Extensions.h"

REFLECT(FlowerPot) {
    FIELD(currentFlower);
    FIELD(sunFlowerPrefab);
    FIELD(emberFlowerPrefab);
    FIELD(frostFlowerPrefab);
    FIELD(flowerSpawnSpot);
    FIELD(currentFlowerObj);
    FIELD(isGrownString);
    FIELD(isLitString);
    FIELD(growEventName);
    FIELD(haloObjName);
    OPERATION(IsFlowerAlive);
    OPERATION(IsFlowerLit);
    OPERATION(SendIceMothInteraction);
}

void FlowerPot::OnStart() {
    // Any value other than the two tested here falls through to the sunflower.
    auto seed = currentFlower == FlowerList::Frostflower   ? frostFlowerPrefab
                : currentFlower == FlowerList::Emberflower ? emberFlowerPrefab
                                                           : sunFlowerPrefab;
    // Without a prefab currentFlowerObj keeps what it held, so a flower assigned beforehand is
    // still moved, grown and stripped of its halo.
    if (seed) currentFlowerObj = seed->Instantiate(flowerSpawnSpot);
    if (!currentFlowerObj) return;
    currentFlowerObj->transform.SetLocalPosition({});
    if (auto flower = Flower()) flower->SendEvent(growEventName);
    if (auto halo = Extensions::FindChildRecursive(*currentFlowerObj, haloObjName)) halo->Destroy();
}

// Looked up anew at each call; null without a flower object or machine, which the callers read as
// "not grown", "not lit" or nothing to send.
Ref<StateMachine> FlowerPot::Flower() const {
    return currentFlowerObj ? currentFlowerObj->GetComponent<StateMachine>() : nullptr;
}

bool FlowerPot::IsFlowerAlive() const { return Flower() && Flower()->Get(isGrownString, false); }

bool FlowerPot::IsFlowerLit() const { return Flower() && Flower()->Get(isLitString, false); }

void FlowerPot::SendIceMothInteraction() {
    if (auto flower = Flower()) flower->SendEvent(Constants::IceMothInteractionEvent);
}
