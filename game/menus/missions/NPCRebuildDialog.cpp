/*
 * Offers the rebuilding of a villager's house at a price and passes the player's answer on. Offer
 * looks the price up, fills the dialog and keeps a callback; Answer closes the dialog and calls
 * it. Neither touches the ink: checking and taking it are separate static calls for whoever made
 * the offer.
 */
#include "game/menus/missions/NPCRebuildDialog.h"

#include <algorithm>
#include <utility>

#include "engine/core/Reflection.h"
#include "engine/data/Localization.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "game/backend/DropsManager.h"
#include "game/foundation/Constants.h"
#include "game/gameplay_ui/DialogController.h"
#include "game/playerdata/CurrencyManager.h"
#include "game/playerdata/PlayerData.h"

REFLECT(NPCRebuildDialog) {
    BASE(NPCPopup);
    FIELD(questNameText);
    FIELD(questOwnerText);
    FIELD(dialogText);
    FIELD(costText);
    FIELD(icon);
    OPERATION(OnAccept);
    OPERATION(OnCancel);
}

// No record, or a negative price in it, counts as 0.
int NPCRebuildDialog::CostOf(NPCType type) {
    auto record = DropsManager::Instance().GetNPCRebuildCost(ToText(type));
    return record ? std::max(record->RebuildCost, 0) : 0;
}

bool NPCRebuildDialog::HasInk(int cost) {
    if (PlayerData::Instance().currencyManager->Balance(CurrencyType::IK) >= cost) return true;
    if (auto dialogs = DialogController::GetInstance())
        dialogs->ShowNotificationDialog(
            Localization::Get("Dialogs/InteractRequirements_Title"),
            Format(Localization::Get("Dialogs/NPCRebuild_NotEnough_Message"), cost));
    return false;
}

// Nothing is taken unless the whole cost is there; when it is not, HasInk has already told the
// player.
bool NPCRebuildDialog::TakeInk(int cost) {
    if (!HasInk(cost)) return false;
    PlayerData::Instance().currencyManager->SubstractVirtualCurrency(cost, CurrencyType::IK);
    return true;
}

void NPCRebuildDialog::SetType(NPCType type, int cost) {
    npcType = type;
    questNameText->term = Format(Constants::NPCRebuildQuest_Title, type);
    questOwnerText->term = Format(Constants::NPCNameLoc, type);
    dialogText->text =
        Format(Localization::Get(Format(Constants::NPCRebuildQuest_Loc, NameInCapitals(), 1)), cost);
    costText->text = ToText(cost);
    auto portrait = Constants::GetSprite(type);
    icon->sprite = portrait;
    icon->object.SetActive(portrait != nullptr);
}

void NPCRebuildDialog::Offer(NPCType type, Owner owner, std::function<void(int)> accepted) {
    int cost = CostOf(type);
    SetType(type, cost);
    // The price is captured, so the caller hears the one that was shown. If the owner is gone by
    // then, accepting does nothing.
    callback = [=](bool isAccepted) {
        if (isAccepted && !owner.IsGone()) accepted(cost);
    };
}

void NPCRebuildDialog::Answer(bool accepted) {
    OnClose();
    // The callback is taken out before it runs, so a second press finds none, and the callback may
    // itself make a new offer.
    if (auto answer = std::exchange(callback, nullptr)) answer(accepted);
}
