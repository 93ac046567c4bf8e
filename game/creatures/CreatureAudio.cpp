/*
 * Finds a creature's sounds by the name of its kind and plays them in two ways. SetupAudio comes
 * first: it resolves the references and gives each an entry in audioInstances. Held sounds go
 * through StartAudioByReference, which stops the others and keeps the instance in that map, where
 * StopHeld and StopAllAudio find it. Single sounds go through PlayOnce and leave the map alone.
 */
#include "game/creatures/CreatureAudio.h"

#include <algorithm>

#include "engine/physics/Body.h"
#include "game/audio/FMODController.h"
#include "game/creatures/Critter.h"
#include "game/foundation/ChannelLogger.h"

REFLECT(CreatureAudio) {
    // The signature picks one of two overloads, the one that takes a name.
    OVERLOAD(StartAudioByReference, void(const std::string&));
    OPERATION(StartAudioIdle);
    OPERATION(StartAudioMove);
    OPERATION(StopAudioIdle);
    OPERATION(StopMoveAudio);
    OPERATION(StartAudioOnAlert);
    OPERATION(StartAudioFlee);
    OPERATION(StartAudioDeath);
    OPERATION(StartAudioHit);
    OPERATION(StartAudioAttack);
    OPERATION(StartAudioPushedByWind);
}

static StopMode StopModeFor(bool fadeout) { return fadeout ? StopMode::AllowFadeOut : StopMode::Immediate; }

void CreatureAudio::SetupAudio() {
    isCritter = dynamic_cast<Critter*>(this);
    audioInstances.clear();
    auto resolve = [this](const char* format) {
        AudioReference reference = AudioConstants::GetReference(Format(format, audioType));
        // The entry is still empty, but with it StopHeld can tell a sound that has not played yet
        // from one that was never set up.
        audioInstances.try_emplace(reference);
        return reference;
    };
    audioName_Move = resolve(AudioConstants::Creature_Move);
    // A critter's audioName_Attack keeps its default and gets no entry.
    if (!isCritter) audioName_Attack = resolve(AudioConstants::Creature_Attack);
    audioName_Hit = resolve(AudioConstants::Creature_Hit);
    audioName_Death = resolve(AudioConstants::Creature_Death);
    audioName_OnAlert = resolve(AudioConstants::Creature_OnAlert);
    audioName_Flee = resolve(AudioConstants::Creature_Flee);
    audioName_Idle = resolve(AudioConstants::Creature_Idle);
    audioName_PushedByWind = resolve(AudioConstants::Creature_PushedByWind);
}

void CreatureAudio::StartAudioByReference(std::optional<AudioReference> reference) {
    auto sounds = FMODController::Instance();
    if (!sounds || !reference || *reference == AudioReference::None) return;
    // Makes an entry if there is none, so a sound started by a name that SetupAudio did not
    // resolve is still stopped along with the rest.
    EventInstance& instance = audioInstances[*reference];
    // Asking again for a sound that is playing neither restarts it nor stops the others, so a
    // caller may repeat itself.
    if (instance.IsPlaying()) return;

    StopAllAudio(false, true, {*reference});
    // Asked only now, so the others fall silent even when the new sound may not play. The
    // reference to the instance is still good, since StopAllAudio erases nothing from the map.
    if (!sounds->AllowSound()) return;
    if (instance.IsValid())
        sounds->Play(instance);
    else
        instance = sounds->PlayAndAttach(*reference, &object, CreatureRigidBody());
}

void CreatureAudio::StartAudioByReference(const std::string& name) {
    StartAudioByReference(AudioConstants::GetReference(name));
}

void CreatureAudio::StartAudioIdle() { StartAudioByReference(audioName_Idle); }
void CreatureAudio::StartAudioMove() { StartAudioByReference(audioName_Move); }
void CreatureAudio::StopAudioIdle(bool fadeout) { StopHeld(audioName_Idle, fadeout, "StopAudioIdle"); }
void CreatureAudio::StopMoveAudio(bool fadeout) { StopHeld(audioName_Move, fadeout, "StopMoveAudio"); }

// Unlike starting, stopping adds no entry: a reference that is not in the map gets a warning that
// names the caller.
void CreatureAudio::StopHeld(AudioReference reference, bool fadeout, const char* caller) {
    if (auto found = audioInstances.find(reference); found != audioInstances.end())
        return found->second.Stop(StopModeFor(fadeout));
    ChannelLogger::LogChannel("CreatureAudio", LogSeverity::Warning, "{0} event instance not set up for {1}",
                              caller, reference);
}

// An instance that is not released stays in the map for StartAudioByReference to use again if it
// is still valid; OnDisable stops that way, while OnDestroy releases.
void CreatureAudio::StopAllAudio(bool release, bool fadeout, const std::vector<AudioReference>& except) {
    auto sounds = FMODController::Instance();
    if (!sounds) return;
    for (auto& [reference, instance] : audioInstances)
        if (!std::ranges::count(except, reference)) sounds->Stop(instance, release, StopModeFor(fadeout));
    StopAudioIdle(false);
    StopMoveAudio(false);
}

void CreatureAudio::PlayOnce(AudioReference reference) { PlaySoundAt(reference, &object); }

void CreatureAudio::StartAudioOnAlert() {
    PlayOnce(audioName_OnAlert);
    // Moving is a held sound, so if it is already playing it simply goes on under the alert.
    StartAudioMove();
}

void CreatureAudio::StartAudioFlee() {
    PlayOnce(audioName_Flee);
    StartAudioMove();
}

void CreatureAudio::StartAudioDeath() {
    PlayOnce(audioName_Death);
    // This does not cut off the cry: PlayOnce put no instance of it into the map, and only what is
    // in the map is stopped.
    StopAllAudio(false, false);
}

void CreatureAudio::StartAudioHit() { PlayOnce(audioName_Hit); }
void CreatureAudio::StartAudioAttack() { PlayOnce(audioName_Attack); }
void CreatureAudio::StartAudioPushedByWind() { PlayOnce(audioName_PushedByWind); }
