#pragma once

#include "game/backend/PlayerTitleData.h"
#include "game/gameplay_ui/dialogs/AdCooldown.h"
#include "game/menus/panels/MenuPanel.h"

class Text;

// Gives a chest of pages for watching an ad, once in a few hours, and says what may be in it.
class RewardAdPagesPanel : public MenuPanel {
public:
    Ref<Button> WatchAdButton;
    Ref<Text> CooldownText, CooldownTitle;
    Ref<Text> DailyRewardsText;  // the list goes below what it says already

    void OnWatchAd();

    void OnFrame() override;

private:
    void ValidateOnCreate() override;
    void RefreshUI();
    void DisplayPotentialRewards();
    void OnAdComplete();
    void ShowErrorDialog(int errorCode);
    void SetButtonsInteractive(bool enable);

    AdCooldown cooldown{PlayerTitleData::PlayerTitleData_Key_RewardAdPagesCooldown};
    bool coolingDown = false;
};
