#pragma once

#include <string>

#include "engine/core/Component.h"
#include "game/backend/PlayerTitleData.h"
#include "game/gameplay_ui/dialogs/AdCooldown.h"

class Dialog;
class Text;

// The village's button for free pages. It counts down to the next ones.
class RewardAdPagesButton : public Component {
public:
    Ref<Text> CooldownText;
    Ref<SceneObject> countdownTag;  // the paper behind it
    std::string menuPrefab;         // the path of the panel's template

    void OnClick();

    void OnEnable() override { GetCooldownData(); }
    void OnStart() override;
    void OnFrame() override { RefreshUI(); }

private:
    void GetCooldownData();
    void RefreshUI();

    Ref<Dialog> notification;
    AdCooldown cooldown{PlayerTitleData::PlayerTitleData_Key_RewardAdPagesCooldown};
};
