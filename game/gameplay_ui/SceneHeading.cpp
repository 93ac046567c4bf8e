/*
 * Works out the title and goal for the active scene. OfActiveScene tries the sources from the most
 * specific to the most general: level and stage numbers, then the dungeon, then the name of a
 * visit, and last the terms made from the scene's own name. The goal of a stage also depends on
 * the villager and on the done flag, so FindVillager and SetTaskDone have to be called before the
 * words are asked for.
 */
#include "game/gameplay_ui/SceneHeading.h"

#include <optional>

#include "engine/core/Scene.h"
#include "engine/data/Localization.h"
#include "game/appflow/GameScreen.h"
#include "game/foundation/Constants.h"
#include "game/level/DungeonManager.h"
#include "game/level/NPC.h"
#include "game/progress/LevelDetails.h"

static std::string TextOrEmpty(const std::string& term) { return Localization::Find(term).value_or(""); }

static std::optional<SceneHeading::Words> DungeonHeading() {
    std::string gameType, difficulty;
    int level = 0, stage = 0;
    // The lookup also fills the values used below, so it has to succeed before any term is built.
    if (!DungeonManager::IsInDungeon() ||
        !LevelDetails::GetDungeonLevelFrom(DungeonManager::DungeonName, gameType, level, difficulty, stage))
        return {};
    // Tries the type with its level, then the type alone, then the fixed text. For type "X" and
    // level 3 that is "..._X_3", then "..._X". A term whose text is empty counts as missing.
    auto mostExact = [&](const char* term, const char* otherwise) {
        std::string ofType = Format(term, gameType);
        for (auto& candidate : {Format("{0}_{1}", ofType, level), ofType})
            if (std::string text = TextOrEmpty(candidate); !text.empty()) return text;
        return std::string(otherwise);
    };
    return SceneHeading::Words{mostExact("LevelDetails/Dungeon_Title_{0}", "Dungeon"),
                               mostExact("LevelDetails/Dungeon_Goal_{0}", "Find a button to open the gate"),
                               true};
}

void SceneHeading::FindVillager() { villager = Find::First<NPC>(true); }

// The villager may have been found in an earlier visit.
std::string SceneHeading::GoalOfStage(int level, int stage) const {
    // A finished task outranks the villager, whether rescued or not.
    if (isTaskDone) return TextOrEmpty("LevelDetails/Goal_Onward");
    return TextOrEmpty(villager && villager->IsRescued()
                           ? Constants::Localization_Goal_Rescued
                           : Format(Constants::Localization_Goal_Stage, level, stage));
}

SceneHeading::Words SceneHeading::OfActiveScene() const {
    std::string scene = Constants::GetActiveSceneName();
    bool isStage = Constants::IsStage(Constants::GetSceneType(scene));
    int level = 0, stage = 0;
    if (LevelDetails::GetLevelAndStage(Scenes::Active(), level, stage))
        return {TextOrEmpty(Format(Constants::Localization_Title_Stage, level, stage)),
                GoalOfStage(level, stage), isStage};
    if (auto heading = DungeonHeading()) return *heading;
    if (!GameScreen::Visit.empty()) return {GameScreen::Visit, TextOrEmpty("LevelDetails/Goal_Visit")};
    return {TextOrEmpty(Format(Constants::Localization_Title, scene)),
            TextOrEmpty(Format(Constants::Localization_Goal, scene)), isStage};
}

std::string SceneHeading::Words::Text() const {
    auto withGoal = Localization::Find("LevelDetails/Goal_Format");
    return withGoal && !goal.empty() ? Format(*withGoal, title, goal) : title;
}
