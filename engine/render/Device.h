#pragma once

#include <string>

#include "engine/core/Maths.h"

// An OpenGL context in SDL's window, hidden until a window is opened. Made when something is first drawn or
// read back; gone with the loop. What was made in an older one is gone too, and is made again on use.
class Device {
public:
    Device();
    ~Device();
    static Device& Get();
    static int Current() { return current; }  // a number for each context; 0: there is none

    void Show(const std::string& title, int width, int height, bool wholeScreen, bool paced);
    void Present();  // the screen's picture to the window
    Vector2 WindowPixels() const;
    Vector2 WindowPoints() const;

    void* window = nullptr;
    void* context = nullptr;
    bool hasDisplay = false;

private:
    static inline int current = 0, last = 0;
};
