/*
 * Shows progress indicators for the goals of one stage at a time. SetStage clears what belonged to
 * the former stage and subscribes to the new one, and lists that arrive add the goals not yet
 * shown.
 */
#include "game/menus/bookshelf/LevelProgressPanel.h"

#include <algorithm>

#include "engine/core/Reflection.h"
#include "engine/core/Template.h"
#include "engine/ui/LayoutGroup.h"
#include "game/menus/bookshelf/ProgressIndicator.h"
#include "game/menus/bookshelf/StageNode.h"

REFLECT(LevelProgressPanel) {
    FIELD(progressPrefab);
    FIELD(layout);
}

void LevelProgressPanel::SetStage(Ref<StageNode> stage) {
    // Comes first, so that the former stage can add nothing more once its indicators are cleared.
    goalsOfStage.Dispose();
    for (auto& indicator : std::exchange(progressIndicators, {}))
        if (indicator) indicator->object.Destroy();
    if (!stage) return;
    goalsOfStage = stage->levelProgress.Subscribe(this, [this](auto& goals) {
        for (auto& [type, goal] : goals) SetupProgressIndicator(goal);
    });
}

void LevelProgressPanel::SetupProgressIndicator(const std::shared_ptr<LevelProgress>& goal) {
    // Lists may repeat goals already shown; this test keeps them from getting a second indicator.
    auto showsIt = [&](auto& indicator) { return indicator && indicator->progress == goal; };
    if (!layout || !progressPrefab || std::ranges::any_of(progressIndicators, showsIt)) return;
    if (auto indicator = ProgressIndicator::Create(*progressPrefab, layout->object, goal))
        progressIndicators.push_back(indicator);
}
