/*
 * Copies the prize challenges out of the title data, tells the prize service which of them the
 * player has opened, and turns counted statistics into progress on them. The four stat updates
 * differ only in the test that they hand to Advance, which posts one step for every challenge that
 * passes it. InitializeQuest has to come first: until then the list is empty, no progress is
 * posted and the only event id is "EMPTY".
 */
#include "game/services/prizes/VersusChallengeController.h"

#include <algorithm>

#include "engine/core/Log.h"
#include "engine/services/PrizeService.h"
#include "game/backend/PlayerTitleData.h"
#include "game/backend/TitleData.h"
#include "game/foundation/Constants.h"

void VersusChallengeController::InitializeQuest() {
    // The list is in place before dataLoaded turns true, so whoever waits for the flag can use the
    // challenges at once. A second call replaces the list and adds nothing to it.
    challengeList = *TitleData::Instance().GetVSChallengeDataData();
    dataLoaded = true;
}

static std::string FurthestStageForPrizes() {
    return PlayerTitleData::Instance()
        .TryGetPlayerTitleData(PlayerTitleData::PlayerTitleData_Key_FurthestStageReached)
        .value_or("");
}

std::vector<std::string> VersusChallengeController::GetAvailableEventIds() const {
    std::string furthest = FurthestStageForPrizes();
    auto isStage = [](const std::string& name) { return Constants::FindStage(name).has_value(); };
    std::vector<std::string> ids;
    for (auto& challenge : challengeList) {
        // A prerequisite that names no stage leaves the challenge open. Otherwise it has to
        // compare below the furthest stage: a result of -1 opens the challenge, while 0, the same
        // stage, keeps it closed.
        bool open = !isStage(challenge.Prerequisite) ||
                    Constants::CompareStages(challenge.Prerequisite, furthest) < 0;
        // The furthest stage has to be a known one too, or no challenge is listed, not even one
        // without a prerequisite.
        if (open && isStage(furthest)) ids.push_back(challenge.ID);
    }
    if (ids.empty()) ids.push_back("EMPTY");
    return ids;
}

// One challenge whose prerequisite lies before the furthest stage is enough; an empty list gives
// false. The stage is read once, in the capture, and not again for each challenge.
bool VersusChallengeController::IsPassedMinimumPrerequisite() const {
    return std::ranges::any_of(challengeList, [furthest = FurthestStageForPrizes()](auto& challenge) {
        return Constants::CompareStages(challenge.Prerequisite, furthest) < 0;
    });
}

bool VersusChallengeController::CheckVersus() const { return PrizeService::Get().IsFullySignedIn(); }

void VersusChallengeController::UpdateSessionId() {
    if (!CheckVersus()) return;
    // An empty status means success, so only the failure text has a place for the error.
    PrizeService::Get().UpdateSession(GetAvailableEventIds(), [](const PrizeListener::Status& error) {
        LOG_INFO(error.empty() ? "[Versus] UpdateSessionId!" : "[Versus] Failed to UpdateSessionId! {0}",
                 error);
    });
}

// One call stands for one counted event, and a single event can advance several challenges. What
// happens while the player is signed out is not stored, so it is not made up for after a later
// sign-in.
void VersusChallengeController::Advance(const char* operation, const std::string& what,
                                        const std::function<bool(const NPCQuestData&)>& counts) {
    if (!CheckVersus()) return;
    for (auto& challenge : challengeList) {
        if (!counts(challenge)) continue;
        LOG_INFO("[Versus] {0}() {1} {2} {3}", operation, challenge.ID, challenge.ActionType, what);
        PrizeService::Get().PostProgress(challenge.ID, 1);
    }
}

// One condition with this target is enough, and a target that is listed twice still counts once.
static bool AsksFor(const NPCQuestData& challenge, PlayerActionType action, const std::string& target) {
    return challenge.ActionType == action &&
           std::ranges::count(challenge.Condition, target, &QuestCondition::Target) > 0;
}

// The drawing type has to be the same, but a challenge with ToolType::None takes any tool. It is a
// template because both kinds of statistic have these two fields.
template <class Stat>
static bool AllowsMeans(const NPCQuestData& challenge, const Stat& stat) {
    return challenge.interaction_DrawingType == stat.drawingType &&
           (challenge.interaction_ToolType == ToolType::None ||
            challenge.interaction_ToolType == stat.toolType);
}

void VersusChallengeController::UpdateChallengeStat(const PlayerCreatureStat& stat) {
    Advance("UpdateChallengeStat", Format("{0} {1} {2}", stat.creatureID, stat.drawingType, stat.toolType),
            [&](auto& challenge) {
                return AsksFor(challenge, stat.actionType, ToText(stat.creatureID)) &&
                       AllowsMeans(challenge, stat);
            });
}

void VersusChallengeController::UpdateInteractableStat(const InteractablesStat& stat) {
    Advance("UpdateInteractableStat",
            Format("{0} {1} {2}", stat.interactables, stat.drawingType, stat.toolType), [&](auto& challenge) {
                return AsksFor(challenge, stat.actionType, ToText(stat.interactables)) &&
                       AllowsMeans(challenge, stat);
            });
}

void VersusChallengeController::UpdatePickupStat(const PickupStat& stat) {
    std::string pickup = ToText(stat.pickupType);
    Advance("UpdatePickupStat", pickup,
            [&](auto& challenge) { return AsksFor(challenge, PlayerActionType::Collection, pickup); });
}

void VersusChallengeController::UpdateDrawingStat(const DrawingStat& stat) {
    std::string drawing = ToText(stat.drawingType);
    // Drawing challenges name what they want in ActionAttribute, so their conditions are not
    // looked at. Both sides are compared as text.
    Advance("UpdateDrawingStat", drawing, [&](auto& challenge) {
        return challenge.ActionType == PlayerActionType::Drawing &&
               ToText(challenge.ActionAttribute) == drawing;
    });
}
