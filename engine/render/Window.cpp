/*
 * Opens the window and carries what SDL reports into the engine. Open shows the device, notes the
 * state in the Stage and hooks Ears into the loop's input phase. There Listen empties SDL's queue:
 * Hear turns presses, movement and text into happenings for Input, and passes quitting, focus and
 * pausing on to the loop and its components. Afterwards the Stage gets the current screen size, by
 * which places are scaled. Places are handed on in pixels, counted from the lower left.
 */
#include "engine/render/Window.h"

#include <SDL.h>
#include <signal.h>

#include <set>

#include "engine/core/Component.h"
#include "engine/core/Loop.h"
#include "engine/data/Files.h"
#include "engine/input/Input.h"
#include "engine/render/Device.h"
#include "engine/render/FramePacer.h"
#include "engine/render/Stage.h"

namespace {
using Input::Happening;

// Hears the devices and tells the input and the application.
class Ears {
public:
    Ears() {
        SDL_InitSubSystem(SDL_INIT_GAMECONTROLLER);
        SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");  // a finger is no mouse
        SDL_SetHint(SDL_HINT_MOUSE_TOUCH_EVENTS, "0");
        // Closing the terminal ends the game as SIGTERM does, unless it was started to outlive that.
        if (signal(SIGHUP, [](int) { raise(SIGTERM); }) == SIG_IGN) signal(SIGHUP, SIG_IGN);
    }
    ~Ears() {
        // The pads are closed while the subsystem that owns them still runs.
        for (auto* pad : pads) SDL_GameControllerClose(pad);
        SDL_QuitSubSystem(SDL_INIT_GAMECONTROLLER);
    }

    void Listen() {
        // Takes all that has piled up since the last turn, in order.
        for (SDL_Event event; SDL_PollEvent(&event);) Hear(event);
        // SDL is called just when the wish and its state differ, not on every turn. The wish is
        // read after the events.
        if (SDL_IsTextInputActive() != SDL_bool(Input::TextWanted()))
            Input::TextWanted() ? SDL_StartTextInput() : SDL_StopTextInput();
        Stage& stage = Stage::Get();
        // Asked anew each turn, which is how a resized window reaches the Stage. Without a display
        // the size stays as Open or SetResolution set it.
        if (Device::Get().hasDisplay) stage.screenSize = Device::Get().ScreenPixels();
    }

private:
    void Hear(const SDL_Event& event) {
        switch (event.type) {
            case SDL_QUIT: return Loop::Get().Quit();
            case SDL_WINDOWEVENT:
                Device::Get().WindowWasWiped();  // uncovered or resized, perhaps
                return HearWindow(event.window.event);
            case SDL_APP_WILLENTERBACKGROUND: return TellPause(true);
            case SDL_APP_DIDENTERFOREGROUND: return TellPause(false);

            case SDL_MOUSEBUTTONDOWN:
            case SDL_MOUSEBUTTONUP:
                // The left button acts as a finger, the others as keys. SDL numbers left, middle
                // and right 1, 2 and 3, so the comparison below leaves out the side buttons.
                if (event.button.button == SDL_BUTTON_LEFT)
                    MouseButton(event.type == SDL_MOUSEBUTTONDOWN,
                                FromPoints(event.button.x, event.button.y));
                else if (event.button.button <= SDL_BUTTON_RIGHT)
                    Input::Feed(
                        {.kind = event.type == SDL_MOUSEBUTTONDOWN ? Happening::KeyDown : Happening::KeyUp,
                         .name = event.button.button == SDL_BUTTON_RIGHT ? "Mouse Right" : "Mouse Middle"});
                return;
            // Sent with or without a button held, so a hovering mouse moves the pointer too.
            case SDL_MOUSEMOTION:
                return Point(Happening::TouchMove, Input::MOUSE_FINGER,
                             FromPoints(event.motion.x, event.motion.y));
            case SDL_FINGERDOWN: return Finger(Happening::TouchDown, event.tfinger);
            case SDL_FINGERMOTION: return Finger(Happening::TouchMove, event.tfinger);
            case SDL_FINGERUP: return Finger(Happening::TouchUp, event.tfinger);
            case SDL_MOUSEWHEEL:
                // The precise amount keeps the fractions that smooth wheels and touchpads give.
                return Input::Feed({.kind = Happening::Wheel, .amount = event.wheel.preciseY});

            case SDL_KEYDOWN:
            case SDL_KEYUP:
                // The name follows the keyboard layout, not the key's position. SDL repeats the
                // press while a key is held, and the repeats are fed as well.
                return Input::Feed({.kind = event.type == SDL_KEYDOWN ? Happening::KeyDown : Happening::KeyUp,
                                    .name = SDL_GetKeyName(event.key.keysym.sym)});
            case SDL_TEXTINPUT: return Input::Feed({.kind = Happening::Text, .name = event.text.text});

            case SDL_CONTROLLERDEVICEADDED:
                // On arrival "which" is an index among the devices; on removal it is the
                // instance's id, which is what Forget looks up. Pads already plugged in at the
                // start are announced this way too.
                if (auto* pad = SDL_GameControllerOpen(event.cdevice.which)) pads.push_back(pad);
                return;
            case SDL_CONTROLLERDEVICEREMOVED: return Forget(event.cdevice.which);
            case SDL_CONTROLLERBUTTONDOWN:
            case SDL_CONTROLLERBUTTONUP: return PadButton(event.cbutton);
            case SDL_CONTROLLERAXISMOTION: return PadAxis(event.caxis);
        }
    }

    // A minimised window isn't told when the button is let go, and SDL then keeps the next press to itself.
    void MouseButton(bool down, Vector2 place) {
        // After such a lost press the release comes alone. A touch is begun at the same place
        // first, so the input still hears a whole click.
        if (!down && !mouseIsDown) Point(Happening::TouchDown, Input::MOUSE_FINGER, place);
        Point(down ? Happening::TouchDown : Happening::TouchUp, Input::MOUSE_FINGER, place);
        mouseIsDown = down;
    }
    void HearWindow(uint8_t what) {
        // The event has no place of its own, so the last known one is used. Going through
        // MouseButton also clears mouseIsDown, on which the repair of the next click depends.
        if (what == SDL_WINDOWEVENT_MINIMIZED && mouseIsDown) MouseButton(false, Input::PointerPosition());
        if (what != SDL_WINDOWEVENT_FOCUS_GAINED && what != SDL_WINDOWEVENT_FOCUS_LOST) return;
        bool focused = what == SDL_WINDOWEVENT_FOCUS_GAINED;
        Loop::Get().ForEachComponent(
            [focused](Component& component) { component.OnApplicationFocus(focused); });
    }
    static void TellPause(bool paused) {
        Loop::Get().ForEachComponent(
            [paused](Component& component) { component.OnApplicationPause(paused); });
        // Waits after the components were told, so that what they save in OnApplicationPause is
        // waited for too.
        if (paused) Files::WaitForSaves();  // the system may end a paused program without a word
    }

    static void Point(Happening::Kind kind, int finger, Vector2 place) {
        Input::Feed({.kind = kind, .finger = finger, .position = place});
    }
    // SDL counts from the upper left, the mouse in points and fingers from 0 to 1.
    static Vector2 FromPoints(int x, int y) {
        // Points and pixels differ on dense displays. With 800 by 600 points on 1600 by 1200
        // pixels, the point 200, 150 becomes 400, 900.
        Vector2 pixels = Stage::Get().screenSize, points = Device::Get().WindowPoints();
        return {float(x) / points.x * pixels.x, (1 - float(y) / points.y) * pixels.y};
    }
    // A finger keeps its number from touch to release. If ids 71 and 90 hold 0 and 1 and 71 lifts,
    // the next finger down gets 0 while 90 stays 1.
    void Finger(Happening::Kind kind, const SDL_TouchFingerEvent& event) {
        // SDL's numbers may be any; ours are the lowest free ones.
        size_t finger = 0;
        while (finger < fingers.size() && fingers[finger] != event.fingerId) finger++;
        if (finger == fingers.size()) {
            // A finger that was never seen to come down is ignored when it moves or lifts.
            if (kind != Happening::TouchDown) return;
            // The first free place is taken, and the list grows when there is none. It never
            // shrinks, since that could renumber fingers still down.
            for (finger = 0; finger < fingers.size() && fingers[finger] != NOBODY;) finger++;
            if (finger == fingers.size()) fingers.push_back(NOBODY);
        }
        // A release frees the place at once; the number itself is still good for the report below.
        fingers[finger] = kind == Happening::TouchUp ? NOBODY : event.fingerId;
        Point(kind, int(finger), Vector2{event.x, 1 - event.y} * Stage::Get().screenSize);
    }

    static void PadButton(const SDL_ControllerButtonEvent& event) {
        // In the order of SDL's own button numbers, which index it directly. Buttons beyond these,
        // such as paddles, are dropped below.
        constexpr const char* NAMES[] = {"Pad A",
                                         "Pad B",
                                         "Pad X",
                                         "Pad Y",
                                         "Pad Back",
                                         "Pad Guide",
                                         "Pad Start",
                                         "Pad Left Stick",
                                         "Pad Right Stick",
                                         "Pad Left Shoulder",
                                         "Pad Right Shoulder",
                                         "Pad Up",
                                         "Pad Down",
                                         "Pad Left",
                                         "Pad Right"};
        if (event.button >= std::size(NAMES)) return;
        Input::Feed({.kind = event.state == SDL_PRESSED ? Happening::KeyDown : Happening::KeyUp,
                     .name = NAMES[event.button]});
    }
    static void PadAxis(const SDL_ControllerAxisEvent& event) {
        constexpr float REST = 0.2f;  // worn sticks do not come back to the very middle
        if (event.axis != SDL_CONTROLLER_AXIS_LEFTX && event.axis != SDL_CONTROLLER_AXIS_LEFTY) return;
        bool sideways = event.axis == SDL_CONTROLLER_AXIS_LEFTX;
        // SDL's range is -32768 to 32767, so the lowest value would fall just under -1. Its
        // vertical axis grows downwards and is turned: 16384 on it becomes about -0.5.
        float amount = std::max(event.value / 32767.0f, -1.0f) * (sideways ? 1 : -1);
        // A small tilt is fed as 0 rather than left out, or the axis would keep its last value
        // after the stick is let go. 5000 is about 0.15 and counts as rest.
        Input::Feed({.kind = Happening::Axis,
                     .name = sideways ? "Horizontal" : "Vertical",
                     .amount = std::abs(amount) < REST ? 0 : amount});
    }
    void Forget(SDL_JoystickID which) {
        auto* pad = SDL_GameControllerFromInstanceID(which);
        // Closed just when it was in the list, so no pad is closed twice.
        if (pad && std::erase(pads, pad)) SDL_GameControllerClose(pad);
    }

    // Marks a place in the list whose finger has lifted.
    static constexpr SDL_FingerID NOBODY = -1;
    // SDL's ids; the position in the list is the finger's number for the input.
    std::vector<SDL_FingerID> fingers;
    // Open ones, which are closed in Forget or at the end.
    std::vector<SDL_GameController*> pads;
    // What the input was last told, which can differ from the real button after minimising.
    bool mouseIsDown = false;
};
}  // namespace

void Window::Open(const Options& options) {
    Stage& stage = Stage::Get();
    Device& device = Device::Get();
    // Opening again is allowed: it shows the device with the new options and takes over the size.
    device.Show(options.title, options.width, options.height, options.wholeScreen, options.paced);
    stage.screenSize =
        device.hasDisplay ? device.ScreenPixels() : Vector2{float(options.width), float(options.height)};
    // The hooks below are set once; a second set would listen and wait twice in a turn. Whether
    // the window is paced therefore stays as first chosen.
    if (stage.windowIsOpen) return;
    stage.windowIsOpen = true;
    stage.windowIsPaced = options.paced;
    if (options.paced && device.hasDisplay)
        Loop::Get().At(Phase::Draw, [&device] { Loop::Get().Part<FramePacer>().Wait(device); });
    // The phase keeps a reference, so the ears belong to the loop and not to this call.
    auto& ears = Loop::Get().Part<Ears>();
    Loop::Get().At(Phase::Input, [&ears] { ears.Listen(); });
}

// Just stores the number; Open lets the pacer wait only in a paced window with a display.
void Window::SetFrameLimit(int framesPerSecond) { Loop::Get().Part<FramePacer>().limit = framesPerSecond; }

// The display never changes its mode for us, so the usual sizes can be had on any that is large enough.
std::vector<Window::Resolution> Window::Resolutions() {
    constexpr Resolution USUAL[] = {{960, 540}, {1280, 720}, {1600, 900}, {1920, 1080}, {2560, 1440}};
    // These numbers stand when there is no display to ask.
    SDL_DisplayMode desktop{.w = 1920, .h = 1080};
    if (HasDisplay()) SDL_GetDesktopDisplayMode(Device::Get().Display(), &desktop);
    // A set, because the desktop's size is often one of the usual ones and should appear once. A
    // desktop of 1366 by 768 offers itself, 960 by 540 and 1280 by 720.
    std::set<Resolution> found{{desktop.w, desktop.h}};
    for (Resolution one : USUAL)
        if (one.width <= desktop.w && one.height <= desktop.h) found.insert(one);
    return {found.begin(), found.end()};
}

void Window::SetResolution(Resolution resolution, bool wholeScreen) {
    if (resolution.width < 1 || resolution.height < 1) throw Error("a screen needs at least one pixel");
    // The Stage is not touched here: Listen fetches the new size in the next input phase.
    if (HasDisplay()) return Device::Get().Resize(resolution.width, resolution.height, wholeScreen);
    // Without a display nobody fetches the size, so it is written below by hand, and the wish for
    // the whole screen is dropped. Before Open there is no device to resize, and Open will set the
    // size again.
    if (IsOpen()) Device::Get().Resize(resolution.width, resolution.height, false);
    Stage::Get().screenSize = {float(resolution.width), float(resolution.height)};
}

// The loop is asked for first, so the Stage is not reached without one. The two questions below
// build on this and are false before Open.
bool Window::IsOpen() { return Loop::Exists() && Stage::Get().windowIsOpen; }
bool Window::IsPaced() { return IsOpen() && Stage::Get().windowIsPaced; }
bool Window::HasDisplay() { return IsOpen() && Device::Get().hasDisplay; }
