/*
 * Gives a terminal's colour to whatever shows it and hands the power of a wire on to the wireable
 * it belongs to.
 */
#include "game/pencils/Terminal.h"

#include "engine/core/Reflection.h"
#include "engine/core/SceneObject.h"
#include "engine/terrain/Cutout.h"
#include "game/pencils/Wireable.h"

REFLECT(Terminal) {
    FIELD(powered);
    FIELD(palloColor);
    FIELD(wireable);
}

void Terminal::OnStart() {
    color = PalloColors::GetColorFromEnum(palloColor);
    if (auto cutout = GetComponent<Cutout>()) cutout->color = color;
    if (auto sprite = GetComponent<SpriteRenderer>()) sprite->color = color;
    if (auto mesh = GetComponent<MeshRenderer>()) mesh->OwnMaterial()->color = color;
}

void Terminal::Connect(Ref<WireDrawing> wire) {
    connectedDrawings.push_back(wire);
    powered = true;
    if (!wireable) return;
    // This terminal is already marked as powered and so counts itself; one that no longer exists
    // does not hold the others back.
    auto isPowered = [](const Ref<Terminal>& terminal) { return !terminal || terminal->powered.Get(); };
    if (!wireable->needAllPowered || std::ranges::all_of(wireable->terminals, isPowered))
        wireable->powered = true;
}
