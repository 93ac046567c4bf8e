#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/Stream.h"
#include "game/foundation/Singleton.h"
#include "game/progress/DrawnMesh.h"

class AppVersion;

struct ObjectData {
    std::string name;  // of the scene object
    std::string data;  // "open:True,turns:3"
};

struct ObjectStateData {
    std::vector<ObjectData> objects;
    std::vector<std::string> rewarded;  // the spawners that have paid out
};

struct PlayerStateData {
    int spawnIndex = 0;  // of the checkpoint; -1: none
};

struct LevelStateData {
    std::string version;  // of the game that saved it
    std::string stage;    // the name of its scene
    ObjectStateData levelObjectData;
    PlayerStateData playerStateData;

    void Clear() { *this = {{}, {}, {}, {-1}}; }
};

// Remembers what was done in the stage being played, so that it can be continued after the game was closed.
// It knows one stage at a time, and saves every change at once.
class LevelStateManager : public Quenlo::Singleton<LevelStateManager> {
public:
    static inline bool Enabled = true;  // a remote setting

    bool useLocalData = false;      // a file of its own in place of the player's values
    Subject<DrawnMesh> wireStored;  // one that the stage had, to be drawn again

    void Load();                              // once a run
    void LoadFor(const AppVersion& current);  // what that version of the game cannot continue is dropped
    void Save();                              // as the record of the active scene
    void Delete();                            // in memory only
    bool IsLoaded() const { return isLoaded; }
    const LevelStateData& Data() const { return levelStateData; }
    void CheckContinuedStage(std::string_view stage);  // begins afresh when it is another one

    // Asking for a state or the spawn point drops the record of another stage.
    std::optional<ObjectData> GetObjectState(std::string_view name);
    void SetObjectState(const ObjectData& state);
    int GetPlayerSpawnPoint();  // or -1
    void SetPlayerSpawnPoint(int index);
    bool GetRewarded(std::string_view name) const;
    void SetReward(const std::string& name);  // only of an object that has a state

    // Wires have a file each.
    void LoadWireMesh();      // the whole ones of the stored stage; the others are deleted
    void CreateDrawnWires();  // once in a scene: tells each of them
    void DeleteWireMesh(std::string_view fileName);
    void DeleteAllWireMesh();

private:
    std::optional<std::string> ReadStored() const;
    bool IsTooOld(const AppVersion& current) const;
    bool IsOfActiveStage() const;

    bool isLoaded = false;
    LevelStateData levelStateData;
    std::vector<DrawnMesh> drawnMeshes;
    Ref<SceneObject> wiresCreated;  // goes with the scene that has them
};
