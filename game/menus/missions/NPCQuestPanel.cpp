/*
 * Shows one quest of a villager and lets the player accept it or collect its reward. The panel
 * waits until it has a quest ID and the quest controller has its data, then reads progress and
 * quest, from which the words, buttons, icon and clock follow. The progress it holds decides what
 * is visible and what a button may do. Accepting and collecting go to the controller, and the
 * panel closes after either.
 */
#include "game/menus/missions/NPCQuestPanel.h"

#include "engine/core/DateTime.h"
#include "engine/core/Loop.h"
#include "engine/core/Reflection.h"
#include "engine/data/Localization.h"
#include "engine/ui/Image.h"
#include "engine/ui/Slider.h"
#include "engine/ui/Text.h"
#include "game/foundation/Constants.h"
#include "game/playerdata/PlayerData.h"
#include "game/progress/NPCQuestController.h"
#include "game/progress/QuestData.h"
#include "game/progress/StatManager.h"

REFLECT(NPCQuestPanel) {
    BASE(NPCPopup);
    FIELD(titleText);
    FIELD(questTypeText);
    FIELD(questDescText);
    FIELD(rewardText);
    FIELD(progressText);
    FIELD(timeText);
    FIELD(InProgressButton_text);
    FIELD(CompleteButton_text);
    FIELD(icon);
    FIELD(progressSlider);
    FIELD(rewardIcon_single);
    FIELD(rewardIcon_multiple);
    FIELD(clock);
    FIELD(StatusButton_New);
    FIELD(StatusButton_InProgress);
    FIELD(StatusButton_Complete);
    FIELD(BottomButtons_NewQuest);
    FIELD(BottomButtons_InProgress);
    FIELD(BottomButtons_Completed);
    OPERATION(OnAcceptQuest);
    OPERATION(OnRewardCollect);
    OPERATION(OnStatusClick);
}

// Counts down to the last second of the day: at 18:56:50 it fills in 23 - 18 = 5, 59 - 56 = 3 and
// 59 - 50 = 9, and at 23:59:59 three zeros.
std::string NPCQuestPanel::TimeLeftOfDay(DateTime now) {
    auto time = now.Split();
    return Format(Localization::Get("Dialogs/HubMission_TimeLeft"), 23 - time.hour, 59 - time.minute,
                  59 - time.second);
}

void NPCQuestPanel::OnStart() {
    NPCPopup::OnStart();
    // There is no progress yet, so this hides all status parts and buttons, whatever the scene had
    // switched on, until the quest is there.
    ShowStatus();
    // ID and data may come in either order. An empty ID is passed over, and a new one loads the
    // panel again.
    questID.Combine(NPCQuestController::Instance().dataLoaded.AsStream())
        .Where([](auto& known) { return !known.first.empty() && known.second; })
        .Subscribe(this, [this] { LoadQuest(); });
}

void NPCQuestPanel::LoadQuest() {
    PlayAudioExplain();
    auto& quests = NPCQuestController::Instance();
    progress = quests.GetNPCQuestProgress(questID, true);
    auto quest = quests.GetNPCQuestData(questID);
    // If either is missing, the words and buttons stay as they were.
    if (!progress || !quest) return;

    ShowWords(*quest);
    ShowStatus();
    // An expired quest borrows the bubble of one in progress.
    auto shownStatus = Is(NPCQuestStatus::Expired) ? NPCQuestStatus::InProgress : progress->status;
    icon->sprite = Constants::GetNPCQuestBubbleIcon(shownStatus, quest.get());
    // A quest with no reward entries shows neither icon.
    rewardIcon_single->SetActive(quest->Reward.size() == 1);
    rewardIcon_multiple->SetActive(quest->Reward.size() > 1);
    progressText->text = StatManager::GetProgressText(quest.get(), progress.get());
    progressSlider->SetValue(StatManager::GetProgressShare(quest.get(), progress.get()));
}

void NPCQuestPanel::ShowWords(const NPCQuestData& quest) {
    titleText->text = QuestData::Translate(quest.Name);
    questTypeText->term = Format(Constants::NPCNameLoc, quest.npcType);
    // The player's name goes into the placeholder of the text, if it has one.
    questDescText->text = Format(QuestData::Translate(IsDone() ? quest.CompletionText : quest.Description),
                                 PlayerData::Instance().playerName.Get());
    rewardText->text = QuestData::Translate(quest.RewardDescription);
}

bool NPCQuestPanel::Is(NPCQuestStatus status) const { return progress && progress->status == status; }

// Each part is set on or off from the status alone, so this can run again after any change.
// Completed and collected quests share their parts and differ in the button's words.
void NPCQuestPanel::ShowStatus() {
    for (auto& part : {StatusButton_New, BottomButtons_NewQuest}) part->SetActive(Is(NPCQuestStatus::Open));
    StatusButton_InProgress->SetActive(Is(NPCQuestStatus::InProgress));
    BottomButtons_InProgress->SetActive(Is(NPCQuestStatus::InProgress) || Is(NPCQuestStatus::Expired));
    for (auto& part : {StatusButton_Complete, BottomButtons_Completed}) part->SetActive(IsDone());
    if (Is(NPCQuestStatus::RewardCollected))
        CompleteButton_text->term = "NPCQuest/NPCQuestPanel_RewardCollected_Button";
    if (Is(NPCQuestStatus::Expired))  // there is no use in going on
        InProgressButton_text->term = "NPCQuest/NPCDialog_Bottom_Btn";

    // This depends on the order of the enum: the statuses declared before RewardCollected have a
    // running clock. An expired quest keeps the clock but shows a fixed text.
    bool isTimed = progress && progress->status < NPCQuestStatus::RewardCollected;
    clock->SetActive(isTimed || Is(NPCQuestStatus::Expired));
    timeText->text = Is(NPCQuestStatus::Expired) ? Localization::Get("Dialogs/HubMission_TimesUp") : "";
    // Ends the countdown of an earlier call, which would otherwise go on writing over the text set
    // above.
    countdown.Dispose();
    if (!isTimed) return;
    countdown = NowAndEvery(1, ClockKind::Real).Subscribe(this, [this] {
        timeText->text = TimeLeftOfDay(DateTime::LocalNow());
    });
}

void NPCQuestPanel::OnAcceptQuest() {
    NPCQuestController::Instance().AcceptQuest(questID);
    PlayAudioCheer();
    OnClose();
}

// Only a completed quest pays out. With the reward already collected, the same button just closes
// the panel.
void NPCQuestPanel::OnRewardCollect() {
    if (Is(NPCQuestStatus::Completed)) {
        NPCQuestController::Instance().OnRewardCollection(questID);
        PlayAudioCheer();
    }
    OnClose();
}

void NPCQuestPanel::OnStatusClick() {
    if (Is(NPCQuestStatus::RewardCollected)) OnClose();
}
