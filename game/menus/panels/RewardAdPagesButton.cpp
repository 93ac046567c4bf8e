/*
 * Shows how long until the next free pages and opens the panel that gives them. The cooldown is
 * loaded on enable, when the player's data arrives and when the panel hides; between those moments
 * each frame only redraws it.
 */
#include "game/menus/panels/RewardAdPagesButton.h"

#include "engine/ui/Dialogs.h"
#include "engine/ui/Text.h"
#include "game/foundation/Constants.h"
#include "game/services/AnalyticsManager.h"

REFLECT(RewardAdPagesButton) {
    FIELD(CooldownText);
    FIELD(countdownTag);
    FIELD(menuPrefab);
    OPERATION(OnClick);
}

void RewardAdPagesButton::GetCooldownData() {
    cooldown.Load();
    RefreshUI();
}

// The display may be there before the player's values are.
void RewardAdPagesButton::OnStart() {
    PlayerTitleData::Instance().dataLoaded.Subscribe(this, [this] { GetCooldownData(); });
}

void RewardAdPagesButton::RefreshUI() {
    if (!CooldownText) return;
    bool waiting = cooldown.IsRunning();
    CooldownText->object.SetActive(waiting);
    if (countdownTag) countdownTag->SetActive(waiting);
    if (waiting) CooldownText->text = cooldown.Countdown();
}

void RewardAdPagesButton::OnClick() {
    // One window at a time: while the last one exists, further clicks neither open another nor
    // send the event.
    if (notification) return;
    auto refresh = [self = Ref<RewardAdPagesButton>(this)] {
        if (self) self->GetCooldownData();
    };
    notification = Dialogs::Show({.templateName = menuPrefab, .hideAction = refresh});
    AnalyticsManager::AdRewardEvent(Constants::Event_Ad_Pages_Button_Press);
}
