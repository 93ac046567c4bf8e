#pragma once

#include <optional>

#include "engine/core/Component.h"

class Button;
class Text;
struct InventoryResult;

// The gate to the dungeon. Entering costs tokens, which the service recharges over time.
class DungeonEntryDialog : public Component {
public:
    static constexpr int maxToken = 40, ENTRY_COST = 10;

    Ref<Text> DescriptionTxt, DifficultyTxt, TimeLimitTxt, TimeLimitSecondsTxt, CurrentTokenTxt, FullTokenTxt,
        RefreshTokenTimeTxt, EnterTxt, CloseTxt;
    Ref<SceneObject> AddTokenButton;
    Ref<Button> EnterButton;

    void OnStart() override;
    void OnLateFrame() override { UpdateTokenTimer(); }

    void Setup();
    void RefreshTokens();
    void RechargableCurrencyCallback(const InventoryResult& result);
    void UpdateTokenTimer();

    void EnterDungeon();
    void AddToken();  // for an ad
    void OnClose();

private:
    Routine ReadTokens();
    void ShowTokens();
    void TakeCountAsKnown();
    void PlayAd();

    int tokens = 0, rechargeMax = maxToken;
    // A new player's first tokens lie at the service: until it answers, Enter waits.
    bool countIsKnown = false;
    std::optional<float> nextRechargeTime;  // real time; none while the service has not said
};
