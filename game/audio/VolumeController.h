#pragma once

#include <string_view>

#include "game/foundation/Singleton.h"

// The two volumes that the player chooses, from 0 to 1, kept in the settings of the device. It outlives
// scenes.
class VolumeController : public Singleton<VolumeController> {
public:
    static constexpr float defaultVolumeMusic = 1, defaultVolumeSFX = 1;

    Property<float> musicVolume{1}, sfxVolume{1};  // as last applied

    // Applied and stored; neither in a scene that has no music, or no sound controller.
    static void SetMusicVolume(float volume);
    static void SetSFXVolume(float volume);
    static void SetMusicVolume(std::string_view text);  // the default when it is no number
    static void SetSFXVolume(std::string_view text);

    static void SetVolume();         // both, as they are stored
    static void SetDefaultVolume();  // the same, whenever the player's data has loaded
    static float StoredMusicVolume();

    void SaveMusicSettings();
    void SaveSFXSettings();

    void OnStart() override { SetVolume(); }
    void OnDisable() override;

protected:
    void ClaimInstance() override;
};
