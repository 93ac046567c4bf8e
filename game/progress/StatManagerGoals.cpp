// Which of the counts a goal's condition means, and how far the goal has come.

#include <algorithm>
#include <climits>
#include <numeric>

#include "game/foundation/ChannelLogger.h"
#include "game/playerdata/CatalogInfo.h"
#include "game/playerdata/PlayerData.h"
#include "game/progress/QuestData.h"
#include "game/progress/QuestProgress.h"
#include "game/progress/StatManager.h"

// Adds in 64 bits and stops at the limits of int, so that large counts do not wrap round. Kicks
// also uses it as the step of its accumulate.
static int AddCounts(int one, int other) {
    return int(std::clamp<int64_t>(int64_t(one) + other, INT_MIN, INT_MAX));
}

namespace {
// A condition's target, read as everything that it may name. Where it names a thing and a creature, as
// "Troll" does, the thing goes first.
struct ConditionReader {
    using Attribute = PlayerActionAttribute;

    // These are references, which is enough because a reader lives only for the one Count call in
    // GetLatestQuestConditionProgress.
    const StatManager& stats;
    const QuestData& goal;
    const std::string& target;
    // These four are read from target, which has to be declared above them, since members are
    // initialised in the order of their declaration. Several can be set at once, and one is empty
    // where its enumeration has no such name.
    std::optional<InteractablesID> thing = ParseEnum<InteractablesID>(target);
    std::optional<CreatureID> creature = ParseEnum<CreatureID>(target);
    std::optional<CreatureType> species = ParseEnum<CreatureType>(target);
    std::optional<DrawingType> drawn = ParseEnum<DrawingType>(target);

    // The action picks the group of counts, and in most groups the attribute then picks the count.
    // A combination without a case counts as 0.
    int Count() const {
        switch (goal.ActionType) {
            case PlayerActionType::Kill: return Kills();
            case PlayerActionType::Interact: return Interactions();
            case PlayerActionType::Complete: return Completions();
            case PlayerActionType::Collection: return Collected();
            case PlayerActionType::Drawing: return drawn ? stats.GetDrawingCount(*drawn) : 0;
            default: return 0;
        }
    }

    int Kills() const {
        switch (goal.ActionAttribute) {
            // None asks for kills with any tool here, not for kills without one.
            case Attribute::CreatureID: return KillsWith(ToolType::None);
            case Attribute::Pickaxe: return KillsWith(ToolType::Pickaxe);
            case Attribute::CreatureType:
                return species ? stats.GetCreatureKilledCountByCreatureType(*species) : 0;
            case Attribute::InteractablesID: return thing ? stats.GetItemDestroyCount(*thing) : 0;
            default: return 0;
        }
    }

    int KillsWith(ToolType tool) const {
        return creature ? stats.GetCreatureKilledCountByCreatureID(*creature, tool) : 0;
    }

    // The goal's own tool or pencil decides, not its attribute, and the tool goes first if both
    // are set. With neither, only Fallingtree has a count: 2 hits by tools and 3 by drawings make
    // 5.
    int Interactions() const {
        if (goal.interaction_ToolType != ToolType::None) return Strikes(goal.interaction_ToolType);
        if (goal.interaction_DrawingType != DrawingType::None) return Spells(goal.interaction_DrawingType);
        // An empty optional differs from every value, so past this line thing is known to be set.
        if (thing != InteractablesID::Fallingtree) return 0;
        return AddCounts(stats.GetInteractiveCountByAnyTool(*thing),
                         stats.GetInteractiveCountByAnyDrawing(*thing));
    }

    int Strikes(ToolType tool) const {
        // For a ball the tool asked for is not used, as Kicks has its own fixed set of counts.
        if (thing == InteractablesID::Ball) return Kicks();
        if (thing) return stats.GetInteractiveCountByTool(*thing, tool);
        if (creature) return stats.GetToolActionByCreatureID(*creature, tool);
        return species ? stats.GetToolActionByCreatureType(*species, tool) : 0;
    }

    // Takes both kinds of ball together, pushed by a tool or by a bubble: counts of 1, 2, 0 and 4
    // give 7.
    int Kicks() const {
        int counts[] = {stats.GetInteractiveCountByTool(InteractablesID::Ball, ToolType::Pickaxe),
                        stats.GetInteractiveCountByDrawing(InteractablesID::Ball, DrawingType::Bubble),
                        stats.GetInteractiveCountByAnyTool(InteractablesID::Soccerball),
                        stats.GetInteractiveCountByDrawing(InteractablesID::Soccerball, DrawingType::Bubble)};
        return std::accumulate(std::begin(counts), std::end(counts), 0, AddCounts);
    }

    int Spells(DrawingType pencil) const {
        if (thing) return stats.GetInteractiveCountByDrawing(*thing, pencil);
        if (creature) return stats.GetPencilEffectByCreatureID(*creature, pencil);
        return species ? stats.GetPencilEffectByCreatureType(*species, pencil) : 0;
    }

    int Completions() const {
        constexpr auto COMPLETE = PlayerActionType::Complete;
        constexpr int ALL_STARS = 3;
        switch (goal.ActionAttribute) {
            case Attribute::CreatureID:
                return creature ? stats.GetCreatureActionCountByCreatureID(*creature, COMPLETE) : 0;
            case Attribute::InteractablesID:
                return thing ? Logged("Complete", stats.GetItemActionCount(*thing, COMPLETE)) : 0;
            // The bool becomes 1 or 0, so such a condition can only be reached with a quantity of
            // at most 1.
            case Attribute::Level: return StatManager::CheckStageComplete(target);
            case Attribute::DrawingType:
                // Reads the entry that OnItemInteracts keeps for this drawing when it is called
                // with None as the thing.
                return drawn ? stats.GetInteractiveCountByDrawing(InteractablesID::None, *drawn) : 0;
            case Attribute::StageComplete:
                // The target is a stage's name, and an empty one takes in every stage. The result
                // is a number of stages, not of stars.
                return Logged("StageComplete", stats.GetStageCompleteWithStars(InteractablesID::Stagestar,
                                                                               COMPLETE, target, ALL_STARS));
            // Adds up the entries of all signs, each of which OnTutorialSignViewed holds at 1.
            case Attribute::Tutorial: return thing ? stats.GetItemActionCountByType(*thing, COMPLETE) : 0;
            // The target plays no part: all completed quests count.
            case Attribute::Quest: return int(PlayerData::Instance().GetCompletedNPCQuests().size());
            default: return 0;
        }
    }

    int Collected() const {
        // The name of a pickup is enough, whatever the attribute. The attribute matters only for
        // the things below.
        if (auto pickup = ParseEnum<PickupStat::PickupType>(target))
            return stats.GetCollectedPickupCount(*pickup);
        if (goal.ActionAttribute != Attribute::InteractablesID) return 0;
        if (thing == InteractablesID::Colorbuddy) return Owned(CatalogInfo::Catalog_Item_ColorBuddy);
        return thing == InteractablesID::Heartcrystal ? Owned(CatalogInfo::Catalog_Item_HeartCrystal) : 0;
    }

    // Counts what the inventory holds at the moment, unlike the other counts, which are kept in
    // the statistics.
    static int Owned(std::string_view itemClass) {
        return int(PlayerData::Instance().GetInventoryByItemClass(itemClass).size());
    }

    // Gives the count back unchanged, so that it can be wrapped round a value in a return.
    int Logged(const char* action, int count) const {
        ChannelLogger::LogChannel(
            "statmanager", LogSeverity::Message,
            "StatManager: PlayerActionType.{0} for {1} has a latest count of {2} with condition of {3}",
            action, goal.ID, count, target);
        return count;
    }
};
}  // namespace

// Null for an index outside the list. Indexes also come from progress records, so they are checked
// at both ends.
static const QuestCondition* ConditionAt(const QuestData& data, int index) {
    return index >= 0 && index < std::ssize(data.Condition) ? &data.Condition[index] : nullptr;
}

// Decides how progress is shown. With 2 of 2 conditions required, progress and need are sums; with
// 1 of 2, they are those of the best condition alone.
static bool NeedsAllConditions(const QuestData& data) {
    return data.RequiredConditionComplete == std::ssize(data.Condition);
}

// The last among equals.
static const ConditionProgress* BestCondition(const PlayerProgress& progress) {
    // Stays null where the record has no conditions, which both callers check.
    const ConditionProgress* best = nullptr;
    for (auto& one : progress.conditionProgressList)
        if (!best || one.progress >= best->progress) best = &one;
    return best;
}

bool StatManager::CheckStageComplete(std::string_view stage) {
    return PlayerData::Instance().IsPlayerPassedLevel(stage);
}

int StatManager::GetLatestQuestConditionProgress(const QuestData* data, int conditionIndex) const {
    // Before the player's record is loaded every condition counts as 0, and so does one without a
    // goal or with an index that does not fit.
    auto condition = data && Ready ? ConditionAt(*data, conditionIndex) : nullptr;
    return condition ? ConditionReader{*this, *data, condition->Target}.Count() : 0;
}

bool StatManager::MeasureConditions(const QuestData& data, PlayerProgress& progress, bool asTheyAre) const {
    int met = 0;
    for (int index = 0; index < std::ssize(data.Condition); index++) {
        // Entries are found by their conditionIndex, not by their place in the list. A condition
        // without an entry is passed over and cannot count as met.
        auto condition =
            std::ranges::find(progress.conditionProgressList, index, &ConditionProgress::conditionIndex);
        if (condition == progress.conditionProgressList.end()) continue;
        // Kept in 64 bits, so that taking the starting value away cannot overflow.
        int64_t count = GetLatestQuestConditionProgress(&data, index);
        int needed = data.Condition[index].Quantity;
        // With a count of 12, a start of 10 and 5 needed, the progress is 2, or 12 when taken as
        // it is. A count below the start gives 0. The clamp requires needed not to be negative.
        condition->progress =
            int(asTheyAre ? count : std::clamp<int64_t>(count - condition->startingStat, 0, needed));
        if (condition->progress >= needed) met++;  // counts of two devices may jump past it
    }
    // A goal that requires 0 conditions is met at once, even with an empty record.
    return met >= data.RequiredConditionComplete;
}

int StatManager::GetProgress(const QuestData* data, const PlayerProgress* progress) {
    if (!data || !progress) return 0;
    if (!NeedsAllConditions(*data)) {
        auto best = BestCondition(*progress);
        return best ? best->progress : 0;
    }
    // Goes through the goal's conditions rather than the record's entries, so an entry whose index
    // fits no condition is left out, and of two with the same index only the first is added.
    auto& list = progress->conditionProgressList;
    int done = 0;
    for (int index = 0; index < std::ssize(data->Condition); index++) {
        auto found = std::ranges::find(list, index, &ConditionProgress::conditionIndex);
        if (found != list.end()) done = AddCounts(done, found->progress);
    }
    return done;
}

int StatManager::GetTotalProgress(const QuestData* data, const PlayerProgress* progress) {
    // Together with the 0 from GetProgress this reads as "0/1" for a missing goal, with a share of
    // 0.
    if (!data || !progress) return 1;
    if (!NeedsAllConditions(*data)) {
        // The same choice as in GetProgress, so that both numbers belong to one condition.
        auto best = BestCondition(*progress);
        auto condition = best ? ConditionAt(*data, best->conditionIndex) : nullptr;
        return condition ? condition->Quantity : 0;
    }
    int needed = 0;
    for (auto& condition : data->Condition) needed = AddCounts(needed, condition.Quantity);
    return needed;
}

float StatManager::GetProgressShare(const QuestData* data, const PlayerProgress* progress) {
    int needed = GetTotalProgress(data, progress);
    // A need of 0 gives a share of 0 instead of a division by zero. The upper limit matters for
    // counts taken as they are, which may exceed the need.
    return needed > 0 ? std::clamp(float(GetProgress(data, progress)) / float(needed), 0.0f, 1.0f) : 0;
}

std::string StatManager::GetProgressText(const QuestData* data, const PlayerProgress* progress) {
    int needed = GetTotalProgress(data, progress);
    // Cut to what is needed, so 7 done of 5 reads "5/5".
    return Format("{0}/{1}", std::min(GetProgress(data, progress), needed), needed);
}
