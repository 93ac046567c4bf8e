/*
 * Tells whether the player already has a thing that can be found, and gives it as a local purchase
 * at price 0. The map from MarkOfThisStage serves both sides: Mark adds it to an instance's custom
 * data, and IsOwned asks for an item that carries it.
 */
#include "game/progress/Finds.h"

#include "engine/core/Scene.h"
#include "game/backend/PlayFabWrapper.h"
#include "game/foundation/ChannelLogger.h"
#include "game/foundation/Constants.h"
#include "game/playerdata/IPlayerDataLoader.h"
#include "game/playerdata/InventoryItem.h"
#include "game/playerdata/PlayerData.h"
#include "game/progress/LevelDetails.h"

TextMap Finds::MarkOfThisStage() {
    return {{Constants::CustomData_Key_LevelFound, LevelDetails::GetLevelAndStageFound(Scenes::Active())}};
}

// For a unique item any owned instance is enough, wherever it was found. For others the mark
// decides, so the same item from another stage does not count.
bool Finds::IsOwned(const InventoryItem& item, const TextMap& mark) {
    constexpr auto UNIQUE = DrawingAttributes::AttributeType::Unique;
    if (!item.HasItemInstance()) return false;
    if (!item.HasAttributeType(UNIQUE)) return item.HasAnyItemsWithCustomData(mark);
    ChannelLogger::LogChannel("info", LogSeverity::Message, "DoesPlayerHave already has {0} item: {1}",
                              UNIQUE, item.GetItemId());
    return true;
}

std::shared_ptr<ItemInstance> Finds::NewInstance(std::string itemId, std::string itemClass) {
    auto instance = std::make_shared<ItemInstance>();
    instance->ItemId = std::move(itemId);
    instance->ItemClass = std::move(itemClass);
    instance->CatalogVersion = PlayFabWrapper::CurrentCatalog();
    return instance;
}

// A purchase that is answered at once, on this device.
void Finds::Grant(InventoryItem& item, IInventoryItem& source,
                  const std::shared_ptr<ItemInstance>& instance) {
    item.CreateLocalItem(source, CurrencyType::GM, 0);
    PlayFabWrapper::Instance().FakePurchaseItem(source, {instance});
}

void Finds::Mark(const std::shared_ptr<ItemInstance>& instance, const TextMap& mark) {
    if (!instance) return;
    // Done before the test for an empty mark, so the instance has custom data afterwards in either
    // case.
    if (!instance->CustomData) instance->CustomData.emplace();
    if (mark.empty()) return;
    PlayerData::Instance().GetDataLoader().UpdateCustomData(instance, CustomDataType::Collection, mark);
    // The loader gets the mark to store, and the instance in memory takes the same entries. Equal
    // keys are overwritten, others stay.
    for (auto& [key, value] : mark) (*instance->CustomData)[key] = value;
}
