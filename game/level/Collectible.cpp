/*
 * Notes where something was found: level 3, stage 2 gives "3x2", any other scene its own name.
 */
#include "game/level/Collectible.h"

#include "engine/core/Text.h"
#include "game/foundation/Constants.h"

TextMap Collectible::GetLevelFoundCustomData() const {
    std::string scene = Constants::GetActiveSceneName();
    int level, stage;
    bool isStage = Constants::TryGetLevelAndStage(scene, level, stage);
    return {{Constants::CustomData_Key_LevelFound, isStage ? Format("{0}x{1}", level, stage) : scene}};
}
