#pragma once

#include <memory>

#include "engine/core/Component.h"
#include "engine/core/Maths.h"

class Body;
class Mesh;
class btCollisionShape;
struct PhysicsShape;

// The shape with which a scene object touches others and meets rays:
//
//   "CapsuleCollider": { "radius": 1.8, "height": 7.6, "friction": 0.2 }
//   "MeshCollider": { "mesh": "Meshes/Pond", "convex": true, "isTrigger": true }
//
// It follows its object's place and scale,
// and belongs to the nearest Body on the object or above it; without one it stands still in the world.
//
// Touching is told to the components on the collider's object and on the body's, disabled ones too:
// OnTrigger… when one of the two is a trigger, else OnCollision…. What stands still without a body touches
// things with one; two such touch each other only when both are triggers.
class Collider : public Component {
public:
    Collider();
    ~Collider() override;

    bool IsTrigger() const { return trigger; }  // is felt, but stops nothing
    void SetTrigger(bool trigger);
    Vector3 Center() const { return center; }  // relative to the object
    void SetCenter(Vector3 center);
    float Friction() const { return friction; }  // at 0 it slides on everything, and everything on it
    void SetFriction(float friction);

    Ref<Body> GetBody() const;
    Bounds GetBounds() const;  // in the world; empty while it is switched off

    void OnEnable() override;
    void OnDisable() override;

protected:
    friend struct PhysicsWorld;
    friend struct PhysicsShape;
    template <class>
    friend class TypeBuilder;

    void ShapeChanged();                                           // its size or surface
    virtual btCollisionShape* MakeShape(Vector3 scale) const = 0;  // negative where it is mirrored

    bool trigger = false;
    Vector3 center;
    float friction = 0.6f;
    std::unique_ptr<PhysicsShape> shape;  // what the physics knows of it
};

class BoxCollider : public Collider {
public:
    Vector3 Size() const { return size; }
    void SetSize(Vector3 size);

private:
    template <class>
    friend class TypeBuilder;
    btCollisionShape* MakeShape(Vector3 scale) const override;
    Vector3 size{1, 1, 1};
};

class SphereCollider : public Collider {
public:
    float Radius() const { return radius; }
    void SetRadius(float radius);

private:
    template <class>
    friend class TypeBuilder;
    btCollisionShape* MakeShape(Vector3 scale) const override;
    float radius = 0.5f;
};

class CapsuleCollider : public Collider {
public:
    float Radius() const { return radius; }
    float Height() const { return height; }  // with both caps
    int Axis() const { return axis; }        // 0: along X, 1: Y, 2: Z
    void SetRadius(float radius);
    void SetHeight(float height);
    void SetAxis(int axis);

private:
    template <class>
    friend class TypeBuilder;
    btCollisionShape* MakeShape(Vector3 scale) const override;
    float radius = 0.5f, height = 1;
    int axis = 1;
};

// The exact triangles of a mesh, both sides; as a trigger, a closed one is all that it encloses. Two such do
// not feel each other. A convex one is the hull around the vertices, and so is any on a body that is not
// kinematic.
class MeshCollider : public Collider {
public:
    std::shared_ptr<Mesh> GetMesh() const { return mesh; }
    void SetMesh(std::shared_ptr<Mesh> mesh);  // again after the mesh was edited
    bool IsConvex() const { return convex; }
    void SetConvex(bool convex);

private:
    template <class>
    friend class TypeBuilder;
    btCollisionShape* MakeShape(Vector3 scale) const override;
    std::shared_ptr<Mesh> mesh;
    bool convex = false;
};

// What OnCollision… tells.
struct Collision {
    Collider& own;
    Collider& other;
};
