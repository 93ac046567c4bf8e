#pragma once

#include <chrono>
#include <optional>
#include <string>

#include "engine/core/Maths.h"
#include "engine/render/Texture.h"

// An OpenGL context in SDL's window, hidden until it has a picture to show. Made when something is first
// drawn or read back; gone with the loop. What was made in an older one is gone too, and is made again on
// use.
class Device {
public:
    Device();
    ~Device();
    static Device& Get();
    static int Current() { return current; }  // a number for each context; 0: there is none

    void Show(const std::string& title, int width, int height, bool wholeScreen, bool paced);
    void Resize(int width, int height, bool wholeScreen);
    // To the window, unless that shows this picture already. Without a graphics chip the driver's threads are
    // still painting it then, and the game may begin its next frame: it is seen once it is revealed.
    void Present(RenderTexture& screen);
    void Reveal(std::chrono::nanoseconds patience = std::chrono::hours(1));
    void WindowWasWiped() { shown.reset(); }
    int Display() const;  // that the window is on
    int RefreshRate() const;
    Vector2 ScreenPixels() const;  // how many are drawn to fill the window
    RenderTexture::Surface SurfaceFor(Vector2 screenPixels) const;
    Vector2 WindowPixels() const;
    Vector2 WindowPoints() const;

    void* window = nullptr;
    void* context = nullptr;
    bool hasDisplay = false;
    bool hasGraphicsChip = false;

private:
    void CopyToWindow(const RenderTexture& screen);

    std::optional<Texture::Edition> shown;  // none: the window may have lost it
    void* unseen = nullptr;                 // the driver's sign that the picture behind the window is painted
    bool hasAppeared = false;
    int mostRows = 0;  // 0: as many as the window has
    static inline int current = 0, last = 0;
};
