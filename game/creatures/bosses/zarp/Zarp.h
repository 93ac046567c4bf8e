#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/core/Component.h"

class Skeleton;
class Template;

// Zarp in person, before and after he is a dragon. His machine says when he summons and how he moves.
class Zarp : public Component {
public:
    struct SpawnObject {
        std::shared_ptr<Template> objToSpawn;
        int numToSpawn = 0;
    };
    struct Wave {
        std::vector<SpawnObject> wave;
    };

    std::vector<Wave> waves;
    Ref<SceneObject> spawnPos;  // a wave stands in a ring around it; without it nothing appears
    Ref<Skeleton> skeletonAnimation;
    int currentWave = 0;  // the next one

    void SpawnWave();  // nothing after the last
    void SetAnimation(int track, std::string name, bool loop);
    void StopAnimationTrack(int track);
};
