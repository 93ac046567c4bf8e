#pragma once

#include <memory>

#include "engine/core/Component.h"
#include "engine/core/Enumeration.h"
#include "engine/core/Maths.h"

struct PhysicsBody;

ENUM(Axes, None, X, Y, XY, Z, XZ, YZ, All)  // of the world

// Moves its object by weight, speed and pushes; the colliders on the object and below it are its shape:
//
//   "Body": { "mass": 2, "freezeRotation": "All", "damping": 0.5 }
//
//   body->AddVelocity(away * 15);                     // a knock
//   body->MoveTo(body->Position() + way * stride);    // a walk, in OnPhysicsStep
//   body->transform.SetPosition(checkpoint);          // a jump, through everything
//
// A kinematic one is moved by code alone, and pushes others away. One below another is carried along.
// However small or fast, a solid stops at the ground and at walls, and a trigger feels them on its way
// through.
//
// Between two steps its object is shown on the way from the last but one to the last, so that it glides at
// any frame rate. Physics hooks, contacts and Position see where it really is.
class Body : public Component {
public:
    static constexpr int ORDER = -10000;  // its object is in place before any other hook looks

    Body();  // raises an Error on an object that has one already
    ~Body() override;

    bool IsKinematic() const { return kinematic; }
    void SetKinematic(bool kinematic);  // a change leaves it at rest
    bool UsesGravity() const { return gravity; }
    void SetGravity(bool gravity);
    float Mass() const { return mass; }
    void SetMass(float mass);
    void SetDamping(float linear, float angular);  // 1 leaves a good third of the speed after a second
    void FreezePosition(Axes axes);
    void FreezeRotation(Axes axes);
    void SetInterpolated(bool glides) { interpolated = glides; }

    Vector3 Position() const;
    void MoveTo(Vector3 position);  // with the next step; unless it is kinematic, it slides along walls

    Vector3 Velocity() const;  // units a second
    void SetVelocity(Vector3 velocity);
    Vector3 AngularVelocity() const;  // degrees a second about each axis
    void SetAngularVelocity(Vector3 velocity);

    void AddForce(Vector3 force);      // over the next step; call it every step for a lasting push
    void AddImpulse(Vector3 impulse);  // at once
    void AddVelocity(Vector3 change);  // at once, whatever it weighs

    void OnEnable() override;
    void OnPhysicsStep() override;
    void OnFrame() override;
    void OnDisable() override;

private:
    friend struct PhysicsBody;
    template <class>
    friend class TypeBuilder;

    void SettingsChanged();

    bool kinematic = false, gravity = true, interpolated = true;
    float mass = 1, damping = 0, angularDamping = 0.05f;
    Axes frozenPosition = Axes::None, frozenRotation = Axes::None;
    Vector3 velocity, angularVelocity;  // while it is switched off
    std::unique_ptr<PhysicsBody> body;
};
