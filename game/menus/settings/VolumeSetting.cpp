/*
 * Ties a slider, a percent label and a mute button to the stored volume of one audio channel.
 * OnStart only connects the controls; Init has to be called from outside to load and show the
 * volume. After that, dragging and muting both go through the slider into OnVolumeChanged, the one
 * place that applies and stores a volume.
 */
#include "game/menus/settings/VolumeSetting.h"

#include <cmath>
#include <map>

#include "engine/core/Reflection.h"
#include "engine/ui/Button.h"
#include "engine/ui/Slider.h"
#include "engine/ui/Text.h"
#include "game/audio/FMODController.h"
#include "game/audio/VolumeController.h"
#include "game/backend/PlayerTitleData.h"

REFLECT(VolumeSetting) {
    FIELD(channel);
    FIELD(slider);
    FIELD(percent);
    FIELD(muteButton);
    FIELD(muteMark);
}

namespace {
struct Channel {
    const char* key;  // of the setting
    void (*apply)(float volume);
};

// A channel without a row makes at() throw, so a new one needs its row before any slider uses it.
const Channel& ChannelOf(SettingsDialog::AudioChannel channel) {
    using enum SettingsDialog::AudioChannel;
    static const std::map<SettingsDialog::AudioChannel, Channel> CHANNELS = {
        {SFX, {PlayerTitleData::PlayerTitleData_Key_SFXVolumeKey, VolumeController::SetSFXVolume}},
        {Music, {PlayerTitleData::PlayerTitleData_Key_MusicVolumeKey, VolumeController::SetMusicVolume}},
    };
    return CHANNELS.at(channel);
}

float LoadVolume(const char* key) {
    float volume = PlayerTitleData::TryLoadSetting<float>(key).value_or(1);
    // NaN would slip through a clamp, so it is caught first and gives full volume, as does a
    // setting that is missing. A stored 1.7 becomes 1.
    return std::isfinite(volume) ? Clamp01(volume) : 1;
}

// As loud as music of that volume, however loud the effects are. Muted effects stay silent.
void PlayClickAt(float volume) {
    auto sounds = FMODController::Instance();
    EventInstance click;
    // This also keeps the division below from dividing by zero.
    if (!sounds || sounds->Volume() <= 0) return;
    if (!sounds->PlayFromAudioReference(AudioReference::Confirmation, click)) return;
    // With effects at 0.5 and a volume of 0.25 the click gets 0.5, and 0.5 of 0.5 is 0.25 again.
    click.SetVolume(volume / sounds->Volume());
    click.Release();
}
}  // namespace

void VolumeSetting::OnStart() {
    slider->changed.Subscribe(this, [this] { OnVolumeChanged(); });
    slider->released.Subscribe(this, [this] { OnSliderPointerUp(); });
    muteButton->clicked.Subscribe(this, [this] { Mute(); });
}

void VolumeSetting::Init() {
    volume = LoadVolume(ChannelOf(channel).key);
    // Silently, or loading would apply and store the volume once more.
    slider->SetValueSilently(volume);
    Show();
}

void VolumeSetting::Show() {
    percent->text = std::to_string(std::lround(volume * 100));
    muteMark->SetActive(volume <= 0);
}

void VolumeSetting::OnVolumeChanged() {
    // Whole percents are what the label shows and what is there at the next start.
    volume = std::round(slider->Value() * 100) / 100;
    ChannelOf(channel).apply(volume);
    PlayerTitleData::SaveSetting(ChannelOf(channel).key, Format("{0}", volume), true);
    Show();
    PlaySoundAt(AudioReference::UI_Slider, &object);
}

void VolumeSetting::Mute() {
    // The exchange must come before the slider moves, as that changes volume. Muting at 0.6 keeps
    // 0.6 and sets 0; the next press takes the 0.6 back out and sets it.
    float before = std::exchange(volumeBefore, volume);
    slider->SetValue(volume > 0 ? 0 : before);
    OnSliderPointerUp();
}

void VolumeSetting::OnSliderPointerUp() { PlayClickAt(volume); }
