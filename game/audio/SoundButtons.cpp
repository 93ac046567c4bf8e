/*
 * Ties two mute switches to the volumes in both directions: a switch sets 0 or 1, and a changed
 * volume sets the switches.
 */
#include "game/audio/SoundButtons.h"

#include "engine/ui/Toggle.h"
#include "game/audio/VolumeController.h"

REFLECT(SoundButtons) {
    FIELD(musicToggle);
    FIELD(sfxToggle);
}

void SoundButtons::OnCreate() {
    musicToggle->changed.AddListener(this, [this](bool muted) { SetMusicVolume(muted ? 0 : 1); });
    sfxToggle->changed.AddListener(this, [this](bool muted) { SetSFXVolume(muted ? 0 : 1); });
    // Without a VolumeController the switches still act on the sound, but do not follow changes
    // made elsewhere.
    auto volumes = VolumeController::Instance();
    if (!volumes) return;
    volumes->musicVolume.Subscribe(this, [this](float) { SetFromVolumeController(); });
    volumes->sfxVolume.Subscribe(this, [this](float) { SetFromVolumeController(); });
}

void SoundButtons::SetMusicVolume(float volume) { VolumeController::SetMusicVolume(volume); }
void SoundButtons::SetSFXVolume(int volume) { VolumeController::SetSFXVolume(float(volume)); }

// Silently, or a slider that leaves 0 would jump to full volume.
void SoundButtons::SetFromVolumeController() {
    auto volumes = VolumeController::Instance();
    if (!volumes) return;
    // Any volume above 0 shows as not muted: at 0.3 the switch is off and the volume stays 0.3.
    musicToggle->SetOnSilently(volumes->musicVolume <= 0);
    sfxToggle->SetOnSilently(volumes->sfxVolume <= 0);
}
