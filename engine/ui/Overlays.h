#pragma once

#include <functional>
#include <string>

#include "engine/core/Stream.h"

class SceneObject;

// What somebody who lies over the world needs for as long as it is open.
struct Overlay {
    std::string name;     // for the console
    Ref<SceneObject> on;  // whose buttons still hear their keys

    // A flight, a drawing, a dying hero: it lies under everything else, and covers nothing.
    bool inWorld = false;

    bool stopsTime = false;     // whoever else lets it run
    bool hidesDisplay = false;  // hearts, pencils, tools
    bool takesControl = false;  // of the hero

    // What the back key does while this is uppermost. None: it does nothing, unless this is in the world.
    std::function<void()> back;
};

// The one stack of what lies over the world: dialogs, books, lessons, flights, films. Time, the display, the
// hero, the sound and the back key follow it, so that a dialog knows nothing of the others:
//
//   hold = Overlays::Open({.name = "card", .stopsTime = true, .back = [this] { Close(); }});
class Overlays {
public:
    // Closes its overlay when it goes, or is given another one or nothing.
    class Hold {
    public:
        Hold() = default;
        Hold(Hold&& other) noexcept : number(std::exchange(other.number, 0)) {}
        Hold& operator=(Hold&& other) noexcept;
        ~Hold() { Close(); }

        void Close();
        bool IsOpen() const { return number != 0; }

    private:
        friend class Overlays;
        uint64_t number = 0;
    };
    [[nodiscard]] static Hold Open(Overlay overlay);

    // Each tells its value at once, and whenever it has changed.
    static const Property<bool>& CoverWorld();  // by more than what is in it: its sounds are muffled
    static const Property<bool>& StopTime();
    static const Property<bool>& HideDisplay();
    static const Property<bool>& TakeControl();

    static const std::string& Uppermost();         // the name of what covers the world, if anything does
    static bool Cover(const SceneObject& object);  // something lies over it, and it hears no keys

    static bool GoBack();      // the uppermost answers, alone; false when there is none
    static void LetTimeRun();  // in spite of what is open now

private:
    struct Stack;
    static Stack& TheStack();
};
