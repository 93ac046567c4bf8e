#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "game/foundation/Singleton.h"
#include "game/playerdata/CurrencyType.h"
#include "game/progress/PlayerStat.h"

struct PlayerProgress;
struct QuestData;

// Counts what the player does. Each count is stored, and quests, achievements and challenges look at it at
// once. An entry that is given back is a copy of how it stands then.
class StatManager : public Quenlo::Singleton<StatManager> {
public:
    Property<bool> Ready{false};  // the player's record has been loaded; never false again

    const PlayerStat& Stats() const { return playerStats; }
    void OnPlayerDataLoaded();

    void OnCreatureKilled(CreatureID id, CreatureType type, ToolType toolInHand);
    void OnCreatureKilled(CreatureID id, CreatureType type);  // with whatever tool
    static void StaticOnCreatureKilled(CreatureID id, CreatureType type) {
        Instance().OnCreatureKilled(id, type);
    }
    void OnCreatureActionComplete(CreatureID id, CreatureType type, PlayerActionType action);
    PlayerCreatureStat PencilEffectOnCreature(CreatureID id, CreatureType type, DrawingType drawing);
    PlayerCreatureStat ToolActionOnCreature(CreatureID id, CreatureType type, ToolType tool);

    void OnPickupCollected(PickupStat::PickupType type, int amt, bool immediateSave);
    void OnCurrencyFound(CurrencyType currency, int amount);
    void OnNewDrawing(DrawingType type);

    std::optional<InteractablesStat> OnItemInteracts(InteractablesID obj, DrawingType dType, ToolType tType);
    void OnItemAction(InteractablesID obj, PlayerActionType type);
    std::optional<InteractablesStat> OnStageCompleteWithStars(InteractablesID obj, const std::string& level,
                                                              int stars);
    std::optional<InteractablesStat> OnTutorialSignViewed(InteractablesID obj, const std::string& name);

    // What has been counted; 0 where nothing has.
    int GetCollectedPickupCount(PickupStat::PickupType type) const;
    int GetDrawingCount(DrawingType type) const;
    int GetItemActionCount(InteractablesID obj, PlayerActionType type) const;
    int GetItemActionCountByType(InteractablesID obj, PlayerActionType type) const;  // over all places
    int GetItemActionCountByType(InteractablesID obj, PlayerActionType type, std::string_view attr) const;
    int GetItemDestroyCount(InteractablesID obj) const;
    int GetInteractiveCountByDrawing(InteractablesID obj, DrawingType drawing) const;
    int GetInteractiveCountByTool(InteractablesID obj, ToolType tool) const;
    int GetInteractiveCountByAnyDrawing(InteractablesID obj) const;
    int GetInteractiveCountByAnyTool(InteractablesID obj) const;
    // How many stages have that many stars; only that one, unless the level is empty.
    int GetStageCompleteWithStars(InteractablesID obj, PlayerActionType type, std::string_view level,
                                  int stars) const;
    int GetCreatureKilledCountByCreatureID(CreatureID id, ToolType tool) const;  // None: with any
    int GetCreatureKilledCountByCreatureType(CreatureType type) const;
    int GetCreatureActionCountByCreatureID(CreatureID id, PlayerActionType type) const;
    int GetPencilEffectByCreatureID(CreatureID id, DrawingType drawing) const;
    int GetPencilEffectByCreatureType(CreatureType type, DrawingType drawing) const;
    int GetToolActionByCreatureID(CreatureID id, ToolType tool) const;
    int GetToolActionByCreatureType(CreatureType type, ToolType tool) const;

    // Goals: quests, achievements and challenges.
    static bool CheckStageComplete(std::string_view stage);
    int GetLatestQuestConditionProgress(const QuestData* data, int conditionIndex) const;
    // Writes the counts into the record: as they are, or from its start and up to what is needed. True when
    // enough conditions are met, each of them exactly.
    bool MeasureConditions(const QuestData& data, PlayerProgress& progress, bool asTheyAre) const;
    // Done and needed: the sums for a goal that needs all its conditions, else those of its best one.
    static int GetProgress(const QuestData* data, const PlayerProgress* progress);
    static int GetTotalProgress(const QuestData* data, const PlayerProgress* progress);
    static float GetProgressShare(const QuestData* data, const PlayerProgress* progress);       // 0 to 1
    static std::string GetProgressText(const QuestData* data, const PlayerProgress* progress);  // "2/5"

private:
    void OnSingletonCreate() override;
    template <class Stat>
    Stat Announce(Stat counted, bool immediateSave = false);
    template <class... Keys>
    PlayerCreatureStat CountOnCreature(const PlayerCreatureStat& fresh, Keys... keys);
    std::optional<InteractablesStat> KeepBest(InteractablesID obj, const std::string& name, int value);

    PlayerStat playerStats;
};
