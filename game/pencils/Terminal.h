#pragma once

#include <vector>

#include "engine/core/Component.h"
#include "game/foundation/PalloColors.h"

class WireDrawing;
class Wireable;

// Where a wire takes hold of a thing. Its object has a collider on the layer "Wireable".
class Terminal : public Component {
public:
    Property<bool> powered;
    bool powerSource = false;                  // as its wireable is
    PalloColor palloColor = PalloColor::None;  // a wire joins only terminals of one colour
    Color color;
    std::vector<Ref<WireDrawing>> connectedDrawings;
    Ref<Wireable> wireable;

    void Connect(Ref<WireDrawing> wire);  // which brings power
    void OnStart() override;
};
