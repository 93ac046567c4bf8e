#include "game/menus/hub/Story.h"

#include <algorithm>

#include "engine/core/Reflection.h"
#include "engine/core/Scene.h"
#include "game/backend/PlayerTitleData.h"
#include "game/foundation/Constants.h"
#include "game/hero/Player.h"
#include "game/level/LevelDetails.h"
#include "game/playerdata/PlayerData.h"

REFLECT(Story) {
    OPERATION(HeroHasArrived);
    OPERATION(HasBegun);
    OPERATION(VillageIsBlotted);
    OPERATION(NextStage);
}

bool Story::HeroHasArrived() { return Player::instance && Player::instance->AllowMovement(); }

bool Story::HasBegun() {
    auto seen = PlayerTitleData::Instance().TryGetPlayerTitleData(Constants::TitleDataKey_SeenPrologue);
    return seen == Constants::True || PlayerData::Instance().IsPlayerPassedLevel(Constants::Scene_Level_1x1);
}

bool Story::VillageIsBlotted() { return PlayerData::Instance().IsRararadiCorrupt(); }

std::string Story::NextStage() {
    int level = 1, stage = 1;
    PlayerData::Instance().TryGetStage(PlayerTitleData::PlayerTitleData_Key_FurthestStageReached, level,
                                       stage);
    auto book = LevelDetails::instance;
    if (!book || !std::ranges::count(book->levelsIncluded, level)) return {};
    std::string scene = Format(Constants::Scene_Level, level, stage);
    return Scenes::Exists(scene) ? scene : std::string();
}
