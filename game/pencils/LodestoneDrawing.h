#pragma once

#include "game/pencils/WorldDrawing.h"

// A closed stroke that becomes a solid magnet. A wire drawn across it doubles it.
class LodestoneDrawing : public WorldDrawing {
public:
    static constexpr float STRENGTH = 20;

    Ref<LodestoneMagnetEffect> magnetEffect;

    LodestoneDrawing() { Become(DrawingType::Lodestone); }
    void Complete() override;
    void Activate() override;
    virtual void Electrify(Vector3 direction);  // leftwards or downwards reverses it
    void OnTriggerEnter(Collider& other) override;

protected:
    void CreateEffectBounds() override;

private:
    std::vector<Ref<PencilEffect>> wiresFelt;  // each touches several of its colliders
};
