#pragma once

#include <memory>
#include <vector>

#include "engine/core/Component.h"
#include "game/foundation/DrawingTypes.h"

class Sprite;
class Template;

// How one pencil looks.
struct Pencil {
    PencilType type = PencilType::None;
    std::shared_ptr<Sprite> image;                  // on its button
    std::shared_ptr<Template> trailParticle;        // follows it while it draws
    std::shared_ptr<Template> effectParticle;       // played by a finished drawing
    std::shared_ptr<Template> interactionParticle;  // where the drawing touches a thing
};

// The looks that levels share: pencils, hits, status effects, pickups. A template of its own, put into the
// scene when it is first asked for.
class VORK2ResourceManager : public Component {
public:
    static Ref<VORK2ResourceManager> Instance();  // none when its template is missing

    std::vector<Pencil> pencils;
    std::shared_ptr<Template> playerHitEffect, fireEffect, poisonEffect, stormEffect, corruptionEffect,
        freezeEffect, lightningStormEffect, wrongToolEffect;
    std::shared_ptr<Template> oneInkPickup, fiveInkPickup, twentyFiveInkPickup, oneHundredInkPickup,
        heartPickup, pagePickup;

    Pencil GetPencil(PencilType type) const;  // empty when there is none

    void OnCreate() override { instance = this; }

private:
    static inline Ref<VORK2ResourceManager> instance;
};
