/*
 * Keeps the open overlays in one list, lowest first, and derives from it the halt of time and four
 * properties that others can follow. A Hold carries only the number of its entry, so it stays
 * right however the list shifts. After a change to the list, Tell works everything out again from
 * all entries together, so an overlay that closes takes away only what no other still asks for.
 */
#include "engine/ui/Overlays.h"

#include <algorithm>
#include <vector>

#include "engine/core/Loop.h"
#include "engine/core/SceneObject.h"
#include "engine/core/Time.h"

struct Overlays::Stack {
    struct Entry {
        uint64_t number;
        Overlay overlay;
    };
    std::vector<Entry> entries;  // the lowest first
    uint64_t lastNumber = 0;
    Property<bool> coverWorld, stopTime, hideDisplay, takeControl;

    bool Any(bool Overlay::*wish) const {
        return std::ranges::any_of(entries, [wish](auto& entry) { return entry.overlay.*wish; });
    }
    // A look at the last entry is enough: Open puts those in the world below all others, so if the
    // last one is in the world, all are.
    const Overlay* TheCover() const {
        return entries.empty() || entries.back().overlay.inWorld ? nullptr : &entries.back().overlay;
    }
    // Whoever is told may open and close others.
    void Tell() {
        Time::Halt(Any(&Overlay::stopsTime));
        // Each value is worked out right before it is set, so if a listener changes the list
        // midway, the remaining lines set the newer state.
        coverWorld = TheCover() != nullptr;
        stopTime = Any(&Overlay::stopsTime);
        takeControl = Any(&Overlay::takesControl);
        hideDisplay = Any(&Overlay::hidesDisplay);
    }
};

Overlays::Stack& Overlays::TheStack() { return Loop::Get().Part<Stack>(); }

Overlays::Hold& Overlays::Hold::operator=(Hold&& other) noexcept {
    // The inner exchange runs first, so a Hold that is moved onto itself gets its number back and
    // closes nothing.
    uint64_t before = std::exchange(number, std::exchange(other.number, 0));
    Hold old;
    old.number = before;  // closed last, so that what both need stays
    return *this;
}

void Overlays::Hold::Close() {
    // Zeroed before anybody is told, so a second Close, by a listener or the destructor, does
    // nothing.
    uint64_t closed = std::exchange(number, 0);
    if (!closed || !Loop::Exists()) return;
    Stack& stack = TheStack();
    std::erase_if(stack.entries, [closed](auto& entry) { return entry.number == closed; });
    stack.Tell();
}

Overlays::Hold Overlays::Open(Overlay overlay) {
    Stack& stack = TheStack();
    auto place = stack.entries.end();
    if (overlay.inWorld)
        place = std::ranges::find_if(stack.entries, [](auto& entry) { return !entry.overlay.inWorld; });
    Hold hold;
    // Numbers start at 1, since 0 marks a Hold with nothing open.
    hold.number = ++stack.lastNumber;
    stack.entries.insert(place, {hold.number, std::move(overlay)});
    stack.Tell();
    return hold;
}

const Property<bool>& Overlays::CoverWorld() { return TheStack().coverWorld; }
const Property<bool>& Overlays::StopTime() { return TheStack().stopTime; }
const Property<bool>& Overlays::HideDisplay() { return TheStack().hideDisplay; }
const Property<bool>& Overlays::TakeControl() { return TheStack().takeControl; }

const std::string& Overlays::Uppermost() {
    static const std::string nothing;
    const Overlay* cover = TheStack().TheCover();
    return cover ? cover->name : nothing;
}

bool Overlays::Cover(const SceneObject& object) {
    const Overlay* cover = TheStack().TheCover();
    if (!cover) return false;
    // Climbs from the object to the root. Without an "on" nothing matches, and every object is
    // covered.
    for (const SceneObject* one = &object; one; one = one->Parent().Get())
        if (one == cover->on.Get()) return false;
    return true;
}

bool Overlays::GoBack() {
    auto& entries = TheStack().entries;
    for (size_t i = entries.size(); i-- > 0;) {
        // One in the world without an answer is passed over; any other without one still uses up
        // the key.
        if (entries[i].overlay.inWorld && !entries[i].overlay.back) continue;
        auto back = entries[i].overlay.back;  // which may close the overlay
        if (back) back();
        return true;
    }
    return false;
}

void Overlays::LetTimeRun() {
    for (auto& entry : TheStack().entries) entry.overlay.stopsTime = false;
    TheStack().Tell();
}
