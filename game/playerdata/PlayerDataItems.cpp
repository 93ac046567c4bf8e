// The player's pencils, tools and items.

#include <algorithm>

#include "engine/core/Log.h"
#include "engine/data/Files.h"
#include "game/backend/PlayFabWrapper.h"
#include "game/backend/PlayerTitleData.h"
#include "game/foundation/Constants.h"
#include "game/playerdata/CatalogInfo.h"
#include "game/playerdata/CurrencyManager.h"
#include "game/playerdata/FileService.h"
#include "game/playerdata/IPlayerDataLoader.h"
#include "game/playerdata/PlayerData.h"
#include "game/playerdata/PurchaseManager.h"

// The tutorial check and the removal below both look the blueprint up by this one ItemId.
static const std::string PICKAXE_BLUEPRINT = "PickaxeToolBlueprint";

// A type that was never entered reads as None. Asking does not add an entry, so looking a type up
// leaves the map as it was.
template <class T>
static LoadoutState StateOf(const std::map<T, LoadoutState>& states, T type) {
    auto state = states.find(type);
    return state == states.end() ? LoadoutState::None : state->second;
}

// Whoever watches hears of every raised state, also of the same type twice.
template <class T>
static void SetState(std::map<T, LoadoutState>& states, Property<T>& updated, T type, LoadoutState state) {
    // The state is stored before updated changes, so whoever reacts to updated and asks back gets
    // the new state.
    states[type] = state;
    if (state == LoadoutState::None) return;
    // The step through None turns a repeated type into a change: with Pickaxe already in updated,
    // the value goes from Pickaxe to None and back to Pickaxe.
    if (updated.Get() == type) updated = T::None;
    updated = type;
}

LoadoutState PlayerData::HasPencil(PencilType type) const { return StateOf(pencils, type); }
void PlayerData::HasPencil(PencilType type, LoadoutState state) {
    SetState(pencils, pencilUpdated, type, state);
}
void PlayerData::HasTool(ToolType type, LoadoutState state) { SetState(tools, toolUpdated, type, state); }

// A tool is owned as long as there is a drawing of it.
LoadoutState PlayerData::HasTool(ToolType type) {
    // The getter mends the stored state while it answers, which is why it is not const and can
    // change toolUpdated. Tool and drawing are matched by the text of their names, so a tool whose
    // name is no drawing type counts as not owned.
    LoadoutState state = StateOf(tools, type);
    auto drawing = ParseEnum<SketchbookDrawingType>(ToText(type)).value_or(SketchbookDrawingType::None);
    bool owned = drawing != SketchbookDrawingType::None && HasADrawingOfType(drawing);
    // When both sides agree, the stored state is returned as it is, so InLoadout is not lowered to
    // Has. Otherwise the drawings win: a drawing with state None gives Has, and no drawing with
    // InLoadout gives None.
    if (owned == (state != LoadoutState::None)) return state;
    HasTool(type, owned ? LoadoutState::Has : LoadoutState::None);
    return StateOf(tools, type);
}

// Pencils that were taken away stay in the map with state None, so the size of the map would count
// too many.
int PlayerData::PencilCount() const {
    return int(std::ranges::count_if(pencils, [](auto& entry) { return entry.second > LoadoutState::None; }));
}

// Counts the stored states as they are, without the comparison with the drawings that HasTool
// makes.
int PlayerData::ToolCount() const {
    return int(std::ranges::count_if(tools, [](auto& entry) {
        return entry.first != ToolType::None && entry.second > LoadoutState::None;
    }));
}

bool PlayerData::HasAnyLoadout() const {
    // Has alone is not enough here, the state must be InLoadout or higher. Entries whose type has
    // the value 0 are passed over in both maps.
    auto taken = [](auto& entry) { return int(entry.first) != 0 && entry.second >= LoadoutState::InLoadout; };
    return std::ranges::any_of(pencils, taken) || std::ranges::any_of(tools, taken);
}

bool PlayerData::HasCollectBlueprint() const {
    return !GetInventoryByItemClass(CatalogInfo::Catalog_Item_Blueprint).empty();
}

bool PlayerData::HasCollectBlueprint(std::string_view itemId) const {
    return std::ranges::any_of(GetInventoryByItemClass(CatalogInfo::Catalog_Item_Blueprint),
                               [&](auto& item) { return item->ItemId == itemId; });
}

ToolType PlayerData::CurrentTool() {
    // A tool set through SetCurrentTool wins over the saved one. The saved value is not kept in
    // currentTool, so it is looked up again on each call until a tool is set. Missing text or text
    // that is no number gives type 0.
    if (currentTool) return *currentTool;
    auto text =
        PlayerTitleData::Instance().TryGetPlayerTitleData(PlayerTitleData::PlayerTitleData_Key_CurrentTool);
    return ToolType(text ? ParseInteger(*text).value_or(0) : 0);
}

void PlayerData::SetCurrentTool(ToolType tool) {
    // The member answers CurrentTool from now on, and the title data keeps the number as text, the
    // form that CurrentTool parses.
    currentTool = tool;
    PlayerTitleData::Instance().AddOrUpdatePlayerTitleData(PlayerTitleData::PlayerTitleData_Key_CurrentTool,
                                                           ToText(int(tool)));
}

// True while the blueprint is held but there is no pickaxe drawing. It goes through HasTool, so a
// stale pickaxe state is corrected first.
bool PlayerData::IncompletedPickaxeTutorial() {
    bool blueprint = HasCollectBlueprint(PICKAXE_BLUEPRINT);
    LoadoutState state = HasTool(ToolType::Pickaxe);
    LOG_INFO("***** [TutorialFix] CompletedPickaxeTutorial() hasPickaxeBP: {0}, LoadoutState: {1}", blueprint,
             state);
    return blueprint && state == LoadoutState::None;
}

void PlayerData::RemovePickaxeBlueprint() {
    RemovePlayerInventory(PICKAXE_BLUEPRINT);
    LOG_INFO("***** [TutorialFix] RemovePickaxeBlueprint()");
}

void PlayerData::CollectInventoryItem(IInventoryItem* collectible) {
    purchaseManager->GivePlayer(collectible);
}

// Without a loader the reading calls answer with an empty list, so GetInventoryCount gives 0 and
// the maximum health stays at its base.
ItemInstances PlayerData::GetInventoryItems(std::string_view itemId) const {
    return loader ? loader->GetInventoryItems(itemId) : ItemInstances();
}
ItemInstances PlayerData::GetInventoryByItemClass(std::string_view itemClass) const {
    return loader ? loader->GetInventoryByItemClass(itemClass) : ItemInstances();
}
int PlayerData::GetInventoryCount(std::string_view itemId) const {
    return int(GetInventoryItems(itemId).size());
}

void PlayerData::AddPurchasedItemsToInventory(const ItemInstances& items) {
    GetDataLoader().AddPurchasedItemsToInventory(items);
}
void PlayerData::UpdatePurchasedItems(const ItemInstances& items) {
    GetDataLoader().UpdatePurchasedItems(items);
}
void PlayerData::RemovePurchasedItemFromInventory(const std::shared_ptr<ItemInstance>& item) {
    GetDataLoader().RemovePurchasedItemFromInventory(item);
}

void PlayerData::RemovePlayerInventory(std::string_view itemId) {
    auto items = GetInventoryItems(itemId);
    // The call to front() below needs at least one item.
    if (items.empty()) return;
    PlayFabWrapper::Instance().RevokeItems(items);
    GetDataLoader().TakeItemsAway({items.front()});
}

void PlayerData::ClearPlayerInventory(std::function<void(const CloudScriptEvent&)> onSucceeded,
                                      std::function<void(const CloudScriptEvent&)> onFailed) {
    // Each callback gets its own subscription that ends after the first event with the matching
    // outcome. Either callback may be empty.
    auto once = [](bool success, std::function<void(const CloudScriptEvent&)> action) {
        PlayFabWrapper::EventStream<CloudScriptEvent>()
            .First([success](auto& event) { return event->Success() == success; })
            .Subscribe([action](auto& event) {
                if (action) action(*event);
            });
    };
    // Both subscriptions must be in place before RevokeItems is called, or an answer that comes at
    // once would be missed.
    once(true, std::move(onSucceeded));
    once(false, std::move(onFailed));
    PlayFabWrapper::Instance().RevokeItems(GetInventoryItems(""));
}

// Saves of an old version knew no balances: who has pencils has earned some ink.
void PlayerData::AddCurrencyIfOldSteamSavesLoad() {
    auto& balances = FileService::File_JSON_VirtualCurrencies;
    // A balances file, even one that was set aside, shows that the save already knew balances, so
    // nothing is granted.
    if (Files::Exists(balances) || Files::WasSetAside(balances)) return;
    static constexpr int INK[] = {0, 2, 100, 500, 1000};
    // The inventory must be loaded by now: without one the count is 0 and no ink is given.
    size_t count = GetInventoryByItemClass(CatalogInfo::Catalog_Item_Pencil).size();
    // The count is the index, capped at the last entry: 1 pencil gives 2, 3 give 500, and 4 or
    // more give 1000. No pencils gives 0, which skips the purchase.
    if (int grant = INK[std::min(count, std::size(INK) - 1)])
        currencyManager->PurchaseCurrency(grant, CurrencyType::IK);
}

int PlayerData::GetPlayerMaxHealth() const {
    // The crystals are counted by ItemId, not by class: two of them give 30 plus twice
    // HealthFactor.
    return 30 + Constants::HealthFactor * GetInventoryCount(CatalogInfo::Catalog_Item_HeartCrystal);
}
