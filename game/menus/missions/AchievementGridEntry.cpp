/*
 * Drives one badge of the achievement sketchbook and the small dialog of actions that opens over
 * it. SetQuest has to come first: it stores the ID and the page, shows the two sprites and
 * subscribes Refresh to data and language changes, so later updates need no call from the page. A
 * click toggles the actions, which lead on to the detail dialog or to the social platform's
 * achievement UI.
 */
#include "game/menus/missions/AchievementGridEntry.h"

#include "engine/data/Localization.h"
#include "engine/ui/AnimatedElement.h"
#include "engine/ui/Button.h"
#include "engine/ui/Dialogs.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "game/foundation/SceneParts.h"
#include "game/menus/missions/AchievementPages.h"
#include "game/menus/missions/AchievementPanel.h"
#include "game/menus/widgets/ButtonWithText.h"
#include "game/progress/Achievement.h"
#include "game/progress/AchievementManager.h"
#include "game/progress/LightRays.h"
#include "game/services/AchievementSocialPlatformManager.h"

REFLECT(AchievementGridActionDialog) {}

REFLECT(AchievementGridEntry) {
    FIELD(gridButton);
    FIELD(TitleText);
    FIELD(icon);
    FIELD(BackgroundImage1);
    FIELD(BackgroundImage2);
    FIELD(medal);
    FIELD(waitingMark);
    FIELD(collectedMark);
    FIELD(actionDialog);
    FIELD(GameServiceButton);
    FIELD(achPanelPrefab);
    OPERATION(OnOpenPanel);
    OPERATION(OnOpenSocialAchievement);
}

bool AchievementGridActionDialog::isShown() const { return GetComponent<AnimatedElement>()->IsVisible(); }
void AchievementGridActionDialog::Show(bool instantShow) {
    GetComponent<AnimatedElement>()->Show(instantShow);
}
void AchievementGridActionDialog::Hide(bool instantHide) {
    GetComponent<AnimatedElement>()->Hide(instantHide);
}

void AchievementGridEntry::SetQuest(const std::string& achID, Ref<AchievementSketchbookGridPage> page) {
    questID = achID;
    gridPage = page;
    auto& achievements = AchievementManager::Instance();
    // The pictures are set once here, because Refresh touches only what depends on progress or
    // language.
    if (auto data = achievements.GetAchData(questID)) {
        data->sprite->ShowOn(icon);
        data->spriteBg->ShowOn(BackgroundImage1);
    }
    achievements.dataChanged.Subscribe(this, [this] { Refresh(); });
    Localization::LanguageChanged().Subscribe(this, [this] { Refresh(); });
    gridButton->clicked.Subscribe(this, [this] { OnClick(); });
    AchievementSocialPlatformManager::Instance().bLoggedIn.Subscribe(
        this, [this](bool loggedIn) { UpdateGameServiceButton(loggedIn); });
}

void AchievementGridEntry::Refresh() {
    auto& achievements = AchievementManager::Instance();
    auto data = achievements.GetAchData(questID);
    auto progress = achievements.GetAchProgress(questID);
    // Either lookup can give null, and the badge then keeps what it last showed.
    if (!data || !progress) return;
    TitleText->text = QuestData::Translate(data->Name);
    BackgroundImage2->Show(progress->status);
    // Relies on the order of AchievementStatus: what ranks below Completed is drawn at 45%
    // opacity, Completed and above in full.
    medal->alpha = progress->status < AchievementStatus::Completed ? 0.45f : 1.0f;
    SetShown(waitingMark, progress->status == AchievementStatus::Completed);
    SetShown(collectedMark, progress->status == AchievementStatus::RewardCollected);
}

void AchievementGridEntry::UpdateGameServiceButton(bool loggedIn) {
    // The button is optional, so a badge without one ignores changes of login.
    if (!GameServiceButton) return;
    GameServiceButton->button->interactable = loggedIn;
    GameServiceButton->SetBgColor(loggedIn ? Color32(0x87, 0xEB, 0xFF) : Color32(0x7A, 0x7A, 0x7A));
}

void AchievementGridEntry::OnClick() {
    if (actionDialog->isShown()) return actionDialog->Hide(false);
    auto& spread = *gridPage->object.Parent();
    // The search starts at the page's parent, so it reaches the badges of the other pages too and
    // one dialog at most stays open. This badge's own dialog is among those hidden, which is why
    // Show has to follow the loop.
    for (auto& entry : spread.GetComponentsInChildren<AchievementGridEntry>(true))
        entry->actionDialog->Hide(true);
    actionDialog->Show(false);
}

void AchievementGridEntry::OnOpenPanel() {
    if (popup) return;
    actionDialog->Hide(true);
    if (questID.empty()) return;
    popup = Dialogs::Show({.templateName = achPanelPrefab});
    // The panel observes questID, so setting it after the dialog has been created still makes it
    // load the achievement.
    if (auto panel = popup ? popup->GetComponent<AchievementPanel>() : nullptr) panel->questID = questID;
}

void AchievementGridEntry::OnOpenSocialAchievement() {
    AchievementSocialPlatformManager::Instance().ShowAchievementUI();
}
