#pragma once

#include <btBulletDynamicsCommon.h>

#include <array>
#include <memory>
#include <optional>
#include <unordered_map>
#include <vector>

#include "engine/core/Loop.h"
#include "engine/core/Time.h"
#include "engine/physics/Body.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Glide.h"
#include "engine/physics/Physics.h"
#include "engine/physics/SolidBroadphase.h"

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

constexpr float LEAST_MASS = 1e-6f;

// Two solids touch when they come this near, as they do where one rests on the other; they part a little
// later, so that resting does not flicker. Triggers touch when they overlap.
constexpr float NEAR = 0.02f, PARTED = 0.03f;

// 1 for each axis that is not frozen.
inline Vector3 FreeAxes(Axes frozen) {
    return {int(frozen) & 1 ? 0.0f : 1, int(frozen) & 2 ? 0.0f : 1, int(frozen) & 4 ? 0.0f : 1};
}

// Told of every new contact of a body.
bool SmoothSeam(btManifoldPoint& contact, const btCollisionObjectWrapper* solid, int, int,
                const btCollisionObjectWrapper* ground, int, int);

// The components that hear a collider's contacts: those on its object, then those on its body's.
using Listeners = std::vector<Ref<Component>>;
Listeners FindListeners(const Collider& collider);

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
    void MoveSensor();  // soon
    void PlaceSensor();

    btTransform Place() const;  // in the world
    btTransform PlaceInBody() const;
    const Listeners& CurrentListeners();
    bool IsHeard();
    bool IsEmpty() const { return shape->getShapeType() == EMPTY_SHAPE_PROXYTYPE; }
    float Grip() const { return std::sqrt(std::max(owner.Friction(), 0.0f)); }  // two are multiplied
    bool Touches(const PhysicsShape& other, float gap) const;
    void FindUv(RaycastHit& hit) const;

    PhysicsWorld& world;
    Collider& owner;
    uint64_t id;
    PhysicsBody* body = nullptr;
    int layer = 0;
    bool trigger = false;
    bool pushed = false;                  // its body is, which a mesh can only be as its hull
    bool solid = false;                   // is in the dynamics
    bool heard = false;                   // somebody takes its contacts
    bool changed = false, stale = false;  // noted in the world's lists
    bool otherBody = true, resized = true, filtered = false;
    bool fresh = true;   // moved since the last contacts
    btVector3 min, max;  // of the box around its sensor
    Listeners listeners;
    std::optional<unsigned> knownListeners;  // how many the game had made when those were found
    Vector3 scale;
    btTransform inBody;  // or in the world, without a body
    std::unique_ptr<btCollisionShape> shape;
    btCollisionObject sensor;                  // in the senses
    std::unique_ptr<btCollisionObject> fixed;  // a solid without a body, in the dynamics
};

struct PhysicsBody : Transform::Follower {
    PhysicsBody(PhysicsWorld& world, Body& owner);
    ~PhysicsBody() override;

    void Moved() override;
    void ParentChanged() override { Change(); }
    void Change();  // it takes its object's place, soon
    void TakePlace();
    void Put(const btTransform& place);
    btTransform Place() const;  // of its object, not of its middle
    bool IsPushed() const;      // by weight and by others

    void ChangeFit();   // its solids or its settings
    void DropSolids();  // until it is fitted again
    void Refit();
    void AddSolids(const std::vector<PhysicsShape*>& parts);
    void TakeSettings();

    void BeginStep();
    void EndStep();          // gives its place to its object
    void Show(float share);  // between its last two steps

    struct Surface {
        btVector3 point, normal;
    };
    std::optional<Surface> FindSurface(const btVector3& from, const btVector3& to) const;
    float Reach(const btVector3& direction) const;
    btVector3 Slide(btVector3 from, btVector3 to);
    btVector3 PauseInSurface(const btVector3& from, const btVector3& to) const;

    PhysicsWorld& world;
    Body& owner;
    bool changed = false, refit = false;
    bool tookShownPlace = false;  // between two steps, when it or a body above was not where it really is
    btVector3 middle{0, 0, 0};    // of its solids, from its object: the rigid body lies there
    btVector3 safePlace;          // where its middle was last known to be on the right side of everything
    float safeStride = 0;         // so near to that, it still is
    uint32_t touchedLayers = 0;
    btTransform start;            // of the step
    std::optional<Vector3> goal;  // of the next step
    Glide glide;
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
    void WatchAgain();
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
    SolidBroadphase solidBroadphase;
    btDbvtBroadphase senseBroadphase;
    btSequentialImpulseConstraintSolver solver;
    btDiscreteDynamicsWorld dynamics{&solidDispatcher, &solidBroadphase, &solver, &solidSettings};
    btCollisionWorld senses{&senseDispatcher, &senseBroadphase, &senseSettings};

    std::vector<PhysicsShape*> shapes, changedShapes, staleShapes;
    std::vector<PhysicsBody*> bodies, changedBodies;
    std::unordered_map<const SceneObject*, PhysicsBody*> bodyOf;
    PhysicsBody* moving = nullptr;            // whose place is being given to its object
    bool showing = false;                     // objects are being moved for the eye only
    std::vector<const Transform*> unwatched;  // moved by us: they tell of no further move until they are read
    std::vector<Pair> touching, before;
    bool refitDue = false;  // of some body
    unsigned knownListeners = 0;
};
