/*
 * Puts the hatch object into the scene at the nest, and judges from that instance and the egg's
 * state whether the nest is still brooding.
 */
#include "game/pencils/Nest.h"

#include "engine/core/Reflection.h"
#include "engine/core/Template.h"
#include "game/pencils/EggDrawing.h"
#include "game/pencils/Hatchable.h"

REFLECT(Nest) {
    FIELD(hatchObject);
    FIELD(hatchInstance);
    FIELD(hatchable);
    FIELD(occupied);
    OPERATION(IsEmpty);
    OPERATION(IsBrooding);
    OPERATION(SetOccupied);
    OPERATION(HatchObject);
    OPERATION(BurnUp);
}

bool Nest::IsBrooding() const {
    return IsEmpty() && egg && (egg->state == EggState::Shaking || egg->state == EggState::Hatching);
}

// The instance takes the nest's position but the template's own rotation. While it is there,
// IsEmpty and IsBrooding are false.
void Nest::HatchObject() {
    if (!hatchObject) return;
    hatchInstance =
        hatchObject->Instantiate(transform.Position(), hatchObject->Original().transform.Rotation());
    hatchable = hatchInstance->GetComponent<Hatchable>();
}

void Nest::BurnUp() { object.DestroyAfter(2); }
