/*
 * Removes objects that do not belong in the present game, judged once at their creation. The base
 * class does the removing, and its subclasses only answer Stays, by progress, by platform or with
 * a plain no.
 */
#include "game/menus/widgets/ShownByCondition.h"

#include <algorithm>

#include "engine/core/Reflection.h"
#include "engine/core/SceneObject.h"
#include "engine/services/Application.h"
#include "game/backend/PlayerTitleData.h"
#include "game/foundation/Constants.h"

REFLECT(DisableComponent) {
    FIELD(destroy);
    FIELD(disableCondition);
}

REFLECT(DisableByFurthestStage) {
    BASE(DisableComponent);
    FIELD(minLevel);
    FIELD(minStage);
}

REFLECT(NonFinal) { BASE(DisableComponent); }

REFLECT(PlatformSpecific) {
    BASE(DisableComponent);
    FIELD(platforms);
}

void DisableComponent::OnCreate() {
    if (Stays()) return;
    object.SetActive(false);
    if (destroy) object.Destroy();
}

bool DisableByFurthestStage::GetFurthestStage(int& level, int& stage) {
    // Set before the checks, so that both are defined even when no data is loaded.
    level = stage = 0;
    if (!PlayerTitleData::Instance().dataLoaded.Get()) return false;
    auto furthest = PlayerTitleData::Instance().TryGetPlayerTitleData(
        PlayerTitleData::PlayerTitleData_Key_FurthestStageReached);
    return furthest && Constants::TryGetLevelAndStage(*furthest, level, stage);
}

bool DisableByFurthestStage::MeetsMinStage(int level, int stage) {
    int furthestLevel, furthestStage;
    if (!GetFurthestStage(furthestLevel, furthestStage)) return false;
    // Both are upper bounds. With level 2 and stage 5, a player at level 3, stage 1 is already
    // past them.
    return (level == 0 || furthestLevel <= level) && (stage == 0 || furthestStage <= stage);
}

bool PlatformSpecific::Stays() const {
    // Only the beginning has to match, in any case of letters. An empty list matches nothing, so
    // the object goes.
    return std::ranges::any_of(platforms, [](AppPlatfom platform) {
        return ToLower(Application::Platform()).starts_with(ToLower(ToText(platform)));
    });
}
