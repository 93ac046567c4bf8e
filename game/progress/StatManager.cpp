/*
 * Turns events of the game into counters and spreads the news. An event method builds a fresh
 * entry, StatEntry finds its match in the player's record or appends it, CountUp raises it, and
 * Announce hands the record to PlayerData, refreshes quests and achievements and passes the entry
 * to the challenges. Stars and signs go through KeepBest, which keeps a highest value instead of
 * adding. The counts held here are replaced whenever the player's data is loaded.
 */
#include "game/progress/StatManager.h"

#include <algorithm>
#include <climits>

#include "game/backend/PlayerTitleData.h"
#include "game/playerdata/PlayerData.h"
#include "game/progress/AchievementManager.h"
#include "game/progress/NPCQuestController.h"
#include "game/services/AnalyticsManager.h"
#include "game/services/VersionManager.h"
#include "game/services/prizes/VersusChallengeController.h"

REFLECT(StatManager) { OPERATION(StaticOnCreatureKilled); }

// Every load counts: after a change of account the record is another player's.
void StatManager::OnSingletonCreate() {
    PlayerTitleData::Instance().dataLoaded.Is(true).Subscribe(this, [this] { OnPlayerDataLoaded(); });
}

void StatManager::OnPlayerDataLoaded() {
    // Ready is still false on the first load alone, so this event is sent once. The test has to
    // come before Ready is set below.
    if (!Ready) AnalyticsManager::StaticMainFtueEvent(Constants::Analytics_FTUE_Step::player_data_loaded);
    playerStats = PlayerData::Instance().GetPlayerStats();
    // Set after the counts are in place, so whoever waits for Ready finds the loaded record.
    Ready = true;
}

// The first entry that equals the fresh one in the named members, or else that one, appended.
template <class Stat, class... Keys>
static Stat& StatEntry(std::vector<Stat>& list, const Stat& fresh, Keys... keys) {
    // The fold joins the comparisons with "and", so a member that is not named may differ and the
    // entry still matches.
    auto known =
        std::ranges::find_if(list, [&](const Stat& entry) { return ((entry.*keys == fresh.*keys) && ...); });
    // The reference points into the list, and a later append may move the entries. Callers
    // therefore use it up within the same step or copy it.
    return known != list.end() ? *known : list.emplace_back(fresh);
}

template <class Stat>
static Stat& CountUp(Stat& entry, int amount = 1) {
    // Added in 64 bits, as an int sum could overflow: an entry at INT_MAX stays there when one
    // more is counted.
    entry.stat = int(std::clamp<int64_t>(int64_t(entry.stat) + amount, INT_MIN, INT_MAX));
    return entry;
}

// The entry comes in as a copy, so the caller gets back the count as it stood, even if the
// refreshes below lead to more counting.
template <class Stat>
Stat StatManager::Announce(Stat counted, bool immediateSave) {
    // Until the title data is loaded, a count changes playerStats alone: it is not stored and
    // nobody is told.
    if (!PlayerTitleData::Instance().dataLoaded) return counted;
    // Hands over the whole record, not just the entry that changed.
    if (PlayerData::Exists() && PlayerData::Instance().playerDataLoaded)
        PlayerData::Instance().UpdatePlayerStat(playerStats, immediateSave);
    // Quests and achievements are not told which entry changed, whereas the challenges below
    // receive the entry itself.
    if (auto& quests = NPCQuestController::Instance(); quests.dataLoaded)
        quests.RefreshActiveQuest(false, NPCType::None);
    if (auto& achievements = AchievementManager::Instance(); achievements.dataLoaded)
        achievements.RefreshAchievements(false);

    if (!VersionManager::RemoteSettingsVersusSystem) return counted;
    auto& challenges = VersusChallengeController::Instance();
    if (!challenges.dataLoaded) return counted;
    // Chosen at compile time: for each kind of entry only the call that takes it is instantiated.
    if constexpr (std::is_same_v<Stat, PlayerCreatureStat>) challenges.UpdateChallengeStat(counted);
    if constexpr (std::is_same_v<Stat, PickupStat>) challenges.UpdatePickupStat(counted);
    if constexpr (std::is_same_v<Stat, InteractablesStat>) challenges.UpdateInteractableStat(counted);
    if constexpr (std::is_same_v<Stat, DrawingStat>) challenges.UpdateDrawingStat(counted);
    return counted;
}

// Id and type are matched for every creature count. The caller adds the members that must match
// too, such as actionType for a kill.
template <class... Keys>
PlayerCreatureStat StatManager::CountOnCreature(const PlayerCreatureStat& fresh, Keys... keys) {
    return Announce(CountUp(StatEntry(playerStats.creatureStats, fresh, &PlayerCreatureStat::creatureID,
                                      &PlayerCreatureStat::creatureType, keys...)));
}

// The tool is part of the match, so kills of one creature with two tools make two entries, which
// GetCreatureKilledCountByCreatureID adds up when asked for any tool.
void StatManager::OnCreatureKilled(CreatureID id, CreatureType type, ToolType toolInHand) {
    CountOnCreature({PlayerActionType::Kill, id, type, DrawingType::None, toolInHand},
                    &PlayerCreatureStat::actionType, &PlayerCreatureStat::toolType);
}

void StatManager::OnCreatureKilled(CreatureID id, CreatureType type) {
    CountOnCreature({PlayerActionType::Kill, id, type, DrawingType::None}, &PlayerCreatureStat::actionType);
}

void StatManager::OnCreatureActionComplete(CreatureID id, CreatureType type, PlayerActionType action) {
    CountOnCreature({action, id, type, DrawingType::None}, &PlayerCreatureStat::actionType);
}

PlayerCreatureStat StatManager::PencilEffectOnCreature(CreatureID id, CreatureType type,
                                                       DrawingType drawing) {
    return CountOnCreature({PlayerActionType::None, id, type, drawing}, &PlayerCreatureStat::drawingType);
}

PlayerCreatureStat StatManager::ToolActionOnCreature(CreatureID id, CreatureType type, ToolType tool) {
    return CountOnCreature({PlayerActionType::None, id, type, DrawingType::None, tool},
                           &PlayerCreatureStat::toolType);
}

void StatManager::OnPickupCollected(PickupStat::PickupType type, int amt, bool immediateSave) {
    // The fresh entry starts at 0 and amt is added afterwards, for new and known entries alike: 10
    // ink and then 5 leave one Ink entry at 15.
    Announce(CountUp(StatEntry(playerStats.pickupStats, {type}, &PickupStat::pickupType), amt),
             immediateSave);
}

void StatManager::OnCurrencyFound(CurrencyType currency, int amount) {
    using enum PickupStat::PickupType;
    // Whatever is neither IK nor GM is counted as Page, so a currency added later would land there
    // too.
    auto type = currency == CurrencyType::IK ? Ink : currency == CurrencyType::GM ? Gem : Page;
    OnPickupCollected(type, amount, false);
    AnalyticsManager::ItemCollectedEvent(Format("Player_{0}", currency), amount);
}

void StatManager::OnNewDrawing(DrawingType type) {
    Announce(CountUp(StatEntry(playerStats.drawingStats, {type}, &DrawingStat::drawingType)));
}

std::optional<InteractablesStat> StatManager::OnItemInteracts(InteractablesID obj, DrawingType dType,
                                                              ToolType tType) {
    auto& list = playerStats.interactablesStats;
    std::optional<InteractablesStat> counted;
    if (dType != DrawingType::None) {
        AnalyticsManager::PlayerInteractDrawingEvent(ToText(dType), ToText(obj));
        counted = CountUp(StatEntry(list, {obj, dType}, &InteractablesStat::interactables,
                                    &InteractablesStat::drawingType));
    }
    if (tType != ToolType::None) {
        AnalyticsManager::PlayerInteractToolEvent(ToText(tType), ToText(obj));
        counted = CountUp(StatEntry(list, {obj, DrawingType::None, tType}, &InteractablesStat::interactables,
                                    &InteractablesStat::toolType));
    }
    // With neither a drawing nor a tool, counted is still empty: nothing is announced, and the
    // caller gets an empty result.
    if (counted) Announce(*counted);
    return counted;
}

void StatManager::OnItemAction(InteractablesID obj, PlayerActionType type) {
    if (obj == InteractablesID::None) return;
    Announce(CountUp(StatEntry(playerStats.interactablesStats, {obj, DrawingType::None, ToolType::None, type},
                               &InteractablesStat::interactables, &InteractablesStat::actionType)));
}

// Keeps the highest value per thing and name: 2 stars, then 3, then 1 leave the entry at 3. A new
// entry is appended with the value already in it, so the max below changes nothing then. It is
// announced even when the best stays as it was.
std::optional<InteractablesStat> StatManager::KeepBest(InteractablesID obj, const std::string& name,
                                                       int value) {
    if (obj == InteractablesID::None) return {};
    auto& entry = StatEntry(playerStats.interactablesStats,
                            {obj, DrawingType::None, ToolType::None, PlayerActionType::Complete, name, value},
                            &InteractablesStat::interactables, &InteractablesStat::additionalAttribute);
    entry.stat = std::max(entry.stat, value);
    return Announce(entry);
}

std::optional<InteractablesStat> StatManager::OnStageCompleteWithStars(InteractablesID obj,
                                                                       const std::string& level, int stars) {
    return KeepBest(obj, level, stars);
}

std::optional<InteractablesStat> StatManager::OnTutorialSignViewed(InteractablesID obj,
                                                                   const std::string& name) {
    // The value 1 stands for "viewed", and a second look leaves it at 1. Summed over all names,
    // the entries give the number of different signs.
    return KeepBest(obj, name, 1);
}
