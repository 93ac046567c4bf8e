#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>

#include "game/backend/PlayFabSubscription.h"
#include "game/playerdata/CurrencyType.h"

class CurrencyEvent;

// What the player has of every currency.
class CurrencyManager : public PlayFabSubscription {
public:
    static constexpr CurrencyType defaultCurrency = CurrencyType::GM;

    explicit CurrencyManager(PlayerData& playerData);

    // The balances themselves, as published on PlayerData::playerVirtualCurrencies.
    std::shared_ptr<CurrencyBalances> currencyValues;
    int Balance(CurrencyType type) const;

    void SetCurrency(const std::map<std::string, int>& codes);  // those that are missing become 0
    void LocalAddCurrency(int amount, CurrencyType type);
    bool PurchaseCurrency(int amount, CurrencyType type, bool forceSave = false);
    void SubstractVirtualCurrency(int amount, CurrencyType type);

    void CheckIfPlayerCanAfford(int cost, std::function<void()> purchaseAction);
    void GemConversionDialog(int cost, std::function<void()> purchaseAction);
    int SellCurrencyForDefaultCurrency(int amount, CurrencyType type);
    bool ConvertGems(int cost);

private:
    void OnSuccessfulModifyCurrency(const CurrencyEvent& event);
    void OnFailedModifyCurrency(const CurrencyEvent& event);
    void PublishAndSave();
};
