#include "game/pencils/things/InteractableRequirements.h"

#include "engine/core/Log.h"
#include "engine/core/Template.h"
#include "engine/data/Localization.h"
#include "engine/machines/StateMachine.h"
#include "engine/ui/Dialogs.h"
#include "game/gameplay_ui/DialogController.h"
#include "game/level/collectibles/DropsManager.h"
#include "game/playerdata/CurrencyManager.h"
#include "game/playerdata/PlayerData.h"
#include "game/progress/NPCRebuildDialog.h"

REFLECT(InteractableRequirements) {
    FIELD(interactableType);
    FIELD(rebuildQuestPrefab);
    FIELD(dialogPrefab);
    OPERATION(RequirementsMet);
}

void InteractableRequirements::OnStart() {
    PlayerData::Instance().playerDataLoaded.Is(true).Subscribe(this,
                                                               [this] { initializeInteractableStatus(); });
    fsm = StateMachine::Named(object, "RollerCoaster_Rebuild");
}

void InteractableRequirements::initializeInteractableStatus() {
    interactableRestored =
        PlayerData::Instance().GetCurrentBuildingStatusFromPlayerTitleData(interactableType);
}

bool InteractableRequirements::RequirementsMet() {
    if (!interactableRestored) {
        OfferRebuild();
        return false;
    }
    SendRebuild();
    return true;
}

void InteractableRequirements::OfferRebuild() {
    if (!rebuildQuestPrefab) return;
    auto popup = Dialogs::Show({.templateName = rebuildQuestPrefab->path});
    auto offer = popup ? popup->GetComponent<NPCRebuildDialog>() : nullptr;
    if (!offer) return;

    auto record = DropsManager::Instance().GetNPCRebuildCost(ToText(interactableType));
    int cost = record ? record->RebuildCost : 0;
    offer->SetType(interactableType, cost);
    offer->callback = [self = Ref<InteractableRequirements>(this), cost](bool accepted) {
        if (accepted && self) self->Pay(cost);
    };
}

void InteractableRequirements::Pay(int cost) {
    auto& player = PlayerData::Instance();
    if (player.currencyManager->Balance(CurrencyType::IK) < cost) {
        if (auto dialogs = DialogController::GetInstance())
            dialogs->ShowNotificationDialog(
                Localization::Get("Dialogs/InteractRequirements_Title"),
                Format(Localization::Get("Dialogs/NPCRebuild_NotEnough_Message"), cost));
        return;
    }
    player.UpdateNPCBuildingRebuildStatus(interactableType, false, true);
    player.currencyManager->SubstractVirtualCurrency(cost, CurrencyType::IK);
    interactableRestored = true;
    SendRebuild();
}

void InteractableRequirements::SendRebuild() {
    if (fsm) fsm->SendEvent("Rebuild");
    LOG_DEBUG("rebuild event sent");
}
