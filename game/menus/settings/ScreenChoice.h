#pragma once

// Whether the game fills the screen, and at which size. It is kept from one start to the next.
struct ScreenChoice {
    static constexpr int FULL_SCREEN = 0, WINDOWED = 1;

    int screenModeIndex = WINDOWED;
    int resolutionIndex = 0;  // into Window::Resolutions

    static ScreenChoice Current();  // as stored; else a window of about the present size
    static void Restore();          // nothing when the player never chose

    bool Apply() const;  // false for a resolution that this display does not have
    void Store() const;
};
