#pragma once

#include "game/gameplay_ui/hud/HideableUI.h"

// A level's button that offers health for an ad, once the first stage is passed.
class RewardedAdHealthButton : public HideableUI {
public:
    Ref<Button> RewardHealthButton;

    void Show() override;
    void OnOpenRewardedAdHealthDialog();

    void OnCreate() override;
    void OnStart() override;

private:
    void RefreshOffer();
};
