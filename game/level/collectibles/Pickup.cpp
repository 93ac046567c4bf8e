/*
 * Carries a loose reward from its fall to its credit. The collider is a trigger, so the ground
 * does not stop the body: OnTriggerEnter watches for terrain, and Land halts the fall by hand. A
 * touch, a landing near the hero and the timer set by PayOut all lead to OnPickup, which leaves
 * the gain itself to the subclass's Credit.
 */
#include "game/level/collectibles/Pickup.h"

#include "engine/core/Reflection.h"
#include "engine/core/Template.h"
#include "engine/physics/Body.h"
#include "engine/physics/Collider.h"
#include "engine/render/Camera.h"
#include "game/audio/FMODController.h"
#include "game/foundation/Constants.h"
#include "game/hero/Player.h"
#include "game/level/collectibles/FirstFind.h"
#include "game/menus/currency/PickupFlyingManager.h"
#include "game/playerdata/CurrencyManager.h"
#include "game/playerdata/PlayerData.h"
#include "game/progress/StatManager.h"
#include "game/progress/UntakenLoot.h"
#include "game/services/AnalyticsManager.h"

REFLECT(Pickup) {
    FIELD(pickupEffect);
    FIELD(destroyOnPickup);
    OPERATION(OnPickup);
}
REFLECT(InkPickup) {
    BASE(Pickup);
    FIELD(inkAmt);
}
REFLECT(GemPickup) {
    BASE(Pickup);
    FIELD(gemAmt);
}
REFLECT(HealthPickup) {
    BASE(Pickup);
    FIELD(healAmt);
    FIELD(fullHeal);
}
REFLECT(PagePickup) { BASE(Pickup); }

void Pickup::OnCreate() {
    collider = GetComponent<Collider>();
    collider->SetTrigger(true);
    body = GetComponent<Body>();
    body->SetGravity(true);
    body->FreezeRotation(Axes::All);
}

// Only a falling body lands, so a pickup thrown up out of the ground is not stopped on its way up.
bool Pickup::IsLanding(const Body& body, const Collider& touched) {
    return touched.object.layer == LayerConstants::Terrain && body.Velocity().y < 0;
}

void Pickup::OnTriggerEnter(Collider& other) {
    if (IsLanding(*body, other)) Land();
    if (other.object.tag == "Player") OnPickup();
}

void Pickup::Land() {
    constexpr float WITHIN_REACH = 5;
    landed = true;
    body->SetGravity(false);
    body->SetVelocity({});
    // Extents are half sizes: this lifts the pickup by half its height, out of the ground it has
    // sunk into.
    transform.Translate(Vector3::Up * collider->GetBounds().extents.y);
    auto hero = Player::instance;
    if (hero && Distance(hero->transform.Position(), transform.Position()) < WITHIN_REACH) OnPickup();
}

// Books the worth as untaken loot before anybody comes for it. Health has no worth and leaves at
// the check for zero, so it is neither booked nor taken by itself after 15 seconds.
void Pickup::PayOut() {
    constexpr float UNTIL_TAKEN_BY_ITSELF = 15;
    Worth worth = GetWorth();
    if (worth.amount == 0) return;
    paidOut = true;
    UntakenLoot::Add(worth.currency, worth.amount);
    After(UNTIL_TAKEN_BY_ITSELF).Subscribe(this, [this] { OnPickup(); });
}

void Pickup::OnPickup() {
    constexpr float EFFECT_SECONDS = 5;
    // With destroyOnPickup set, the first call destroys the object, and a touch in the same moment
    // gives nothing more.
    if (object.IsDestroyed() || !Player::instance) return;
    PlayerData::Instance().SaveTogether([this] {
        // What was paid out must first be taken from the untaken loot; if that fails, nothing is
        // credited, though the effect and the removal below still follow. A pickup that was never
        // paid out is credited directly.
        if (!paidOut || UntakenLoot::Take(GetWorth().currency, GetWorth().amount)) Credit();
    });
    if (pickupEffect) pickupEffect->Instantiate(transform.Position())->DestroyAfter(EFFECT_SECONDS);
    if (destroyOnPickup) object.Destroy();
}

void Pickup::FlyToCounter(CurrencyType currency) const {
    auto camera = Camera::Main();
    auto flights = PickupFlyingManager::Instance();
    if (camera && flights) flights->AddObject(currency, camera->WorldToScreen(transform.Position()));
}

void InkPickup::Credit() {
    FirstFind::Mention("Ink");
    PlaySoundAt(AudioReference::PickupInk, &object);
    Player::instance->PickedUpInk(inkAmt);
    FlyToCounter(CurrencyType::IK);
}

void GemPickup::Credit() {
    FirstFind::Mention("Gem");
    PlayerData::Instance().currencyManager->PurchaseCurrency(gemAmt, CurrencyType::GM);
    StatManager::Instance().OnPickupCollected(PickupStat::PickupType::Gem, gemAmt, false);
    AnalyticsManager::ItemCollectedEvent("GemPickup_GM", gemAmt);
}

void HealthPickup::Credit() {
    FirstFind::Mention("Heart");
    // This overwrites healAmt, so the event below also reports the hero's maximum, not the health
    // he lacked.
    if (fullHeal) healAmt = Player::instance->maxHealth;
    Player::instance->GainHealth(healAmt);
    StatManager::Instance().OnPickupCollected(PickupStat::PickupType::Health, 1, false);
    AnalyticsManager::ItemCollectedEvent(Constants::Drop_HealthPickup, healAmt);
}

void PagePickup::Credit() {
    FirstFind::Mention("Page");
    PlaySoundAt(AudioReference::UI_DialogOut, &object);
    Player::instance->PickedUpPage();
    FlyToCounter(CurrencyType::PG);
}
