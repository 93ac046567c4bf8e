#pragma once

#include "game/backend/PlayerTitleData.h"
#include "game/gameplay_ui/dialogs/AdCooldown.h"
#include "game/gameplay_ui/hud/HideableUI.h"

// A level's button that offers health for an ad, once the first stage is passed. It promises a heart only
// while there is one to get.
class RewardedAdHealthButton : public HideableUI {
public:
    Ref<Button> RewardHealthButton;
    Ref<SceneObject> promise;

    void Show() override;
    void OnOpenRewardedAdHealthDialog();

    void OnCreate() override;
    void OnStart() override;

private:
    void RefreshOffer();
    void RefreshPromise();

    AdCooldown cooldown{PlayerTitleData::PlayerTitleData_Key_RewardAdHealthCooldown};
};
