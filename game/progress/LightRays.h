#pragma once

#include "engine/animation/Tween.h"
#include "engine/core/Component.h"
#include "game/progress/QuestProgress.h"

// The light behind a goal's picture: it turns while a reward waits, and breathes once that is collected.
class LightRays : public Component {
public:
    float rayScaleMax = 1.2f;

    void Show(AchievementStatus shown);

    void OnEnable() override;
    void OnDisable() override { motion.Cancel(); }

private:
    AchievementStatus status = AchievementStatus::Open;
    Tween motion;
};
