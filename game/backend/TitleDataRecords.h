#pragma once

#include <string>
#include <vector>

#include "engine/core/Enumeration.h"

ENUM(TreeType, None, HeartTree, InkTree, GemTree)

// What the game's designers set for everybody: prices, continues, drops, trees.

struct GameConfig {
    static constexpr int ADTYPE_REWARD = 0, ADTYPE_INTER = 1;

    std::string unlimitedContinuesLevelMax;  // until the player has passed this stage, a continue heals fully
    int continues = 1;                       // in one level; 0 for no limit
    std::vector<float> continueHealthMult{0.5f};
    float pagesDropModifier = 1;
    std::vector<int> adPlatformIDList{11, 8};  // where ads pay for continues: Android, iPhone
    int adType = ADTYPE_REWARD;
    int inkReviveCost = 4;
    std::vector<float> adHealValue{0.25f}, inkHealValue{0.25f};  // shares of full health
    std::vector<int> inkHealCost{4, 8, 12};
    std::vector<int> unlockCost{10}, unlockCostGroupB{10};  // pages

    // The last entry serves for all that follow; without any it is 0.
    static int GetIntArray(const std::vector<int>& array, int index);
    static float GetFloatArray(const std::vector<float>& array, int index);

    // The n-th heal, counted from 0.
    float GetAdHealValue(int n) const;
    float GetInkHealValue(int n) const;
    int GetInkHealCost(int n) const;
    float GetContinueHealthMult(int n) const;  // counted from 1
    int GetUnlockCost(int level, int stage, bool isAlternative) const;
    bool IsAdPlatform() const;
};

struct Drop {
    std::string ItemId;
    int Amount = 0, AmountRange = 0;  // from Amount up to, not including, their sum
    float DropRate = 0;
};

// What one object of the world may drop.
struct DropsData {
    std::string ObjectId, OneTime;
    std::string LevelName;  // a scene, or "All"
    std::vector<Drop> Drops;
};

struct RewardItem {
    std::string ItemClass, ItemId;  // class "Currency" means a currency's code
    int Amount = 0;
    std::string OneTime;
};
struct RewardDropRate {
    float Rate = 0;
    std::vector<RewardItem> Items;
};
// A reward that is rolled when it is claimed.
struct RewardDropsData {
    std::string RewardId;
    std::vector<RewardDropRate> DropRates;
};

struct NPCRebuildData {
    std::string NPCId;
    int RebuildCost = 0;
};

// One level of a tree of the hub.
struct TreeData {
    TreeType type = TreeType::None;
    int cooldown = 0, level = 0, production = 0;
    bool setup = false;
};
