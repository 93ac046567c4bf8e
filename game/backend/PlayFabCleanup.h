#pragma once

#include <memory>

#include "engine/core/Component.h"
#include "engine/services/HostedRecords.h"

// Has the service take away items that the player has deleted, a few at a time.
class PlayFabCleanup : public Component {
public:
    // Does nothing when there is no clean-up.
    static void RemoveItemModal(const std::shared_ptr<ItemInstance>& item);

    void OnCreate() override;
    void RemoveItem(const std::shared_ptr<ItemInstance>& item);

private:
    void MakeCall();

    ItemInstances items;
    bool waitingForCall = false;
};
