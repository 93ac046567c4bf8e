#pragma once

#include <memory>
#include <vector>

#include "engine/core/Component.h"
#include "engine/core/Maths.h"
#include "game/playerdata/CurrencyType.h"

class Animator;
class AnimatorData;
class Rectangle;
class Sprite;

// Lets what the hero has picked up fly to its counter. It lies on an overlay, so its places are pixels.
class PickupFlyingManager : public Component {
public:
    struct FlyingObjectDefinition {
        CurrencyType Type = CurrencyType::None;
        Ref<Rectangle> Pos;  // of the counter
        std::shared_ptr<Sprite> PickupSprite;
        Ref<::Animator> Animator;  // of the counter
    };

    // A trigger: for an icon that sets out, and for a counter that one reaches.
    static constexpr const char* Bounce = "bounce";

    float FlyingStartInSeconds = 0, FlyingTimeInSeconds = 1;
    float FlyingIconSize = 96;
    float IconShrinkBegin = 0.9f;  // of the way
    std::vector<FlyingObjectDefinition> Identifications;
    std::shared_ptr<AnimatorData> AnimatorController;  // of every icon; may be none

    static Ref<PickupFlyingManager> Instance() { return instance; }
    void AddObject(CurrencyType type, Vector3 screenPoint);

    void OnCreate() override;
    void OnFrame() override;

private:
    struct Flight {
        Ref<Rectangle> icon;
        FlyingObjectDefinition to;
        Vector3 from;
        float seconds = 0;
    };

    void Fly(Flight& flight) const;

    static inline Ref<PickupFlyingManager> instance;
    std::vector<Flight> flights;
};
