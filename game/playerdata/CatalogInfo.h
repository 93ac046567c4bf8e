/*
 * Holds the class texts of the catalog and builds blueprint ids from them. Lookups compare them
 * whole against an item's class and also join them to an enum's text to form an id, so changing
 * one text changes both the classes and the ids that are searched for.
 */
#pragma once

#include <string>
#include <string_view>

#include "game/foundation/DrawingTypes.h"

// The classes of the catalog's items. The same texts are parts of item ids.
namespace CatalogInfo {
inline const std::string Catalog_Item_DefaultRararadiDrawing = "DefaultRararadiDrawing";
// Also contained in "DrawingPro" and "PremiumDrawing", so a search for this part finds those too.
// Compare whole texts to tell the classes apart.
inline const std::string Catalog_Item_Drawing = "Drawing";
inline const std::string Catalog_Item_Drawing_Pro = "DrawingPro";
inline const std::string Catalog_Item_PremiumDrawing = "PremiumDrawing";
inline const std::string Catalog_Item_Blueprint = "Blueprint";
inline const std::string Catalog_Item_Guide = "Guide";
inline const std::string Catalog_Item_Enhancement = "Enhancement";
inline const std::string Catalog_Item_Tool = "Tool";
inline const std::string Catalog_Item_Pencil = "Pencil";
inline const std::string Catalog_Item_HeartCrystal = "HeartCrystal";
inline const std::string Catalog_Item_ColorBuddy = "ColorBuddy";
inline const std::string Catalog_Item_PremiumColorBuddy = "PremiumColorBuddy";
inline const std::string Catalog_Item_Treasure = "Treasure";
inline const std::string Catalog_Item_TreeSeed = "TreeSeed";
inline const std::string Catalog_Item_InkPot = "InkPot";
inline const std::string Catalog_Item_GemPile = "GemPile";
inline const std::string Catalog_Item_AssetBundle = "AssetBundle";

inline bool IsColorBuddy(std::string_view itemClass) {
    return itemClass == Catalog_Item_ColorBuddy || itemClass == Catalog_Item_PremiumColorBuddy;
}
// Has to stand above the next function, whose name hides the enum's within this namespace. Code
// added further down must write ::BlueprintType for the enum.
inline std::string BlueprintItemId(BlueprintType type) { return ToText(type) + Catalog_Item_Blueprint; }
inline std::string BlueprintType(::BlueprintType type) { return BlueprintItemId(type); }
}  // namespace CatalogInfo
