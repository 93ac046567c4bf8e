#pragma once

#include <memory>
#include <vector>

#include "game/backend/PlayFabSubscription.h"

class DrawingData;
class IInventoryItem;

// Gives the player drawings and collected things as items, and takes drawings away.
class PurchaseManager : public PlayFabSubscription {
public:
    explicit PurchaseManager(PlayerData& playerData);

    bool GiveItemToPlayer(const std::shared_ptr<DrawingData>& drawing);  // false when it could not be kept
    void TakeItemFromPlayer(const std::shared_ptr<DrawingData>& drawing) { TakeItemsFromPlayer({drawing}); }
    void TakeItemsFromPlayer(const std::vector<std::shared_ptr<DrawingData>>& drawings);
    void GivePlayer(IInventoryItem* collectible);

private:
    void TakeAway(const std::shared_ptr<DrawingData>& drawing);
};
