/*
 * Turns three power lines into one condition and arms a trigger with it. SetLine writes
 * linesPowered, whose subscriber switches the trigger; a boss that enters is put into Contained
 * and the console appears. From there either ConsoleActivated drains the boss and removes the
 * device, or the boss calls BrokeContainmentField, which cuts the power and the wires so that the
 * hero has to draw them again.
 */
#include "game/creatures/bosses/armakillo/MechaContainmentDevice.h"

#include "engine/core/Reflection.h"
#include "engine/core/SceneObject.h"
#include "engine/physics/ContactStreams.h"
#include "game/creatures/bosses/armakillo/MechaArmakillo.h"
#include "game/pencils/Terminal.h"
#include "game/pencils/WireDrawing.h"

REFLECT(MechaContainmentDevice) {
    FIELD(containmentTrigger);
    FIELD(containmentBounds);
    FIELD(containmentConsole);
    FIELD(terminals);
    FIELD(linesPowered);
    OPERATION(Line1Powered);
    OPERATION(Line2Powered);
    OPERATION(Line3Powered);
    OPERATION(ConsoleActivated);
    OPERATION(BrokeContainmentField);
}

void MechaContainmentDevice::OnStart() {
    linesPowered.Subscribe(this, [this](bool powered) { PowerContainmentDevice(powered); });
}

void MechaContainmentDevice::SetLine(bool& line, bool powered) {
    line = powered;
    linesPowered = line1Powered && line2Powered && line3Powered;
}

void MechaContainmentDevice::PowerContainmentDevice(bool powered) {
    containmentTrigger->object.SetActive(powered);
    // The old subscription goes first in both cases, so the trigger has at most one listener
    // however often the power returns.
    triggerStream.Dispose();
    if (!powered) return ShowContainmentBounds(false);
    triggerStream = containmentTrigger->TriggerEntered().Subscribe(
        this, [this](const Ref<Collider>& other) { Catch(*other); });
}

void MechaContainmentDevice::Catch(const Collider& other) {
    // The collider may sit on a child of the boss, hence the search through its parents.
    auto boss = other.object.GetComponentInParent<MechaArmakillo>();
    if (!boss) return;
    bossReference = boss;
    // This must be set before the state: entering Contained reads it at once to pull the boss to
    // the device.
    boss->currentContainmentField = this;
    boss->armakilloState = MechaArmakillo::ArmakilloState::Contained;
    ShowContainmentBounds(true);
}

void MechaContainmentDevice::ShowContainmentBounds(bool shown) {
    if (containmentBounds) containmentBounds->SetActive(shown);
    if (containmentConsole) containmentConsole->SetActive(shown);
}

void MechaContainmentDevice::ConsoleActivated() {
    if (bossReference) bossReference->armakilloState = MechaArmakillo::ArmakilloState::Drained;
    if (containmentBounds) containmentBounds->Destroy();
    Destroy();
}

void MechaContainmentDevice::BrokeContainmentField() {
    // Losing the first line already makes linesPowered false, which disarms the trigger and hides
    // bounds and console.
    for (bool* line : {&line1Powered, &line2Powered, &line3Powered}) SetLine(*line, false);
    for (auto& terminal : terminals) {
        if (!terminal) continue;
        auto wires = terminal->connectedDrawings;  // a wire takes itself off that list
        for (auto& wire : wires)
            if (wire) wire->DestroyDrawingObject();
        terminal->connectedDrawings.clear();
    }
}
