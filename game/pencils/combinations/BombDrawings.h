#pragma once

#include "game/pencils/ComboDrawing.h"

// A bubble with something in it. It floats up for its effect time, then falls, and pops on the ground.
class BombDrawing : public ComboDrawing {
public:
    void ApplyCombinationDetails() override;
    void Activate() override;
    void Pop();

protected:
    virtual void FillBubbles();
    virtual void ActivateLoad();
    virtual bool PopsOnlyOnce() const { return false; }
    void ActiveUpdate() override;

private:
    void Drop(WorldDrawing& bubble);
};

class WaterBombDrawing : public BombDrawing {
public:
    WaterBombDrawing() { Become(DrawingType::Waterbomb); }
};

class FireBombDrawing : public BombDrawing {
public:
    FireBombDrawing() { Become(DrawingType::Firebomb); }
};

// The egg rides in the bubble.
class EggBombDrawing : public BombDrawing {
public:
    EggBombDrawing() { Become(DrawingType::Eggbomb); }

protected:
    void FillBubbles() override;
    void ActivateLoad() override;
    bool PopsOnlyOnce() const override { return true; }
};
