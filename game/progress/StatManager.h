#pragma once

#include <optional>
#include <string>

#include "game/foundation/Singleton.h"
#include "game/progress/PlayerStat.h"

class Creature;

// Counts what the player does. Each count is stored, and quests, achievements and challenges look at it at
// once. An entry that is given back is a copy of how it stands then.
class StatManager : public Quenlo::Singleton<StatManager> {
public:
    Property<bool> Ready{false};  // the player's record has been loaded; never false again

    const PlayerStat& Stats() const { return playerStats; }
    void OnPlayerDataLoaded();

    void OnCreatureKilled(const Creature& creature, ToolType toolInHand);
    void OnCreatureKilled(CreatureID id, CreatureType type);  // with whatever tool
    static void StaticOnCreatureKilled(CreatureID id, CreatureType type) {
        Instance().OnCreatureKilled(id, type);
    }
    void OnCreatureActionComplete(const Creature& creature, PlayerActionType type);
    PlayerCreatureStat PencilEffectOnCreature(const Creature& creature, DrawingType drawing);
    PlayerCreatureStat ToolActionOnCreature(const Creature& creature, ToolType tool);

    void OnPickupCollected(PickupStat::PickupType type, int amt, bool immediateSave);
    void OnNewDrawing(DrawingType type);

    std::optional<InteractablesStat> OnItemInteracts(InteractablesID obj, DrawingType dType, ToolType tType);
    void OnItemAction(InteractablesID obj, PlayerActionType type);
    std::optional<InteractablesStat> OnStageCompleteWithStars(InteractablesID obj, const std::string& level,
                                                              int stars);
    std::optional<InteractablesStat> OnTutorialSignViewed(InteractablesID obj, const std::string& name);

private:
    void OnSingletonCreate() override;
    template <class Stat>
    Stat Announce(Stat counted, bool immediateSave = false);
    template <class... Keys>
    PlayerCreatureStat CountOnCreature(const PlayerCreatureStat& fresh, Keys... keys);
    std::optional<InteractablesStat> KeepBest(InteractablesID obj, const std::string& name, int value);

    PlayerStat playerStats;
};
