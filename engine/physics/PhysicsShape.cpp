#include "engine/physics/PhysicsWorld.h"
#include "engine/render/Mesh.h"

PhysicsShape::PhysicsShape(PhysicsWorld& world, Collider& owner)
    : world(world), owner(owner), id(owner.Id()) {
    sensor.setUserPointer(this);
    owner.transform.AddFollower(*this);
    world.shapes.push_back(this);
    Change(true);
}

PhysicsShape::~PhysicsShape() {
    owner.transform.RemoveFollower(*this);
    RemoveSolid();
    if (sensor.getBroadphaseHandle()) world.senses.removeCollisionObject(&sensor);
    world.Forget(*this);
    if (body) std::erase(body->shapes, this);
    std::erase(world.shapes, this);
    if (changed) std::erase(world.changedShapes, this);
    if (stale) std::erase(world.staleShapes, this);
}

void PhysicsShape::Moved() {
    if (!body || body != world.moving) return Change();
    if (!std::exchange(stale, true)) world.staleShapes.push_back(this);
}

void PhysicsShape::ParentChanged() { Change(true); }

void PhysicsShape::Change(bool ofBody) {
    otherBody |= ofBody;
    if (!std::exchange(changed, true)) world.changedShapes.push_back(this);
}

btTransform PhysicsShape::Place() const { return body ? body->rigid->getWorldTransform() * inBody : inBody; }

void PhysicsShape::FindBody() {
    PhysicsBody* found = nullptr;
    for (Ref<SceneObject> above = &owner.object; above && !found; above = above->Parent())
        if (auto known = world.bodyOf.find(above.Get()); known != world.bodyOf.end()) found = known->second;
    if (found == body) return;
    RemoveSolid();
    if (body) std::erase(body->shapes, this);
    body = found;
    if (body) body->shapes.push_back(this);
}

static bool HearsContacts(const SceneObject& object) {
    return std::ranges::any_of(object.Components(), [](auto& one) { return one->Class().hearsContacts; });
}

void PhysicsShape::Update() {
    changed = false;
    const PhysicsBody* before = body;
    if (std::exchange(otherBody, false)) FindBody();

    filtered &= body == before && layer == owner.object.layer && trigger == owner.IsTrigger();
    if (!filtered) RemoveSolid();
    layer = owner.object.layer;
    trigger = owner.IsTrigger();
    bool hears = HearsContacts(owner.object) || (body && HearsContacts(body->owner.object));
    filtered &= std::exchange(heard, hears) == hears;

    Vector3 newScale = owner.transform.Scale();
    if (std::exchange(resized, false) || !(newScale == scale)) {
        scale = newScale;
        Rebuild();
        filtered = false;
    }
    btTransform place(ToBullet(owner.transform.Rotation()),
                      ToBullet(owner.transform.PointToWorld(owner.Center())));
    inBody = body ? body->rigid->getWorldTransform().inverse() * place : place;

    if (!sensor.getBroadphaseHandle()) {
        sensor.setWorldTransform(place);
        world.senses.addCollisionObject(&sensor);
    } else if (!filtered) {
        world.senses.refreshBroadphaseProxy(&sensor);
    }
    filtered = true;
    if (!std::exchange(stale, true)) world.staleShapes.push_back(this);
    if (!trigger) PlaceSolid();
}

void PhysicsShape::Rebuild() {
    RemoveSolid();
    auto old = std::move(shape);
    hull.reset();
    auto size = [](float one) { return std::max(std::abs(one), 1e-4f); };
    shape.reset(owner.MakeShape(*this, {size(scale.x), size(scale.y), size(scale.z)}));
    shape->setUserPointer(this);
    if (hull) hull->setUserPointer(this);
    sensor.setCollisionShape(shape.get());
}

void PhysicsShape::PlaceSolid() {
    btCollisionShape* wanted = hull && body && !body->owner.IsKinematic() ? hull.get() : shape.get();
    if (solid != wanted) RemoveSolid();
    if (wanted->getShapeType() == EMPTY_SHAPE_PROXYTYPE) return;
    if (!body) {
        if (solid) {
            if (fixed->getWorldTransform() == inBody) return;
            world.WakeAround(*fixed);
            fixed->setWorldTransform(inBody);
            return world.dynamics.updateSingleAabb(fixed.get());
        }
        solid = wanted;
        fixed = std::make_unique<btCollisionObject>();
        fixed->setCollisionShape(solid);
        fixed->setWorldTransform(inBody);
        return world.dynamics.addCollisionObject(fixed.get(), int(1u << (layer & 31)),
                                                 int(world.layers[layer & 31]));
    }
    for (int i = 0; solid && i < body->solids.getNumChildShapes(); i++) {
        if (body->solids.getChildShape(i) != solid) continue;
        const btTransform& known = body->solids.getChildTransform(i);
        // Both were worked out from places in the world: they differ a little without any move.
        bool moved = (known.getOrigin() - inBody.getOrigin()).length2() > 1e-8f ||
                     known.getRotation().angleShortestPath(inBody.getRotation()) > 1e-3f;
        if (moved) body->solids.updateChildTransform(i, inBody), body->ChangeFit();
        return;
    }
    solid = wanted;
    body->solids.addChildShape(inBody, solid);
    body->ChangeFit();
}

void PhysicsShape::RemoveSolid() {
    if (!solid) return;
    if (fixed) {
        world.WakeAround(*fixed);
        world.dynamics.removeCollisionObject(fixed.get());
        fixed.reset();
    } else {
        world.WakeAround(*body->rigid);
        body->rigid->setCollisionShape(&body->solids);  // until it is fitted again
        body->solids.removeChildShape(solid);
        body->ChangeFit();
    }
    solid = nullptr;
}

void PhysicsShape::FindUv(RaycastHit& hit) const {
    auto* collider = dynamic_cast<MeshCollider*>(&owner);
    if (!collider || hit.triangle < 0) return;
    const Mesh& mesh = *collider->GetMesh();
    size_t first = size_t(hit.triangle) * 3;
    if (mesh.uvs.size() != mesh.vertices.size() || first + 3 > mesh.triangles.size()) return;
    const uint32_t* corners = &mesh.triangles[first];
    // The mesh may have been edited since the collider took its shape from it.
    if (std::max({corners[0], corners[1], corners[2]}) >= mesh.vertices.size()) return;
    Vector3 point = FromBullet(sensor.getWorldTransform().invXform(ToBullet(hit.point)));
    Vector3 p[3];
    for (int i = 0; i < 3; i++) p[i] = mesh.vertices[corners[i]] * scale;
    Vector3 normal = Cross(p[1] - p[0], p[2] - p[0]);
    hit.uv = {};
    for (int i = 0; i < 3; i++) {
        Vector3 from = p[(i + 1) % 3], to = p[(i + 2) % 3];
        hit.uv +=
            mesh.uvs[corners[i]] * (Dot(Cross(to - from, point - from), normal) / normal.SquaredLength());
    }
}
