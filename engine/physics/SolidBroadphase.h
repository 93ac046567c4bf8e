#pragma once

#include <BulletCollision/BroadphaseCollision/btDbvtBroadphase.h>

#include <unordered_map>

// Finds the solids that are near each other. A search in its trees costs more the more they hold, so:
// - a body without solids, which is on no layer, stays out of them;
// - what moves takes room for its next few steps, and is not sorted in anew with each;
// - rays meet only obstacles, which nothing pushes aside; those have a tree without the crowd in it.
class SolidBroadphase : public btDbvtBroadphase {
public:
    btBroadphaseProxy* createProxy(const btVector3& min, const btVector3& max, int shapeType, void* object,
                                   int layers, int touchedLayers, btDispatcher* dispatcher) override;
    void destroyProxy(btBroadphaseProxy* proxy, btDispatcher* dispatcher) override;
    void setAabb(btBroadphaseProxy* proxy, const btVector3& min, const btVector3& max,
                 btDispatcher* dispatcher) override;
    void rayTest(const btVector3& from, const btVector3& to, btBroadphaseRayCallback& callback,
                 const btVector3& sweptMin, const btVector3& sweptMax) override;

private:
    btDbvt obstacles;
    std::unordered_map<const btBroadphaseProxy*, btDbvtNode*> obstacleOf;
};
