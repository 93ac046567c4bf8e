/*
 * Declares a settings screen that gathers the player's choices in one private struct and stores
 * them when the screen is switched off. Sliders, toggles and dropdowns each have a handler here,
 * while the buttons for help, links, credits and the like only write a line to the log.
 */
#pragma once

#include <memory>
#include <string_view>
#include <vector>

#include "engine/core/Component.h"

class Dropdown;
class Image;
class Rectangle;
class Slider;
class Sprite;
class Text;

// A plainer settings screen that only records its choices with the player's data, volumes from 0 to 100.
// The one through which they take effect is SettingsDialog.
class SettingsMenu : public Component {
public:
    std::vector<Ref<SceneObject>> pcExclusiveUI, nonPCExclusiveUI;
    Ref<Rectangle> contentRect;
    Ref<Slider> musicVolumeSlider, sfxVolumeSlider, vfxVolumeSlider;
    Ref<Text> musicVolumeValueLabel, sfxVolumeValueLabel, vfxVolumeValueLabel;
    Ref<SceneObject> musicMuteIcon, sfxMuteIcon, vfxMuteIcon;
    Ref<Image> muteButtonToggleImage, notificationsButtonToggleImage;
    std::shared_ptr<Sprite> muteOn, muteOff, notificationsOn, notificationsOff;
    Ref<Dropdown> screenModeDropdown, resolutionSizeDropdown, languageDropdown;
    Ref<Text> pcVersionLabel, nonPCVersionLabel;

    void SetMusicVolume();
    void SetSFXVolume();
    void SetVFXVolume();
    void MuteAllToggle();
    void NotificationsToggle();
    void SetScreenMode();
    void SetResolutionSize();
    void SetLanguage();
    void RestoreDefaultSettings();  // stores them; the controls stay as they are
    void SaveSettings();            // not before the stored ones were read

    void Help() { LogUnbound("Help pressed"); }
    void ReportBug() { LogUnbound("Report Bug pressed"); }
    void LinkFacebook() { LogUnbound("Link Facebook Pressed"); }
    void LinkGoogle() { LogUnbound("Link Google Pressed"); }
    void LinkSteam() { LogUnbound("Link Steam Pressed"); }
    void Credits() { LogUnbound("Credits pressed"); }
    void HowToPlay() { LogUnbound("How To Play pressed"); }
    void ClearData() { LogUnbound("Clear Data pressed"); }

    void OnCreate() override;
    void OnEnable() override;
    // Switching the screen off is what stores the choices, so one that closes before its settings
    // were read must not write the defaults below over them.
    void OnDisable() override { SaveSettings(); }

private:
    // The initial values are the default settings: a fresh Choices{} has all volumes at 75, every
    // index at 0 and notifications on.
    struct Choices {
        int musicVolume = 75, sfxVolume = 75, vfxVolume = 75;
        int languageIndex = 0, pcScreenModeIndex = 0, pcResolutionIndex = 0;
        bool receiveNotifications = true;
    };
    static constexpr int UNMUTED_VOLUME = 50;  // for a slider that was silent before
    // Pairs a name with the member it belongs to, six entries for the six int members. The bool
    // cannot be in it, as a pointer to an int member cannot point to it, and needs handling of its
    // own.
    static const std::pair<const char*, int Choices::*> NUMBERS[6];

    static void LogUnbound(std::string_view what);
    void UpdateSettingsMenu();
    int TakeVolume(const Slider& slider, const Ref<Text>& label, const Ref<SceneObject>& muteIcon);
    bool AreAllMuted() const;
    void ShowNotifications();

    Choices choices;
    // Kept outside Choices, so NUMBERS cannot reach them and they last no longer than this
    // component.
    int musicVolumeLast = UNMUTED_VOLUME, sfxVolumeLast = UNMUTED_VOLUME, vfxVolumeLast = UNMUTED_VOLUME;
    bool loaded = false;
};
