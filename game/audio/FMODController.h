#pragma once

#include <string>

#include "game/audio/AudioConstants.h"
#include "game/foundation/Singleton.h"

// Plays the game's sounds. A scene without one is silent.
class FMODController : public WaitForSingleton<FMODController> {
public:
    using EventInstance = int;  // 0: none

    virtual void PlayFromAudioReference(AudioConstants::AudioReference reference) = 0;
    virtual EventInstance AddEventInstanceFromReference(AudioConstants::AudioReference reference) = 0;
    virtual bool Play(EventInstance instance, const std::string& parameter, float value) = 0;
    virtual bool IsPlaying(EventInstance instance) const = 0;
    virtual void Stop(EventInstance instance, bool release, float fadeTime) = 0;
};
