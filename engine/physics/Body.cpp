/*
 * Ties a component to a Bullet rigid body that exists only while the component is enabled.
 * OnEnable builds it and gives it the stored speeds, and OnDisable reads them back before
 * destroying it. In between the rigid body holds the true speeds, while the setters work with or
 * without it. Forces, impulses and changes of speed all end in SetVelocity, which ignores
 * kinematic bodies and strips frozen axes.
 */
#include "engine/physics/Body.h"

#include "engine/core/Reflection.h"
#include "engine/physics/PhysicsWorld.h"

REFLECT(Body) {
    FIELD_AS("isKinematic", kinematic);
    FIELD_AS("useGravity", gravity);
    FIELD_AS("freezePosition", frozenPosition);
    FIELD_AS("freezeRotation", frozenRotation);
    FIELD(interpolated);
    FIELD(mass);
    FIELD(damping);
    FIELD(angularDamping);
    FIELD(velocity);
    OPERATION(SetKinematic);
    OPERATION(SetGravity);
}

// This relies on the new body not being found on its object while it is still under construction.
Body::Body() {
    if (object.GetComponent<Body>()) throw Error("'" + object.name + "' has a body already");
}

Body::~Body() = default;

void Body::OnEnable() {
    body = std::make_unique<PhysicsBody>(PhysicsWorld::Get(), *this);
    SetVelocity(velocity);
    SetAngularVelocity(angularVelocity);
}

void Body::OnPhysicsStep() {
    body->Show(1);
    if (body->tookShownPlace) body->Change();
    body->tookShownPlace = false;
}

void Body::OnFrame() { body->Show(Time::StepShare()); }

void Body::OnDisable() {
    // Both speeds must be read before the reset, after which the getters would only return the old
    // fields.
    velocity = Velocity();
    angularVelocity = AngularVelocity();
    body.reset();
}

void Body::SettingsChanged() {
    if (body) body->ChangeFit();
}

void Body::SetKinematic(bool value) {
    if (kinematic == value) return;
    kinematic = value;
    velocity = angularVelocity = {};
    if (!body) return;
    // Set on the rigid body directly, since SetVelocity does nothing once the body is kinematic.
    body->rigid->setLinearVelocity({0, 0, 0});
    body->rigid->setAngularVelocity({0, 0, 0});
    body->ChangeFit();
    for (PhysicsShape* shape : body->shapes) shape->Change();  // a mesh may become its hull
}

void Body::SetGravity(bool value) {
    gravity = value;
    SettingsChanged();
}

void Body::SetMass(float value) {
    mass = value;
    SettingsChanged();
}

void Body::SetDamping(float linear, float angular) {
    damping = linear;
    angularDamping = angular;
    SettingsChanged();
}

void Body::FreezePosition(Axes axes) {
    frozenPosition = axes;
    // Setting the present speed again strips the newly frozen axes: (3, 4, 0) becomes (3, 0, 0)
    // when Y is frozen.
    SetVelocity(Velocity());
    SettingsChanged();
}

void Body::FreezeRotation(Axes axes) {
    frozenRotation = axes;
    SetAngularVelocity(AngularVelocity());
    SettingsChanged();
}

Vector3 Body::Position() const {
    if (!body) return transform.Position();
    Vector3 local = body->glide.RealPosition();
    auto parent = object.Parent();
    return parent ? parent->transform.PointToWorld(local) : local;
}

void Body::MoveTo(Vector3 position) {
    if (!body) return transform.SetPosition(position);
    // Only noted here; a second call before the next step replaces the first.
    body->goal = position;
}

Vector3 Body::Velocity() const { return body ? FromBullet(body->rigid->getLinearVelocity()) : velocity; }

void Body::SetVelocity(Vector3 newVelocity) {
    if (kinematic) return;
    velocity = newVelocity * FreeAxes(frozenPosition);
    if (!body) return;
    body->rigid->setLinearVelocity(ToBullet(velocity));
    // Bullet does not move a sleeping body, so a speed other than zero has to wake it.
    if (velocity != Vector3::Zero) body->rigid->activate();
}

Vector3 Body::AngularVelocity() const {
    return body ? FromBullet(body->rigid->getAngularVelocity()) * RADIANS_TO_DEGREES : angularVelocity;
}

void Body::SetAngularVelocity(Vector3 newVelocity) {
    if (kinematic) return;
    angularVelocity = newVelocity * FreeAxes(frozenRotation);
    if (!body) return;
    body->rigid->setAngularVelocity(ToBullet(angularVelocity * DEGREES_TO_RADIANS));
    if (angularVelocity != Vector3::Zero) body->rigid->activate();
}

// With a step of 0.02 and a mass of 2, a force of 10 is an impulse of 0.2 and changes the speed by
// 0.1.
void Body::AddForce(Vector3 force) { AddImpulse(force * Time::PhysicsStep()); }
void Body::AddImpulse(Vector3 impulse) { AddVelocity(impulse / std::max(mass, LEAST_MASS)); }
void Body::AddVelocity(Vector3 change) { SetVelocity(Velocity() + change); }
