/*
 * Describes a pencil by its drawingType; the item, its id, the ownership test and the report all
 * use the pencil type derived from that.
 */
#pragma once

#include "game/level/collectibles/Collectible.h"

// A magic pencil.
class CollectPencil : public Collectible {
public:
    CollectPencil() : Collectible(Kind::Pencil) {}

    DrawingType drawingType{};

    static bool IsInstanceItem(const ItemInstance& instance) { return instance.ItemClass == "Pencil"; }
    static bool IsCatalogItem(const CatalogItem& entry) { return entry.ItemClass == "Pencil"; }

    // Worked out at each call, so a changed drawingType counts from the next call on.
    PencilType pencilType() const;
    void BounceAt(Ref<SceneObject> target);
    bool DoesPlayerHave() const override;

private:
    void ValidateComponents() const override;
    void Bind() override { item.SetItemFromPencil(pencilType()); }
    std::shared_ptr<ItemInstance> NewInstance() override;
    void Report() const override { ReportCollected(1, {ToText(pencilType())}); }
};
