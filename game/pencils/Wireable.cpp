#include "game/pencils/Wireable.h"

#include "engine/core/SceneObject.h"
#include "engine/machines/StateMachine.h"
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
    Tell("WireablePoweredEvent");
    onPoweredEvent.Raise();
}

void Wireable::PowerDown() {
    // While a blackout runs down the wires, what one search found to be cut off stays so: were each thing to
    // search anew, a chain would take the square of its length.
    static Searched cutOff;
    static int blackouts = 0;
    struct Blackout {
        Blackout() { blackouts++; }
        ~Blackout() {
            if (--blackouts == 0) cutOff.clear();
        }
    } blackout;

    if (!cutOff.contains(this)) {
        Searched searched;
        if (CheckWireable(searched)) {
            powered = true;
            return;
        }
        cutOff.merge(searched);
    }
    for (auto& terminal : terminals)
        if (terminal) terminal->powered = false;
    Tell("WireableUnpoweredEvent");
    onUnpoweredEvent.Raise();
}

bool Wireable::IsConnectedToPowerSource() const {
    Searched searched;
    return CheckWireable(searched);
}

bool Wireable::CheckWireable(Searched& searched) const {
    if (!searched.insert(this).second) return false;
    if (powerSource) return true;
    auto leadsToPower = [&](const Ref<WireDrawing>& wire) {
        return wire && std::ranges::any_of(wire->connectedTerminals, [&](const Ref<Terminal>& end) {
                   return end && end->wireable && end->wireable->CheckWireable(searched);
               });
    };
    for (auto& terminal : terminals) {
        if (!terminal) continue;
        for (auto& wire : terminal->connectedDrawings)
            if (leadsToPower(wire) || (wire && std::ranges::any_of(wire->connectedWires, leadsToPower)))
                return true;
    }
    return false;
}
