/*
 * Puts a hub building behind a paid rebuild. Once the player data has loaded, the building's
 * status is copied into interactableRestored, and RequirementsMet answers from that copy. While it
 * is false, a check opens the rebuild dialog instead, whose callback leads to Pay. A passed check
 * and a payment both end in SendRebuild.
 */
#include "game/pencils/things/InteractableRequirements.h"

#include "engine/core/Log.h"
#include "engine/core/Template.h"
#include "engine/machines/StateMachine.h"
#include "engine/ui/Dialogs.h"
#include "game/menus/missions/NPCRebuildDialog.h"
#include "game/playerdata/PlayerData.h"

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
    // The event goes out on every passed check, not just after a payment, so the machine has to
    // bear it repeatedly.
    SendRebuild();
    return true;
}

void InteractableRequirements::OfferRebuild() {
    if (!rebuildQuestPrefab) return;
    auto popup = Dialogs::Show({.templateName = rebuildQuestPrefab->path});
    if (auto dialog = popup ? popup->GetComponent<NPCRebuildDialog>() : nullptr)
        dialog->Offer(interactableType, this, [this](int cost) { Pay(cost); });
}

void InteractableRequirements::Pay(int cost) {
    // Ink is taken first: if that fails, nothing is recorded and the next check offers the rebuild
    // again.
    if (!NPCRebuildDialog::TakeInk(cost)) return;
    PlayerData::Instance().UpdateNPCBuildingRebuildStatus(interactableType, false, true);
    interactableRestored = true;
    SendRebuild();
}

void InteractableRequirements::SendRebuild() {
    if (fsm) fsm->SendEvent("Rebuild");
    LOG_DEBUG("rebuild event sent");
}
