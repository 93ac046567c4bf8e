#pragma once

#include "engine/core/Component.h"
#include "game/playerdata/CurrencyType.h"

// Credits the ink and pages that the hero picks up at once, and reports them when a second has passed
// without more.
class PickupTally : public Component {
public:
    void AddInk(int amount) { Add(ink, amount); }
    void AddPage();

    void OnApplicationQuit() override;
    void OnDestroy() override;

private:
    struct Count {
        CurrencyType currency;
        int unreported = 0;
        Subscription timer = {};
    };

    void Add(Count& count, int amount);
    static void Report(Count& count);

    Count ink{CurrencyType::IK}, pages{CurrencyType::PG};
};
