#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>

#include "engine/core/Event.h"
#include "game/backend/PlayFabSubscription.h"
#include "game/playerdata/CurrencyType.h"

// What the player has of every currency.
class CurrencyManager : public PlayFabSubscription {
public:
    static constexpr CurrencyType defaultCurrency = CurrencyType::GM;

    explicit CurrencyManager(PlayerData& playerData);

    // The balances themselves, as published on PlayerData::playerVirtualCurrencies.
    std::shared_ptr<CurrencyBalances> currencyValues;
    int Balance(CurrencyType type) const;
    Event<> marketWanted;  // the player would rather buy gems

    void SetCurrency(const std::map<std::string, int>& codes);  // those that are missing become 0
    void LocalAddCurrency(int amount, CurrencyType type);
    bool PurchaseCurrency(int amount, CurrencyType type, bool forceSave = false);
    void SubstractVirtualCurrency(int amount, CurrencyType type);
    // Has the service take it, and gives its worth in gems; the balances here stay.
    int SellCurrencyForDefaultCurrency(int amount, CurrencyType type);

    // Buys at once, or asks first when hardly a gem would be left. Then "closed" follows every answer.
    void CheckIfPlayerCanAfford(int cost, std::function<void()> purchaseAction,
                                std::function<void()> closed = {});
    void GemConversionDialog(int cost, std::function<void()> purchaseAction,
                             std::function<void()> closed = {});
    // Gems are worth gems and nothing else: true when the player has enough of them.
    bool ConvertGems(int cost) const;
    bool Save();    // false when the balances are not on the disk
    void Forget();  // before the balances of another player are read

private:
    void PublishAndSave();

    bool read = false;  // nothing is written before
};
