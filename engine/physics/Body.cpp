#include "engine/physics/Body.h"

#include "engine/core/Reflection.h"
#include "engine/physics/PhysicsWorld.h"

Body::Body() = default;
Body::~Body() = default;

void Body::OnEnable() {
    body = std::make_unique<PhysicsBody>(PhysicsWorld::Get(), *this);
    SetVelocity(velocity);
    SetAngularVelocity(angularVelocity);
}

void Body::OnDisable() {
    velocity = Velocity();
    angularVelocity = AngularVelocity();
    body.reset();
}

template <class T>
static void Change(T& setting, T value, PhysicsBody* body) {
    setting = value;
    if (body) body->ChangeFit();
}
void Body::SetKinematic(bool value) {
    if (value) SetVelocity({}), SetAngularVelocity({});
    Change(kinematic, value, body.get());
    if (!body) return;
    for (PhysicsShape* shape : body->shapes) shape->Change();  // a mesh pushes in another way
}
void Body::SetGravity(bool value) { Change(gravity, value, body.get()); }
void Body::SetMass(float value) { Change(mass, value, body.get()); }
void Body::SetRotationFrozen(bool value) { Change(frozenRotation, value, body.get()); }

Vector3 Body::Velocity() const { return body ? FromBullet(body->rigid->getLinearVelocity()) : velocity; }

void Body::SetVelocity(Vector3 newVelocity) {
    velocity = newVelocity;
    if (!body || kinematic) return;
    body->rigid->setLinearVelocity(ToBullet(velocity));
    body->rigid->activate();
}

Vector3 Body::AngularVelocity() const {
    return body ? FromBullet(body->rigid->getAngularVelocity()) * RADIANS_TO_DEGREES : angularVelocity;
}

void Body::SetAngularVelocity(Vector3 newVelocity) {
    angularVelocity = newVelocity;
    if (!body || kinematic) return;
    body->rigid->setAngularVelocity(ToBullet(angularVelocity * DEGREES_TO_RADIANS));
    body->rigid->activate();
}

void Body::AddForce(Vector3 force) { AddImpulse(force * Time::PhysicsStep()); }

void Body::AddImpulse(Vector3 impulse) { SetVelocity(Velocity() + impulse / std::max(mass, 1e-6f)); }

PhysicsBody::PhysicsBody(PhysicsWorld& world, Body& owner) : world(world), owner(owner) {
    btRigidBody::btRigidBodyConstructionInfo settings(1, nullptr, &solids, {1, 1, 1});
    rigid = std::make_unique<btRigidBody>(settings);
    rigid->setFlags(rigid->getFlags() | BT_DISABLE_WORLD_GRAVITY);
    rigid->setSleepingThresholds(0.05f, 0.05f);  // slow things do move on
    owner.transform.AddFollower(*this);
    TakePlace();
    world.dynamics.addRigidBody(rigid.get(), 0, 0);
    world.bodies.push_back(this);
    world.bodyOf[&owner.object] = this;
    ChangeFit();
    for (auto& collider : owner.object.GetComponentsInChildren<Collider>(true))
        if (auto* shape = PhysicsWorld::Find(*collider)) shape->Change(true);
}

PhysicsBody::~PhysicsBody() {
    for (PhysicsShape* shape : shapes) {
        shape->RemoveSolid();
        shape->body = nullptr;
        shape->inBody = shape->sensor.getWorldTransform();
        shape->Change(true);
    }
    owner.transform.RemoveFollower(*this);
    world.dynamics.removeRigidBody(rigid.get());
    std::erase(world.bodies, this);
    world.bodyOf.erase(&owner.object);
    std::erase(world.changedBodies, this);
}

void PhysicsBody::Moved() {
    if (world.moving == this || std::exchange(changed, true)) return;
    world.changedBodies.push_back(this);
}

void PhysicsBody::TakePlace() {
    btTransform place(ToBullet(owner.transform.Rotation()), ToBullet(owner.transform.Position()));
    rigid->setWorldTransform(place);
    rigid->setInterpolationWorldTransform(place);
    if (!rigid->getBroadphaseHandle()) return;
    rigid->activate(true);
    world.dynamics.updateSingleAabb(rigid.get());
}

void PhysicsBody::GivePlace() {
    const btTransform& place = rigid->getWorldTransform();
    btQuaternion turn = place.getRotation();
    world.moving = this;
    Quaternion rotation{turn.x(), turn.y(), turn.z(), turn.w()};
    owner.transform.SetPlace(FromBullet(place.getOrigin()),
                             owner.IsRotationFrozen() ? owner.transform.Rotation() : rotation);
    world.moving = nullptr;
    changed = false;
    // Who has not looked is not told of the next move.
    owner.transform.ToWorld();
    for (PhysicsShape* shape : shapes) shape->owner.transform.ToWorld();
}

void PhysicsBody::ChangeFit() { refit = world.refitDue = true; }

void PhysicsBody::Refit() {
    uint32_t group = 0, mask = 0;
    for (int i = 0; i < solids.getNumChildShapes(); i++) {
        int layer = static_cast<PhysicsShape*>(solids.getChildShape(i)->getUserPointer())->layer & 31;
        group |= 1u << layer;
        mask |= world.layers[layer];
    }
    int flags = rigid->getCollisionFlags() &
                ~(btCollisionObject::CF_STATIC_OBJECT | btCollisionObject::CF_KINEMATIC_OBJECT);
    if (owner.IsKinematic()) {
        rigid->setMassProps(0, {0, 0, 0});
        rigid->setCollisionFlags(flags | btCollisionObject::CF_KINEMATIC_OBJECT);
    } else {
        float mass = std::max(owner.Mass(), 1e-6f);
        btVector3 inertia(mass, mass, mass);
        if (group) solids.calculateLocalInertia(mass, inertia);
        rigid->setCollisionFlags(flags);
        rigid->setMassProps(mass, inertia);
        rigid->setGravity(owner.UsesGravity() ? ToBullet(world.gravity) : btVector3(0, 0, 0));
    }
    rigid->setAngularFactor(owner.IsRotationFrozen() ? 0 : 1);
    if (owner.IsRotationFrozen()) rigid->setAngularVelocity({0, 0, 0});
    rigid->updateInertiaTensor();
    // A lone solid in the middle needs no compound around it, which would cost much more.
    bool lone = solids.getNumChildShapes() == 1 && solids.getChildTransform(0).getOrigin().fuzzyZero() &&
                solids.getChildTransform(0).getRotation().getAngle() < 1e-3f;
    rigid->setCollisionShape(lone ? solids.getChildShape(0) : &solids);
    rigid->getBroadphaseHandle()->m_collisionFilterGroup = int(group);
    rigid->getBroadphaseHandle()->m_collisionFilterMask = int(mask);
    world.dynamics.refreshBroadphaseProxy(rigid.get());
    rigid->activate(true);
}

REFLECT(Body) {
    FIELD_AS("isKinematic", kinematic);
    FIELD_AS("useGravity", gravity);
    FIELD_AS("freezeRotation", frozenRotation);
    FIELD(mass);
    FIELD(velocity);
    OPERATION(SetKinematic);
    OPERATION(SetGravity);
}
