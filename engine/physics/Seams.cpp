/*
 * Sets upright those contacts that lean over a ground triangle's edge. SmoothSeam compares the
 * contact's normal with the triangle's in the mesh's own space, has GoesOnAt look for more mesh
 * just past the edge, and rewrites the contact only if there is some; at a real brink it stays
 * slanted.
 */
#include <BulletCollision/CollisionDispatch/btCollisionObjectWrapper.h>
#include <BulletCollision/CollisionShapes/btTriangleShape.h>
#include <BulletCollision/NarrowPhaseCollision/btRaycastCallback.h>

#include "engine/physics/PhysicsWorld.h"

// The dynamics meet each triangle of a mesh alone, so whatever slides over a ground would stumble over its
// seams as if they were kerbs. Where the mesh goes on level behind an edge, the contact is made one with the
// plane.

static bool GoesOnAt(btBvhTriangleMeshShape& mesh, const btVector3& point, const btVector3& normal) {
    // Mesh up to this far above or below the point still counts as level.
    constexpr float LEVEL = 0.03f;
    struct Probe : btTriangleRaycastCallback {
        using btTriangleRaycastCallback::btTriangleRaycastCallback;
        bool hit = false;
        btScalar reportHit(const btVector3&, btScalar share, int, int) override {
            hit = true;
            return share;
        }
    } probe(point + normal * LEVEL, point - normal * LEVEL);
    mesh.performRaycast(&probe, probe.m_from, probe.m_to);
    return probe.hit;
}

bool SmoothSeam(btManifoldPoint& contact, const btCollisionObjectWrapper* solid, int, int,
                const btCollisionObjectWrapper* ground, int, int) {
    constexpr float BEHIND_THE_EDGE = 0.1f;
    if (ground->getCollisionShape()->getShapeType() != TRIANGLE_SHAPE_PROXYTYPE) return false;
    auto& triangle = static_cast<const btTriangleShape&>(*ground->getCollisionShape());
    auto& mesh = static_cast<const btBvhTriangleMeshShape&>(*ground->m_parent->getCollisionShape());
    const btTransform& place = ground->getWorldTransform();
    const btVector3* corners = triangle.m_vertices1;

    btVector3 face = (corners[1] - corners[0]).cross(corners[2] - corners[0]);
    if (face.fuzzyZero()) return false;
    face.normalize();
    // The face is turned towards the solid's origin, whichever way the corners wind.
    if (face.dot(place.invXform(solid->getWorldTransform().getOrigin()) - corners[0]) < 0) face = -face;
    // Vector times basis turns by the inverse, into the mesh. A normal of (0.6, 0.8, 0) over a
    // face of (0, 1, 0) leaves (0.6, 0, 0) aside, so the probe stands 0.1 further along x.
    btVector3 normal = contact.m_normalWorldOnB * place.getBasis(), aside = normal - face * normal.dot(face);
    if (aside.length2() < 1e-6f) return false;
    btVector3 behind = place.invXform(contact.m_positionWorldOnB) + aside.normalized() * BEHIND_THE_EDGE;
    if (!GoesOnAt(const_cast<btBvhTriangleMeshShape&>(mesh), behind, face)) return false;

    contact.m_normalWorldOnB = place.getBasis() * face;
    contact.m_distance1 = face.dot(place.invXform(contact.m_positionWorldOnA) - corners[0]);
    contact.m_positionWorldOnB = contact.m_positionWorldOnA - contact.m_normalWorldOnB * contact.m_distance1;
    // Bullet refreshes a lasting contact from its local points, so the old one would undo the
    // change.
    contact.m_localPointB =
        ground->getCollisionObject()->getWorldTransform().invXform(contact.m_positionWorldOnB);
    return true;
}
