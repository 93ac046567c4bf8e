#pragma once

#include "game/foundation/Singleton.h"
#include "game/progress/PlayerStat.h"

// Counts what the player does.
class StatManager : public Quenlo::Singleton<StatManager> {
public:
    void OnPlayerDataLoaded();
    bool IsReady() const { return ready; }
    const PlayerStat& Stats() const { return stats; }

    void OnNewDrawing(DrawingType type);

private:
    PlayerStat stats;
    bool ready = false;
};
