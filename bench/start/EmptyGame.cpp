// The smallest game: a window and its first frame.
#include "engine/core/Loop.h"
#include "engine/core/Memory.h"
#include "engine/render/Camera.h"
#include "engine/render/Window.h"

int main() {
    Memory::KeepPicturesApart();
    Loop loop;
    Window::Open({.title = "Empty", .paced = false});
    loop.Step(1 / 60.0f);
    return Graphics::Screenshot() ? 0 : 1;  // unseen windows are drawn only when somebody asks
}
