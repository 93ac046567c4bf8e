/*
 * Hands out a quest's reward, either as currency or as a catalog item. Pay chooses; for an item it
 * builds a temporary NPCRewardItem, whose GiveItemToPlayer registers a handler that puts the
 * reward's custom data on the granted instances, and then grants the item.
 */
#include "game/progress/NPCRewardItem.h"

#include "engine/data/Files.h"
#include "game/foundation/Constants.h"
#include "game/foundation/GameJson.h"
#include "game/playerdata/CatalogData.h"
#include "game/playerdata/CatalogInfo.h"
#include "game/playerdata/CurrencyManager.h"
#include "game/playerdata/PlayerData.h"
#include "game/progress/Finds.h"
#include "game/progress/QuestData.h"
#include "game/progress/StatManager.h"

static TextMap ReadRewardMark(const std::string& text) {
    return text.empty() ? TextMap() : GameJson::DeserializeCustomData(text);
}

static void PayCurrency(int amount, CurrencyType currency) {
    if (currency == CurrencyType::None) return;
    PlayerData::Instance().currencyManager->PurchaseCurrency(amount, currency, true);
    auto& stats = StatManager::Instance();
    // Ink and gems also enter the pickup statistics; other currencies do not.
    if (currency == CurrencyType::IK) stats.OnPickupCollected(PickupStat::PickupType::Ink, amount, true);
    if (currency == CurrencyType::GM) stats.OnPickupCollected(PickupStat::PickupType::Gem, amount, true);
}

void NPCRewardItem::Pay(const NPCQuestReward& reward) {
    auto currency = ParseEnum<CurrencyType>(reward.ItemID);
    // A reward of class "Currency" whose id is no known currency falls through and is tried as a
    // catalog item.
    if (reward.ItemClass == "Currency" && currency) return PayCurrency(reward.Quantity, *currency);
    NPCRewardItem gift;
    gift.item.SetItemByItemId(reward.ItemClass, reward.ItemID);
    gift.CustomData = reward.CustomData;
    gift.GiveItemToPlayer(CurrencyType::None);
}

void NPCRewardItem::GiveItemToPlayer(CurrencyType currency) {
    if (!item.HasCatalogItem()) return;
    // The handler holds this, so the object has to stay in place until the purchase is finished.
    // The test keeps a second call from adding it twice.
    if (item.onPurchaseFinished.empty())
        item.onPurchaseFinished.push_back([this](auto& items) {
            for (auto& instance : items) UpdateCustomData(instance);
        });
    Files::Together([&] {  // currencies may come with it
        item.GiveItemToPlayerQuest(*this, currency);
        PlayerData::Instance().SavePlayerData();
    });
}

bool NPCRewardItem::DoesPlayerHave() const { return Finds::IsOwned(item, GetLevelFoundCustomData()); }

TextMap NPCRewardItem::GetLevelFoundCustomData() const { return Finds::MarkOfThisStage(); }

// A colour buddy with a name of its own has its colour from the catalog, unless the reward says another.
void NPCRewardItem::UpdateCustomData(const std::shared_ptr<ItemInstance>& instance) const {
    if (!instance) return;
    TextMap mark = ReadRewardMark(CustomData);
    Finds::Mark(instance, mark);
    // Equal class and id mean a buddy without a name of its own, which gets nothing from the
    // catalog.
    if (!CatalogInfo::IsColorBuddy(instance->ItemClass) || instance->ItemClass == instance->ItemId) return;
    if (mark.contains(Constants::CustomData_Key_PalloColor)) return;
    if (auto entry = CatalogData::Instance().Find(instance->ItemId, instance->ItemClass))
        Finds::Mark(instance, ReadRewardMark(entry->CustomData));
}
