/*
 * Reacts to creatures entering the trigger, whether the collider carries the Creature itself or
 * leads to it through an Interactable's fsmData. Both ways end in Cleanse, which ignores null and
 * other kinds of creature.
 */
#include "game/pencils/things/CleansingTree.h"

#include "engine/machines/StateMachine.h"
#include "engine/physics/Collider.h"
#include "game/creatures/Creature.h"
#include "game/foundation/Constants.h"
#include "game/pencils/things/Health.h"
#include "game/pencils/things/Interactable.h"
#include "game/pencils/things/InteractableData.h"

REFLECT(CleansingTree) {}

static void Cleanse(const Ref<Creature>& creature) {
    if (!creature) return;
    CreatureType type = creature->creatureType;
    bool isOoze = type == CreatureType::BabyPuddyOoze || type == CreatureType::PuddyOoze;
    if (!isOoze && type != CreatureType::BullyGoat) return;

    if (auto machine = creature->GetComponent<StateMachine>()) machine->SendEvent(Constants::TurnGreen);
    auto health = creature->GetComponent<Health>();
    // The damage equals full health, so an ooze with 10 of 40 left is still hurt for 40. Goats and
    // the green ooze only get the event.
    if (isOoze && creature->creatureID != CreatureID::GreenPuddyOoze && health)
        creature->Hurt(health->maxHealth);
}

void CleansingTree::OnTriggerEnter(Collider& other) {
    Cleanse(other.GetComponent<Creature>());
    auto touched = other.GetComponent<Interactable>();
    if (touched && touched->fsmData) Cleanse(touched->fsmData->GetComponent<Creature>());
}
