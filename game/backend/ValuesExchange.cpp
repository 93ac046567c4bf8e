/*
 * Merges the player's values on this device with those of the account, by comparing both with what
 * the two last agreed on, which is kept in last. Merge has to come first: it settles each key,
 * remembers the account's values and opens the exchange. ToSend then lists what differs from that
 * memory, and Sent records what has gone out, so that it is not sent again. Keys in the table
 * GROWING have functions of their own that combine both sides instead of choosing one.
 */
#include "game/backend/ValuesExchange.h"

#include <algorithm>

#include "game/backend/PlayerTitleData.h"
#include "game/foundation/Constants.h"
#include "game/foundation/GameJson.h"
#include "game/progress/NPCQuestController.h"
#include "game/progress/PlayerStat.h"
#include "game/progress/QuestProgress.h"

// A tie keeps ours.
static std::string Furthest(const std::string& ours, const std::string& theirs, const std::string&) {
    return Constants::FindStage(theirs) > Constants::FindStage(ours) ? theirs : ours;
}

template <class T>
static T ReadOrNone(const std::string& text) {
    T record;
    if (!text.empty()) ReadRecord(text, record);
    return record;
}

// A record that holds one list, which only grows.
template <class T, auto list>
static std::string Union(const std::string& ours, const std::string& theirs, const std::string&) {
    // The account's entries come first and ours follow if they are new: theirs 1, 2 and ours 2, 3
    // give 1, 2, 3.
    T all = ReadOrNone<T>(theirs), here = ReadOrNone<T>(ours);
    for (auto& one : here.*list)
        if (!std::ranges::count(all.*list, one)) (all.*list).push_back(one);
    return WriteRecord(all);
}

static std::string FinishedQuests(const std::string& ours, const std::string& theirs, const std::string&) {
    auto all = Split(ours, ',');
    for (auto& quest : Split(theirs, ','))
        if (!std::ranges::count(all, quest)) all.push_back(quest);
    // Empty pieces would otherwise put stray commas into the text. Ours "a,b" and theirs "b,c"
    // give "a,b,c".
    std::erase(all, "");
    return Join(all, ",");
}

template <class Stat>
static void KeepHigher(std::vector<Stat>& counts, const std::vector<Stat>& others) {
    for (const Stat& other : others) {
        // The copy takes over the other's count before the comparison, so two entries match when
        // everything except stat is equal.
        auto countsTheSame = [&](Stat one) {
            one.stat = other.stat;
            return one == other;
        };
        auto same = std::ranges::find_if(counts, countsTheSame);
        if (same == counts.end())
            counts.push_back(other);
        else
            same->stat = std::max(same->stat, other.stat);
    }
}

static std::string HigherCounts(const std::string& ours, const std::string& theirs, const std::string&) {
    // Only the four lists below are combined; anything else in the record stays as it is in ours.
    auto all = ReadOrNone<PlayerStat>(ours), there = ReadOrNone<PlayerStat>(theirs);
    KeepHigher(all.creatureStats, there.creatureStats);
    KeepHigher(all.pickupStats, there.pickupStats);
    KeepHigher(all.interactablesStats, there.interactablesStats);
    KeepHigher(all.drawingStats, there.drawingStats);
    return WriteRecord(all);
}

// Badges or quests. One that is missing on one side is over, and was paid there if it had been earned, unless
// it has come further on the other side since.
template <class T, auto list>
static std::string FurtherGoals(const std::string& ours, const std::string& theirs,
                                const std::string& before) {
    auto read = [](const std::string& text) {
        T goals = ReadOrNone<T>(text);
        std::erase(goals.*list, nullptr);
        return goals;
    };
    auto find = [](const T& goals, const std::string& id) {
        auto found = std::ranges::find(goals.*list, id, [](auto& goal) { return goal->questID; });
        return found == (goals.*list).end() ? nullptr : *found;
    };
    auto progress = [](const auto& goal) {
        // A missing goal ranks below every status from 0 up, so one that is new on a single side
        // counts as progress and is kept.
        if (!goal) return -1;
        // Only goal types with a startDate can lapse; for the others this block is not compiled.
        if constexpr (requires { goal->startDate; }) {
            bool isExpired = goal->status == NPCQuestStatus::Expired,
                 isOfEarlierDay =
                     goal->status == NPCQuestStatus::InProgress && NPCQuestController::IsOfEarlierDay(*goal);
            if (isExpired || isOfEarlierDay) return 0;  // as if it was never accepted
        }
        return int(goal->status);
    };
    const T here = read(ours), there = read(theirs), known = read(before);
    T all;
    for (auto& goal : here.*list) {
        auto other = find(there, goal->questID);
        // Missing there and no further here than at the last exchange means it was finished there.
        // With status 1 before, a goal still at 1 here is dropped, while one that has reached 2
        // stays.
        bool isOver = !other && progress(goal) <= progress(find(known, goal->questID));
        if (!isOver) (all.*list).push_back(progress(other) > progress(goal) ? other : goal);
    }
    // The same test the other way round, for goals that exist only in the account. Those on both
    // sides were settled above, where a tie keeps ours.
    for (auto& goal : there.*list)
        if (!find(here, goal->questID) && progress(goal) > progress(find(known, goal->questID)))
            (all.*list).push_back(goal);
    return WriteRecord(all);
}

// What both sides have come to adds up to.
static constexpr struct {
    const char* key;
    std::string (*add)(const std::string& ours, const std::string& theirs, const std::string& before);
} GROWING[] = {
    {PlayerTitleData::PlayerTitleData_Key_FurthestStageReached, Furthest},
    {PlayerTitleData::PlayerTitleData_Key_FurthestStagePlayed, Furthest},
    {PlayerTitleData::PlayerTitleData_Key_NPCRescueStatus,
     Union<NPCRescueStatusContainer, &NPCRescueStatusContainer::rescuedNPCList>},
    {PlayerTitleData::PlayerTitleData_Key_NPCBuildingStatus,
     Union<NPCBuildingStatusContainer, &NPCBuildingStatusContainer::repairedNPCBuildingList>},
    {PlayerTitleData::PlayerTitleData_Key_PlayerStats, HigherCounts},
    {PlayerTitleData::PlayerTitleData_Key_AchStatus,
     FurtherGoals<AchProgressContainer, &AchProgressContainer::achList>},
    {PlayerTitleData::PlayerTitleData_Key_NPCQuestStatus,
     FurtherGoals<NPCQuestProgressContainer, &NPCQuestProgressContainer::questList>},
    {PlayerTitleData::PlayerTitleData_Key_CompletedNPCQuest, FinishedQuests},
};

static std::vector<NPCType> NewOnBothSides(const std::string& ours, const std::string& theirs,
                                           const std::string& before) {
    auto housesOf = [](const std::string& text) {
        return ReadOrNone<NPCBuildingStatusContainer>(text).repairedNPCBuildingList;
    };
    auto built = housesOf(ours), there = housesOf(theirs), known = housesOf(before);
    // What remains was built on both sides since the last exchange: ours 1, 2, 3, theirs 1, 3 and
    // before 1 leave 3.
    std::erase_if(built, [&](NPCType one) {
        return !std::ranges::count(there, one) || std::ranges::count(known, one);
    });
    return built;
}

ValuesExchange::Merged ValuesExchange::Merge(TextMap here, const TextMap& account) {
    bool met = last.Open();
    Merged merged;
    TextMap replaced;
    for (auto& [key, theirs] : account) {
        // A key that is missing here takes the account's value. Keys that exist only here are not
        // visited; they stay in the result, and ToSend offers them as long as last does not know
        // them.
        auto [own, isMissing] = here.try_emplace(key, theirs);
        std::string& ours = own->second;
        auto before = last.Find(key);
        // At a first meeting nothing counts as changed here, so the account wins outside GROWING.
        // Later, with 5 before, 7 here and 5 there, 7 stays; with 5, 5 and 9 it becomes 9; with 5,
        // 7 and 9 it is 7.
        bool changedHere = met && !isMissing && before != ours, changedThere = before != theirs;
        // This must stand before the test for equal texts: both devices may have built the same
        // house and so hold the same value, yet both have paid.
        if (changedHere && changedThere && key == PlayerTitleData::PlayerTitleData_Key_NPCBuildingStatus)
            merged.housesPaidTwice = NewOnBothSides(ours, theirs, before.value_or(""));
        if (ours == theirs) continue;
        std::string result = changedHere ? ours : theirs;
        auto growing = std::ranges::find(GROWING, key, [](auto& one) { return std::string_view(one.key); });
        if (growing != std::end(GROWING)) result = growing->add(ours, theirs, before.value_or(""));
        // Our value stands and the account has nothing new, so nothing gives way.
        if (result == ours && !changedThere) continue;
        // The losing value is recorded before ours is overwritten, as ours refers to the entry in
        // here. When a combination equals neither side, it is our old value that is set aside.
        replaced[key] = result == ours ? theirs : ours;
        ours = std::move(result);
    }
    if (!replaced.empty()) LastExchange::SetAside("Values.json", GameJson::SerializeObject(replaced));
    merged.values = std::move(here);
    // The account's values are remembered, not the merged ones, so ToSend sees each merged value
    // that differs from them as still to be sent.
    last.entries = account;
    last.Save();
    state = State::Open;
    return merged;
}

TextMap ValuesExchange::ToSend(const TextMap& here) const {
    TextMap changes;
    if (state != State::Open) return changes;
    for (auto& [key, value] : here)
        if (last.Find(key) != value) changes[key] = value;
    changes.erase(PlayerTitleData::PlayerTitleData_Key_UntakenLoot);  // or two devices would credit it
    return changes;
}

void ValuesExchange::Sent(const TextMap& values) {
    // A confirmation that arrives after Close, or while the account is being read again, is
    // ignored.
    if (state != State::Open) return;
    for (auto& [key, value] : values) last.entries[key] = value;
    last.Save();
}

void ValuesExchange::Close() {
    state = State::Closed;
    last.Close();
}
