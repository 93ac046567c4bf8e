#include <BulletCollision/CollisionShapes/btTriangleShape.h>
#include <BulletCollision/NarrowPhaseCollision/btGjkEpa2.h>
#include <BulletCollision/NarrowPhaseCollision/btRaycastCallback.h>

#include "engine/physics/PhysicsWorld.h"

// Whether two shapes touch. Only yes or no is asked, so the first triangle that says yes ends the search.

namespace {

bool ConvexesTouch(const btConvexShape& a, const btTransform& placeA, const btConvexShape& b,
                   const btTransform& placeB, float gap) {
    btVector3 guess = placeB.getOrigin() - placeA.getOrigin();
    if (guess.fuzzyZero()) guess = {1, 0, 0};
    btGjkEpaSolver2::sResults result;
    bool apart = btGjkEpaSolver2::Distance(&a, placeA, &b, placeB, guess, result);
    return !apart || result.distance - a.getMargin() - b.getMargin() <= gap;
}

// The place is relative to the mesh.
bool TouchesSkin(const btConcaveShape& mesh, const btConvexShape& convex, const btTransform& place,
                 float gap) {
    struct Search : btTriangleCallback {
        const btConvexShape* convex;
        btTransform turn;
        btVector3 origin;
        float gap;
        bool found = false;
        void processTriangle(btVector3* corners, int, int) override {
            if (found) return;
            // Small numbers are exact ones, also at the far end of a level.
            btTriangleShape triangle(corners[0] - origin, corners[1] - origin, corners[2] - origin);
            triangle.setMargin(0);
            found = ConvexesTouch(*convex, turn, triangle, btTransform::getIdentity(), gap);
        }
    } search;
    search.convex = &convex;
    search.turn = btTransform(place.getBasis());
    search.origin = place.getOrigin();
    search.gap = gap;
    btVector3 min, max, reach(gap, gap, gap);
    convex.getAabb(place, min, max);
    mesh.processAllTriangles(&search, min - reach, max + reach);
    return search.found;
}

// From inside, a line crosses the skin an odd number of times. Both ways must agree: a sheet has no inside.
bool Encloses(btBvhTriangleMeshShape& mesh, const btVector3& point) {
    struct Crossings : btTriangleRaycastCallback {
        using btTriangleRaycastCallback::btTriangleRaycastCallback;
        std::vector<float> shares;
        btScalar reportHit(const btVector3&, btScalar share, int, int) override {
            auto same = [share](float other) { return std::abs(other - share) < 1e-5f; };  // on an edge
            if (std::ranges::none_of(shares, same)) shares.push_back(share);
            return 1;
        }
    };
    btVector3 way =
        btVector3(0.13f, 1, 0.07f) * (mesh.getLocalAabbMax().distance(mesh.getLocalAabbMin()) + 1);
    for (const btVector3& end : {point + way, point - way}) {
        Crossings crossings(point, end);
        mesh.performRaycast(&crossings, point, end);
        if (crossings.shares.size() % 2 == 0) return false;
    }
    return true;
}

}  // namespace

bool PhysicsShape::Touches(const PhysicsShape& other, float gap) const {
    if (scale == Vector3::Zero || other.scale == Vector3::Zero) return false;  // it waits to grow
    if (!other.shape->isConvex()) return shape->isConvex() && other.Touches(*this, gap);
    auto& convex = static_cast<const btConvexShape&>(*other.shape);
    const btTransform &place = sensor.getWorldTransform(), &otherPlace = other.sensor.getWorldTransform();
    if (shape->isConvex())
        return ConvexesTouch(static_cast<const btConvexShape&>(*shape), place, convex, otherPlace, gap);
    if (IsEmpty()) return false;

    auto& mesh = static_cast<btBvhTriangleMeshShape&>(*shape);
    btTransform inMesh = place.inverseTimes(otherPlace);
    if (TouchesSkin(mesh, convex, inMesh, gap)) return true;
    return trigger && Encloses(mesh, inMesh * convex.localGetSupportingVertex({0, 1, 0}));
}
