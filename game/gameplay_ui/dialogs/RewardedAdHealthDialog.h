#pragma once

#include "engine/core/Component.h"
#include "engine/core/DateTime.h"

class Button;
class Text;

// Heals the hero for watching an ad, once in a few hours, and counts down to the next time.
class RewardedAdHealthDialog : public Component {
public:
    Ref<Button> WatchButton, CloseButton;
    Ref<Text> CooldownText, CooldownTitle;

    void OnCreate() override;
    void OnFrame() override;

    void RefreshUI();
    Routine PlayRewardCor();
    void OnAdComplete();
    void ShowErrorDialog(int errorCode);
    void SetButtonsInteractive(bool enable);

private:
    DateTime cooldownEnd;
    bool coolingDown = false;
};
