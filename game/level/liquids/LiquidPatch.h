#pragma once

#include <memory>
#include <vector>

#include "engine/core/SceneObject.h"
#include "game/hero/SharedFlag.h"
#include "game/level/SceneRecords.h"

class MeshRenderer;
class ObservableCompoundTriggerTrigger;
class Shader;
struct Pool;

ENUM(LiquidType, Invalid = -1, Wall, Corruption, Water, Ice, Lava, Combined, MAX)

// A stretch of liquid: a pool of the terrain, or what MakeMeshFromPoints has built. Its kinds act on whoever
// the counted trigger beside them reports, and on nobody without one.
class LiquidPatch : public Component {
public:
    LiquidType type = LiquidType::Wall;
    Color color;
    std::vector<Vector2> points;  // of its outline: x and z
    WallData::Polygon polygon;

    void SetOutline(std::vector<Vector2> outline);
    void SetQualityLevel(const std::shared_ptr<Shader>& shader);

    bool IsLiquidType(LiquidType other) const { return other == type; }
    virtual bool IsIce(Vector3 point) const { return false; }
    virtual bool IsWater(Vector3 point, float tolerance) const { return false; }
    virtual bool IsInk(Vector3 point, float tolerance) const { return false; }
    virtual bool IsInkRadius(Vector3 point, float radius, float tolerance) const { return false; }
    virtual bool IsLava(Vector3 point) const { return false; }

    void OnCreate() override;
    void OnStart() override;
    void OnDisable() override;  // whoever was in it has left

protected:
    virtual void Entered(Collider& other) {}
    virtual void Left(Collider& other) {}

    const Pool* FindPool() const;

    Ref<ObservableCompoundTriggerTrigger> trigger;

private:
    std::vector<Ref<MeshRenderer>> renderers;
};

// Nobody walks in it: the hero is pulled back, and creatures know to stay on their side.
class WaterPatch : public LiquidPatch {
public:
    bool IsWater(Vector3 point, float tolerance) const override;

    void OnStart() override;

private:
    void Entered(Collider& other) override;
    void Left(Collider& other) override;
    bool HoldsHero() const;
    void HelpHeroAshore();

    bool holdsHero = false;
};

// Slows the hero.
class IcePatch : public LiquidPatch {
public:
    IcePatch();

private:
    void Entered(Collider& other) override;
    void Left(Collider& other) override;

    SharedFlag flag;
};

// Burns the hero.
class LavaPatch : public LiquidPatch {
public:
    LavaPatch();

private:
    void Entered(Collider& other) override;
    void Left(Collider& other) override;

    SharedFlag flag;
};

// The blight: it slows and hurts the hero, and each creature takes it in its own way.
class CorruptionPatch : public LiquidPatch {
public:
    CorruptionPatch();

private:
    void Entered(Collider& other) override;
    void Left(Collider& other) override;

    SharedFlag flag;
};
