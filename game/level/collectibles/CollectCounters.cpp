/*
 * Keeps the hoards of one stage apart by writing each one's key into the item's mark beside the
 * stage, and by asking for the same pair at loading. A hoard settles its worth at creation, waits
 * for its key and the catalog, and at the grant enters the statistics unless it had a pickup. A
 * heart crystal resets the hero's maximum health instead.
 */
#include "game/level/collectibles/CollectCounters.h"

#include "engine/core/Loop.h"
#include "game/hero/Player.h"
#include "game/level/collectibles/FirstFind.h"
#include "game/level/collectibles/Pickup.h"
#include "game/playerdata/CatalogData.h"
#include "game/progress/Finds.h"
#include "game/progress/StatManager.h"

REFLECT(CollectHoard) {
    BASE(Collectible);
    FIELD(amount);
    FIELD(key);
}
REFLECT(CollectGemPile) {
    BASE(CollectHoard);
    FIELD(gemPickup);
}
REFLECT(CollectInkPot) {
    BASE(CollectHoard);
    FIELD(inkPickup);
}
REFLECT(CollectHeartCrystal) { BASE(Collectible); }
REFLECT(CollectTreasure) { BASE(Collectible); }
REFLECT(CollectTreeSeed) {
    BASE(Collectible);
    FIELD(type);
}

void CollectHoard::ValidateComponents() const {
    WarnIf(amount < 1 && !AmountOfPickup(), " amount is not set: ");
    WarnIf(key.empty(), " key is not set: ");
    Collectible::ValidateComponents();
}

// A chest gives the key only after the creation: it is loaded once more when it has one.
void CollectHoard::WaitForCatalog() {
    hasPickup = AmountOfPickup().has_value();
    // The pickup wins over the field: with 5 gems in the pickup and an amount of 2, the hoard is
    // worth 5.
    amount = AmountOfPickup().value_or(amount);
    Collectible::WaitForCatalog();
    // Drops the base's wait, which does not look at the key; loading without one would ask for a
    // mark with an empty key.
    foundSubscription.Dispose();
    auto isReady = [this] { return !key.empty() && CatalogData::Instance().catalogDataLoaded.Get(); };
    foundSubscription = EveryFrame().First(isReady).Subscribe(this, [this] { LoadFromCatalogItem(); });
}

// A pickup is counted when it is taken.
void CollectHoard::GiveItemToPlayer(CurrencyType currency) {
    Collectible::GiveItemToPlayer(currency);
    if (hasPickup) return;
    using enum PickupStat::PickupType;
    // Only two kinds of hoard exist here, so what is not a gem pile counts as ink.
    auto type = ItemClass() == CollectGemPile::NAME ? Gem : Ink;
    StatManager::Instance().OnPickupCollected(type, amount, true);
}

bool CollectHoard::DoesPlayerHave() const {
    TextMap mark = GetLevelFoundCustomData();
    mark[ItemClass()] = key;
    return Finds::IsOwned(item, mark);
}

void CollectHoard::UpdateCustomData(const std::shared_ptr<ItemInstance>& instance) {
    Collectible::UpdateCustomData(instance);
    // Has to match what DoesPlayerHave asks for, or a found hoard would turn up again.
    Finds::Mark(instance, {{ItemClass(), key}});
}

std::optional<int> CollectGemPile::AmountOfPickup() const {
    return gemPickup ? std::optional(gemPickup->gemAmt) : std::nullopt;
}

std::optional<int> CollectInkPot::AmountOfPickup() const {
    return inkPickup ? std::optional(inkPickup->inkAmt) : std::nullopt;
}

void CollectHeartCrystal::OnStart() {
    // Runs after the grant, so the crystal has been handed over before the health is reset.
    onCollected.push_back([] {
        if (Player::instance) Player::instance->ResetMaxHealth(true);
        FirstFind::TellIfAllAreFound();
    });
}
