#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/core/Component.h"
#include "game/backend/TitleDataRecords.h"

class Animator;
class Button;
class Template;
class Text;

// A chest with a reward that is rolled from a table. However the dialog goes, the player gets it, once.
class ClaimRewardDialog : public Component {
public:
    std::string RewardId;  // of the table; set by the opener
    Ref<Button> ClaimButton, ChestButton;
    Ref<Text> RewardText, RewardAmountText;  // before it is opened, and after
    Ref<Animator> ChestLidAnimator;
    Ref<SceneObject> InkIcon, PageIcon;
    std::vector<std::shared_ptr<Template>> Particles;
    Ref<SceneObject> ParticleObject;

    void OnCreate() override;
    void OnStart() override;
    void OnDestroy() override { Grant(); }
    void OnApplicationQuit() override { Grant(); }  // while it can still be saved

    std::optional<RewardItem> RollRewardDrop() const;
    void OnOpenChest();
    void ShowVFX();
    void OnClaimReward();

private:
    void Grant();

    std::optional<RewardItem> reward;  // until it is granted
};
