/*
 * Keeps what the physics knows of one collider: a sensor, which rays and contact reports use, and,
 * unless it is a trigger or empty, a solid in the dynamics, as part of a body or as a fixed object
 * of its own. Changes at first just list the shape; Update then takes them in together: body,
 * filters, listeners, form, place and solid, in that order. PlaceSensor follows, before the
 * sensors are used.
 */
#include "engine/core/Lifecycle.h"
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
    // Comes while body and shape still stand: it takes the solid out of the one, and the dynamics
    // point to the other.
    RemoveSolid();
    if (sensor.getBroadphaseHandle()) world.senses.removeCollisionObject(&sensor);
    world.Forget(*this);
    if (body) std::erase(body->shapes, this);
    std::erase(world.shapes, this);
    if (changed) std::erase(world.changedShapes, this);
    if (stale) std::erase(world.staleShapes, this);
}

void PhysicsShape::Moved() {
    // In its own body's step the place in the body is unchanged, so the sensor alone must follow;
    // while a glide is shown not even that, and rays go on meeting the real place.
    if (!world.showing && (!body || body != world.moving)) return Change();
    world.unwatched.push_back(&owner.transform);
    if (!world.showing) MoveSensor();
}

void PhysicsShape::MoveSensor() {
    if (!stale) world.staleShapes.push_back(this);
    stale = true;
}

// Looking for new neighbours costs more the more there are. So one on a body takes room for a few steps, and
// looks again only when it has left that.
void PhysicsShape::PlaceSensor() {
    constexpr float ROOM = 3;
    stale = false;
    fresh = true;
    sensor.setWorldTransform(Place());
    shape->getAabb(sensor.getWorldTransform(), min, max);
    btVector3 reach(NEAR, NEAR, NEAR), room = body ? btVector3(ROOM, ROOM, ROOM) : btVector3(0, 0, 0);
    min -= reach;
    max += reach;
    btBroadphaseProxy* proxy = sensor.getBroadphaseHandle();
    // min and max stay exact for TestPair, even when the wider box in the broad phase still holds
    // them and is left as it is.
    if (btDbvtVolume::FromMM(proxy->m_aabbMin, proxy->m_aabbMax).Contain(btDbvtVolume::FromMM(min, max)))
        return;
    world.senseBroadphase.setAabb(proxy, min - room, max + room, &world.senseDispatcher);
}

void PhysicsShape::ParentChanged() { Change(true); }

void PhysicsShape::Change(bool ofBody) {
    otherBody |= ofBody;
    if (!changed) world.changedShapes.push_back(this);
    changed = true;
}

btTransform PhysicsShape::Place() const { return body ? body->Place() * inBody : inBody; }

// From the local places, which give the very same numbers wherever the body is.
btTransform PhysicsShape::PlaceInBody() const {
    Vector3 position = owner.Center();
    Quaternion rotation;
    // From the collider upwards, with the body's own scale last. A centre at x 1 on a child at 2
    // with scale 3 comes to 2 + 1 * 3 = 5, and on a body of scale 2 to 10. FindBody has made sure
    // that the body is above.
    for (auto* below = &owner.object; below != &body->owner.object; below = below->Parent().Get()) {
        const Transform& local = below->transform;
        position = local.LocalPosition() + local.LocalRotation() * (position * local.LocalScale());
        rotation = local.LocalRotation() * rotation;
    }
    return btTransform(ToBullet(rotation), ToBullet(position * body->owner.transform.Scale()));
}

void PhysicsShape::FindBody() {
    // Update clears otherBody before it asks for the listeners, so this is what makes it collect
    // them anew.
    knownListeners.reset();
    PhysicsBody* found = nullptr;
    for (Ref<SceneObject> above = &owner.object; above && !found; above = above->Parent())
        if (auto known = world.bodyOf.find(above.Get()); known != world.bodyOf.end()) found = known->second;
    if (found == body) return;
    RemoveSolid();
    if (body) std::erase(body->shapes, this);
    body = found;
    if (body) body->shapes.push_back(this);
}

Listeners FindListeners(const Collider& collider) {
    Listeners found;
    auto collect = [&](const SceneObject& object) {
        for (auto& component : object.Components())
            if (component->Class().hearsContacts) found.push_back(component.get());
    };
    collect(collider.object);
    // A body on the same object is left out, or its components would hear everything twice.
    if (auto body = collider.GetBody(); body && &body->object != &collider.object) collect(body->object);
    return found;
}

const Listeners& PhysicsShape::CurrentListeners() {
    if (otherBody || knownListeners != Lifecycle::contactListeners) listeners = FindListeners(owner);
    knownListeners = Lifecycle::contactListeners;
    return listeners;
}

bool PhysicsShape::IsHeard() {
    return std::ranges::any_of(CurrentListeners(), [](auto& listener) { return bool(listener); });
}

void PhysicsShape::Update() {
    changed = false;
    const PhysicsBody* before = body;
    if (otherBody) FindBody();
    otherBody = false;
    // A solid gets its layers when it is added, so one with another body, layer or trigger state
    // is taken out first. Who listens is no reason to remove it, and is compared after that.
    filtered &= body == before && layer == owner.object.layer && trigger == owner.IsTrigger();
    if (!filtered) RemoveSolid();
    layer = owner.object.layer;
    trigger = owner.IsTrigger();
    bool wasHeard = std::exchange(heard, IsHeard());
    filtered &= heard == wasHeard;

    bool wasPushed = std::exchange(pushed, body && !body->owner.IsKinematic());
    resized |=
        owner.transform.Scale() != scale || (pushed != wasPushed && dynamic_cast<MeshCollider*>(&owner));
    if (resized) Rebuild();

    btTransform place(ToBullet(owner.transform.Rotation()),
                      ToBullet(owner.transform.PointToWorld(owner.Center())));
    btTransform old = std::exchange(inBody, body ? PlaceInBody() : place);
    if (body && !filtered) body->ChangeFit();
    if (!sensor.getBroadphaseHandle()) {
        sensor.setWorldTransform(place);
        world.senses.addCollisionObject(&sensor);
    } else if (!filtered) {
        world.senses.refreshBroadphaseProxy(&sensor);
    }
    filtered = true;
    MoveSensor();
    // When nothing but the body moved, inBody is the same as before and the solid can stay.
    if (!trigger && !IsEmpty() && !(solid && old == inBody)) PlaceSolid();
}

void PhysicsShape::Rebuild() {
    // The old shape is deleted below, so the dynamics must let go of it first.
    RemoveSolid();
    resized = filtered = false;
    scale = owner.transform.Scale();
    // Keeps the sign, which tells of mirroring: 0 becomes 0.0001, -0.00001 becomes -0.0001, and -2
    // stays.
    auto notFlat = [](float one) { return std::copysign(std::max(std::abs(one), 1e-4f), one); };
    shape.reset(owner.MakeShape({notFlat(scale.x), notFlat(scale.y), notFlat(scale.z)}));
    shape->setUserPointer(this);
    sensor.setCollisionShape(shape.get());
}

void PhysicsShape::PlaceSolid() {
    solid = true;
    if (body) return body->ChangeFit();
    if (fixed) {
        world.WakeAround(*fixed);
        fixed->setWorldTransform(inBody);
        world.dynamics.updateSingleAabb(fixed.get());
    } else {
        fixed = std::make_unique<btCollisionObject>();
        fixed->setCollisionShape(shape.get());
        fixed->setWorldTransform(inBody);
        fixed->setFriction(Grip());
        fixed->setActivationState(ISLAND_SLEEPING);  // or its box is measured anew in every step
        world.dynamics.addCollisionObject(fixed.get(), int(1u << (layer & 31)),
                                          int(world.layers[layer & 31]));
    }
    // After a move this is the second wake: the first was around the old place, this one is around
    // the new.
    world.WakeAround(*fixed);
}

void PhysicsShape::RemoveSolid() {
    if (!solid) return;
    solid = false;
    // Without an object of its own it is part of the body, which must still be set here.
    if (!fixed) return body->DropSolids();
    world.WakeAround(*fixed);
    world.dynamics.removeCollisionObject(fixed.get());
    fixed.reset();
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
    // Each corner weighs as much as the part of the triangle opposite to it. For corners (0, 0),
    // (1, 0), (0, 1) and the point (0.25, 0.25) that gives 0.5, 0.25 and 0.25.
    Vector3 normal = Cross(p[1] - p[0], p[2] - p[0]);
    hit.uv = {};
    for (int i = 0; i < 3; i++) {
        Vector3 from = p[(i + 1) % 3], to = p[(i + 2) % 3];
        hit.uv +=
            mesh.uvs[corners[i]] * (Dot(Cross(to - from, point - from), normal) / normal.SquaredLength());
    }
}
