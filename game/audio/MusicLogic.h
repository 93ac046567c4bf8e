#pragma once

#include <string>

#include "engine/core/Component.h"

class MusicController;

// Switches on the child that is named after the scene, and the others off: one template holds every scene's
// music.
class MusicLogicController : public Component {
public:
    void OnStart() override;
};

// Sets a parameter of the music on or above its object whenever it is switched on.
class MusicParameterController : public Component {
public:
    std::string EventName;  // of the parameter
    float EventParameter = 0;
    bool AutoFireOnStart = true;
    bool ResetOnDestroy = true;  // to the value before the last SendEvent

    void SendEvent();

    void OnCreate() override;
    void OnEnable() override { SendEvent(); }
    void OnStart() override;
    void OnDestroy() override;

private:
    float oldEventParameterValue = 0;
    Ref<MusicController> musicController;
};

// The village's band grows with every pencil and tool that the player finds.
class PlayerHubMusicLogic : public Component {
public:
    void OnStart() override;
    void OnFrame() override;

private:
    Ref<MusicController> musicController;
};
