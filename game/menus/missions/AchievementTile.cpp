/*
 * Shows a quest or an achievement as one tile, with its progress, rewards and state and, for a
 * quest with a start date, a countdown. SetQuestOrAchievement picks the source and subscribes to
 * it. From then on Refresh reads the progress record, passes texts and rewards through ShowGoal
 * and the state through SetStatus, and has the menu update its alerts. OnLateFrame counts down to
 * the end of the quest's first day, after which Expire closes an unfinished quest.
 */
#include "game/menus/missions/AchievementTile.h"

#include "engine/data/Localization.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "game/audio/FMODController.h"
#include "game/foundation/SceneParts.h"
#include "game/gameplay_ui/hud/HealthBar.h"
#include "game/menus/missions/HubMissionMenu.h"
#include "game/playerdata/PlayerData.h"
#include "game/progress/Achievement.h"
#include "game/progress/AchievementManager.h"
#include "game/progress/LightRays.h"
#include "game/progress/NPCQuestController.h"
#include "game/progress/StatManager.h"
#include "game/services/VersionManager.h"

REFLECT(RewardEntry) {
    FIELD(rewardIcon);
    FIELD(currencyIcons);
    FIELD(amount);
}

REFLECT(AchievementTile::Colors) {
    FIELD(tile);
    FIELD(ribbon);
}

REFLECT(AchievementTile) {
    FIELD(tileImageBg);
    FIELD(ribbonImageBg);
    FIELD(achievementImage);
    FIELD(achievementIconBgInside);
    FIELD(deadlineImageBg);
    FIELD(titleText);
    FIELD(descriptionText);
    FIELD(progressText);
    FIELD(deadlineText);
    FIELD(iconRayImage);
    FIELD(progressBar);
    FIELD(progress);
    FIELD(collect);
    FIELD(completed);
    FIELD(expired);
    FIELD(deadline);
    FIELD(rewardBgInProgress);
    FIELD(rewards);
    FIELD(npcTypeIcons);
    FIELD(stateColors);
    FIELD(stateBgIconNormalColor);
    FIELD(stateBgIconCollectedColor);
    OPERATION(OnClickCollectReward);
}

void RewardEntry::Show(const NPCQuestReward& reward) {
    ShowIcon(reward.ItemClass);
    // Slot 0 is the currency picture, so only an ID that has a sprite of its own changes it.
    if (auto icon = currencyIcons.find(reward.ItemID); icon != currencyIcons.end())
        rewardIcon[0]->sprite = icon->second;
    amount->text = Format("x{0}", reward.Quantity);
}

void RewardEntry::ShowIcon(const std::string& itemClass) {
    // The numbers are positions in rewardIcon. Both buddy classes share slot 3, and a class that
    // is not listed here hides all the pictures.
    static const std::map<std::string, size_t> ICONS = {
        {"Currency", 0}, {"Guide", 1}, {"PremiumDrawing", 2}, {"ColorBuddy", 3}, {"PremiumColorBuddy", 3}};
    auto own = ICONS.find(itemClass);
    for (size_t i = 0; i < rewardIcon.size(); i++)
        SetShown(rewardIcon[i], own != ICONS.end() && own->second == i);
}

void AchievementTile::SetQuestOrAchievement(const std::string& goalID, bool achievement) {
    // Set before either Follow method runs, since both look up their goal by this ID.
    questAchievementId = object.name = goalID;
    if (achievement)
        FollowAchievement();
    else
        FollowQuest();
    Localization::LanguageChanged().Subscribe(this, [this] { Refresh(); });
}

void AchievementTile::FollowAchievement() {
    auto& achievements = AchievementManager::Instance();
    // The record is fetched once and Refresh reads it again through this pointer, so the tile
    // relies on the manager changing it in place. When the manager loads new records, the menu
    // makes new tiles.
    achievementProgress = achievements.GetAchProgress(questAchievementId);
    if (auto data = achievements.GetAchData(questAchievementId)) data->sprite->ShowOn(achievementImage);
    achievements.dataChanged.Subscribe(this, [this] { Refresh(); });
}

void AchievementTile::FollowQuest() {
    constexpr float SETTLING_TIME = 1;
    auto& quests = NPCQuestController::Instance();
    questProgress = quests.GetNPCQuestProgress(questAchievementId);
    if (auto quest = quests.GetNPCQuestData(questAchievementId))
        if (auto icon = npcTypeIcons.find(ToText(quest->npcType)); icon != npcTypeIcons.end())
            achievementImage->sprite = icon->second;

    Stream<bool> changes = quests.dataChanged.AsStream();
    // Distinct drops repeated values and Debounce waits for a second of quiet, so a burst of
    // changes ends in a single Refresh. The remote setting lets each change through at once.
    if (!VersionManager::Instance().RemoteSettingsDevConfig.QuestCollectNoDelay)
        changes = changes.Distinct().Debounce(SETTLING_TIME);
    changes.Subscribe(this, [this] { Refresh(); });
}

void AchievementTile::Refresh() {
    // Both records are null until SetQuestOrAchievement has run, so a Refresh from an early
    // OnEnable only updates the alerts.
    if (questProgress) RefreshQuest();
    if (achievementProgress) RefreshAchievement();
    if (auto menu = HubMissionMenu::Instance()) menu->RefreshAlerts();
}

void AchievementTile::RefreshAchievement() {
    auto data = AchievementManager::Instance().GetAchData(questAchievementId);
    if (!data) return;
    ShowGoal(*data, *achievementProgress);
    // The cast needs both enums to give the same number to the same state.
    SetStatus(NPCQuestStatus(achievementProgress->status));
}

void AchievementTile::RefreshQuest() {
    constexpr double DAY = 24 * 60 * 60;
    auto quest = NPCQuestController::Instance().GetNPCQuestData(questAchievementId);
    if (!quest) return;

    auto start = DateTime::Read(questProgress->startDate, NPCQuestController::startDatePattern);
    bool isTimed = start && questProgress->status < NPCQuestStatus::Completed;
    // The limit is the midnight after the start date, not 24 hours from the start: a quest begun
    // at 18:00 has six hours.
    endOfDay = isTimed ? std::optional(start->Date().PlusSeconds(DAY)) : std::nullopt;
    // An expired quest keeps the deadline sign, because SetStatus writes its closing message
    // there.
    deadline->SetActive(isTimed || questProgress->status == NPCQuestStatus::Expired);
    ShowGoal(*quest, *questProgress);
    SetStatus(questProgress->status);
}

// Falls back to the first text in the map when the current language has none, so a missing
// translation does not leave the tile blank.
static std::string InAnyLanguage(const QuestData::Texts& texts) {
    std::string own = QuestData::Translate(texts);
    return own.empty() && !texts.empty() ? texts.begin()->second : own;
}

// Cuts at the first line break that is followed by a blank line, even one holding spaces or tabs.
// "A\n \nB" gives "A", while "A\nB" comes back whole because the next visible character is B.
static std::string FirstParagraph(const std::string& text) {
    for (size_t end = text.find('\n'); end != text.npos; end = text.find('\n', end + 1)) {
        size_t next = text.find_first_not_of(" \t\r", end + 1);
        if (next != text.npos && text[next] == '\n') return text.substr(0, end);
    }
    return text;
}

void AchievementTile::ShowGoal(const QuestData& goal, const PlayerProgress& record) {
    // Only the drawing is skipped. The callers still go on to SetStatus, so IsCompleted and the
    // tab alerts stay right for tiles that are hidden.
    if (!object.IsActive()) return;  // it is refreshed when it shows again
    titleText->text = InAnyLanguage(goal.Name);
    descriptionText->text =
        FirstParagraph(Format(InAnyLanguage(goal.Description), PlayerData::Instance().playerName.Get()));
    progressBar->UpdateScale(StatManager::GetProgressShare(&goal, &record), 1);
    progressText->text = StatManager::GetProgressText(&goal, &record);
    SetRewards(goal.Reward);
}

void AchievementTile::SetRewards(const std::vector<NPCQuestReward>& offered) {
    // Runs over the tile's slots and not over the offer: with three slots and two rewards the
    // third slot is hidden, and rewards beyond the last slot are not drawn.
    for (size_t i = 0; i < rewards.size(); i++) {
        SetShown(rewards[i], i < offered.size());
        if (i < offered.size()) rewards[i]->Show(offered[i]);
    }
}

void AchievementTile::SetStatus(NPCQuestStatus shown) {
    using enum NPCQuestStatus;
    // A status without configured colours is turned away before anything changes, which keeps the
    // index below in range.
    if (size_t(shown) >= stateColors.size()) return;
    status = shown;
    const Colors& colors = stateColors[size_t(status)];
    tileImageBg->color = colors.tile;
    ribbonImageBg->color = colors.ribbon;
    achievementIconBgInside->color =
        status == RewardCollected ? stateBgIconCollectedColor : stateBgIconNormalColor;
    // LightRays takes an AchievementStatus, so the quest's states are narrowed to two: Completed,
    // and InProgress for all the others.
    iconRayImage->Show(status == Completed ? AchievementStatus::Completed : AchievementStatus::InProgress);
    progress->SetActive(status == InProgress);
    collect->SetActive(status == Completed);
    completed->SetActive(status == RewardCollected);
    expired->SetActive(status == Expired);
    rewardBgInProgress->SetActive(status != Completed);
    if (status != Expired) return;
    deadlineImageBg->color = colors.tile;
    deadlineText->term = "Dialogs/HubMission_TimesUp";
}

void AchievementTile::OnLateFrame() {
    // Only RefreshQuest sets endOfDay, so achievements and quests without a countdown leave here,
    // and Expire can count on questProgress.
    if (!endOfDay) return;
    double left = endOfDay->SecondsSince(DateTime::LocalNow());
    if (left <= 0) return Expire();
    // 3725.8 seconds become 3725, which is shown as 1 hour, 2 minutes and 5 seconds.
    int seconds = int(left);
    deadlineText->text = Format(Localization::Get("Dialogs/HubMission_TimeLeft"), seconds / 3600,
                                seconds / 60 % 60, seconds % 60);
}

void AchievementTile::Expire() {
    // Cleared here because RefreshQuest returns early when the quest's data is missing; the
    // countdown would then run into Expire again on each frame.
    endOfDay.reset();
    if (questProgress->status < NPCQuestStatus::Completed)  // what is earned stays
        questProgress->status = NPCQuestStatus::Expired;
    Refresh();
}

void AchievementTile::OnClickCollectReward() {
    // Quests and achievements are both claimed through this manager, so the tile needs no branch.
    AchievementManager::Instance().OnRewardCollection(questAchievementId);
    if (auto menu = HubMissionMenu::Instance()) menu->ShowVFX();
    PlaySound(AudioReference::Kids_Cheer);
    Refresh();  // a quest's own changes wait for the game's time, which stands still behind the menu
}
