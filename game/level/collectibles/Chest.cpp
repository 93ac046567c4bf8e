/*
 * Opens a chest once: it spawns the loot, grants the treasure if the player lacks it, and throws
 * out a special reward if there is one. Ownership is judged by a mark made of the stage and the
 * chest's key, which is also put on the treasure when its purchase finishes. OpenChest depends on
 * its order, as later steps change what earlier ones ask about. The reward may be set in the scene
 * or made from a prefab, and both are launched alike.
 */
#include "game/level/collectibles/Chest.h"

#include "engine/core/Random.h"
#include "engine/core/Template.h"
#include "engine/data/Files.h"
#include "engine/physics/Body.h"
#include "engine/physics/ContactStreams.h"
#include "game/audio/FMODController.h"
#include "game/foundation/Constants.h"
#include "game/level/collectibles/CollectCounters.h"
#include "game/level/collectibles/CollectDrawing.h"
#include "game/level/collectibles/CollectGuide.h"
#include "game/level/collectibles/FirstFind.h"
#include "game/level/collectibles/Pickup.h"
#include "game/level/collectibles/RewardSpawner.h"
#include "game/playerdata/CatalogData.h"
#include "game/playerdata/CatalogInfo.h"
#include "game/playerdata/PlayerData.h"
#include "game/progress/Finds.h"

REFLECT(Chest) {
    FIELD(chestKey);
    FIELD(chestType);
    FIELD(rewardSpawner);
    FIELD(rewardCollectiblePrefab);
    FIELD(catalogItemID);
    FIELD(sketchbookDrawingType);
    FIELD(rewardCollectibleReference);
    FIELD(rewardRigidbody);
    FIELD(rewardCollider);
    FIELD(rewardPickup);
    FIELD(rewardItemForce);
    OPERATION(OpenChest);
    OPERATION(GetOpen);
    OPERATION(DoesPlayerHave);
}

void Chest::OnCreate() {
    if (!rewardSpawner) rewardSpawner = GetComponent<RewardSpawner>();
    item.onPurchaseFinished.push_back([this](auto& items) {
        for (auto& treasure : items) Finds::Mark(treasure, GetLevelFoundCustomData());
        FirstFind::TellIfAllAreFound();
    });
    CatalogData::Instance().catalogDataLoaded.OnceTrue(this, [this] { LoadFromCatalogItem(); });
}

void Chest::LoadFromCatalogItem() {
    item.SetItemByCatalogItemId(CatalogInfo::Catalog_Item_Treasure, CatalogInfo::Catalog_Item_Treasure);
}

// The chests share one catalog item, so this mark is what tells their treasures apart. Two chests
// of a stage with the same key would count as one.
TextMap Chest::GetLevelFoundCustomData() const {
    TextMap mark = Finds::MarkOfThisStage();
    mark[Constants::CustomData_Key_Treasure] = chestKey;
    return mark;
}

bool Chest::DoesPlayerHave() const { return Finds::IsOwned(item, GetLevelFoundCustomData()); }

// Saved at once: the stage remembers the open chest at once too, and the treasure would be lost without it.
void Chest::GiveItemToPlayer(CurrencyType) {
    auto& name = CatalogInfo::Catalog_Item_Treasure;
    Files::Together([&] {
        Finds::Grant(item, *this, Finds::NewInstance(name, name));
        PlayerData::Instance().SavePlayerData();
    });
}

void Chest::OpenChest() {
    if (open) return;
    // Set before the spawner is looked at, so a chest without one counts as open too, and a second
    // call does nothing.
    open = true;
    if (!rewardSpawner || rewardSpawner->IsSpawned()) return;

    // Asked before the treasure is granted below; afterwards even a first opening would look like
    // a repeated one.
    rewardSpawner->isSubReward = DoesPlayerHave();
    if (!rewardSpawner->HasPaid()) PlayOpeningSound();  // else it was found open
    rewardSpawner->SpawnItems();
    if (!DoesPlayerHave()) GiveItemToPlayer(CurrencyType::None);
    // Fills in the reference that the next line tests, so a reward from a prefab is launched in
    // the same call.
    if (rewardCollectiblePrefab) MakeReward();
    if (rewardCollectibleReference) LaunchReward();
}

void Chest::PlayOpeningSound() {
    // MakeReward has not run yet, so the fancy sound is for a reward that was set beforehand; a
    // chest with just a prefab sounds plain.
    if (rewardCollectibleReference) return PlaySoundAt(AudioReference::ChestOpenFancy, &object);
    bool clanks = chestType == ChestType::Mechanical;
    PlaySoundAt(clanks ? AudioReference::ChestMechanicalOpen : AudioReference::ChestOpen, &object);
}

void Chest::MakeReward() {
    auto reward = rewardCollectiblePrefab->Instantiate(transform.Position(), Quaternion::Euler(35, 50, 0));
    rewardCollectibleReference = reward->GetComponent<Collectible>();
    if (auto guide = reward->GetComponent<CollectGuide>()) {
        guide->sketchbookDrawingType = sketchbookDrawingType;
        guide->catalogItemId = catalogItemID;
        guide->LoadFromCatalogItem();
    }
    if (auto drawing = reward->GetComponent<CollectDrawing>()) {
        drawing->sketchbookDrawingType = sketchbookDrawingType;
        drawing->catalogDrawing = catalogItemID;
        drawing->LoadFromCatalogItem();
    }
    // A hoard with a key of its own keeps it; otherwise the chest's key stands in.
    if (auto hoard = reward->GetComponent<CollectHoard>(); hoard && hoard->key.empty()) {
        hoard->key = chestKey;
        hoard->LoadFromCatalogItem();  // now, before the hero can touch one that was found already
    }

    rewardRigidbody = reward->GetComponent<Body>();
    // A body that came with the prefab keeps its settings, while one added here may not rotate, so
    // the reward does not tumble in flight.
    if (!rewardRigidbody) {
        rewardRigidbody = reward->AddComponent<Body>();
        rewardRigidbody->FreezeRotation(Axes::All);
    }
    auto reach = reward->AddComponent<SphereCollider>();
    reach->SetRadius(2);
    // A trigger lets the hero through and reports the touch, but it does not hold the reward up on
    // the ground either.
    reach->SetTrigger(true);
    rewardCollider = reach;
    rewardPickup = reward->GetComponent<Pickup>();
}

void Chest::LaunchReward() {
    if (rewardCollider) rewardCollider->SetEnabled(true);
    auto body = rewardRigidbody;
    if (!body) return;
    float aside = Random::Range(-0.75f, 0.75f);
    // The further aside, the less forward: 0.5 to the side leaves 3 ahead, and 0.75 leaves 2.75.
    // The upward part is then fixed at 5, whatever the chest's tilt, and all of it is scaled by
    // rewardItemForce.
    Vector3 way = transform.Forward() * (3.5f - std::abs(aside)) + transform.Right() * aside;
    body->SetGravity(true);
    body->AddForce(Vector3{way.x, 5, way.z} * rewardItemForce);
    if (rewardPickup) return;  // lands by itself

    auto contacts = rewardCollectibleReference->object.GetOrAddComponent<ContactStreams>();
    // Any other reward is stopped by hand: the first touch that counts as a landing turns gravity
    // off and clears the speed. Without this, one that has just a trigger would sink through the
    // ground. Touches before that are filtered out and do not use up the single call.
    contacts->TriggerEntered()
        .Where([body](auto& touched) { return Pickup::IsLanding(*body, *touched); })
        .Once(body, [body] {
            body->SetGravity(false);
            body->SetVelocity({});
        });
}
