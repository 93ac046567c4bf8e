/*
 * Tells whether a colour is already the player's, either given at the start or held as a buddy.
 */
#include "game/level/CollectColorBuddy.h"

#include <algorithm>

#include "game/foundation/Constants.h"
#include "game/playerdata/CatalogInfo.h"
#include "game/playerdata/PlayerData.h"

bool CollectColorBuddy::DoesPlayerHave(PalloColor color) {
    // Without player data even a starting colour counts as missing.
    if (!PlayerData::Exists()) return false;
    auto& given = PalloColors::StartingColors;
    if (std::ranges::find(given, color) != given.end()) return true;
    TextMap wanted = {{Constants::CustomData_Key_PalloColor, ToText(color)}};
    // A buddy of either class will do.
    for (auto& itemClass :
         {CatalogInfo::Catalog_Item_ColorBuddy, CatalogInfo::Catalog_Item_PremiumColorBuddy}) {
        auto buddies = PlayerData::Instance().GetInventoryByItemClass(itemClass);
        if (!InventoryUtils::GetItemsWithCustomData(buddies, wanted).empty()) return true;
    }
    return false;
}
