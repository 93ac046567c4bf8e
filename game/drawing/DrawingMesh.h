#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <vector>

#include "engine/core/Component.h"
#include "engine/core/Maths.h"
#include "engine/render/Material.h"
#include "engine/render/Mesh.h"
#include "game/drawing/LineTypes.h"
#include "game/hero/HeroTypes.h"

class Distortion;
class Drawing;

// Something drawn: it bends with the drawing's rig and can die in several ways. Vertices are in the
// space of the drawing's object.
class DrawingMesh {
public:
    DrawingMesh() = default;
    virtual ~DrawingMesh() = default;

    std::shared_ptr<Mesh> mesh;
    std::shared_ptr<Material> material;
    std::vector<Vector3> originalVertices;  // not bent
    std::vector<Vector3> abstractPoints;    // where the finger was; none for pictures and fillings
    Rect meshBounds2d, abstractBounds2d;
    Ref<Distortion> distortion;
    bool complete = false;  // does nothing before
    bool dying = false, dead = false;
    bool keepsShape = false;  // its material shows how it ends, and only a pull moves it
    bool evil = false;        // corrupted: it trembles for as long as it has a rig

    void Update();  // once a frame, by whoever draws it
    void SetMesh(std::shared_ptr<Mesh> newMesh, const Transform& transform);
    Color OriginalColor() const { return originalColor; }
    void SetLineColor(Color color);
    void SetDeathColor(Color color) { deathColor = color; }
    void RecalculateBounds2d();
    void TransposeMesh(Vector3 amount);
    void ForceDistort();
    virtual void MakeEvil();

    float DeathShare() const { return deathTime > 0 ? Clamp01(1 - deathCounter / deathTime) : 0; }
    float SetDeath(DamageSource damageSource);  // gives the seconds it takes
    void Die(LineDeaths deathType, std::optional<Color> deathColor, float deathTime, float mod,
             std::optional<Vector3> deathPoint);

protected:
    void BelongTo(const Transform& transform);
    void ShowOriginal();  // after the original vertices were changed

    Ref<Drawing> parentDrawing;
    Ref<SceneObject> parentObject;
    LineMeshType meshType = LineMeshType::XY;
    Color originalColor{0, 0, 0, 0};

private:
    using Move = std::function<Vector3(Vector3)>;
    Move Implode(), Jaggify(), Spin(), Melt(), SuckTowardsPoint(), Pop();
    void Deform(bool tremble);
    bool StepDeath();
    Vector3 Center() const;
    Vector3 DeathTarget() const;
    Vector3 Jitter() const;
    Vector3 InPlane(Vector3 offset) const;

    std::vector<Vector3> preDeathVertices;
    Move (DrawingMesh::*deathAction)() = nullptr;  // how a vertex moves in this frame
    float deathMod = 1, deathCounter = 0, deathTime = 0;
    std::optional<Vector3> deathPoint;
    Color deathColor{0, 0, 0, 0};
    bool useDeathColor = false;
    int evilCounter = 0;
    unsigned shownShape = 0;  // the rig's, when the mesh was last bent
};
