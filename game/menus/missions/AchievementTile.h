#pragma once

#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/core/Component.h"
#include "engine/core/DateTime.h"
#include "engine/core/Maths.h"
#include "game/progress/QuestProgress.h"

class HealthBar;
class Image;
class LightRays;
class Sprite;
class Text;
struct NPCQuestReward;
struct QuestData;

// One reward on a tile: a picture of its kind, and how many.
class RewardEntry : public Component {
public:
    std::vector<Ref<Image>> rewardIcon;  // currency, guide, premium drawing, colour buddy
    std::map<std::string, std::shared_ptr<Sprite>> currencyIcons;  // for the first, by the currency's code
    Ref<Text> amount;

    void Show(const NPCQuestReward& reward);
    void ShowIcon(const std::string& itemClass);
};

// A quest or an achievement in the missions menu.
class AchievementTile : public Component {
public:
    struct Colors {
        Color tile, ribbon;
    };

    Ref<Image> tileImageBg, ribbonImageBg, achievementImage, achievementIconBgInside, deadlineImageBg;
    Ref<Text> titleText, descriptionText, progressText, deadlineText;
    Ref<LightRays> iconRayImage;
    Ref<HealthBar> progressBar;
    Ref<SceneObject> progress, collect, completed, expired, deadline, rewardBgInProgress;
    std::vector<Ref<RewardEntry>> rewards;
    std::map<std::string, std::shared_ptr<Sprite>> npcTypeIcons;  // by the name of the NPCType
    std::vector<Colors> stateColors;                              // in the order of NPCQuestStatus
    Color stateBgIconNormalColor, stateBgIconCollectedColor;

    const std::string& QuestAchievementId() const { return questAchievementId; }
    bool IsCompleted() const { return status == NPCQuestStatus::Completed; }

    void SetQuestOrAchievement(const std::string& goalID, bool achievement);
    void Refresh();
    void OnClickCollectReward();

    void OnEnable() override { Refresh(); }
    void OnLateFrame() override;

private:
    void FollowAchievement();
    void FollowQuest();
    void RefreshAchievement();
    void RefreshQuest();
    void ShowGoal(const QuestData& goal, const PlayerProgress& record);
    void SetRewards(const std::vector<NPCQuestReward>& offered);
    void SetStatus(NPCQuestStatus shown);  // an achievement has the same ones, but never expires
    void Expire();

    std::string questAchievementId;
    std::shared_ptr<const AchProgress> achievementProgress;  // one of these two
    std::shared_ptr<NPCQuestProgress> questProgress;
    NPCQuestStatus status = NPCQuestStatus::Open;
    std::optional<DateTime> endOfDay;  // while the countdown runs
};
