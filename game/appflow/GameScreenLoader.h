#pragma once

#include <string>

#include "engine/core/Component.h"

// Adds another scene to the one that it is in.
class AdditiveSceneLoader : public Component {
public:
    std::string sceneToLoadName;

    void OnCreate() override;
};

// Brings the game screen into a playable scene.
class GameScreenLoader : public AdditiveSceneLoader {
public:
    static inline Ref<GameScreenLoader> instance;

    bool hideTopRightPanel = false, hideGameUI = false, startSoundsOnLoad = false;

    static void RespawnPlayer();

    void OnCreate() override;
    void OnStart() override;
};
