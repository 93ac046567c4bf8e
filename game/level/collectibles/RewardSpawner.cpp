/*
 * Rolls what a spawner gives and throws it out, once. SpawnItems stops if it has paid, records the
 * reward and waits for the hero, because the throw may aim at him. RollLoot then gathers templates
 * from the drop table, or from the spawner's own chances if there is no entry, and Launch makes
 * and hurls them one by one. A sprung trap clears isTrap, so later rolls of the same loot use
 * other limits.
 */
#include "game/level/collectibles/RewardSpawner.h"

#include "engine/core/Log.h"
#include "engine/core/Scene.h"
#include "engine/core/Template.h"
#include "engine/physics/Body.h"
#include "engine/physics/Collider.h"
#include "game/backend/DropsManager.h"
#include "game/backend/PlayerTitleData.h"
#include "game/creatures/Creature.h"
#include "game/foundation/Collections.h"
#include "game/foundation/Constants.h"
#include "game/foundation/VORK2ResourceManager.h"
#include "game/hero/Player.h"
#include "game/level/collectibles/Pickup.h"
#include "game/pencils/things/StatInteractables.h"
#include "game/playerdata/CatalogInfo.h"
#include "game/progress/LevelStateManager.h"

REFLECT(RewardSpawner) {
    FIELD(creaturePickups);
    FIELD(isTrap);
    FIELD(inkSpawnChance);
    FIELD(heartSpawnChance);
    FIELD(trapSpawnChance);
    FIELD(minInkSpawnAmount);
    FIELD(maxInkSpawnAmount);
    FIELD(numberToSpawn);
    FIELD(spawnItemForceMin);
    FIELD(spawnItemForceMax);
    FIELD(useObjectForward);
    OPERATION(SpawnItems);
    OPERATION(SpawnItemsOnceWeHavePlayer);
    OPERATION(IsSpawned);
    OPERATION(HasPaid);
}

// In as few drops as possible.
static void AddInkDrops(int amount, std::vector<std::shared_ptr<Template>>& loot) {
    auto looks = VORK2ResourceManager::Instance();
    // The values must stay in falling order, since each takes all it can before the next: 137 ink
    // becomes one 100, one 25, two 5s and two 1s. An amount of zero adds nothing.
    for (auto& [worth, drop] : {std::pair{100, looks->oneHundredInkPickup},
                                {25, looks->twentyFiveInkPickup},
                                {5, looks->fiveInkPickup},
                                {1, looks->oneInkPickup}})
        for (; amount >= worth; amount -= worth) loot.push_back(drop);
}

static bool HasFoundFirstPage() {
    auto pages = PlayerTitleData::Instance().TryGetPlayerTitleData(Constants::TitleDataKey_PageCollected);
    // A missing or unreadable entry counts as zero pages, so the drop table gives none until a
    // number above zero is stored.
    return pages && ParseInteger(*pages).value_or(0) > 0;
}

static void AddDrop(const Drop& drop, std::vector<std::shared_ptr<Template>>& loot) {
    if (drop.ItemId == CatalogInfo::Catalog_Item_InkPot)
        AddInkDrops(Random::Range(drop.Amount, drop.Amount + drop.AmountRange), loot);
    if (drop.ItemId == Constants::Drop_HealthPickup)
        loot.push_back(VORK2ResourceManager::Instance()->heartPickup);
    if (drop.ItemId == Constants::Drop_PagePickup && HasFoundFirstPage())
        loot.push_back(VORK2ResourceManager::Instance()->pagePickup);
}

static float ChanceOfDrop(const Drop& drop, float roll) {
    if (drop.ItemId != Constants::Drop_PagePickup) return drop.DropRate;
    float modifier = TitleData::Instance().GetGameConfig()->pagesDropModifier;
    // The third value is not the chance but the roll to beat when no trap is set: a rate of 0.2
    // and a modifier of 0.5 give a chance of 0.1 and log 0.9.
    LOG_INFO("***** [DR] roll: {0}, mod: {1} chance: {2} rate: {3}", roll, modifier,
             1 - modifier * drop.DropRate, drop.DropRate);
    return modifier * drop.DropRate;
}

void RewardSpawner::SpawnItems() {
    if (HasPaid()) return;
    if (LevelStateManager::Enabled) LevelStateManager::Instance().SetReward(object.name);
    Player::WaitFor([this] { SpawnItemsOnceWeHavePlayer(); }, this);
}

bool RewardSpawner::HasPaid() const {
    return isSpawned ||
           (LevelStateManager::Enabled && LevelStateManager::Instance().GetRewarded(object.name));
}

void RewardSpawner::SpawnItemsOnceWeHavePlayer() {
    // Several calls may be waiting for the hero at once; setting the flag before the roll lets
    // only the first through.
    if (isSpawned) return;
    isSpawned = true;
    for (auto& source : RollLoot())
        if (source) Launch(source);
}

// "Barrel (3)" is a barrel.
std::string RewardSpawner::ObjectId() const {
    if (isSubReward) return subChestName;
    const std::string& name = object.name;
    // The bracket only matters in a name that also has a space: "Barrel(3)" stays whole.
    return name.find(' ') == name.npos ? name : name.substr(0, name.find_first_of(" ("));
}

RewardSpawner::Loot RewardSpawner::RollLoot() {
    Loot loot;
    // An entry ends the search even when none of its drops succeeds, so the loot may be empty and
    // the chances below are not tried.
    if (SpawnItemBasedOnDataDriven(ObjectId(), loot)) return loot;
    auto counted = GetComponent<StatInteractables>();
    if (counted && SpawnItemBasedOnDataDriven(ToText(counted->ID), loot)) return loot;
    SpawnItemBasedOnParameters(loot);
    return loot;
}

bool RewardSpawner::SpawnItemBasedOnDataDriven(const std::string& objectId, Loot& loot) {
    std::string place = Scenes::Active().name;
    // In a scene named "3x2", a sub chest is looked up under "3" and everything else under "3x2".
    if (auto levelAndStage = Split(place, 'x'); objectId == subChestName && levelAndStage.size() == 2)
        place = levelAndStage.front();
    auto entry = DropsManager::Instance().GetDropData(objectId, place);
    if (!entry) return false;

    for (const Drop& drop : entry->Drops) {
        float roll = Random::Value();
        float chance = ChanceOfDrop(drop, roll);
        // One roll decides both trap and drop. With a trap chance of 0.25, a roll above 0.75
        // springs the trap, and a drop with chance 0.2 needs one above 0.55. Once the trap is
        // sprung the limit returns to 1, and the same drop needs a roll above 0.8.
        if (!SpringTrap(roll, loot) && roll > BelowTrap() - chance) AddDrop(drop, loot);
    }
    return true;
}

void RewardSpawner::SpawnItemBasedOnParameters(Loot& loot) {
    for (int i = 0; i < numberToSpawn; i++) {
        float roll = Random::Value();
        if (SpringTrap(roll, loot)) continue;
        // The chances lie in bands below the trap's. With the default chances and no trap, above
        // 0.75 is a heart, above 0.5 is ink and the rest is nothing; a set trap moves both bands
        // down by 0.25.
        if (roll > BelowTrap() - heartSpawnChance)
            loot.push_back(VORK2ResourceManager::Instance()->heartPickup);
        else if (roll > BelowTrap() - heartSpawnChance - inkSpawnChance)
            AddInkDrops(Random::Range(minInkSpawnAmount, maxInkSpawnAmount + 1), loot);
    }
}

bool RewardSpawner::SpringTrap(float roll, Loot& loot) {
    if (roll <= BelowTrap()) return false;
    isTrap = false;
    loot.push_back(Quenlo::RandomChoice(creaturePickups));
    return true;
}

void RewardSpawner::Launch(const std::shared_ptr<Template>& source) const {
    constexpr float UNTIL_CLEAR_OF_SPAWNER = 0.25f;
    auto thing = source->Instantiate(transform.Position());
    auto body = thing->GetComponent<Body>();
    if (auto collider = thing->GetComponent<Collider>()) {
        thing->transform.SetPosition(transform.Position() + Vector3::Up * collider->GetBounds().extents.y);
        if (std::ranges::count(creaturePickups, source) > 0) {
            // A creature starts at the spawner's own place, so its collider stays off for a moment
            // to keep the two from pushing each other.
            collider->SetEnabled(false);
            Interval(UNTIL_CLEAR_OF_SPAWNER).Once(collider, [collider] { collider->SetEnabled(true); });
        }
    }
    Vector3 force = RollForce();
    if (thing->GetComponent<Creature>()) {
        thing->transform.SetRotation(Quaternion::Euler(0, 50, 0));
        // The upward part grows with the mass, so that heavy creatures rise too: a mass of 4
        // doubles it. The sideways parts are doubled whatever the mass.
        force = force * Vector3{2, body->Mass() / 2, 2};
    }
    if (auto pickup = thing->GetComponent<Pickup>()) pickup->PayOut();
    body->AddForce(force);
}

Vector3 RewardSpawner::RollForce() const {
    float aside = Random::Range(-2.0f, 2.0f);
    Vector3 way = useObjectForward
                      ? transform.Forward()
                      : (Player::instance->transform.Position() - transform.Position()).Normalized();
    // The further aside, the less far ahead: 0 gives 3.5 ahead, while 2 gives 1.5 ahead and 2 to
    // the side. In a throw at the hero, aside only shortens the way.
    way *= 3.5f - std::abs(aside);
    if (useObjectForward) way += transform.Right() * aside;
    // The height of the way is replaced by a fixed 5, so the throw goes upwards even when the hero
    // stands lower.
    return Vector3{way.x, 5, way.z} * Random::Range(spawnItemForceMin, spawnItemForceMax);
}
