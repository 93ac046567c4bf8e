/*
 * Keeps the list of creatures and passes the level's orders on to them, the newest first.
 * StopCreatures and ResumeCreatures are a pair: each changes both who controls a creature and its
 * enableActions.
 */
#include "game/creatures/CreatureManager.h"

#include <algorithm>

#include "game/creatures/Creature.h"

REFLECT(CreatureManager) {
    OPERATION(StopCreatures);
    OPERATION(ResumeCreatures);
    OPERATION(ResetCreatures);
}

void CreatureManager::AddCreature(Ref<Creature> creature) {
    if (creature) creatureList.push_back(creature);
}

void CreatureManager::RemoveCreature(Ref<Creature> creature) {
    // Compared by id; a creature that is not in the list is ignored.
    auto found = std::ranges::find(creatureList, creature.Id(), &Ref<Creature>::Id);
    if (found != creatureList.end()) creatureList.erase(found);
}

// A copy: a creature's machine may bring more of them while it is told.
std::vector<Ref<Creature>> CreatureManager::NewestFirst() {
    std::erase_if(creatureList, [](auto& creature) { return !creature; });
    return {creatureList.rbegin(), creatureList.rend()};
}

void CreatureManager::StopCreatures() {
    for (auto& creature : NewestFirst()) {
        creature->TakeControl();
        // Set for the dying as well, though TakeControl leaves them as they are.
        creature->enableActions = false;
    }
}

void CreatureManager::ResumeCreatures() {
    for (auto& creature : NewestFirst()) {
        creature->ReturnControl();
        creature->enableActions = true;
    }
}

void CreatureManager::ResetCreatures() {
    for (auto& creature : NewestFirst()) {
        if (creature->IsDyingOrDead()) continue;  // it would come back without anything to hit
        // Reset comes after Dying in BehaviorState, so neither ice, a reaction nor the level's
        // hold turns it down; a running reaction is ended, and the creature is held afterwards.
        creature->ChangeBehaviorFromPlayMaker(Creature::BehaviorState::Reset, true);
        creature->ReturnHomePosition();
    }
}
