#pragma once

#include "engine/core/Maths.h"

class SceneObject;

// Where a scene object is, relative to its parent and in the world.
class Transform {
public:
    explicit Transform(SceneObject& object) : object(object) {}
    Transform(const Transform&) = delete;

    SceneObject& object;

    Vector3 LocalPosition() const { return Placed(), localPosition; }
    Quaternion LocalRotation() const { return localRotation; }
    Vector3 LocalScale() const { return localScale; }
    Vector3 LocalEulerAngles() const { return localRotation.EulerAngles(); }
    void SetLocalPosition(Vector3 position);
    void SetLocalRotation(Quaternion rotation);
    void SetLocalScale(Vector3 scale);

    Vector3 Position() const { return ToWorld().Position(); }
    Quaternion Rotation() const;
    Vector3 Scale() const;  // in the world; exact as long as no parent is both turned and stretched
    Vector3 EulerAngles() const { return Rotation().EulerAngles(); }
    void SetPosition(Vector3 position);
    void SetRotation(Quaternion rotation);
    void SetPlace(Vector3 position, Quaternion rotation);  // both in one move
    void Translate(Vector3 move) { SetPosition(Position() + move); }
    void Rotate(Vector3 degrees) { SetLocalRotation(localRotation * Quaternion::Euler(degrees)); }
    void LookAt(Vector3 point, Vector3 up = {0, 1, 0});

    Vector3 Right() const { return Rotation() * Vector3::Right; }
    Vector3 Up() const { return Rotation() * Vector3::Up; }
    Vector3 Forward() const { return Rotation() * Vector3::Forward; }

    const Matrix& ToWorld() const;
    Matrix ToLocal() const { return ToWorld().Inverse(); }
    Vector3 PointToWorld(Vector3 local) const { return ToWorld().Point(local); }
    Vector3 PointToLocal(Vector3 world) const { return ToLocal().Point(world); }
    Vector3 DirectionToWorld(Vector3 local) const { return Rotation() * local; }

    // Changes whenever anything here or above moved; cheap to compare.
    unsigned Version() const;

    // A layout that decides the position: asked to bring it up to date before anybody reads it.
    class Layout {
    public:
        virtual ~Layout() = default;
        virtual void Place() = 0;               // calls PlaceAt
        virtual void Moved(Vector3 local) = 0;  // somebody set the local position
        virtual void Changed() {}               // parent, order among siblings or activity changed
    };
    void SetLayout(Layout* newLayout) { layout = newLayout; }
    Layout* GetLayout() const { return layout; }
    void PlaceAt(Vector3 local);  // for the layout only
    void Invalidate();            // the placement in the world is worked out anew, below this too

    // Somebody who keeps a copy of the place in the world. Told once; then again after ToWorld was read.
    class Follower {
    public:
        virtual ~Follower() = default;
        virtual void Moved() = 0;
        virtual void ParentChanged() = 0;  // of the object or of one above it

    private:
        friend class Transform;
        Follower* next = nullptr;
    };
    void AddFollower(Follower& follower);
    void RemoveFollower(Follower& follower);
    void TellOfNewParent();  // the followers of this one object

private:
    void Placed() const {
        if (layout) layout->Place();
    }
    const Transform* Parent() const;

    Vector3 localPosition;
    Quaternion localRotation;
    Vector3 localScale{1, 1, 1};
    Layout* layout = nullptr;
    Follower* followers = nullptr;
    mutable Matrix world;
    mutable bool fresh = false;  // world holds the current placement
    mutable unsigned version = 0;
};
