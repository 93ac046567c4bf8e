#pragma once

#include <string>

// What the player looks at and touches. Without a display the same is drawn, and nobody sees it.
namespace Window {
struct Options {
    std::string title;
    int width = 1280, height = 720;  // in points; a fine display has more pixels
    bool wholeScreen = false;
    bool paced = true;  // each frame waits for the display; off when a script plays
};

// From the next frame on the loop hears the devices and draws on the screen. Raises an Error when nothing
// can be drawn here at all. Goes with the loop.
void Open(const Options& options);
bool IsOpen();
bool HasDisplay();  // somebody can see it
}  // namespace Window
