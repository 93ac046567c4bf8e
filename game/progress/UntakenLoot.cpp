/*
 * Keeps the loot not yet taken as one value in the player's title data, a balance per currency.
 * Add and Take read that value, change it and write it back, so nothing is cached here between
 * calls. Credit moves whatever is left to the player's currencies and clears the value.
 */
#include "game/progress/UntakenLoot.h"

#include "game/backend/PlayerTitleData.h"
#include "game/foundation/GameJson.h"
#include "game/playerdata/CurrencyManager.h"
#include "game/playerdata/PlayerData.h"
#include "game/progress/StatManager.h"

static const char* KEY = PlayerTitleData::PlayerTitleData_Key_UntakenLoot;

static CurrencyBalances Read() {
    auto text = PlayerTitleData::Instance().TryGetPlayerTitleData(KEY);
    CurrencyBalances loot;
    // Entries whose code names no currency, or whose amount is not above zero, are dropped.
    for (auto& [code, amount] : GameJson::DeserializeCurrency(text.value_or("")))
        if (auto currency = ParseEnum<CurrencyType>(code); currency && amount > 0) loot[*currency] = amount;
    return loot;
}

static void Write(const CurrencyBalances& loot) {
    PlayerTitleData::Instance().AddOrUpdatePlayerTitleData(KEY, GameJson::SerializeObject(loot), true);
}

void UntakenLoot::Add(CurrencyType currency, int amount) {
    auto loot = Read();
    loot[currency] += amount;
    Write(loot);
}

bool UntakenLoot::Take(CurrencyType currency, int amount) {
    auto loot = Read();
    int left = loot[currency] - amount;
    // With 5 stored, taking 3 leaves 2 and taking 5 removes the entry; taking 6 returns before
    // Write, so the stored value stays as it was.
    if (left < 0) return false;
    loot[currency] = left;
    if (left == 0) loot.erase(currency);
    Write(loot);
    return true;
}

void UntakenLoot::Credit() {
    auto loot = Read();
    if (loot.empty()) return;
    // Crediting and clearing belong in one save: if only the credit were stored, the same loot
    // would be credited again.
    PlayerData::Instance().SaveTogether([&] {
        for (auto [currency, amount] : loot) {
            PlayerData::Instance().currencyManager->PurchaseCurrency(amount, currency);
            if (currency != CurrencyType::TO) StatManager::Instance().OnCurrencyFound(currency, amount);
        }
        Write({});
    });
}
