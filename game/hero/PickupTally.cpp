/*
 * Adds finds to the player's currency at once but gathers them per currency for the statistics,
 * which hear of them after a quiet second or at the end.
 */
#include "game/hero/PickupTally.h"

#include "engine/data/Files.h"
#include "game/backend/PlayerTitleData.h"
#include "game/foundation/Constants.h"
#include "game/playerdata/CurrencyManager.h"
#include "game/playerdata/PlayerData.h"
#include "game/progress/StatManager.h"
#include "game/progress/UntakenLoot.h"

REFLECT(PickupTally) {}

void PickupTally::AddPage() {
    auto& values = PlayerTitleData::Instance();
    // A missing or unreadable count is taken as 0, so the first page writes 1; a stored 3 becomes
    // 4.
    auto before =
        ParseInteger(values.TryGetPlayerTitleData(Constants::TitleDataKey_PageCollected).value_or(""));
    values.AddOrUpdatePlayerTitleData(Constants::TitleDataKey_PageCollected,
                                      std::to_string(before.value_or(0) + 1), true);
    Add(pages, 1);
}

// The balance reaches the player's account with all other possessions.
void PickupTally::Add(Count& count, int amount) {
    count.unreported += amount;
    Files::Together(
        [&] { PlayerData::Instance().currencyManager->PurchaseCurrency(amount, count.currency); });
    // Every find restarts the second: 3 at 0 s and 2 at 0.6 s make one report of 5 at 1.6 s.
    count.timer.Dispose();
    // By the real clock: the game's may stand still until the stage is left.
    count.timer = After(1, ClockKind::Real).Subscribe(this, [&count] { Report(count); });
}

void PickupTally::Report(Count& count) {
    // Emptied before it is reported, so quitting and then being destroyed does not report the same
    // finds twice.
    int amount = std::exchange(count.unreported, 0);
    if (amount > 0) StatManager::Instance().OnCurrencyFound(count.currency, amount);
}

void PickupTally::OnApplicationQuit() {
    Report(ink);
    Report(pages);
    UntakenLoot::Credit();
}

void PickupTally::OnDestroy() {
    if (!object.IsUnloading()) OnApplicationQuit();
}
