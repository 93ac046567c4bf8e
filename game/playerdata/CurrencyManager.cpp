/*
 * Keeps the player's balances and passes each change on. LocalAddCurrency is the path for both
 * gains and costs: it changes the shared map, publishes it through the player data and saves it.
 * SetCurrency brings in the stored balances, and until it has run nothing is written. For
 * purchases in gems, CheckIfPlayerCanAfford either runs the action at once or leads through a
 * dialog.
 */
#include "game/playerdata/CurrencyManager.h"

#include "engine/data/Localization.h"
#include "game/backend/PlayFabWrapper.h"
#include "game/backend/PlayerLogin.h"
#include "game/foundation/ChannelLogger.h"
#include "game/foundation/Constants.h"
#include "game/foundation/Message.h"
#include "game/foundation/PalloColors.h"
#include "game/playerdata/PlayerData.h"
#include "game/playerdata/SavePlayerData.h"

CurrencyManager::CurrencyManager(PlayerData& playerData)
    : PlayFabSubscription(playerData), currencyValues(std::make_shared<CurrencyBalances>()) {
    // Each currency gets an entry at once, because SetCurrency and Forget walk the existing
    // entries and add none.
    for (auto type : EnumValues<CurrencyType>()) (*currencyValues)[type] = 0;
    // The service's answer is only logged; the balances here do not follow it.
    subscriptions += PlayFabWrapper::EventStream<CurrencyEvent>().Subscribe([](auto& event) {
        if (!event->Success())
            return event->LogFailure("playfab", "Error modifying currency: {0}", "CurrencyEvent");
        ChannelLogger::LogChannel(
            "playfab", LogSeverity::Message,
            "Modify Currency Successful: playfabid:{0} added {1} of {2} giving them {3}.",
            event->result->PlayFabId, event->result->BalanceChange, event->result->VirtualCurrency,
            event->result->Balance);
    });
}

int CurrencyManager::Balance(CurrencyType type) const {
    auto balance = currencyValues->find(type);
    return balance == currencyValues->end() ? 0 : balance->second;
}

void CurrencyManager::SetCurrency(const std::map<std::string, int>& codes) {
    // Marked as read before PublishAndSave below, since Save refuses to write until then.
    bool first = !std::exchange(read, true), earned = false;
    for (auto& [type, balance] : *currencyValues) {
        auto code = codes.find(ToText(type));
        // What was earned before the first reading comes on top.
        int before = first ? balance : 0;
        earned |= before != 0;
        // With 5 gems earned before the first reading and 20 read, the balance is 25. At a later
        // reading the 20 simply replaces what was there.
        balance = before + (code == codes.end() ? 0 : code->second);
    }
    if (earned) PublishAndSave();
}

void CurrencyManager::Forget() {
    // Zeroed rather than erased, so that the next SetCurrency finds its entries. With the read
    // mark cleared, these zeros cannot be saved over stored balances.
    for (auto& [type, balance] : *currencyValues) balance = 0;
    read = false;
}

void CurrencyManager::PublishAndSave() {
    playerData.SetVirtualCurrencies(currencyValues);
    Save();
}

bool CurrencyManager::Save() { return read && SavePlayerData::SaveVirtualCurrencies(*currencyValues); }

void CurrencyManager::LocalAddCurrency(int amount, CurrencyType type) {
    (*currencyValues)[type] += amount;
    PublishAndSave();
}

bool CurrencyManager::PurchaseCurrency(int amount, CurrencyType type, bool forceSave) {
    LocalAddCurrency(amount, type);
    bool foundInLevels = type == CurrencyType::IK || type == CurrencyType::PG;
    // IK and PG do not ask for an exchange by themselves, unless forceSave is set. They are still
    // published and saved locally by the line above.
    if (!foundInLevels || forceSave) playerData.playerLogin->possessions.ExchangeSoon();
    return true;
}

void CurrencyManager::SubstractVirtualCurrency(int amount, CurrencyType type) {
    // Nothing stops at zero: taking 5 from 3 leaves -2, so the caller settles first whether the
    // player can pay.
    LocalAddCurrency(-amount, type);
}

int CurrencyManager::SellCurrencyForDefaultCurrency(int amount, CurrencyType type) {
    PlayFabWrapper::Instance().SubtractUserVirtualCurrency(amount, type);
    return amount * Constants::ConversionRate_Default.at(defaultCurrency);
}

void CurrencyManager::CheckIfPlayerCanAfford(int cost, std::function<void()> purchaseAction,
                                             std::function<void()> closed) {
    // With 10 gems a cost of 9 is bought at once, without calling closed. A cost of 10 goes to the
    // dialog, which still offers it, as ConvertGems accepts an equal balance.
    if (Balance(CurrencyType::GM) > cost) return purchaseAction();
    GemConversionDialog(cost, std::move(purchaseAction), std::move(closed));
}

void CurrencyManager::GemConversionDialog(int cost, std::function<void()> purchaseAction,
                                          std::function<void()> closed) {
    std::string title = Localization::Get("Currency/GemConversionDialog_Title");
    if (!ConvertGems(cost)) {
        std::string tooFew = Localization::Get("Currency/GemConversionDialog_TooFew");
        ShowMessage({title, Format(tooFew, cost, Balance(CurrencyType::GM)), {}, closed});
        return;
    }
    auto button = [](const char* name, Color color, std::function<void()> action) {
        auto text = Localization::Get(std::string("Currency/GemConversionDialog_Button_") + name);
        return DialogButtonGroup{name, text, std::move(action), nullptr, color};
    };
    // Checked again when the button is pressed, because the balance can change while the dialog is
    // open. The action captures this object, which must live as long as the dialog.
    auto pay = [this, cost, purchaseAction] {
        if (ConvertGems(cost)) purchaseAction();
    };
    ShowMessage({title,
                 Localization::Get("Currency/GemConversionDialog_Question"),
                 {button("Cancel", Color32(255, 101, 8), {}),
                  button("Two", PalloColors::LightRed, [this] { marketWanted.Raise(); }),
                  button("One", PalloColors::Green, pay)},
                 closed});
}

// A mere comparison that takes no gems, so the purchase action has to charge the cost itself.
bool CurrencyManager::ConvertGems(int cost) const { return Balance(CurrencyType::GM) >= cost; }
