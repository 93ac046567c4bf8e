#pragma once

#include <memory>
#include <string>

#include "engine/core/Stream.h"
#include "game/menus/missions/NPCPopup.h"

class DateTime;
class Image;
class Slider;
class Text;
struct NPCQuestData;
struct NPCQuestProgress;

// A villager's quest: what is asked, how far it has come, what it pays, and how long the day still is.
class NPCQuestPanel : public NPCPopup {
public:
    Property<std::string> questID;
    Ref<Text> titleText, questTypeText, questDescText, rewardText, progressText, timeText,
        InProgressButton_text, CompleteButton_text;
    Ref<Image> icon;
    Ref<Slider> progressSlider;
    Ref<SceneObject> rewardIcon_single, rewardIcon_multiple, clock;
    Ref<SceneObject> StatusButton_New, StatusButton_InProgress, StatusButton_Complete;
    Ref<SceneObject> BottomButtons_NewQuest, BottomButtons_InProgress, BottomButtons_Completed;

    static std::string TimeLeftOfDay(DateTime now);  // "05h 03m 09s"

    void LoadQuest();
    void OnAcceptQuest();
    void OnRewardCollect();
    void OnStatusClick();

    void OnStart() override;

private:
    void ShowWords(const NPCQuestData& quest);
    void ShowStatus();
    bool Is(NPCQuestStatus status) const;  // none until it is loaded
    bool IsDone() const { return Is(NPCQuestStatus::Completed) || Is(NPCQuestStatus::RewardCollected); }

    std::shared_ptr<const NPCQuestProgress> progress;
    Subscription countdown;
};
