#pragma once

#include <memory>
#include <vector>

#include "engine/core/Component.h"

class LayoutGroup;
class ProgressIndicator;
class StageNode;
class Template;
struct LevelProgress;

// What there is to find in the chosen stage.
class LevelProgressPanel : public Component {
public:
    std::shared_ptr<Template> progressPrefab;
    Ref<LayoutGroup> layout;
    std::vector<Ref<ProgressIndicator>> progressIndicators;

    void SetStage(Ref<StageNode> stage);
    void SetupProgressIndicator(const std::shared_ptr<LevelProgress>& goal);  // unless it has one

private:
    Subscription goalsOfStage;
};
