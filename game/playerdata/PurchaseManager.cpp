/*
 * Hands drawings and other collectibles to the player and takes drawings away again, then saves
 * the player data. Drawings are wrapped in a temporary DrawingItemInstance that does the giving or
 * taking, while PlayerData keeps the sketchbook and inventory in step. Purchase events are only
 * logged here; they change no items.
 */
#include "game/playerdata/PurchaseManager.h"

#include "engine/data/Files.h"
#include "game/backend/PlayFabCleanup.h"
#include "game/backend/PlayFabWrapper.h"
#include "game/foundation/ChannelLogger.h"
#include "game/playerdata/DrawingData.h"
#include "game/playerdata/DrawingItemInstance.h"
#include "game/playerdata/IInventoryItem.h"
#include "game/playerdata/PlayerData.h"

PurchaseManager::PurchaseManager(PlayerData& playerData) : PlayFabSubscription(playerData) {
    subscriptions += PlayFabWrapper::EventStream<PurchaseEvent>().Subscribe([](auto& event) {
        if (!event->Success())
            return event->LogFailure("progress", "Error making purchase: {0}", "PurchaseEvent");
        ChannelLogger::LogChannel("playfab", LogSeverity::Message, "Purchase Successful.");
    });
}

// True means that the drawing has no type and the caller must stop; the error is already logged
// then.
static bool IsNoDrawing(const DrawingData& drawing, const char* operation) {
    if (drawing.GetSketchbookDrawingType() != SketchbookDrawingType::None) return false;
    ChannelLogger::LogChannel("progress", LogSeverity::Error, "{0} skethbook type is None: {1}", operation,
                              drawing.name);
    return true;
}

bool PurchaseManager::GiveItemToPlayer(const std::shared_ptr<DrawingData>& drawing) {
    if (IsNoDrawing(*drawing, "GiveItemToPlayer")) return false;
    auto itemBefore = drawing->instanceReference;
    DrawingItemInstance item(drawing);
    item.sketchbookDrawingType = drawing->GetSketchbookDrawingType();
    item.GiveItemToPlayer(CurrencyType::None);
    // Success is read from the drawing: giving must have changed its instance reference. If the
    // reference is still the old one, nothing is saved and the caller gets false.
    if (drawing->instanceReference == itemBefore) return false;
    playerData.SavePlayerData();
    return true;
}

void PurchaseManager::TakeItemsFromPlayer(const std::vector<std::shared_ptr<DrawingData>>& drawings) {
    Files::Together([&] {
        for (auto& drawing : drawings) TakeAway(drawing);
        // One save after the loop covers all the drawings. A drawing without a type is skipped and
        // does not stop the others.
        playerData.SavePlayerData();
    });
}

void PurchaseManager::TakeAway(const std::shared_ptr<DrawingData>& drawing) {
    if (IsNoDrawing(*drawing, "GivePlayer")) return;
    DrawingItemInstance item(drawing);
    item.TakeItemFromPlayer(1);
    item.DeleteCustomDataLocal();
    item.DeleteCDNFile();
    playerData.RemovePurchasedItemFromInventory(drawing->instanceReference);
    PlayFabCleanup::RemoveItemModal(drawing->instanceReference);
}

void PurchaseManager::GivePlayer(IInventoryItem* collectible) {
    if (!collectible) return;
    // A drawing enters the sketchbook and is announced before the item itself is given, so
    // subscribers must not expect the giving to be finished.
    if (auto drawing = collectible->GetDrawing()) {
        playerData.AddSketchbookDrawing(drawing, false);
        playerData.drawingAdded.Publish(drawing);
    }
    Files::Together([&] {
        collectible->GiveItemToPlayer(CurrencyType::None);
        playerData.SavePlayerData();
    });
}
