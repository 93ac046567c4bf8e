#include "game/level/collectibles/CollectColorBuddy.h"

#include <algorithm>

#include "engine/terrain/Cutout.h"
#include "game/foundation/Constants.h"
#include "game/playerdata/CatalogInfo.h"
#include "game/playerdata/PlayerData.h"
#include "game/progress/Finds.h"

REFLECT(CollectColorBuddy) {
    BASE(Collectible);
    FIELD(buddyColor);
    FIELD(paint);
}

bool CollectColorBuddy::IsBuddyClass(std::string_view itemClass) {
    return itemClass == CatalogInfo::Catalog_Item_ColorBuddy ||
           itemClass == CatalogInfo::Catalog_Item_PremiumColorBuddy;
}

bool CollectColorBuddy::DoesPlayerHave(PalloColor color) {
    if (!PlayerData::Exists()) return false;
    if (std::ranges::count(PalloColors::StartingColors, color) > 0) return true;
    auto buddies = PlayerData::Instance().GetInventoryItems("");
    std::erase_if(buddies, [](auto& instance) { return !IsInstanceItem(*instance); });
    TextMap wanted = {{Constants::CustomData_Key_PalloColor, ToText(color)}};
    return !InventoryUtils::GetItemsWithCustomData(buddies, wanted).empty();
}

bool CollectColorBuddy::DoesPlayerHave() const {
    if (item.HasAttributeType(DrawingAttributes::AttributeType::Unique)) return Collectible::DoesPlayerHave();
    return item.HasItemInstance() && DoesPlayerHave(buddyColor);
}

void CollectColorBuddy::ValidateComponents() const {
    WarnIf(buddyColor == PalloColor::None, "  buddyColor is not set: ");
    Collectible::ValidateComponents();
}

void CollectColorBuddy::OnStart() {
    if (paint) paint->color = PalloColors::GetColorFromEnum(buddyColor);
}

void CollectColorBuddy::UpdateCustomData(const std::shared_ptr<ItemInstance>& instance) {
    TextMap mark = GetLevelFoundCustomData();
    mark[Constants::CustomData_Key_PalloColor] = ToText(buddyColor);
    Finds::Mark(instance, mark);
}
