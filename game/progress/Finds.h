#pragma once

#include <memory>
#include <string>

#include "engine/services/HostedRecords.h"

class IInventoryItem;
class InventoryItem;

// What collectibles, chests and rewards share: an item that the player finds costs nothing, and is marked
// with where it was found, so that it is not there a second time.
namespace Finds {
TextMap MarkOfThisStage();  // { "LevelFound": "2x3" }

// One with exactly this mark, or any of an item that exists only once.
bool IsOwned(const InventoryItem& item, const TextMap& mark);

std::shared_ptr<ItemInstance> NewInstance(std::string itemId, std::string itemClass);
void Grant(InventoryItem& item, IInventoryItem& source, const std::shared_ptr<ItemInstance>& instance);
void Mark(const std::shared_ptr<ItemInstance>& instance, const TextMap& mark);
}  // namespace Finds
