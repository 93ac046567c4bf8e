#pragma once

#include <string>

#include "engine/machines/MachineAction.h"

class EventEmitter;
class FMODController;

// What state machines do with sound. In a scene without a sound controller these actions never finish.

// An action for a sound of the sound table.
class NamedSoundAction : public MachineAction {
public:
    std::string reference;  // "ChestOpen"

    void OnCreate() override { SetupFMODController(); }

protected:
    bool SetupFMODController();  // false: there is none
    virtual void ReportMissingController() const = 0;

    Ref<FMODController> controller;
};

// { "AudioToolkitPlay": { "reference": "ChestOpen" } }: once, at the machine's object.
class AudioToolkitPlay : public NamedSoundAction {
public:
    void OnEnter() override;

protected:
    void ReportMissingController() const override;
};

// Fades the sound out, wherever it plays.
class AudioToolkitStop : public NamedSoundAction {
public:
    void OnEnter() override;

protected:
    void ReportMissingController() const override;
};

// Starts an emitter, also while sound is off.
class FMODAudioPlay : public MachineAction {
public:
    Ref<EventEmitter> emitter;

    void OnEnter() override;
};

class FMODAudioStop : public MachineAction {
public:
    Ref<EventEmitter> emitter;

    void OnEnter() override;
};

// Starts the boss music in its first phase. It never finishes: only an event leaves its state.
class PlayBossMusicAction : public MachineAction {
public:
    void OnEnter() override;
};
