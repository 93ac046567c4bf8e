#pragma once

#include "engine/core/Component.h"
#include "game/backend/PlayerTitleData.h"
#include "game/gameplay_ui/dialogs/AdCooldown.h"

class Button;
class Text;

// Heals the hero for watching an ad, once in a few hours, and counts down to the next time. With all hearts
// there is nothing to watch: the hours would be lost.
class RewardedAdHealthDialog : public Component {
public:
    Ref<Button> WatchButton, CloseButton;
    Ref<Text> Offer, CooldownText, CooldownTitle;

    void OnCreate() override;
    void OnFrame() override;

    void RefreshUI();
    Routine PlayRewardCor();
    void OnAdComplete();
    void ShowErrorDialog(int errorCode);
    void SetButtonsInteractive(bool enable);

private:
    AdCooldown cooldown{PlayerTitleData::PlayerTitleData_Key_RewardAdHealthCooldown};
    bool coolingDown = false, canWatch = false;
};
