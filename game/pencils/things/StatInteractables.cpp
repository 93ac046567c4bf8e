/*
 * Passes what happens to a thing on to StatManager, and remembers what has been counted so that
 * repeats are dropped. Pencils and tools are remembered by kind, the kill and the completion by a
 * flag each. While the statistics are not ready, the methods return before they mark anything, so
 * the same event can still count later.
 */
#include "game/pencils/things/StatInteractables.h"

#include "engine/machines/StateMachine.h"
#include "game/creatures/Creature.h"
#include "game/pencils/WorldDrawing.h"
#include "game/progress/StatManager.h"

REFLECT(StatInteractables) {
    FIELD(ID);
    OPERATION(OnKilled);
    OPERATION(OnComplete);
}

// Without a machine the answer is the given default, so each caller decides what a plain thing
// passes for.
bool StatInteractables::Is(const char* variable, bool otherwise) const {
    auto machine = GetComponent<StateMachine>();
    return machine ? machine->Get(variable, otherwise) : otherwise;
}

void StatInteractables::PencilInteraction(Ref<PencilEffect> effect) {
    auto& stats = StatManager::Instance();
    if (!effect || !effect->worldDrawing || !stats.Ready) return;
    DrawingType type = effect->worldDrawing->drawingType;
    if (countedDrawings.contains(type)) return;
    // Rain on a thing that is watered, grown or dead is neither counted nor marked, so it stays
    // open for a later time.
    if (type == DrawingType::Rain && (Is("isWatered", false) || Is("isGrown", false) || Is("isDead", false)))
        return;
    countedDrawings.insert(type);
    stats.OnItemInteracts(ID, type, ToolType::None);
}

void StatInteractables::OnToolInteraction(
    const std::vector<DrawingAttributes::AttributeType>& toolAttributes) {
    auto& stats = StatManager::Instance();
    if (!stats.Ready) return;
    for (auto attribute : toolAttributes) {
        // Attributes and tools are matched by their names; an attribute that names no tool is
        // skipped.
        auto tool = ParseEnum<ToolType>(ToText(attribute));
        if (!tool || countedTools.contains(*tool)) continue;
        bool cuts = tool == ToolType::Sword || tool == ToolType::Axe;
        // Without a machine the defaults make the thing thrive, so a cut counts. On a dry or dead
        // one, a sword or axe counts only if it is a Flower.
        bool thrives = Is("isWatered", true) && !Is("isDead", false);
        if (cuts && !thrives && ID != InteractablesID::Flower) return;
        countedTools.insert(*tool);
        stats.OnItemInteracts(ID, DrawingType::None, *tool);
    }
}

void StatInteractables::OnKilled(Ref<Creature> creature) {
    auto& stats = StatManager::Instance();
    if (destroyed || !stats.Ready) return;
    destroyed = true;
    // A creature is reported in addition to the item's own kill; without one, only the latter
    // counts.
    if (creature) stats.OnCreatureKilled(creature->creatureID, creature->creatureType, ToolType::None);
    stats.OnItemAction(ID, PlayerActionType::Kill);
}

void StatInteractables::OnComplete() {
    auto& stats = StatManager::Instance();
    if (completed || !stats.Ready) return;
    completed = true;
    stats.OnItemAction(ID, PlayerActionType::Complete);
}

REFLECT(SoccerNetStatInteractables) {
    BASE(StatInteractables);
    OPERATION(OnGoal);
}

// Leaves the completed flag alone, so goals neither stop at the first nor use up OnComplete.
void SoccerNetStatInteractables::OnGoal() {
    auto& stats = StatManager::Instance();
    if (stats.Ready) stats.OnItemAction(ID, PlayerActionType::Complete);
}
