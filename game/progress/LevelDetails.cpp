/*
 * Holds the table of levels and stages, answers questions about it, and reads level and stage
 * numbers out of names. The member functions look only at their own table, while the static
 * GetCurrentStageProgress goes through instance and returns an empty list when there is none. The
 * functions that read names need no table. Numbers, not positions in the vectors, identify levels
 * and stages.
 */
#include "game/progress/LevelDetails.h"

#include <algorithm>
#include <regex>

#include "engine/core/Reflection.h"
#include "engine/core/Scene.h"
#include "engine/render/Texture.h"
#include "game/foundation/ChannelLogger.h"
#include "game/foundation/Constants.h"
#include "game/playerdata/LevelProgress.h"

REFLECT(CollectibleDetail) {
    FIELD(name);
    FIELD(type);
    FIELD(numberToFind);
}

REFLECT(LevelRecommendedDetail) {
    FIELD(name);
    FIELD(type);
}

REFLECT(TrailDetail) {
    FIELD(anchorMin);
    FIELD(anchorMax);
    FIELD(rotation);
}

REFLECT(ProgressDetail) {
    FIELD(name);
    FIELD(title);
    FIELD(number);
    FIELD(avatar);
    FIELD(avatar_gray);
}

REFLECT(StageDetail) {
    // Brings in the inherited fields, among them the number by which GetStage finds a stage.
    BASE(ProgressDetail);
    FIELD(collectible);
    FIELD(recommended);
    FIELD(anchorMin);
    FIELD(anchorMax);
    FIELD(scale);
}

REFLECT(LevelDetail) {
    BASE(ProgressDetail);
    FIELD(stages);
    FIELD(trail1);
    FIELD(trail2);
    FIELD(hasArrow);
}

REFLECT(LevelDetails) {
    FIELD(levelsIncluded);
    FIELD(levels);
}

// Refuses a number that does not fit an int instead of cutting it down. On failure number keeps
// its value, which is why callers set it to 0 first.
static bool ReadStageNumber(std::string_view text, int& number) {
    auto parsed = ParseInteger(text);
    if (!parsed || !std::in_range<int>(*parsed)) return false;
    number = int(*parsed);
    return true;
}

bool LevelDetails::Includes(int level) const { return std::ranges::count(levelsIncluded, level) > 0; }

// The pointer leads into levels and holds only while that vector is unchanged. The first level
// with the number wins.
const LevelDetail* LevelDetails::GetLevelDetail(int level) const {
    auto found = std::ranges::find(levels, level, &LevelDetail::number);
    return found == levels.end() ? nullptr : &*found;
}

const StageDetail* LevelDetails::GetStage(int level, int stage) const {
    const LevelDetail* detail = GetLevelDetail(level);
    if (!detail) return nullptr;
    auto found = std::ranges::find(detail->stages, stage, &StageDetail::number);
    return found == detail->stages.end() ? nullptr : &*found;
}

// Goes through the stages of a level, then to the next entry of levelsIncluded. With {1, 3, 2},
// level 1 stage 2 leads to level 1 stage 3, and that to level 3 stage 1. After level 2, the last,
// comes level 4: the size plus one.
void LevelDetails::GetNextLevelAndStage(int& level, int& stage) const {
    if (stage < MAX_STAGES) {
        stage++;
        return;
    }
    stage = 1;
    auto found = std::ranges::find(levelsIncluded, level);
    // The distance is 1 for the last entry and 0 for a level not in the list. In both cases
    // found[1] would lie outside the vector.
    bool hasNext = levelsIncluded.end() - found > 1;
    level = hasNext ? found[1] : int(levelsIncluded.size()) + 1;
}

std::vector<LevelProgress> LevelDetails::GetCurrentStageProgress() {
    int level, stage;
    if (GetLevelAndStage(Scenes::Active(), level, stage)) return GetCurrentStageProgress(level, stage);
    ChannelLogger::LogChannel("info", LogSeverity::Error,
                              "GetCurrentStageProgress level information not found");
    return {};
}

std::vector<LevelProgress> LevelDetails::GetCurrentStageProgress(int level, int stage) {
    const StageDetail* detail = instance ? instance->GetStage(level, stage) : nullptr;
    if (!detail) return {};
    std::vector<LevelProgress> goals;
    for (auto& collectible : detail->collectible) {
        // The first entry of a type sets the goal, and later ones are passed over: with 3 and then
        // 5 of one type, numberToFind is 3.
        if (std::ranges::count(goals, collectible.type, &LevelProgress::type)) continue;
        goals.push_back({.level = level, .stage = stage, .numberToFind = collectible.numberToFind});
        goals.back().SetType(collectible.type);
    }
    return goals;
}

// The pattern may match anywhere in the text. Group 0 is the whole match, so two numbers make a
// size of 3: "([0-9]+)x([0-9]+)" on "2x3" gives level 2 and stage 3. A pattern with one group sets
// level and still returns false.
bool LevelDetails::GetLevelFrom(const std::string& pattern, const std::string& text, int& level, int& stage) {
    level = stage = 0;
    std::smatch groups;
    if (!std::regex_search(text, groups, std::regex(pattern)) || groups.size() < 2) return false;
    if (!ReadStageNumber(groups.str(1), level)) return false;
    return groups.size() == 3 && ReadStageNumber(groups.str(2), stage);
}

// Both numbers are 0 when the name does not fit the pattern, so they are set in either case.
bool LevelDetails::GetLevelAndStage(const Scene& scene, int& level, int& stage) {
    auto found = Constants::MatchSceneLevelPattern(scene.name);
    level = found ? found->level : 0;
    stage = found ? found->stage : 0;
    return found.has_value();
}

std::string LevelDetails::GetLevelAndStageFound(const Scene& scene) {
    auto found = Constants::MatchSceneLevelPattern(scene.name);
    return found ? Format(Constants::levelFound, found->level, found->stage) : scene.name;
}

// "Dungeon_Castle_A_2_B_3" loses its prefix and splits into "A", 2, "B" and 3: game type, level,
// difficulty, stage. A text without the prefix is read the same way. Any other number of parts
// fails, so neither the game type nor the difficulty can contain an underscore. When a number
// cannot be read, the parts before it are already set, so only the result tells whether the values
// count.
bool LevelDetails::GetDungeonLevelFrom(std::string_view text, std::string& gameType, int& level,
                                       std::string& difficulty, int& stage) {
    level = stage = 0;
    gameType = difficulty = "";
    auto parts = Split(Replace(std::string(text), "Dungeon_Castle_", ""), '_');
    if (parts.size() != 4) return false;
    gameType = parts[0];
    if (!ReadStageNumber(parts[1], level)) return false;
    difficulty = parts[2];
    return ReadStageNumber(parts[3], stage);
}

bool LevelDetails::GetDungeonLevelAndStage(const Scene& scene, std::string& gameType, int& level,
                                           std::string& difficulty, int& stage) {
    return GetDungeonLevelFrom(scene.name, gameType, level, difficulty, stage);
}
