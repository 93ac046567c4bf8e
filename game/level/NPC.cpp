/*
 * Decides whether a villager is present in the scene, what the speech bubble shows and which
 * dialog a click opens. OnStart listens to the player's data and the quests. Once the title data
 * is there, ShowWhereItBelongs sets presence and buildingRestored, and initializeNPC then picks
 * the quest and redraws the bubble. OnClick relies on the state these leave behind: it offers the
 * rebuilding first, and the quest panel only once the house stands.
 */
#include "game/level/NPC.h"

#include "engine/core/Log.h"
#include "engine/core/Scene.h"
#include "engine/core/SceneObject.h"
#include "engine/machines/StateMachine.h"
#include "engine/ui/Dialogs.h"
#include "engine/ui/Image.h"
#include "game/backend/PlayerTitleData.h"
#include "game/foundation/Constants.h"
#include "game/gameplay_ui/GamePlayController.h"
#include "game/menus/missions/NPCDialog.h"
#include "game/menus/missions/NPCQuestPanel.h"
#include "game/menus/missions/NPCRebuildDialog.h"
#include "game/playerdata/PlayerData.h"
#include "game/progress/NPCQuestController.h"
#include "game/progress/QuestData.h"

REFLECT(NPC) {
    FIELD(type);
    FIELD(giveQuest);
    FIELD(InPlayerHub);
    FIELD(buildingRestored);
    FIELD(questId);
    FIELD(status);
    FIELD(talkTemplate);
    FIELD(rebuildTemplate);
    FIELD(questTemplate);
    FIELD(speechBubble);
    FIELD(bubbleIcon);
    FIELD(bubblText);
    FIELD(rebuildFSM);
    OPERATION(HasRequest);
    OPERATION(OnClick);
    OPERATION(SetupQuest);
    OPERATION(IsRescued);
    OPERATION(SetAsRescued);
    OPERATION(SendHeroOnward);
    OPERATION(SetBuildingRestored);
    OPERATION(RaiseHouse);
}

bool NPC::IsRescued() const { return PlayerData::Instance().GetCurrentRescueStatusFromPlayerTitleData(type); }

void NPC::SetAsRescued() { PlayerData::Instance().UpdateNPCRescueStatus(type, false); }

void NPC::SendHeroOnward() {
    if (auto game = GamePlayController::Instance()) game->WriteLevelTitle();
}

void NPC::SetBuildingRestored() {
    PlayerData::Instance().UpdateNPCBuildingRebuildStatus(type, false, true);
    initializeNPCStatus(InPlayerHub);
}

void NPC::OnStart() {
    constexpr float SETTLING_TIME = 1;
    // The bubble stays hidden until the data has arrived and says what belongs in it.
    ShowBubble(false, Color::White, false);
    auto& quests = NPCQuestController::Instance();
    quests.dataLoaded.Is(true).Subscribe(this, [this] { initializeNPC(); });
    // A burst of changes leads to a single refresh, one second after the last of them.
    quests.dataChanged.Debounce(SETTLING_TIME).Subscribe(this, [this] { initializeNPC(); });
    PlayerData::Instance().playerDataLoaded.Is(true).Subscribe(
        this, [this] { initializeNPCStatus(Scenes::Active().name == Constants::Scene_PlayerHub); });
}

void NPC::initializeNPCStatus(bool fromPlayerHub) {
    InPlayerHub = fromPlayerHub;
    if (!giveQuest) return;
    // This method runs again after a rebuild, so the earlier subscription is dropped first.
    // Otherwise each run would add another that answers the same event.
    titleDataLoads.Dispose();
    titleDataLoads =
        PlayerTitleData::Instance().dataLoaded.Is(true).Subscribe(this, [this] { ShowWhereItBelongs(); });
}

void NPC::ShowWhereItBelongs() {
    LOG_INFO("NPC player status data : {0} Rescued: {1} InPlayerHub: {2}", type, IsRescued(), InPlayerHub);
    // One comparison covers both places: not rescued and not in the hub is present, rescued and in
    // the hub is present, and the two mixed cases are absent.
    object.SetActive(IsRescued() == InPlayerHub);
    // Must be read before initializeNPC, which returns at once while the house is not restored.
    buildingRestored = PlayerData::Instance().GetCurrentBuildingStatusFromPlayerTitleData(type);
    initializeNPC();
}

void NPC::initializeNPC() {
    if (!giveQuest || !buildingRestored) return;
    auto& quests = NPCQuestController::Instance();
    questId = quests.GetActiveQuestByNPC(type);
    if (questId.empty()) return UpdateNPCDialog();
    // Without progress for the quest, the bubble and status stay as they were.
    if (auto progress = quests.GetNPCQuestProgress(questId, true)) UpdateNPCStatus(*progress);
}

void NPC::UpdateNPCDialog() { ShowBubble(Constants::GetNPCDailogIcon() != nullptr, Color::White, false); }

void NPC::UpdateNPCStatus(const NPCQuestProgress& progress) {
    status = progress.status;
    auto quest = NPCQuestController::Instance().GetNPCQuestData(questId);
    auto icon = Constants::GetNPCQuestBubbleIcon(status, quest.get());
    if (bubbleIcon) bubbleIcon->sprite = icon;
    ShowBubble(icon != nullptr, Constants::GetNPCQuestColor(status), true);
}

void NPC::ShowBubble(bool shown, Color color, bool withIcon) {
    if (!speechBubble) return;
    // Without a bubbleIcon the bubble stays hidden, even when only the text would be shown.
    speechBubble->object.SetActive(shown && bubbleIcon);
    speechBubble->color = color;
    if (bubbleIcon) bubbleIcon->object.SetActive(withIcon);
    if (bubblText) bubblText->SetActive(!withIcon);
}

template <class Popup>
Ref<Popup> NPC::Open(const std::string& dialogTemplate) {
    // The dialog is remembered even if it lacks the expected component, since OnClick opens
    // nothing more while popup is set. The caller then gets null and must test for it.
    popup = Dialogs::Show({.templateName = dialogTemplate});
    auto part = popup ? popup->GetComponent<Popup>() : nullptr;
    if (part) part->npcType = type;
    return part;
}

bool NPC::HasRequest() const {
    // With the house restored, a quest in status Open is a request, and the same quest in
    // RewardCollected is not. An unrestored house is one whatever the quest says.
    return giveQuest &&
           (!buildingRestored || (!questId.empty() && status != NPCQuestStatus::RewardCollected));
}

void NPC::OnClick() {
    if (popup || !HasRequest()) return;
    if (!buildingRestored) return OfferRebuild();
    if (auto panel = Open<NPCQuestPanel>(questTemplate)) panel->questID = questId;
}

// What is missing is said at once, in place of an offer that would then be refused.
void NPC::OfferRebuild() {
    auto& player = PlayerData::Instance();
    // The two excuses differ: not saved gives HOUSE_REBUILD, saved but corrupt gives
    // HOUSE_REBUILD2.
    if (!player.IsRararadiSaved() || player.IsRararadiCorrupt()) {
        if (auto excuse = Open<NPCDialog>(talkTemplate))
            excuse->dialogType =
                player.IsRararadiSaved() ? NPCDialogType::HOUSE_REBUILD2 : NPCDialogType::HOUSE_REBUILD;
        return;
    }
    if (!NPCRebuildDialog::HasInk(NPCRebuildDialog::CostOf(type))) return;
    if (auto dialog = Open<NPCRebuildDialog>(rebuildTemplate))
        dialog->Offer(type, this, [this](int cost) { Rebuild(cost); });
}

void NPC::Rebuild(int cost) {
    PlayerData::Instance().SaveTogether([&] {
        // The house rises only if the ink could really be taken, whatever was found when the offer
        // was opened. Both steps run inside one SaveTogether.
        if (NPCRebuildDialog::TakeInk(cost)) RaiseHouse();
    });
}

void NPC::RaiseHouse() {
    if (rebuildFSM) rebuildFSM->Set("currentNPC", ToText(type));
    StateMachine::Broadcast("RebuildSequence");
    SetBuildingRestored();
    NPCQuestController::Instance().RefreshActiveQuest(true, type);
    // The bubble is worked out once more because the active quest was refreshed after
    // SetBuildingRestored.
    initializeNPC();
}
