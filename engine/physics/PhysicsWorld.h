#pragma once

#include <btBulletDynamicsCommon.h>

#include <array>
#include <memory>
#include <unordered_map>
#include <vector>

#include "engine/core/Loop.h"
#include "engine/core/Time.h"
#include "engine/physics/Body.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"

// The inside of the physics, for the files of this folder only.
//
// There are two worlds. The dynamics know only solids and push them about. The senses hold one object for
// every collider, solid or trigger, with or without a body; they answer rays and say which pairs touch.
// Comparing the touching pairs with those of the step before gives the contacts, so switching a collider off
// and on, turning it into a trigger or destroying it needs no bookkeeping beyond that list.
//
// Whoever moves tells its followers here, which only note it; the worlds are brought up to date when somebody
// looks: before a step, and before a ray.

inline btVector3 ToBullet(Vector3 v) { return {v.x, v.y, v.z}; }
inline btQuaternion ToBullet(Quaternion q) { return {q.x, q.y, q.z, q.w}; }
inline Vector3 FromBullet(const btVector3& v) { return {v.x(), v.y(), v.z()}; }

struct PhysicsWorld;

struct PhysicsShape : Transform::Follower {
    PhysicsShape(PhysicsWorld& world, Collider& owner);
    ~PhysicsShape() override;

    void Moved() override;
    void ParentChanged() override;
    void Change(bool ofBody = false);  // everything about it is looked at anew, soon
    void ChangeFilter() { filtered = false, Change(); }
    void Update();
    void FindBody();
    void Rebuild();     // with another size
    void PlaceSolid();  // in the dynamics
    void RemoveSolid();
    btTransform Place() const;  // in the world
    void FindUv(RaycastHit& hit) const;

    PhysicsWorld& world;
    Collider& owner;
    uint64_t id;
    PhysicsBody* body = nullptr;
    int layer = 0;
    bool trigger = false;
    bool heard = false;                   // somebody takes its contacts
    bool changed = false, stale = false;  // noted in the world's lists
    bool otherBody = true, resized = true, filtered = false;
    bool fresh = true;  // moved since the last contacts
    Vector3 scale;
    btTransform inBody;  // or in the world, without a body
    std::unique_ptr<btCollisionShape> shape;
    std::unique_ptr<btCollisionShape> hull;    // of a mesh: what pushes on a moving body
    btCollisionShape* solid = nullptr;         // which of them is in the dynamics
    btCollisionObject sensor;                  // in the senses
    std::unique_ptr<btCollisionObject> fixed;  // a solid without a body, in the dynamics
};

struct PhysicsBody : Transform::Follower {
    PhysicsBody(PhysicsWorld& world, Body& owner);
    ~PhysicsBody() override;

    void Moved() override;
    void ParentChanged() override { Moved(); }
    void ChangeFit();  // its solids or its settings
    void Refit();
    void TakePlace();  // of its object
    void GivePlace();  // to its object, after a step

    PhysicsWorld& world;
    Body& owner;
    bool changed = false, refit = false;
    btCompoundShape solids;
    std::unique_ptr<btRigidBody> rigid;
    std::vector<PhysicsShape*> shapes;
};

struct PhysicsWorld {
    PhysicsWorld();
    ~PhysicsWorld();
    static PhysicsWorld& Get() { return Loop::Get().Part<PhysicsWorld>(); }

    struct Pair {
        uint64_t first, second;  // ids: the order of contacts does not depend on the memory
        PhysicsShape *a, *b;
        friend bool operator==(const Pair& p, const Pair& q) {
            return p.first == q.first && p.second == q.second;
        }
        friend auto operator<=>(const Pair& p, const Pair& q) {
            return std::pair(p.first, p.second) <=> std::pair(q.first, q.second);
        }
    };

    void Step();
    void TakeChanges();
    void MoveSensors();
    void TellContacts();
    void Forget(PhysicsShape& shape);                  // without an exit
    void WakeAround(const btCollisionObject& object);  // what rests on it would go on resting in mid-air
    bool Touch(int layer, int other) const { return layers[layer & 31] >> (other & 31) & 1; }
    std::vector<RaycastHit> Cast(const Ray& ray, float distance, uint32_t layers, bool all);

    static PhysicsShape* Find(const Collider& collider) { return collider.shape.get(); }

    std::array<uint32_t, 32> layers;
    Vector3 gravity{0, -9.81f, 0};
    btDefaultCollisionConfiguration solidSettings, senseSettings;
    btCollisionDispatcher solidDispatcher{&solidSettings}, senseDispatcher{&senseSettings};
    std::unique_ptr<btOverlapFilterCallback> solidFilter, senseFilter;
    btDbvtBroadphase solidBroadphase, senseBroadphase;
    btSequentialImpulseConstraintSolver solver;
    btDiscreteDynamicsWorld dynamics{&solidDispatcher, &solidBroadphase, &solver, &solidSettings};
    btCollisionWorld senses{&senseDispatcher, &senseBroadphase, &senseSettings};

    std::vector<PhysicsShape*> shapes, changedShapes, staleShapes;
    std::vector<PhysicsBody*> bodies, changedBodies;
    std::unordered_map<const SceneObject*, PhysicsBody*> bodyOf;
    PhysicsBody* moving = nullptr;  // whose place is being given to its object
    std::vector<Pair> touching, before;
    bool refitDue = false;  // of some body
    unsigned knownListeners = 0;
};
