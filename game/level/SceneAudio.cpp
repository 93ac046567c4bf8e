/*
 * Plays the sounds of gates, moving platforms and a level's start through emitters that the scene
 * assigns. Gates and platforms go through one check that sound is allowed and the emitter is set.
 * A platform compares its position frame by frame, and its moving property starts or stops the
 * sound.
 */
#include "game/level/SceneAudio.h"

#include "engine/audio/EventEmitter.h"
#include "game/audio/FMODController.h"
#include "game/hero/Player.h"

REFLECT(GateAudio) {
    FIELD(openGate);
    FIELD(closeGate);
    OPERATION(OpenGate);
    OPERATION(CloseGate);
}

REFLECT(PlatformAudio) { FIELD(emitter); }
REFLECT(StartupAudio) { FIELD(emitter); }

static bool PlayIfSoundIsOn(Ref<EventEmitter> emitter) {
    auto sounds = FMODController::Instance();
    if (!sounds || !sounds->AllowSound() || !emitter) return false;
    emitter->Play();
    return true;
}

void GateAudio::OpenGate() { PlayIfSoundIsOn(openGate); }
void GateAudio::CloseGate() { PlayIfSoundIsOn(closeGate); }

void PlatformAudio::OnStart() {
    lastPosition = transform.Position();
    moving.Subscribe(this, [this](bool now) {
        if (now && !soundPlaying) PlaySound();
        if (!now && soundPlaying) StopSound();
    });
}

bool PlatformAudio::AmIMoving() {
    Vector3 position = transform.Position();
    moving = position != lastPosition;
    // Each call moves the reference on, so a second call before the object moves again sets moving
    // to false.
    lastPosition = position;
    return moving;
}

void PlatformAudio::PlaySound() {
    if (PlayIfSoundIsOn(emitter)) soundPlaying = true;
}

void PlatformAudio::StopSound() {
    if (!emitter) return;
    emitter->Stop();
    soundPlaying = false;
}

void StartupAudio::OnStart() {
    Player::WaitFor([self = Ref<StartupAudio>(this)] {
        if (self) self->AudioReady();
    });
}

void StartupAudio::AudioReady() {
    for (auto& one : emitter)
        if (one) one->SetEnabled(true);
}
