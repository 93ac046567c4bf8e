#pragma once

#include <string>
#include <vector>

// What the player looks at and touches. Without a display the same is drawn, and nobody sees it.
namespace Window {
struct Options {
    std::string title;
    int width = 1280, height = 720;  // in points; a fine display has more pixels
    bool wholeScreen = false;
    bool paced = true;  // each frame waits for its time; off when a script plays
};

// From the next frame on the loop hears the devices and draws on the screen. Raises an Error when nothing
// can be drawn here at all. Goes with the loop.
void Open(const Options& options);
bool IsOpen();
bool IsPaced();
bool HasDisplay();  // somebody can see it

// Frames a second at most, where no graphics chip keeps step with the display; 0: as many as the display
// shows.
void SetFrameLimit(int framesPerSecond);

struct Resolution {
    int width = 0, height = 0;

    auto operator<=>(const Resolution&) const = default;
};
std::vector<Resolution> Resolutions();  // that fit the display, the smallest first; never empty
// The window's size; on the whole screen, how many rows of pixels are drawn and stretched to fill it.
void SetResolution(Resolution resolution, bool wholeScreen);
}  // namespace Window
