/*
 * Fills the dialog about one achievement and claims its reward. OnStart watches the ID and the
 * manager's loaded flag together, so a change of either runs LoadQuest again, which fetches the
 * progress record and fills the pictures, the bar and the texts. UpdateViews then picks the bottom
 * button from the status. Without a record the status counts as Open, so the panel can be drawn
 * before anything is loaded.
 */
#include "game/menus/missions/AchievementPanel.h"

#include <algorithm>

#include "engine/ui/Dialogs.h"
#include "engine/ui/Image.h"
#include "engine/ui/Slider.h"
#include "engine/ui/Text.h"
#include "game/appflow/GameScreen.h"
#include "game/appflow/PauseManager.h"
#include "game/audio/FMODController.h"
#include "game/foundation/Constants.h"
#include "game/progress/Achievement.h"
#include "game/progress/AchievementManager.h"
#include "game/progress/LightRays.h"
#include "game/progress/StatManager.h"

REFLECT(AchievementPanel::ActionBgMapping) {
    FIELD(type);
    FIELD(bg);
}

REFLECT(AchievementPanel) {
    FIELD(titleText);
    FIELD(statusText);
    FIELD(questDescText);
    FIELD(HintDetails);
    FIELD(rewardText);
    FIELD(progressText);
    FIELD(CompleteButton_text);
    FIELD(icon);
    FIELD(iconBg);
    FIELD(lightRay);
    FIELD(progressSlider);
    FIELD(TitleBackground);
    FIELD(HintObj);
    FIELD(BottomButton_InProgress_obj);
    FIELD(BottomButton_Complete_obj);
    OPERATION(OnRewardCollect);
    OPERATION(OnClose);
}

void AchievementPanel::OnStart() {
    // Stays hidden until PopulateAchievementFlavorText has given the hint its text.
    HintObj->SetActive(false);
    // Runs once without a record, so that no bottom button shows while the data is pending.
    UpdateViews();
    questID.Combine(AchievementManager::Instance().dataLoaded.AsStream()).Subscribe(this, [this] {
        LoadQuest();
    });
    if (auto pause = PauseManager::Instance())
        pause->gamePaused.Is(true).Subscribe(this, [this] { OnClose(); });
}

void AchievementPanel::LoadQuest() {
    auto& achievements = AchievementManager::Instance();
    progress = achievements.GetAchProgress(questID, true);
    auto data = achievements.GetAchData(questID);
    // Without a record or its data nothing is filled in, and a missing record also keeps
    // OnRewardCollect from claiming.
    if (!progress || !data) return;

    data->sprite->ShowOn(icon);
    data->spriteBg->ShowOn(iconBg);
    auto ribbon = std::ranges::find(TitleBackground, data->ActionType, &ActionBgMapping::type);
    // An action type that has no entry lights no ribbon.
    if (ribbon != TitleBackground.end()) ribbon->bg->SetActive(true);
    progressText->text = StatManager::GetProgressText(data.get(), progress.get());
    progressSlider->SetValue(StatManager::GetProgressShare(data.get(), progress.get()));
    PopulateAchievementFlavorText(*data);
    UpdateViews();
}

// Builds the localization terms from the achievement's number. LoadQuest must have set progress
// before, because IsDone chooses between the text for a finished achievement and the description
// of the task.
void AchievementPanel::PopulateAchievementFlavorText(const Achievement& data) {
    using namespace Constants;
    std::string number = data.Number();
    titleText->term = Format(Localization_Achievements_Name, number);
    statusText->text = GetAchievementTypeLocString(data.ActionType);
    questDescText->term = Format(
        IsDone() ? Localization_Achievements_Completion : Localization_Achievements_Description, number);
    HintDetails->term = Format(Localization_Achievements_Hint, number);
    HintObj->SetActive(true);
    rewardText->term = Format(Localization_Achievements_RewardDescription, number);
}

void AchievementPanel::UpdateViews() {
    lightRay->Show(Status());
    BottomButton_InProgress_obj->SetActive(Status() == AchievementStatus::InProgress);
    // IsDone covers a collected reward too, so the button stays after the claim and only its label
    // changes; pressing it then just closes the panel.
    BottomButton_Complete_obj->SetActive(IsDone());
    if (Status() == AchievementStatus::RewardCollected)
        CompleteButton_text->term = "Achievement/Achievement_button_RewardCollected";
}

void AchievementPanel::OnRewardCollect() {
    // Only a completed achievement is claimed. In any other status the press merely closes the
    // panel, so a collected reward is not claimed twice.
    if (Status() == AchievementStatus::Completed) {
        AchievementManager::Instance().OnRewardCollection(questID);
        PlaySound(AudioReference::Kids_Cheer);
        if (auto screen = GameScreen::Instance()) screen->ShowVFX();
    }
    OnClose();
}

void AchievementPanel::OnClose() {
    // The panel sits inside a Dialog, and it is that parent which has to be hidden.
    if (auto dialog = object.GetComponentInParent<Dialog>()) dialog->Hide();
}
