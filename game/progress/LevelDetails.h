#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/Component.h"
#include "engine/core/Maths.h"
#include "game/playerdata/LevelProgress.h"

class Scene;
class Sprite;

ENUM(LoadoutSlotType, None, Pencil, Tool)

struct CollectibleDetail {
    std::string name;
    ProgressType type = ProgressType::None;
    int numberToFind = 0;
};

struct LevelRecommendedDetail {
    std::string name;  // of a PencilType or a ToolType
    LoadoutSlotType type = LoadoutSlotType::None;
};

// The way between two stages on the story book's map.
struct TrailDetail {
    Vector2 anchorMin, anchorMax;
    float rotation = 0;
};

struct ProgressDetail {
    std::string name, title;
    int number = 0;
    std::shared_ptr<Sprite> avatar, avatar_gray;
};

struct StageDetail : ProgressDetail {
    std::vector<CollectibleDetail> collectible;
    std::vector<LevelRecommendedDetail> recommended;
    Vector2 anchorMin, anchorMax;  // on the map
    float scale = 1.2f;
};

class LevelDetail : public ProgressDetail {
public:
    std::vector<StageDetail> stages;
    TrailDetail trail1, trail2;
    bool hasArrow = false;
};

// The table of the story book's levels and their stages: the template "Prefabs/LevelDetails".
class LevelDetails : public Component {
public:
    static constexpr int MAX_STAGES = 3;
    static inline Ref<LevelDetails> instance;  // the last one created

    std::vector<int> levelsIncluded;  // in the order of play
    std::vector<LevelDetail> levels;

    bool Includes(int level) const;                           // or else it is no part of the story
    const LevelDetail* GetLevelDetail(int level) const;       // or none
    const StageDetail* GetStage(int level, int stage) const;  // or none
    void GetNextLevelAndStage(int& level, int& stage) const;

    // What there is to find, one entry a kind.
    static std::vector<LevelProgress> GetCurrentStageProgress();
    static std::vector<LevelProgress> GetCurrentStageProgress(int level, int stage);

    // From names. The pattern is a regular expression with a group for each number.
    static bool GetLevelFrom(const std::string& pattern, const std::string& text, int& level, int& stage);
    static bool GetLevelAndStage(const Scene& scene, int& level, int& stage);
    static std::string GetLevelAndStageFound(const Scene& scene);  // "2x3", or else the scene's name
    static bool GetDungeonLevelFrom(std::string_view text, std::string& gameType, int& level,
                                    std::string& difficulty, int& stage);
    static bool GetDungeonLevelAndStage(const Scene& scene, std::string& gameType, int& level,
                                        std::string& difficulty, int& stage);

    void OnCreate() override { instance = this; }
};
