#include "game/progress/NPCRewardItem.h"

#include "game/foundation/Constants.h"
#include "game/foundation/GameJson.h"
#include "game/level/collectibles/CollectColorBuddy.h"
#include "game/level/collectibles/Finds.h"
#include "game/playerdata/CatalogData.h"
#include "game/playerdata/PlayerData.h"

static TextMap ReadRewardMark(const std::string& text) {
    return text.empty() ? TextMap() : GameJson::DeserializeCustomData(text);
}

void NPCRewardItem::GiveItemToPlayer(CurrencyType currency) {
    if (item.onPurchaseFinished.empty())
        item.onPurchaseFinished.push_back([this](auto& items) {
            for (auto& instance : items) UpdateCustomData(instance);
        });
    item.GiveItemToPlayerQuest(*this, currency);
    PlayerData::Instance().SavePlayerData();
}

bool NPCRewardItem::DoesPlayerHave() const { return Finds::IsOwned(item, GetLevelFoundCustomData()); }

TextMap NPCRewardItem::GetLevelFoundCustomData() const { return Finds::MarkOfThisStage(); }

// A colour buddy with a name of its own has its colour from the catalog, unless the reward says another.
void NPCRewardItem::UpdateCustomData(const std::shared_ptr<ItemInstance>& instance) const {
    if (!instance) return;
    TextMap mark = ReadRewardMark(CustomData);
    Finds::Mark(instance, mark);
    if (!CollectColorBuddy::IsInstanceItem(*instance) || instance->ItemClass == instance->ItemId) return;
    if (mark.contains(Constants::CustomData_Key_PalloColor)) return;
    if (auto entry = CatalogData::Instance().Find(instance->ItemId, instance->ItemClass))
        Finds::Mark(instance, ReadRewardMark(entry->CustomData));
}
