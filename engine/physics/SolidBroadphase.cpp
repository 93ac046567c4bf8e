/*
 * Keeps a second tree, of static and kinematic objects, beside those of Bullet's broadphase, and
 * answers rays from it alone. A proxy whose leaf is null is in no tree; setAabb and destroyProxy
 * test for that before they hand over to Bullet.
 */
#include "engine/physics/SolidBroadphase.h"

#include <BulletCollision/CollisionDispatch/btCollisionObject.h>

static btDbvtNode* LeafOf(btBroadphaseProxy* proxy) { return static_cast<btDbvtProxy*>(proxy)->leaf; }

btBroadphaseProxy* SolidBroadphase::createProxy(const btVector3& min, const btVector3& max, int shapeType,
                                                void* object, int layers, int touchedLayers,
                                                btDispatcher* dispatcher) {
    if (layers == 0) {
        auto* outside = new btDbvtProxy(min, max, object, 0, 0);
        outside->leaf = nullptr;
        return outside;
    }
    auto* proxy =
        btDbvtBroadphase::createProxy(min, max, shapeType, object, layers, touchedLayers, dispatcher);
    // This is decided once, so an object must already be static or kinematic when it is added, or
    // rays will not meet it.
    if (static_cast<btCollisionObject*>(object)->isStaticOrKinematicObject())
        obstacleOf[proxy] = obstacles.insert(btDbvtVolume::FromMM(min, max), proxy);
    return proxy;
}

void SolidBroadphase::destroyProxy(btBroadphaseProxy* proxy, btDispatcher* dispatcher) {
    // The extracted handle is empty for a proxy that is no obstacle.
    if (auto obstacle = obstacleOf.extract(proxy)) obstacles.remove(obstacle.mapped());
    if (LeafOf(proxy)) return btDbvtBroadphase::destroyProxy(proxy, dispatcher);
    delete static_cast<btDbvtProxy*>(proxy);
}

void SolidBroadphase::setAabb(btBroadphaseProxy* proxy, const btVector3& min, const btVector3& max,
                              btDispatcher* dispatcher) {
    constexpr float STEPS_AHEAD = 4;
    if (!LeafOf(proxy)) return;
    auto box = btDbvtVolume::FromMM(min, max);
    if (static_cast<btCollisionObject*>(proxy->m_clientObject)->isStaticOrKinematicObject())
        if (auto obstacle = obstacleOf.find(proxy); obstacle != obstacleOf.end())
            obstacles.update(obstacle->second, box);

    const btDbvtVolume& room = LeafOf(proxy)->volume;
    // A box that jumped clear of its old room gets no extra, or a leap of 50 would stretch it by
    // 200.
    bool jumped = !Intersect(room, box);
    // Bullet leaves a leaf alone while its volume contains the new box. Once outside, a box that
    // moved 0.1 along x grows by 0.4 on that side only.
    if (!jumped && !room.Contain(box))
        box.SignedExpand((box.Center() - (proxy->m_aabbMin + proxy->m_aabbMax) / 2) * STEPS_AHEAD);
    btDbvtBroadphase::setAabb(proxy, box.Mins(), box.Maxs(), dispatcher);
    // Bullet has stored the enlarged box; the true one is put back, since the next move is
    // measured from it.
    proxy->m_aabbMin = min;
    proxy->m_aabbMax = max;
}

// Our rays are a stride long, and the box around one is the quicker test.
void SolidBroadphase::rayTest(const btVector3& from, const btVector3& to, btBroadphaseRayCallback& callback,
                              const btVector3& sweptMin, const btVector3& sweptMax) {
    struct Visit : btDbvt::ICollide {
        btBroadphaseRayCallback* callback;
        void Process(const btDbvtNode* leaf) override {
            callback->process(static_cast<btBroadphaseProxy*>(leaf->data));
        }
    } visit;
    visit.callback = &callback;
    btVector3 min = from, max = from;
    min.setMin(to);
    max.setMax(to);
    obstacles.collideTV(obstacles.m_root, btDbvtVolume::FromMM(min + sweptMin, max + sweptMax), visit);
}
