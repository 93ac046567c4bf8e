#pragma once

#include "engine/core/Component.h"

class Toggle;

// Two switches of a menu. One that is on mutes.
class SoundButtons : public Component {
public:
    Ref<Toggle> musicToggle, sfxToggle;

    void SetMusicVolume(float volume);
    void SetSFXVolume(int volume);
    void SetFromVolumeController();

    void OnCreate() override;
};
