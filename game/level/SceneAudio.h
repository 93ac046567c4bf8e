#pragma once

#include <vector>

#include "engine/core/Component.h"
#include "engine/core/Maths.h"

class EventEmitter;

// The two sounds of a gate, for its state machine to call.
class GateAudio : public Component {
public:
    Ref<EventEmitter> openGate, closeGate;

    void OpenGate();
    void CloseGate();
};

// Rumbles for as long as its object moves.
class PlatformAudio : public Component {
public:
    Ref<EventEmitter> emitter;

    bool AmIMoving();  // since it was last asked
    void PlaySound();
    void StopSound();

    void OnStart() override;
    void OnFrame() override { AmIMoving(); }

private:
    Property<bool> moving{false};
    bool soundPlaying = false;
    Vector3 lastPosition;
};

// Switches a level's emitters on once the hero is there to hear them.
class StartupAudio : public Component {
public:
    std::vector<Ref<EventEmitter>> emitter;

    void AudioReady();

    void OnStart() override;
};
