#pragma once

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "engine/audio/Audio.h"
#include "engine/core/Component.h"
#include "game/audio/AudioConstants.h"

class Body;

// The voice of a creature or a critter: the name of its kind chooses its sounds. Moving and idling are held
// sounds, of which one plays at a time; all others play once.
class CreatureAudio : public Component {
public:
    std::string audioType;  // "BullyGoat"
    bool isCritter = false;

    virtual Ref<Body> CreatureRigidBody() const { return {}; }  // the held sounds go with it

    void SetupAudio();
    void StartAudioByReference(std::optional<AudioReference> reference);  // held, in place of the others
    void StartAudioByReference(const std::string& name);
    void StartAudioIdle();
    virtual void StartAudioMove();
    void StopAudioIdle(bool fadeout);
    virtual void StopMoveAudio(bool fadeout);
    void StopAllAudio(bool release, bool fadeout, const std::vector<AudioReference>& except = {});

    virtual void StartAudioOnAlert();  // then it moves
    virtual void StartAudioFlee();     // likewise
    virtual void StartAudioDeath();    // then it is silent
    virtual void StartAudioHit();
    virtual void StartAudioAttack();
    virtual void StartAudioPushedByWind();

    void OnCreate() override { SetupAudio(); }
    void OnDisable() override { StopAllAudio(false, false); }
    void OnDestroy() override { StopAllAudio(true, false); }

protected:
    void PlayOnce(AudioReference reference);

    AudioReference audioName_Move{}, audioName_Attack{}, audioName_Hit{}, audioName_Death{},
        audioName_OnAlert{}, audioName_Flee{}, audioName_Idle{}, audioName_PushedByWind{};
    std::map<AudioReference, EventInstance> audioInstances;

private:
    void StopHeld(AudioReference reference, bool fadeout, const char* caller);
};
