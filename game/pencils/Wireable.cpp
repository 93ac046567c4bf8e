/*
 * Spreads power, and the loss of it, over things that wires join by their terminals. A change of
 * powered reaches PowerUp or PowerDown through the subscription made in OnStart; these pass the
 * state on to the terminals, then tell the machine, then raise the event. Before a thing goes
 * dark, CheckWireable walks from it along terminals and wires in search of a power source. The
 * walks share one counter, and a thing keeps the number of the last walk that reached it.
 */
#include "game/pencils/Wireable.h"

#include <algorithm>

#include "engine/core/SceneObject.h"
#include "engine/machines/StateMachine.h"
#include "game/foundation/Constants.h"
#include "game/pencils/Terminal.h"
#include "game/pencils/WireDrawing.h"

REFLECT(Wireable) {
    FIELD(wireableFSM);
    FIELD(powered);
    FIELD(powerSource);
    FIELD(terminals);
    FIELD(needAllPowered);
    FIELD(isExplosive);
    FIELD(onPoweredEvent);
    FIELD(onUnpoweredEvent);
    OPERATION(IsPowered);
}

void Wireable::OnStart() {
    if (!wireableFSM) wireableFSM = GetComponent<StateMachine>();
    for (auto& terminal : terminals) {
        if (!powerSource || !terminal) continue;
        powered = true;
        terminal->powerSource = true;
        terminal->powered = true;
    }
    powered.Subscribe(this, [this](bool on) { on ? PowerUp() : PowerDown(); });
}

void Wireable::Tell(const char* event) {
    if (wireableFSM) wireableFSM->SendEvent(event);
}

void Wireable::PowerUp() {
    for (auto& terminal : terminals)
        if (terminal) terminal->powered = true;
    Tell(Constants::WireablePoweredEvent);
    onPoweredEvent.Raise();
}

// A blackout runs down the wires one thing after the other, not each inside the one before. What one search
// found to be cut off stays so: were each thing to search anew, a chain would take the square of its length.
void Wireable::PowerDown() {
    static std::vector<Ref<Wireable>> blackout;
    blackout.push_back(this);
    // A call from inside a running blackout only queues its thing; the outermost call works the
    // list off.
    if (blackout.size() > 1) return;
    struct Ending {
        // Clears the list however the call ends, as a leftover entry would make later calls return
        // at once.
        ~Ending() { blackout.clear(); }
    } ending;
    std::vector<uint64_t> vainSearches;  // in rising order
    for (size_t i = 0; i < blackout.size(); i++) {
        // A copy, since GoDark can bring new entries and so move the list's storage.
        auto thing = blackout[i];
        if (!thing || thing->powered.Get()) continue;
        // A vain search that came by here has answered for this thing too. If search 7 fails after
        // reaching two more things, these go dark without a search of their own.
        if (!std::ranges::binary_search(vainSearches, thing->lastSearch)) {
            if (thing->IsConnectedToPowerSource()) {
                thing->powered = true;
                continue;
            }
            vainSearches.push_back(thing->lastSearch);
        }
        thing->GoDark();
    }
}

void Wireable::GoDark() {
    for (auto& terminal : terminals)
        if (terminal) terminal->powered = false;
    Tell(Constants::WireableUnpoweredEvent);
    onUnpoweredEvent.Raise();
}

bool Wireable::IsConnectedToPowerSource() const {
    static uint64_t searches = 0;
    return CheckWireable(++searches);
}

bool Wireable::CheckWireable(uint64_t search) const {
    std::vector<const Wireable*> open;
    auto reach = [&](const Wireable& thing) {
        // Marked when first reached, so that a ring of wires comes to an end.
        if (thing.lastSearch != search) open.push_back(&thing);
        thing.lastSearch = search;
    };
    auto follow = [&](const Ref<WireDrawing>& wire) {
        if (!wire) return;
        for (auto& end : wire->connectedTerminals)
            if (end && end->wireable) reach(*end->wireable);
    };
    reach(*this);
    while (!open.empty()) {
        const Wireable& thing = *open.back();
        open.pop_back();
        if (thing.powerSource) return true;
        for (auto& terminal : thing.terminals) {
            if (!terminal) continue;
            for (auto& wire : terminal->connectedDrawings) {
                follow(wire);
                if (wire) std::ranges::for_each(wire->connectedWires, follow);
            }
        }
    }
    return false;
}
