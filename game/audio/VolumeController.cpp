/*
 * Carries the two volumes between the settings and whatever plays. A stored text is parsed,
 * applied to the MusicController or FMODController, noted in the property that menus subscribe to,
 * and written back. This happens when the instance is claimed, at its start and when the player's
 * data has loaded.
 */
#include "game/audio/VolumeController.h"

#include "game/audio/FMODController.h"
#include "game/audio/MusicController.h"
#include "game/backend/PlayerTitleData.h"
#include "game/playerdata/PlayerData.h"

REFLECT(VolumeController) {}

static constexpr const char* MUSIC_KEY = PlayerTitleData::PlayerTitleData_Key_MusicVolumeKey;
static constexpr const char* SFX_KEY = PlayerTitleData::PlayerTitleData_Key_SFXVolumeKey;

static float ParseVolume(std::string_view text, float otherwise) {
    // Commas are dropped, not read as decimal points: "0,5" turns into "05" and is clamped to 1.
    // Stored texts therefore need a point.
    auto number = ParseNumber(Replace(std::string(text), ",", ""));
    return number && std::isfinite(*number) ? Clamp01(float(*number)) : otherwise;
}

static std::string StoredVolumeText(const char* key) {
    return PlayerTitleData::TryLoadSetting(key).value_or("");
}

// "00.50", whatever the device's language.
static void StoreVolume(const char* key, float volume) {
    // 0.257 becomes 26 and then "00.26"; 1 becomes 100 and then "01.00". Putting single digits
    // together keeps the language's decimal sign out.
    long hundredths = std::lround(volume * 100);
    auto text = Format("0{0}.{1}{2}", hundredths / 100, hundredths / 10 % 10, hundredths % 10);
    PlayerTitleData::SaveSetting(key, text, true);
}

static void SetVolumeWhenLoaded(Owner owner) {
    if (!PlayerData::Exists()) return;
    PlayerTitleData::Instance().dataLoaded.Subscribe(owner, [](bool loaded) {
        // dataLoaded also turns false, when another account's game is about to come; there is
        // nothing to apply then.
        if (loaded) VolumeController::SetVolume();
    });
}

void VolumeController::ClaimInstance() {
    Singleton::ClaimInstance();
    // A second copy ends here, so it neither outlives its scene nor subscribes.
    if (Instance().Get() != this) return;
    object.KeepAcrossScenes();
    SetVolumeWhenLoaded(this);
    SetVolume();
}

// A second copy, and a volume that could not be applied here, know nothing of what the player chose.
void VolumeController::OnDisable() {
    if (Instance().Get() != this) return;
    if (MusicController::Instance()) SaveMusicSettings();
    if (FMODController::Instance()) SaveSFXSettings();
}

void VolumeController::SetMusicVolume(float volume) {
    auto music = MusicController::Instance();
    if (!music) return;
    music->SetVolume(volume);
    // Without an instance the volume is heard but not stored.
    auto self = Instance();
    if (!self) return;
    // Set before saving, since SaveMusicSettings writes the property and not the argument.
    self->musicVolume = Clamp01(volume);
    self->SaveMusicSettings();
}

void VolumeController::SetSFXVolume(float volume) {
    auto sounds = FMODController::Instance();
    if (!sounds) return;
    sounds->SetVolume(volume);
    auto self = Instance();
    if (!self) return;
    self->sfxVolume = Clamp01(volume);
    self->SaveSFXSettings();
}

void VolumeController::SetMusicVolume(std::string_view text) {
    SetMusicVolume(ParseVolume(text, defaultVolumeMusic));
}

void VolumeController::SetSFXVolume(std::string_view text) {
    SetSFXVolume(ParseVolume(text, defaultVolumeSFX));
}

void VolumeController::SetVolume() {
    // Applying also stores, so a setting that is no number is replaced by the default once there
    // is music to apply it to.
    SetMusicVolume(StoredVolumeText(MUSIC_KEY));
    SetSFXVolume(StoredVolumeText(SFX_KEY));
}

// Changes no volume by itself: it only subscribes, on behalf of the sound controller.
void VolumeController::SetDefaultVolume() { SetVolumeWhenLoaded(FMODController::Instance()); }

float VolumeController::StoredMusicVolume() {
    return ParseVolume(StoredVolumeText(MUSIC_KEY), defaultVolumeMusic);
}

void VolumeController::SaveMusicSettings() { StoreVolume(MUSIC_KEY, musicVolume); }
void VolumeController::SaveSFXSettings() { StoreVolume(SFX_KEY, sfxVolume); }
