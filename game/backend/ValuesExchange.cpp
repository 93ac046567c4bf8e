#include "game/backend/ValuesExchange.h"

#include "game/backend/PlayerTitleData.h"
#include "game/foundation/Constants.h"
#include "game/foundation/GameJson.h"

static bool IsOnlyEverRaised(const std::string& key) {
    return key == PlayerTitleData::PlayerTitleData_Key_FurthestStageReached ||
           key == PlayerTitleData::PlayerTitleData_Key_FurthestStagePlayed;
}

static std::pair<int, int> LevelAndStageOf(const std::string& name) {
    int level, stage;
    return Constants::TryGetLevelAndStage(name, level, stage) ? std::pair(level, stage) : std::pair(0, 0);
}

std::optional<TextMap> ValuesExchange::Merge(TextMap here, const TextMap& account) {
    bool met = last.Open();
    TextMap replaced;
    for (auto& [key, theirs] : account) {
        std::string& ours = here.try_emplace(key, theirs).first->second;
        auto before = last.Find(key);
        if (ours == theirs || before == theirs) continue;
        bool changedHere = met && before != ours;
        bool take = IsOnlyEverRaised(key) ? LevelAndStageOf(theirs) > LevelAndStageOf(ours) : !changedHere;
        replaced[key] = take ? ours : theirs;
        if (take) ours = theirs;
    }
    if (!replaced.empty() && !LastExchange::SetAside("Values.json", GameJson::SerializeObject(replaced)))
        return {};
    return here;
}

void ValuesExchange::Merged(TextMap account) {
    last.entries = std::move(account);
    last.Save();
    merged = true;
}

TextMap ValuesExchange::ToSend(const TextMap& here) const {
    TextMap changes;
    if (!merged) return changes;
    for (auto& [key, value] : here)
        if (last.Find(key) != value) changes[key] = value;
    changes.erase(PlayerTitleData::PlayerTitleData_Key_UntakenLoot);  // or two devices would credit it
    return changes;
}

void ValuesExchange::Sent(const TextMap& values) {
    if (!merged) return;
    for (auto& [key, value] : values) last.entries[key] = value;
    last.Save();
}
