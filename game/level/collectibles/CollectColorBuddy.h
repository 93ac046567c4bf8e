/*
 * Defines the collectible that unlocks one colour: dyeing, ownership, the item's mark and the
 * report all go by buddyColor.
 */
#pragma once

#include "game/foundation/PalloColors.h"
#include "game/level/collectibles/Collectible.h"
#include "game/playerdata/CatalogInfo.h"

class Cutout;

// A blob of paint that gives the player its colour to draw with.
class CollectColorBuddy : public Collectible {
public:
    CollectColorBuddy() : Collectible(Kind::ColorBuddy) {}

    PalloColor buddyColor = PalloColor::None;
    Ref<Cutout> paint;  // is dyed in it

    // Asks about the colour alone; the member version below adds the rule for unique buddies.
    static bool DoesPlayerHave(PalloColor color);
    static bool IsInstanceItem(const ItemInstance& instance) {
        // Goes by the item's class, so it accepts a buddy of whatever colour.
        return CatalogInfo::IsColorBuddy(instance.ItemClass);
    }
    static bool IsCatalogItem(const CatalogItem& entry) { return CatalogInfo::IsColorBuddy(entry.ItemClass); }

    bool DoesPlayerHave() const override;
    void OnStart() override;

private:
    void ValidateComponents() const override;
    void Bind() override { item.SetItemFromColorBuddy(); }
    void UpdateCustomData(const std::shared_ptr<ItemInstance>& instance) override;
    void Report() const override { ReportCollected(1, {ToText(buddyColor)}); }
};
