#pragma once

#include "game/pencils/ComboDrawing.h"

// Smells twice as far as an egg.
class FriedEggDrawing : public ComboDrawing {
public:
    FriedEggDrawing() { Become(DrawingType::FriedEgg); }
    void ApplyCombinationDetails() override;
};

// An egg that has grown to twice its size, and is otherwise the same.
class GiantEggDrawing : public ComboDrawing {
public:
    GiantEggDrawing() { Become(DrawingType::GiantEgg); }
    void ApplyCombinationDetails() override;
};

// A frozen bubble: it stays where it is, and melts.
class IceShellDrawing : public ComboDrawing {
public:
    IceShellDrawing() { Become(DrawingType::IceShell); }
    void Activate() override;
};

class IceSpikesDrawing : public ComboDrawing {
public:
    IceSpikesDrawing() { Become(DrawingType::IceSpikes); }
    void ApplyCombinationDetails() override;
};
