#pragma once

#include <memory>
#include <string>
#include <vector>

#include "game/creatures/bosses/Boss.h"

class Template;

// Zarp in person, before and after he is a dragon. His machine says when he summons and how he moves.
class Zarp : public Boss {
public:
    Zarp() : Boss("Zarp") {}

    struct SpawnObject {
        std::shared_ptr<Template> objToSpawn;
        int numToSpawn = 0;
    };
    struct Wave {
        std::vector<SpawnObject> wave;
    };

    std::vector<Wave> waves;
    Ref<SceneObject> spawnPos;  // a wave stands in a ring around it; without it nothing appears
    int currentWave = 0;        // the next one

    void SpawnWave();  // nothing after the last
};
