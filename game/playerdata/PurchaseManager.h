#pragma once

#include <memory>

#include "game/backend/PlayFabSubscription.h"

class DrawingData;
class IInventoryItem;

// Gives the player drawings and collected things as items, and takes drawings away.
class PurchaseManager : public PlayFabSubscription {
public:
    explicit PurchaseManager(PlayerData& playerData);

    bool GiveItemToPlayer(const std::shared_ptr<DrawingData>& drawing);  // false when it could not be kept
    void TakeItemFromPlayer(const std::shared_ptr<DrawingData>& drawing);
    void GivePlayer(IInventoryItem* collectible);
};
