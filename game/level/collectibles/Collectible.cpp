/*
 * Runs the life of a collectible from hidden object to owned item. OnCreate gathers the components
 * and waits for the catalog; loading binds the item, shows it, and destroys it again if the player
 * has it. A touch leads through OnCollect to a routine that plays the sounds, waits out the pose
 * and calls OnCollectFinished, which grants, reports and gives back control. The kind picks a row
 * of sounds and limits, and virtual steps let subclasses change single stages.
 */
#include "game/level/collectibles/Collectible.h"

#include "engine/animation/Animator.h"
#include "engine/core/Time.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/physics/Collider.h"
#include "game/audio/FMODController.h"
#include "game/drawing/Distortion.h"
#include "game/foundation/ChannelLogger.h"
#include "game/gameplay_ui/GamePlayController.h"
#include "game/hero/Player.h"
#include "game/level/Speaker.h"
#include "game/level/collectibles/FirstFind.h"
#include "game/playerdata/CatalogData.h"
#include "game/playerdata/PlayerData.h"
#include "game/progress/Finds.h"
#include "game/services/AnalyticsManager.h"

REFLECT(Collectible) {
    FIELD(pickUpTime);
    FIELD(canCollect);
    FIELD(pickedUp);
    FIELD(body);
    FIELD(particleSys);
    FIELD(onCollectedEvent);
    OPERATION(LoadFromCatalogItem);
    OPERATION(Show);
    OPERATION(Hide);
    OPERATION(HopTo);
    OPERATION(OnCollect);
    OPERATION(OnPostCollectFinished);
}

namespace {
// A row that leaves out the last value gets its class as find, such as "Blueprint"; the pencil's
// row sets it empty, so the item id is used.
struct CollectibleRow {
    std::string itemClass;
    std::vector<AudioReference> whenTouched, whenGranted;  // sounds
    int most = 0;                                          // that can be bought; 0: no limit
    std::string find = itemClass;                          // as the hero calls it; empty: by its item
};

const CollectibleRow& CollectibleRowAt(int kind) {
    using enum AudioReference;
    // The order has to be that of Kind, whose number is the index: GemPile is 5 and takes the
    // sixth row. A kind added in one place only would shift or overrun the rows.
    static const CollectibleRow ROWS[] = {
        {"Blueprint", {PickupBlueprint, Player_FindSomethingNew}, {}},
        {"Guide", {Player_FindSomethingNew}, {}},
        {"Drawing", {}, {Player_FindSomethingNew, Player_LookAtSomethingMagical}},
        {"Pencil", {PickupPencil, Player_LookAtSomethingMagical}, {}, 0, ""},
        {"ColorBuddy", {PickupColorBuddy, Player_LookAtSomethingMagical}, {}},
        {"GemPile", {}, {Player_LookAtSomethingMagical}, 0, "Gem"},
        {"InkPot", {}, {}, 0, "Ink"},
        {"HeartCrystal", {}, {Player_LookAtSomethingMagical, PickupHearts}, 17},
        {"Treasure", {}, {}},
        {"TreeSeed", {Player_LookAtSomethingMagical}, {}, 17},
    };
    return ROWS[kind];
}
}  // namespace

const std::string& Collectible::ItemClass() const { return CollectibleRowAt(int(kind)).itemClass; }

void Collectible::OnCreate() {
    // Looked up before the validation, which would otherwise warn of glitter that is merely not
    // assigned. The collider has to be known before WaitForCatalog, since Hide switches it off.
    if (!particleSys) particleSys = GetComponent<ParticleSystem>();
    ValidateComponents();
    collider = GetComponent<Collider>();
    animator = object.GetComponentInChildren<Animator>(true);
    item.onPurchaseFinished.push_back([this](auto& items) { OnPurchaseFinished(items); });
    WaitForCatalog();
}

void Collectible::ValidateComponents() const {
    WarnIf(!body, "  body not set: ");
    WarnIf(!particleSys, "  particleSystem not set: ");
}

void Collectible::WarnIf(bool wrong, std::string_view message) const {
    if (wrong) ChannelLogger::LogChannel("info", LogSeverity::Warning, "{0}{1}", message, object.name);
}

void Collectible::WaitForCatalog() {
    Hide();
    foundSubscription =
        CatalogData::Instance().catalogDataLoaded.OnceTrue(this, [this] { LoadFromCatalogItem(); });
}

// Bind comes first because the ownership test reads the item. An owned one is shown for a moment,
// but is destroyed in the same call.
void Collectible::LoadFromCatalogItem() {
    Bind();
    Show();
    OnFinishedLoading();
}

// Fits the kinds that have a single catalog entry named like their class; the others override it.
void Collectible::Bind() { item.SetItemByCatalogItemId(ItemClass(), ItemClass()); }

void Collectible::OnFinishedLoading() {
    if (DoesPlayerHave()) AlreadyCollected();
}

bool Collectible::DoesPlayerHave() const { return Finds::IsOwned(item, GetLevelFoundCustomData()); }

TextMap Collectible::GetLevelFoundCustomData() const { return Finds::MarkOfThisStage(); }

bool Collectible::CanPlayerPurchase() const {
    int most = CollectibleRowAt(int(kind)).most;
    // With 16 heart crystals 16 < 17 allows one more; with 17 it is refused.
    return most == 0 || PlayerData::Instance().GetInventoryCount(ItemClass()) < most;
}

void Collectible::SetShown(bool shown) {
    // The collider goes with the picture, so a hidden collectible cannot be touched.
    if (collider) collider->SetEnabled(shown);
    if (body) body->SetActive(shown);
    if (particleSys) particleSys->SetEmitting(shown);
}

// One that is owned already lives to the end of the frame, and must not take the hero's control along.
void Collectible::Touched(const Collider& other) {
    // This is asked at entering and at staying, so a hero who already stands inside collects it as
    // soon as canCollect turns true.
    if (!IsEnabled() || !canCollect || pickedUp || object.IsDestroyed()) return;
    if (other.object.tag == "Player") OnCollect();
}

// The hero stops first: coming to rest would end its pose.
void Collectible::OnCollect() {
    // A repeated call takes the control again, but must not start a second routine, which would
    // grant the item twice.
    bool isFirstTouch = !pickedUp;
    pickedUp = true;
    if (Player::instance) {
        Player::instance->playerCollecting = true;
        Player::instance->DisableControl(&object);
    }
    if (!isFirstTouch) return;
    Celebrate();
    StartRoutine(StartCollection());
}

void Collectible::Celebrate() {
    if (auto speaker = GetComponent<Speaker>()) {  // it has been caught, and says no more to whoever taps it
        speaker->Hush();
        speaker->hint.clear();
    }
    if (auto hero = Player::instance) {
        constexpr float OVER_HIS_HEAD = 0.4f;  // then his words know where there is room
        const std::string& find = CollectibleRowAt(int(kind)).find;
        // The name is copied and the wait belongs to the hero, so the words do not depend on the
        // collectible, which a short pickUpTime may have removed by then.
        After(OVER_HIS_HEAD).Subscribe(hero, [called = find.empty() ? GetItemId() : find] {
            FirstFind::Explain(called);
        });
        if (auto rig = hero->Rig()) rig->SetGetAnimation();
    }
    // OnCreate looked on the object itself; this search takes in its children.
    if (!particleSys) particleSys = object.GetComponentInChildren<ParticleSystem>();
    if (particleSys) {
        particleSys->Stop();
        particleSys->Clear();
    }
    if (!animator) return;
    animator->SetEnabled(true);
    animator->SetTrigger(pickedUpTrigger);
}

Routine Collectible::StartCollection() {
    const CollectibleRow& row = CollectibleRowAt(int(kind));
    co_await FrameEnd();
    for (AudioReference sound : row.whenTouched) PlaySoundAt(sound, &object);
    co_await Seconds(pickUpTime);
    for (AudioReference sound : row.whenGranted) PlaySoundAt(sound, &object);
    OnCollectFinished();
}

void Collectible::OnCollectFinished() {
    // The grant goes first, so the refreshed display and the callbacks come after it. Leave may
    // destroy the object at once, but it lives until the frame ends, so the steps below can still
    // use it.
    PlayerData::Instance().CollectInventoryItem(this);
    if (auto game = GamePlayController::Instance()) game->RefreshGameUI(false);
    for (auto& action : onCollected) action();
    StartRoutine(Leave());
    Report();
    AfterGrant();
    OnPostCollectFinished();
}

// NewInstance is virtual, so each kind supplies its own id here; the currency plays no part.
void Collectible::GiveItemToPlayer(CurrencyType) { Finds::Grant(item, *this, NewInstance()); }

std::shared_ptr<ItemInstance> Collectible::NewInstance() {
    return Finds::NewInstance(ItemClass(), ItemClass());
}

void Collectible::OnPurchaseFinished(const ItemInstances& items) {
    for (auto& instance : items) UpdateCustomData(instance);
}

void Collectible::UpdateCustomData(const std::shared_ptr<ItemInstance>& instance) {
    // Writes the same mark that DoesPlayerHave looks for; if the two differed, a found item would
    // appear again.
    Finds::Mark(instance, GetLevelFoundCustomData());
}

void Collectible::ReportCollected(int amount, const std::vector<std::string>& details) const {
    AnalyticsManager::ItemCollectedEvent(GetItemId(), amount, details);
}

Routine Collectible::Leave() {
    // Without listeners it goes at once. Otherwise the event waits for the cutscene to end and for
    // two physics steps, and is raised while the object still exists.
    if (onCollectedEvent.HasListeners()) {
        while (GamePlayController::Instance() && GamePlayController::IsCutscenePlaying())
            co_await NextFrame();
        co_await PhysicsStep();
        co_await PhysicsStep();
        onCollectedEvent.Raise();
    }
    object.Destroy();
}

void Collectible::OnPostCollectFinished() {
    if (!Player::instance) return;
    // Passes the same object that OnCollect gave to DisableControl.
    Player::instance->EnableControl(&object);
    Player::instance->playerCollecting = false;
}

void Collectible::HopTo(Vector3 position, float time, float height) {
    // Starts from the present place, so a call during a hop replaces it and goes on from there.
    hop = Hop{transform.Position(), position, time, height};
}

// It swoops: high at both ends, and at the height of its start half way.
void Collectible::OnFrame() {
    if (!hop) return;
    // Tested before the counter grows: the frame that passes the time still moves along the curve,
    // and the next one sets the exact target.
    if (hop->counter > hop->time) {
        transform.SetPosition(hop->target);
        hop.reset();
        return;
    }
    hop->counter += Time::Delta();
    // The distance in seconds from half time, at most 1. With a time of 2 it is 1 at the start,
    // 0.5 after half a second and 0 in the middle.
    float fromMiddle = std::min(std::abs(hop->time / 2 - hop->counter), 1.0f);
    // A time of 0 would divide by zero, so it counts as having arrived.
    Vector3 place = Lerp(hop->start, hop->target, hop->time > 0 ? hop->counter / hop->time : 1);
    // The smooth step turns 0.5 into 0.25 * 2 = 0.5, half the height. A hop of 1 second begins at
    // 0.5 and so never rises above that half; full height needs 2 seconds or more.
    place.y = hop->start.y + hop->height * fromMiddle * fromMiddle * (3 - 2 * fromMiddle);
    transform.SetPosition(place);
}
