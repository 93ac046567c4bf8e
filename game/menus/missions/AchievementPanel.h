/*
 * Declares the panel that shows one achievement and claims its reward. Its opener sets questID,
 * which the panel follows, and the state is derived from the progress record instead of being
 * stored a second time.
 */
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/core/Component.h"
#include "game/progress/QuestProgress.h"

class Image;
class LightRays;
class Slider;
class Text;
struct Achievement;

// All about one achievement, and the button that claims it.
class AchievementPanel : public Component {
public:
    // Pairs an action type with the ribbon behind the title; the first match in the list counts.
    struct ActionBgMapping {
        PlayerActionType type = PlayerActionType::None;
        Ref<SceneObject> bg;
    };

    Property<std::string> questID;

    Ref<Text> titleText, statusText, questDescText, HintDetails, rewardText, progressText,
        CompleteButton_text;
    Ref<Image> icon, iconBg;
    Ref<LightRays> lightRay;
    Ref<Slider> progressSlider;
    std::vector<ActionBgMapping> TitleBackground;
    Ref<SceneObject> HintObj, BottomButton_InProgress_obj, BottomButton_Complete_obj;

    void LoadQuest();
    void OnRewardCollect();
    void OnClose();

    void OnStart() override;

private:
    void PopulateAchievementFlavorText(const Achievement& data);
    void UpdateViews();
    // Falls back to Open while progress is null, so callers need no null test of their own.
    AchievementStatus Status() const { return progress ? progress->status : AchievementStatus::Open; }
    bool IsDone() const { return Status() >= AchievementStatus::Completed; }

    std::shared_ptr<const AchProgress> progress;  // until it is loaded there are no buttons
};
