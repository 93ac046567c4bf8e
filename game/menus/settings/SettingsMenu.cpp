/*
 * Keeps a working copy of the player's settings between the stored title data and the controls of
 * a menu. Once the data has loaded, UpdateSettingsMenu reads it into choices and sets the controls
 * from there. The controls' operations change only that copy, and SaveSettings writes all of it
 * back in one go. Which parts are visible depends on the platform.
 */
#include "game/menus/settings/SettingsMenu.h"

#include <algorithm>

#include "engine/core/Reflection.h"
#include "engine/services/Application.h"
#include "engine/ui/Dropdown.h"
#include "engine/ui/Image.h"
#include "engine/ui/Rectangle.h"
#include "engine/ui/Slider.h"
#include "engine/ui/Text.h"
#include "game/backend/PlayerTitleData.h"
#include "game/foundation/ChannelLogger.h"
#include "game/foundation/SceneParts.h"

REFLECT(SettingsMenu) {
    FIELD(pcExclusiveUI);
    FIELD(nonPCExclusiveUI);
    FIELD(contentRect);
    FIELD(musicVolumeSlider);
    FIELD(musicVolumeValueLabel);
    FIELD(musicMuteIcon);
    FIELD(sfxVolumeSlider);
    FIELD(sfxVolumeValueLabel);
    FIELD(sfxMuteIcon);
    FIELD(vfxVolumeSlider);
    FIELD(vfxVolumeValueLabel);
    FIELD(vfxMuteIcon);
    FIELD(muteButtonToggleImage);
    FIELD(notificationsButtonToggleImage);
    FIELD(muteOn);
    FIELD(muteOff);
    FIELD(notificationsOn);
    FIELD(notificationsOff);
    FIELD(screenModeDropdown);
    FIELD(resolutionSizeDropdown);
    FIELD(languageDropdown);
    FIELD(pcVersionLabel);
    FIELD(nonPCVersionLabel);
    OPERATION(SetMusicVolume);
    OPERATION(SetSFXVolume);
    OPERATION(SetVFXVolume);
    OPERATION(MuteAllToggle);
    OPERATION(NotificationsToggle);
    OPERATION(SetScreenMode);
    OPERATION(SetResolutionSize);
    OPERATION(SetLanguage);
    OPERATION(RestoreDefaultSettings);
    OPERATION(SaveSettings);
    OPERATION(Help);
    OPERATION(ReportBug);
    OPERATION(LinkFacebook);
    OPERATION(LinkGoogle);
    OPERATION(LinkSteam);
    OPERATION(Credits);
    OPERATION(HowToPlay);
    OPERATION(ClearData);
}

// Loading and saving both walk this table, so a number added here is read and written alike. The
// pointer to member tells which field of choices belongs to the key.
const std::pair<const char*, int SettingsMenu::Choices::*> SettingsMenu::NUMBERS[] = {
    {PlayerTitleData::PlayerTitleData_Key_MusicVolumeKey, &Choices::musicVolume},
    {PlayerTitleData::PlayerTitleData_Key_SFXVolumeKey, &Choices::sfxVolume},
    {PlayerTitleData::PlayerTitleData_Key_VFXVolumeKey, &Choices::vfxVolume},
    {PlayerTitleData::PlayerTitleData_Key_PCScreenModeIndexKey, &Choices::pcScreenModeIndex},
    {PlayerTitleData::PlayerTitleData_Key_PCResolutionIndexKey, &Choices::pcResolutionIndex},
    {PlayerTitleData::PlayerTitleData_Key_LanguageIndexKey, &Choices::languageIndex},
};
// Stands apart from NUMBERS because it is stored as the word True or False.
static constexpr const char* RECEIVE_SETTING = PlayerTitleData::PlayerTitleData_Key_ReceiveNotificationsKey;

void SettingsMenu::OnCreate() {
    // Whatever is neither Android nor iOS counts as a desktop and gets the taller content and the
    // PC parts.
    bool desktop = Application::Platform() != "Android" && Application::Platform() != "iOS";
    if (contentRect) contentRect->SetSize({contentRect->Width(), desktop ? 678.0f : 572.0f});
    for (auto& part : pcExclusiveUI) SetShown(part, desktop);
    for (auto& part : nonPCExclusiveUI) SetShown(part, !desktop);
    // The title data may arrive after the menu was created, so the controls are filled on its
    // signal; a change back to not loaded is ignored.
    PlayerTitleData::Instance().dataLoaded.Subscribe(this, [this](bool isLoaded) {
        if (isLoaded) UpdateSettingsMenu();
    });
}

void SettingsMenu::OnEnable() {
    // Puts the content back to its starting position, so that the menu does not reopen where it
    // was last scrolled to.
    if (contentRect) contentRect->SetAnchoredPosition({});
}

void SettingsMenu::UpdateSettingsMenu() {
    auto& store = PlayerTitleData::Instance();
    // Starting from the defaults means that a key which is missing or holds no number simply
    // leaves its default in place.
    choices = {};
    for (auto [key, field] : NUMBERS)
        if (auto number = ParseInteger(store.TryGetPlayerTitleData(key).value_or("")))
            choices.*field = int(std::clamp<long long>(*number, 0, 100));
    if (auto text = store.TryGetPlayerTitleData(RECEIVE_SETTING))
        choices.receiveNotifications = EqualsIgnoringCase(*text, "True");
    loaded = true;

    // The three sliders are required and used without a test; the dropdowns and version labels may
    // be missing from a layout.
    musicVolumeSlider->SetValue(float(choices.musicVolume));
    sfxVolumeSlider->SetValue(float(choices.sfxVolume));
    vfxVolumeSlider->SetValue(float(choices.vfxVolume));
    if (screenModeDropdown) screenModeDropdown->SetValue(choices.pcScreenModeIndex);
    if (resolutionSizeDropdown) resolutionSizeDropdown->SetValue(choices.pcResolutionIndex);
    if (languageDropdown) languageDropdown->SetValue(choices.languageIndex);
    ShowNotifications();
    for (auto& label : {pcVersionLabel, nonPCVersionLabel})
        if (label) label->text = Application::Version();
}

void SettingsMenu::SaveSettings() {
    // Until the stored values have been read, choices holds mere defaults, and saving them would
    // overwrite what the player had. RestoreDefaultSettings passes through here too.
    if (!loaded) return;
    TextMap values{{RECEIVE_SETTING, choices.receiveNotifications ? "True" : "False"}};
    for (auto [key, field] : NUMBERS) values[key] = std::to_string(choices.*field);
    PlayerTitleData::Instance().AddOrUpdatePlayerTitleData(values);
}

void SettingsMenu::RestoreDefaultSettings() {
    choices = {};
    SaveSettings();
}

int SettingsMenu::TakeVolume(const Slider& slider, const Ref<Text>& label, const Ref<SceneObject>& muteIcon) {
    // The cast drops the fraction, so 0.6 is shown and kept as 0. The mute icon goes by the slider
    // itself and stays hidden in that case.
    int volume = int(slider.Value());
    if (label) label->text = std::to_string(volume);
    SetShown(muteIcon, slider.Value() == 0);
    // The common button depends on all three sliders, so it is worked out anew whichever of them
    // has moved.
    if (muteButtonToggleImage) muteButtonToggleImage->sprite = AreAllMuted() ? muteOn : muteOff;
    return volume;
}

void SettingsMenu::SetMusicVolume() {
    choices.musicVolume = TakeVolume(*musicVolumeSlider, musicVolumeValueLabel, musicMuteIcon);
}

void SettingsMenu::SetSFXVolume() {
    choices.sfxVolume = TakeVolume(*sfxVolumeSlider, sfxVolumeValueLabel, sfxMuteIcon);
}

void SettingsMenu::SetVFXVolume() {
    choices.vfxVolume = TakeVolume(*vfxVolumeSlider, vfxVolumeValueLabel, vfxMuteIcon);
}

bool SettingsMenu::AreAllMuted() const {
    return musicVolumeSlider->Value() == 0 && sfxVolumeSlider->Value() == 0 && vfxVolumeSlider->Value() == 0;
}

void SettingsMenu::MuteAllToggle() {
    // Asked once before any slider moves; after the first one is raised the answer would change,
    // and the other two would be muted instead of restored.
    bool wereMuted = AreAllMuted();
    auto toggle = [wereMuted](Slider& slider, int now, int& last) {
        // Read before last is overwritten below. A channel with no earlier volume comes back at
        // UNMUTED_VOLUME, so that unmuting is always audible.
        int restored = last > 0 ? last : UNMUTED_VOLUME;
        slider.SetValue(wereMuted ? float(restored) : 0);
        last = now;
    };
    // With 70, 0 and 30, the first press remembers these and sets all sliders to 0; the next one
    // brings back 70, UNMUTED_VOLUME and 30. The present volume is passed by value, so moving the
    // slider cannot alter what is remembered.
    toggle(*musicVolumeSlider, choices.musicVolume, musicVolumeLast);
    toggle(*sfxVolumeSlider, choices.sfxVolume, sfxVolumeLast);
    toggle(*vfxVolumeSlider, choices.vfxVolume, vfxVolumeLast);
}

void SettingsMenu::NotificationsToggle() {
    // Changes the copy and the picture only; the stored value follows with SaveSettings.
    choices.receiveNotifications = !choices.receiveNotifications;
    ShowNotifications();
}

// Used after loading and after each toggle, so the picture follows choices in both cases. A layout
// without the image is passed over.
void SettingsMenu::ShowNotifications() {
    if (!notificationsButtonToggleImage) return;
    notificationsButtonToggleImage->sprite =
        choices.receiveNotifications ? notificationsOn : notificationsOff;
}

void SettingsMenu::SetScreenMode() {
    choices.pcScreenModeIndex = screenModeDropdown->Value();
    LogUnbound("Set Screen Mode called");
}

void SettingsMenu::SetResolutionSize() {
    choices.pcResolutionIndex = resolutionSizeDropdown->Value();
    LogUnbound("Set Resolution Size called");
}

void SettingsMenu::SetLanguage() {
    choices.languageIndex = languageDropdown->Value();
    LogUnbound("Set Language called");
}

void SettingsMenu::LogUnbound(std::string_view what) {
    ChannelLogger::LogChannel("info", LogSeverity::Message, "{0}. No logic yet implemented.", what);
}
