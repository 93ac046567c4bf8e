/*
 * Opens an SDL window with an OpenGL ES 3 context and brings finished pictures to it. The
 * constructor tries a hidden window and falls back on SDL's offscreen driver; Show and Resize set
 * its size, and Present reveals it with the first picture. With a graphics chip Present swaps at
 * once. Without one it leaves a fence in unseen, and a later Reveal makes the swap once the
 * painting is done. The edition in shown tells what the window holds, so that an unchanged picture
 * costs no copy.
 */
#include "engine/render/Device.h"

#include <SDL.h>

#include <utility>

#include "engine/core/Error.h"
#include "engine/core/Loop.h"
#include "engine/render/GraphicsSide.h"

static constexpr int SMALLEST_SIDE = 320;  // points; in less nothing can be read

static SDL_Window* OpenHidden() {
    if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0) return nullptr;
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);
    SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, 24);
    SDL_GL_SetAttribute(SDL_GL_STENCIL_SIZE, 8);
    auto* window = SDL_CreateWindow(
        "", SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, 64, 64,
        SDL_WINDOW_OPENGL | SDL_WINDOW_HIDDEN | SDL_WINDOW_ALLOW_HIGHDPI | SDL_WINDOW_RESIZABLE);
    if (!window) SDL_QuitSubSystem(SDL_INIT_VIDEO);
    return window;
}

static bool DrawsOnAChip() {
    auto* name = reinterpret_cast<const char*>(glGetString(GL_RENDERER));
    std::string_view driver = name ? name : "";
    for (const char* software : {"llvmpipe", "softpipe", "SwiftShader", "Software"})
        if (driver.find(software) != driver.npos) return false;
    return true;
}

Device::Device() {
    window = OpenHidden();
    if (!window) {
        // The environment, because SDL forgets its own hints whenever it is shut down.
        SDL_setenv("SDL_VIDEODRIVER", "offscreen", 1);
        window = OpenHidden();
    }
    if (window) context = SDL_GL_CreateContext(static_cast<SDL_Window*>(window));
    if (!context) {
        // Taken before the clean-up, whose own SDL calls could replace the message.
        std::string reason = SDL_GetError();
        if (window) {
            SDL_DestroyWindow(static_cast<SDL_Window*>(window));
            SDL_QuitSubSystem(SDL_INIT_VIDEO);
        }
        throw Error("nothing can be drawn here: " + reason);
    }
    hasDisplay = std::string_view(SDL_GetCurrentVideoDriver()) != "offscreen";
    hasGraphicsChip = DrawsOnAChip();
    SDL_GL_SetSwapInterval(0);
    // The number grows with each context, so names kept from an earlier one do not pass for living
    // ones.
    current = ++last;
}

Device::~Device() {
    // First, so that what outlives the context finds its names dead and does not call OpenGL to
    // delete them.
    current = 0;
    SDL_GL_DeleteContext(context);
    SDL_DestroyWindow(static_cast<SDL_Window*>(window));
    SDL_QuitSubSystem(SDL_INIT_VIDEO);
}

Device& Device::Get() { return Loop::Get().Part<Device>(); }

void Device::Show(const std::string& title, int width, int height, bool wholeScreen, bool paced) {
    SDL_SetWindowTitle(static_cast<SDL_Window*>(window), title.c_str());
    Resize(width, height, wholeScreen);
    // Takes back the limit that Resize sets for a whole screen, so that after Show the picture has
    // as many rows as the window.
    mostRows = 0;
    SDL_SetWindowMinimumSize(static_cast<SDL_Window*>(window), std::min(width, SMALLEST_SIDE),
                             std::min(height, SMALLEST_SIDE));
    SDL_GL_SetSwapInterval(paced && hasDisplay && hasGraphicsChip ? 1 : 0);
}

void Device::Resize(int width, int height, bool wholeScreen) {
    auto* own = static_cast<SDL_Window*>(window);
    // Asked before the window changes, so that it stays on the display it is on.
    int middle = int(SDL_WINDOWPOS_CENTERED_DISPLAY(Display()));
    SDL_SetWindowFullscreen(own, wholeScreen ? SDL_WINDOW_FULLSCREEN_DESKTOP : 0);
    if (!wholeScreen) SDL_RestoreWindow(own);  // a maximised one would keep its size, and SDL not notice
    SDL_SetWindowSize(own, width, height);
    SDL_SetWindowPosition(own, middle, middle);
    mostRows = wholeScreen ? height : 0;
    WindowWasWiped();
}

int Device::Display() const {
    return std::max(SDL_GetWindowDisplayIndex(static_cast<SDL_Window*>(window)), 0);
}

int Device::RefreshRate() const {
    SDL_DisplayMode mode{};
    SDL_GetDesktopDisplayMode(Display(), &mode);
    return mode.refresh_rate > 0 ? mode.refresh_rate : 60;
}

Vector2 Device::ScreenPixels() const {
    Vector2 pixels = WindowPixels();
    if (!mostRows || pixels.y <= float(mostRows)) return pixels;
    // The width shrinks in step, to keep the window's shape: 2560 by 1440 with 720 rows at most
    // gives 1280 by 720.
    return {std::round(pixels.x * float(mostRows) / pixels.y), float(mostRows)};
}

Vector2 Device::WindowPixels() const {
    int width = 0, height = 0;
    SDL_GL_GetDrawableSize(static_cast<SDL_Window*>(window), &width, &height);
    return {float(width), float(height)};
}

Vector2 Device::WindowPoints() const {
    int width = 0, height = 0;
    SDL_GetWindowSize(static_cast<SDL_Window*>(window), &width, &height);
    return {float(width), float(height)};
}

// Without a graphics chip smooth edges would double a frame's cost, and copying it to the window adds a
// fifth.
RenderTexture::Surface Device::SurfaceFor(Vector2 screenPixels) const {
    if (hasGraphicsChip) return RenderTexture::Surface::Smooth;
    bool fillsWindow = hasDisplay && screenPixels == WindowPixels();
    return fillsWindow ? RenderTexture::Surface::Window : RenderTexture::Surface::Plain;
}

void Device::Present(RenderTexture& screen) {
    // The picture before this one must be swapped out first, as painting may go straight into the
    // window's back buffer.
    Reveal();
    bool isNew = screen.Paint();
    // An empty shown equals no edition, so a wiped window is filled again even when the picture is
    // an old one.
    if (!isNew && shown == screen.CatchUp()) return;
    bool isOnWindow = screen.surface == RenderTexture::Surface::Window;
    bool isFirst = !std::exchange(hasAppeared, true);
    auto* own = static_cast<SDL_Window*>(window);
    if (isFirst) {
        glFinish();  // the first picture takes its time
        SDL_ShowWindow(own);
    }
    // Only by this does the driver learn the window's size.
    if (isFirst || (isOnWindow && !shown)) SDL_GL_SwapWindow(own);
    // A swap leaves the back buffer undefined, so what was painted into it before the swap above
    // has to be painted again.
    if (!isOnWindow)
        CopyToWindow(screen);
    else if (!shown)
        screen.PaintAgain();
    shown = screen.CatchUp();
    if (hasGraphicsChip) return SDL_GL_SwapWindow(own);
    unseen = glFenceSync(GL_SYNC_GPU_COMMANDS_COMPLETE, 0);
    glFlush();
}

void Device::Reveal(std::chrono::nanoseconds patience) {
    if (!unseen) return;
    auto painted = static_cast<GLsync>(unseen);
    // When patience runs out the fence stays, and a later call goes on waiting; a patience of 0
    // merely asks.
    if (glClientWaitSync(painted, 0, GLuint64(patience.count())) == GL_TIMEOUT_EXPIRED) return;
    glDeleteSync(painted);
    unseen = nullptr;
    SDL_GL_SwapWindow(static_cast<SDL_Window*>(window));
}

void Device::CopyToWindow(const RenderTexture& screen) {
    int width = screen.Width(), height = screen.Height();
    Vector2 pixels = WindowPixels();
    glBindFramebuffer(GL_READ_FRAMEBUFFER, screen.Frame());
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, 0);
    glBlitFramebuffer(0, 0, width, height, 0, 0, int(pixels.x), int(pixels.y), GL_COLOR_BUFFER_BIT,
                      GL_LINEAR);
}
