#pragma once

#include <memory>

#include "engine/core/Component.h"
#include "engine/core/Maths.h"

struct PhysicsBody;

// Moves its object by weight, speed and pushes; the colliders on the object and below it are its shape.
// A kinematic one is moved by code alone, and pushes others away.
class Body : public Component {
public:
    Body();
    ~Body() override;

    bool IsKinematic() const { return kinematic; }
    bool UsesGravity() const { return gravity; }
    float Mass() const { return mass; }
    bool IsRotationFrozen() const { return frozenRotation; }
    void SetKinematic(bool kinematic);
    void SetGravity(bool gravity);
    void SetMass(float mass);
    void SetRotationFrozen(bool frozen);

    Vector3 Velocity() const;  // units a second
    void SetVelocity(Vector3 velocity);
    Vector3 AngularVelocity() const;  // degrees a second about each axis
    void SetAngularVelocity(Vector3 velocity);

    void AddForce(Vector3 force);      // over the next step; call it every step for a lasting push
    void AddImpulse(Vector3 impulse);  // at once

    void OnEnable() override;
    void OnDisable() override;

private:
    friend struct PhysicsWorld;
    friend struct PhysicsBody;
    template <class>
    friend class TypeBuilder;

    bool kinematic = false, gravity = true, frozenRotation = false;
    float mass = 1;
    Vector3 velocity, angularVelocity;  // while it is switched off
    std::unique_ptr<PhysicsBody> body;
};
