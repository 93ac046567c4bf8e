#pragma once

#include <map>
#include <string>
#include <vector>

#include "game/foundation/DrawingTypes.h"
#include "game/progress/QuestTypes.h"

// What the player has to do so many times; the action attribute says what Target names.
struct QuestCondition {
    std::string Target;
    int Quantity = 0;
};

struct NPCQuestReward {
    std::string ItemClass, ItemID;
    std::string CustomData;  // a JSON text
    int Quantity = 0;
};

// A quest or an achievement as it is defined by the service. Texts are by language code.
struct QuestData {
    using Texts = std::map<std::string, std::string>;
    static std::string Translate(const Texts& texts);  // empty where the player's language has none

    std::string ID;
    Texts Name;
    std::vector<QuestCondition> Condition;
    int RequiredConditionComplete = 0;
    Texts Description, CompletionText;
    std::vector<NPCQuestReward> Reward;
    Texts RewardDescription;
    PlayerActionType ActionType = PlayerActionType::None;
    PlayerActionAttribute ActionAttribute = PlayerActionAttribute::None;
    DrawingType interaction_DrawingType = DrawingType::None;
    ToolType interaction_ToolType = ToolType::None;
    bool setup = false;
};

// What a villager asks for, or a prize challenge.
struct NPCQuestData : QuestData {
    NPCType npcType = NPCType::None;
    std::string Prerequisite;  // a stage's name
    int Priority = 0;
};

struct AchData : QuestData {
    std::string Android_GPGID, Ios_GCID, Steamwork_ID, Steamwork_Stat_ID;  // its ids on the platforms
    std::string icon, icon_bg;
    Texts hints;
};
