#pragma once

#include <string>

#include "game/foundation/Singleton.h"

// A run against the clock through one of the dungeon's areas.
class DungeonManager : public Singleton<DungeonManager> {
public:
    static constexpr float RUN_SECONDS = 180;
    static inline std::string DungeonName;  // the area of the next run; forgotten when that is over

    std::string DungeonId;  // the area; else the scene's name
    std::string ResourcePath = "GrindableArea";
    float StartTime = 0, EndTime = 0;  // real time

    static bool IsInDungeon() { return bool(Instance()); }
    static void PayEntry(int tokens);  // they come back unless the hero arrives
    static void HeroArrived();         // in whichever stage
    static void Load(const std::string& name, const std::string& folder);  // in place of the present area
    static void Clear();
    void LoadPrefab() { Load(DungeonId, ResourcePath); }

    void InitGame();  // winds the clock up
    void StartGame() { isPlaying = true; }
    void EndGame(bool completed);
    void ExitToPlayerHub();
    void KeepAreaForRestart() { restarts = true; }

    void OnStart() override;
    void OnPhysicsStep() override;

protected:
    void ReleaseInstance() override;

private:
    static inline int tokensPaid = 0;  // for the dungeon that is being loaded
    bool isPlaying = false, restarts = false;
    int previousTime = 0;  // the seconds that the display shows
};
