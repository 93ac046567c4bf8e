#include "game/backend/ValuesExchange.h"

#include <algorithm>

#include "game/backend/PlayerTitleData.h"
#include "game/foundation/Constants.h"
#include "game/foundation/GameJson.h"
#include "game/progress/QuestProgress.h"

static std::string Furthest(const std::string& ours, const std::string& theirs) {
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
static std::string Union(const std::string& ours, const std::string& theirs) {
    T all = ReadOrNone<T>(theirs), here = ReadOrNone<T>(ours);
    for (auto& one : here.*list)
        if (!std::ranges::count(all.*list, one)) (all.*list).push_back(one);
    return WriteRecord(all);
}

// What both sides have come to adds up to.
static constexpr struct {
    const char* key;
    std::string (*add)(const std::string& ours, const std::string& theirs);
} GROWING[] = {
    {PlayerTitleData::PlayerTitleData_Key_FurthestStageReached, Furthest},
    {PlayerTitleData::PlayerTitleData_Key_FurthestStagePlayed, Furthest},
    {PlayerTitleData::PlayerTitleData_Key_NPCRescueStatus,
     Union<NPCRescueStatusContainer, &NPCRescueStatusContainer::rescuedNPCList>},
    {PlayerTitleData::PlayerTitleData_Key_NPCBuildingStatus,
     Union<NPCBuildingStatusContainer, &NPCBuildingStatusContainer::repairedNPCBuildingList>},
};

static std::vector<NPCType> NewOnBothSides(const std::string& ours, const std::string& theirs,
                                           const std::string& before) {
    auto housesOf = [](const std::string& text) {
        return ReadOrNone<NPCBuildingStatusContainer>(text).repairedNPCBuildingList;
    };
    auto built = housesOf(ours), there = housesOf(theirs), known = housesOf(before);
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
        std::string& ours = here.try_emplace(key, theirs).first->second;
        auto before = last.Find(key);
        bool changedHere = met && before != ours, changedThere = before != theirs;
        if (changedHere && changedThere && key == PlayerTitleData::PlayerTitleData_Key_NPCBuildingStatus)
            merged.housesPaidTwice = NewOnBothSides(ours, theirs, before.value_or(""));
        if (ours == theirs) continue;
        std::string result = changedHere ? ours : theirs;
        auto growing = std::ranges::find(GROWING, key, [](auto& one) { return std::string_view(one.key); });
        if (growing != std::end(GROWING)) result = growing->add(ours, theirs);
        if (result == ours && !changedThere) continue;
        replaced[key] = result == ours ? theirs : ours;
        ours = std::move(result);
    }
    if (!replaced.empty()) LastExchange::SetAside("Values.json", GameJson::SerializeObject(replaced));
    merged.values = std::move(here);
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
    if (state != State::Open) return;
    for (auto& [key, value] : values) last.entries[key] = value;
    last.Save();
}

void ValuesExchange::Close() {
    state = State::Closed;
    last.Close();
}
