/*
 * Answers questions about the player's record by testing its entries, without changing them.
 * FirstStat reads the first entry that fits, and SumOfStats adds up all that fit, for questions
 * that span several entries, such as a whole species or any tool. Only the question about stages
 * counts entries instead of reading their values. Nothing is cached, so every call walks a list.
 */
#include <algorithm>
#include <climits>

#include "game/progress/StatManager.h"

// Where several entries fit, their order decides: with 4 before 9 the answer is 4, not 13. No
// match gives 0.
template <class Stat, class Test>
static int FirstStat(const std::vector<Stat>& list, Test fits) {
    auto found = std::ranges::find_if(list, fits);
    return found == list.end() ? 0 : found->stat;
}

// The sum runs in 64 bits and is cut to the range of int once, at the end.
template <class Stat, class Test>
static int SumOfStats(const std::vector<Stat>& list, Test fits) {
    int64_t sum = 0;
    for (auto& entry : list)
        if (fits(entry)) sum += entry.stat;
    return int(std::clamp<int64_t>(sum, INT_MIN, INT_MAX));
}

int StatManager::GetCollectedPickupCount(PickupStat::PickupType type) const {
    return FirstStat(playerStats.pickupStats, [&](auto& one) { return one.pickupType == type; });
}

int StatManager::GetDrawingCount(DrawingType type) const {
    return FirstStat(playerStats.drawingStats, [&](auto& one) { return one.drawingType == type; });
}

// Stops at the first entry, whatever its additionalAttribute. For two signs viewed once each it
// gives 1, where GetItemActionCountByType gives 2.
int StatManager::GetItemActionCount(InteractablesID obj, PlayerActionType type) const {
    return FirstStat(playerStats.interactablesStats,
                     [&](auto& one) { return one.interactables == obj && one.actionType == type; });
}

int StatManager::GetItemActionCountByType(InteractablesID obj, PlayerActionType type) const {
    return SumOfStats(playerStats.interactablesStats,
                      [&](auto& one) { return one.interactables == obj && one.actionType == type; });
}

// The attribute has to match exactly. An empty one finds only entries without an attribute, unlike
// the empty level in GetStageCompleteWithStars.
int StatManager::GetItemActionCountByType(InteractablesID obj, PlayerActionType type,
                                          std::string_view attr) const {
    return SumOfStats(playerStats.interactablesStats, [&](auto& one) {
        return one.interactables == obj && one.actionType == type && one.additionalAttribute == attr;
    });
}

// Destroying a thing is recorded as the action Kill on it, through OnItemAction.
int StatManager::GetItemDestroyCount(InteractablesID obj) const {
    return GetItemActionCount(obj, PlayerActionType::Kill);
}

// None is an ordinary value here: it finds an entry without a drawing, not a total.
// GetInteractiveCountByAnyDrawing gives the total.
int StatManager::GetInteractiveCountByDrawing(InteractablesID obj, DrawingType drawing) const {
    return FirstStat(playerStats.interactablesStats,
                     [&](auto& one) { return one.interactables == obj && one.drawingType == drawing; });
}

int StatManager::GetInteractiveCountByTool(InteractablesID obj, ToolType tool) const {
    return FirstStat(playerStats.interactablesStats,
                     [&](auto& one) { return one.interactables == obj && one.toolType == tool; });
}

// Entries without a drawing are left out, so tool hits and stars kept for the same thing do not
// add to it.
int StatManager::GetInteractiveCountByAnyDrawing(InteractablesID obj) const {
    return SumOfStats(playerStats.interactablesStats, [&](auto& one) {
        return one.interactables == obj && one.drawingType != DrawingType::None;
    });
}

int StatManager::GetInteractiveCountByAnyTool(InteractablesID obj) const {
    return SumOfStats(playerStats.interactablesStats,
                      [&](auto& one) { return one.interactables == obj && one.toolType != ToolType::None; });
}

// The number of stars is a minimum: of stages with 3, 2 and 3 stars, two have at least 3. KeepBest
// holds one entry per thing and stage, so playing a stage again does not count it twice.
int StatManager::GetStageCompleteWithStars(InteractablesID obj, PlayerActionType type, std::string_view level,
                                           int stars) const {
    return int(std::ranges::count_if(playerStats.interactablesStats, [&](auto& one) {
        return one.interactables == obj && one.actionType == type && one.stat >= stars &&
               (level.empty() || one.additionalAttribute == level);
    }));
}

// Kills are kept per tool, hence the sum: with 3 by pickaxe and 2 by another tool, None gives 5
// and Pickaxe gives 3.
int StatManager::GetCreatureKilledCountByCreatureID(CreatureID id, ToolType tool) const {
    return SumOfStats(playerStats.creatureStats, [&](auto& one) {
        return one.creatureID == id && one.actionType == PlayerActionType::Kill &&
               (tool == ToolType::None || one.toolType == tool);
    });
}

// Spans all creature ids and tools of the species. The test for Kill keeps out entries made for
// pencil effects and completed actions.
int StatManager::GetCreatureKilledCountByCreatureType(CreatureType type) const {
    return SumOfStats(playerStats.creatureStats, [&](auto& one) {
        return one.creatureType == type && one.actionType == PlayerActionType::Kill;
    });
}

// The creature's type is not asked for, so an id recorded under two types gives the first entry
// alone.
int StatManager::GetCreatureActionCountByCreatureID(CreatureID id, PlayerActionType type) const {
    return FirstStat(playerStats.creatureStats,
                     [&](auto& one) { return one.creatureID == id && one.actionType == type; });
}

int StatManager::GetPencilEffectByCreatureID(CreatureID id, DrawingType drawing) const {
    return FirstStat(playerStats.creatureStats,
                     [&](auto& one) { return one.creatureID == id && one.drawingType == drawing; });
}

// One species can have an entry per creature id, so these are added up.
int StatManager::GetPencilEffectByCreatureType(CreatureType type, DrawingType drawing) const {
    return SumOfStats(playerStats.creatureStats,
                      [&](auto& one) { return one.creatureType == type && one.drawingType == drawing; });
}

// The tool is compared as it is, so None does not mean any tool here, as it does for kills.
int StatManager::GetToolActionByCreatureID(CreatureID id, ToolType tool) const {
    return FirstStat(playerStats.creatureStats,
                     [&](auto& one) { return one.creatureID == id && one.toolType == tool; });
}

// Adds up the species' entries for this tool over all creature ids.
int StatManager::GetToolActionByCreatureType(CreatureType type, ToolType tool) const {
    return SumOfStats(playerStats.creatureStats,
                      [&](auto& one) { return one.creatureType == type && one.toolType == tool; });
}
