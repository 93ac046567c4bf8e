/*
 * Works out, applies and stores the pair of screen mode and resolution. Stored values count only
 * when this device's settings hold their key; otherwise the choice is windowed, at the listed size
 * whose width is closest to the present one.
 */
#include "game/menus/settings/ScreenChoice.h"

#include <algorithm>

#include "engine/data/Settings.h"
#include "engine/render/Graphics.h"
#include "engine/render/Window.h"
#include "game/backend/PlayerTitleData.h"

static constexpr const char* MODE_SETTING = PlayerTitleData::PlayerTitleData_Key_PCScreenModeIndexKey;
static constexpr const char* RESOLUTION_SETTING = PlayerTitleData::PlayerTitleData_Key_PCResolutionIndexKey;

static int NearestResolution() {
    auto all = Window::Resolutions();
    auto distance = [](Window::Resolution one) {
        return std::abs(float(one.width) - Graphics::ScreenSize().x);
    };
    // Only widths are compared, and the first of equals wins: on a screen 1900 wide, 1920 × 1080
    // (20 away) beats 1280 × 720 (620 away). An empty list gives 0, which Apply then refuses.
    return int(std::ranges::min_element(all, {}, distance) - all.begin());
}

// What the player chose on another device says nothing about this display.
static int ChosenOnThisDevice(const char* key, int otherwise) {
    return Settings::Has(key) ? PlayerTitleData::TryLoadSetting<int>(key).value_or(otherwise) : otherwise;
}

ScreenChoice ScreenChoice::Current() {
    return {ChosenOnThisDevice(MODE_SETTING, WINDOWED),
            ChosenOnThisDevice(RESOLUTION_SETTING, NearestResolution())};
}

void ScreenChoice::Restore() {
    if (Settings::Has(MODE_SETTING)) Current().Apply();
}

bool ScreenChoice::Apply() const {
    auto all = Window::Resolutions();
    if (resolutionIndex < 0 || resolutionIndex >= int(all.size())) return false;
    Window::SetResolution(all[size_t(resolutionIndex)], screenModeIndex == FULL_SCREEN);
    return true;
}

void ScreenChoice::Store() const {
    PlayerTitleData::SaveSetting(MODE_SETTING, std::to_string(screenModeIndex));
    PlayerTitleData::SaveSetting(RESOLUTION_SETTING, std::to_string(resolutionIndex), true);
}
