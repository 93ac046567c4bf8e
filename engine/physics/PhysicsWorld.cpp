/*
 * Runs the physics. Each step takes in what changed, lets the bodies begin, simulates, writes the
 * places back and at last tells the contacts. Solids push each other in one Bullet world,
 * dynamics; sensors lie in a second, senses, which serves contacts and rays and moves nothing.
 * TestPair collects the pairs that touch, and TellContacts compares them with those of the step
 * before. Listeners run at the very end, when the contacts are already a list of their own, since
 * they may change anything.
 */
#include "engine/physics/PhysicsWorld.h"

#include <BulletCollision/CollisionDispatch/btCompoundCompoundCollisionAlgorithm.h>

#include <algorithm>

#include "engine/core/Lifecycle.h"

namespace {
PhysicsShape& ShapeOf(const btBroadphaseProxy* proxy) {
    return *static_cast<PhysicsShape*>(
        static_cast<btCollisionObject*>(proxy->m_clientObject)->getUserPointer());
}

struct SolidFilter : btOverlapFilterCallback {
    bool needBroadphaseCollision(btBroadphaseProxy* p, btBroadphaseProxy* q) const override {
        auto* a = static_cast<btCollisionObject*>(p->m_clientObject);
        auto* b = static_cast<btCollisionObject*>(q->m_clientObject);
        if (a->isStaticOrKinematicObject() && b->isStaticOrKinematicObject()) return false;
        // One direction is enough, as the layer table is symmetric. A body with nothing but
        // triggers has 0 here and meets nothing.
        return (p->m_collisionFilterGroup & q->m_collisionFilterMask) != 0;
    }
};

struct SenseFilter : btOverlapFilterCallback {
    bool needBroadphaseCollision(btBroadphaseProxy* p, btBroadphaseProxy* q) const override {
        const PhysicsShape &a = ShapeOf(p), &b = ShapeOf(q);
        if (!(a.heard || b.heard) || !a.world.Touch(a.layer, b.layer)) return false;
        if (a.body || b.body) return a.body != b.body;
        return a.owner.IsTrigger() && b.owner.IsTrigger();
    }
};

// The solids of one body may lie on different layers.
bool SolidsTouch(const btCollisionShape* a, const btCollisionShape* b) {
    auto *p = static_cast<PhysicsShape*>(a->getUserPointer()),
         *q = static_cast<PhysicsShape*>(b->getUserPointer());
    // The broad phase knows the layers of a body just as a sum; here its solids are told apart.
    // What has no shape noted, such as the compound itself, is let through.
    return !p || !q || p->world.Touch(p->layer, q->layer);
}

// The last answer is noted in the pair. A new pair may replace one that the broad phase has dropped.
void TestPair(btBroadphasePair& pair, btCollisionDispatcher&, const btDispatcherInfo&) {
    enum Answer { New = 0, Apart, Touching };
    PhysicsShape *a = &ShapeOf(pair.m_pProxy0), *b = &ShapeOf(pair.m_pProxy1);
    // Ordered by id, so the same two shapes give the same Pair in every step.
    if (a->id > b->id) std::swap(a, b);
    PhysicsWorld& world = a->world;
    PhysicsWorld::Pair one{a->id, b->id, a, b};
    int& answer = pair.m_internalTmpValue;
    // The search needs before to be sorted, as TellContacts leaves it.
    bool touch = answer == New ? std::ranges::binary_search(world.before, one) : answer == Touching;
    // When neither has been placed anew the noted answer still holds, so resting pairs cost no
    // test.
    if (a->fresh || b->fresh) {
        float firstGap = a->trigger || b->trigger ? 0 : NEAR;
        touch =
            TestAabbAgainstAabb2(a->min, a->max, b->min, b->max) && a->Touches(*b, touch ? PARTED : firstGap);
    }
    answer = touch ? Touching : Apart;
    if (touch) world.touching.push_back(one);
}

struct Contact {
    enum Kind { Enter, Stay, Exit };

    Kind kind;
    Ref<Collider> own, other;
    bool trigger;
};

void Tell(const Contact& contact, Component& listener) {
    static constexpr void (Component::*TRIGGER[])(Collider&) = {
        &Component::OnTriggerEnter, &Component::OnTriggerStay, &Component::OnTriggerExit};
    static constexpr void (Component::*COLLISION[])(const Collision&) = {
        &Component::OnCollisionEnter, &Component::OnCollisionStay, &Component::OnCollisionExit};
    // Named first: with its sanitizer the compiler calls the table's first entry otherwise.
    auto trigger = TRIGGER[contact.kind];
    auto collision = COLLISION[contact.kind];
    if (contact.trigger)
        (listener.*trigger)(*contact.other);
    else
        (listener.*collision)({*contact.own, *contact.other});
}

// The list is only room for a copy: each listener may change who listens.
void TellOwnSide(const Contact& contact, Listeners& listeners) {
    if (!contact.own || !contact.other) return;
    // An earlier listener may have switched the collider off, so that its shape is gone; its
    // listeners are then looked up directly and still told.
    PhysicsShape* shape = PhysicsWorld::Find(*contact.own);
    if (shape && !shape->heard) return;
    if (shape)
        listeners = shape->CurrentListeners();
    else
        listeners = FindListeners(*contact.own);
    // Asked anew before each call, as the call before may have destroyed the listener or either
    // collider.
    for (auto& listener : listeners)
        if (listener && contact.own && contact.other)
            Lifecycle::Guard(*listener, "contact", [&] { Tell(contact, *listener); });
}

}  // namespace

PhysicsWorld::PhysicsWorld() {
    layers.fill(~0u);
    solidFilter = std::make_unique<SolidFilter>();
    senseFilter = std::make_unique<SenseFilter>();
    solidBroadphase.getOverlappingPairCache()->setOverlapFilterCallback(solidFilter.get());
    senseBroadphase.getOverlappingPairCache()->setOverlapFilterCallback(senseFilter.get());
    solidDispatcher.setDispatcherFlags(0);  // the same contact distance for all sizes
    senseDispatcher.setDispatcherFlags(0);
    senseDispatcher.setNearCallback(&TestPair);
    gCompoundChildShapePairCallback = gCompoundCompoundChildShapePairCallback = &SolidsTouch;
    gContactAddedCallback = &SmoothSeam;
    // Without the update of all boxes, whoever moves an object that may be asleep must call
    // updateSingleAabb.
    dynamics.setForceUpdateAllAabbs(false);
    senses.setForceUpdateAllAabbs(false);
    Loop::Get().At(Phase::PhysicsStep, [this] { Step(); });
}

PhysicsWorld::~PhysicsWorld() = default;

void PhysicsWorld::Step() {
    bool newListeners = knownListeners != Lifecycle::contactListeners;
    knownListeners = Lifecycle::contactListeners;
    // Layers are compared here in every step. New listeners matter just to shapes that were silent
    // so far: these need their pairs now.
    for (PhysicsShape* shape : shapes)
        if (shape->layer != shape->owner.object.layer || (newListeners && !shape->heard && shape->IsHeard()))
            shape->Change();
    TakeChanges();
    for (PhysicsBody* body : bodies) body->BeginStep();
    // With 0 substeps Bullet does exactly one step of the given length and keeps no remainder.
    dynamics.stepSimulation(Time::PhysicsStep(), 0);
    for (PhysicsBody* body : bodies) body->EndStep();
    TakeChanges();  // of the bodies that others have carried along
    TellContacts();
}

void PhysicsWorld::WatchAgain() {
    for (const Transform* transform : unwatched) transform->ToWorld();
    unwatched.clear();
}

// Bodies, then shapes, then refits: Update can mark a body for a refit, and Refit needs the new
// inBody of its shapes.
void PhysicsWorld::TakeChanges() {
    for (PhysicsBody* body : changedBodies) body->TakePlace();
    changedBodies.clear();
    for (size_t i = 0; i < changedShapes.size(); i++) changedShapes[i]->Update();
    changedShapes.clear();
    if (!refitDue) return;
    for (PhysicsBody* body : bodies)
        if (body->refit) body->Refit();
    // Cleared last, because DropSolids sets it again within Refit.
    refitDue = false;
}

void PhysicsWorld::MoveSensors() {
    for (PhysicsShape* shape : staleShapes) shape->PlaceSensor();
    staleShapes.clear();
}

void PhysicsWorld::Forget(PhysicsShape& shape) {
    // These pairs hold bare pointers. Erasing keeps the rest in order, which the search in
    // TestPair needs.
    std::erase_if(before, [&](auto& pair) { return pair.a == &shape || pair.b == &shape; });
}

void PhysicsWorld::WakeAround(const btCollisionObject& object) {
    struct Wake : btBroadphaseAabbCallback {
        bool process(const btBroadphaseProxy* proxy) override {
            // Sleeping bodies would go on hanging in the air where their support is gone. Called
            // like this, activate passes over static and kinematic objects, so the fixed ones stay
            // asleep.
            static_cast<btCollisionObject*>(proxy->m_clientObject)->activate();
            return true;
        }
    } wake;
    btVector3 min, max, reach(PARTED, PARTED, PARTED);
    object.getCollisionShape()->getAabb(object.getWorldTransform(), min, max);
    solidBroadphase.aabbTest(min - reach, max + reach, wake);
}

void PhysicsWorld::TellContacts() {
    // Most scenes have many colliders and few that anybody listens to.
    if (before.empty() && std::ranges::none_of(shapes, &PhysicsShape::heard)) return;
    MoveSensors();
    touching.clear();
    senses.computeOverlappingPairs();
    senseDispatcher.dispatchAllCollisionPairs(senseBroadphase.getOverlappingPairCache(),
                                              senses.getDispatchInfo(), &senseDispatcher);
    // Rays between two steps place sensors too, so fresh stays set until the pairs have been
    // tested.
    for (PhysicsShape* shape : shapes) shape->fresh = false;
    std::ranges::sort(touching);

    using enum Contact::Kind;
    std::vector<Contact> contacts;  // listeners may change everything
    auto add = [&](Contact::Kind kind, const Pair& pair) {
        Collider &a = pair.a->owner, &b = pair.b->owner;
        contacts.push_back({kind, &a, &b, a.IsTrigger() || b.IsTrigger()});
    };
    // Both lists are sorted and run side by side. Before (1, 2), (1, 5) and now (1, 5), (3, 4)
    // give Exit for (1, 2), Stay for (1, 5) and Enter for (3, 4).
    auto old = before.begin(), now = touching.begin();
    while (old != before.end() || now != touching.end()) {
        if (now == touching.end() || (old != before.end() && *old < *now)) {
            add(Exit, *old++);
        } else if (old == before.end() || *now < *old) {
            add(Enter, *now++);
        } else {
            add(Stay, *now++);
            ++old;
        }
    }
    // Done before anyone is told: if a listener destroys a collider, Forget then finds its pairs
    // in the new list.
    before.swap(touching);

    Listeners listeners;
    for (auto& contact : contacts) {
        TellOwnSide(contact, listeners);
        std::swap(contact.own, contact.other);
        TellOwnSide(contact, listeners);
    }
}

std::vector<RaycastHit> PhysicsWorld::Cast(const Ray& ray, float distance, uint32_t mask, bool all) {
    // A ray may come between steps too, so whatever waits for the next step is taken in now.
    TakeChanges();
    MoveSensors();
    struct Hits : btCollisionWorld::RayResultCallback {
        std::vector<RaycastHit> found;
        Vector3 origin, way;
        uint32_t mask;
        bool all;

        bool needsCollision(btBroadphaseProxy* proxy) const override {
            return mask >> (ShapeOf(proxy).owner.object.layer & 31) & 1;
        }
        btScalar addSingleResult(btCollisionWorld::LocalRayResult& result, bool normalInWorld) override {
            auto* object = result.m_collisionObject;
            auto& shape = *static_cast<PhysicsShape*>(object->getUserPointer());
            btVector3 normal = result.m_hitNormalLocal;
            if (!normalInWorld) normal = object->getWorldTransform().getBasis() * normal;
            float share = result.m_hitFraction;
            RaycastHit hit{&shape.owner, &shape.owner.object, origin + way * share,
                           FromBullet(normal).Normalized(), way.Length() * share};
            if (result.m_localShapeInfo) hit.triangle = result.m_localShapeInfo->m_triangleIndex;
            if (!all) {
                found.assign(1, hit);
                // The returned share cuts the ray off here, so just nearer hits still come in.
                return m_closestHitFraction = result.m_hitFraction;
            }
            // Of several triangles of one mesh the nearest counts.
            auto same = std::ranges::find(found, hit.collider, &RaycastHit::collider);
            if (same == found.end())
                found.push_back(hit);
            else if (hit.distance < same->distance)
                *same = hit;
            // 1 keeps the whole ray, so farther hits come in as well.
            return 1;
        }
    } hits;
    hits.origin = ray.origin;
    hits.way = ray.direction.Normalized() * distance;
    hits.mask = mask;
    hits.all = all;
    senses.rayTest(ToBullet(ray.origin), ToBullet(ray.origin + hits.way), hits);
    // Equal distances are ordered by id, so the result does not depend on the order of the tests.
    std::ranges::sort(hits.found, {}, [](auto& hit) { return std::pair(hit.distance, hit.collider.Id()); });
    for (auto& hit : hits.found) hit.collider->shape->FindUv(hit);
    return std::move(hits.found);
}
