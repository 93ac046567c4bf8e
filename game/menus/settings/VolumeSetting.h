#pragma once

#include "game/menus/settings/SettingsDialog.h"

class Slider;

// How loud one channel is: a slider with its percents, and a button that mutes it. Every change takes effect
// and is stored at once. For a further channel, see the table in VolumeSetting.cpp.
class VolumeSetting : public Component {
public:
    SettingsDialog::AudioChannel channel = SettingsDialog::AudioChannel::SFX;
    Ref<Slider> slider;
    Ref<Text> percent;
    Ref<Button> muteButton;
    Ref<SceneObject> muteMark;

    void Init();               // shows what is stored
    void Mute();               // and back
    void OnSliderPointerUp();  // lets the player hear how loud it is now

    void OnStart() override;

private:
    void OnVolumeChanged();
    void Show();

    float volume = 1;
    float volumeBefore = 1;  // the mute button was last pressed
};
