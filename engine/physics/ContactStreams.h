/*
 * Turns the contact callbacks of a component into streams: every override publishes the other
 * collider to the subject of its kind, and the getters hand that subject on as a Stream. On a
 * body's object it hears the contacts of the body's colliders too, also of those further down, and
 * the streams do not tell which of them was touched.
 */
#pragma once

#include "engine/core/Component.h"
#include "engine/core/Stream.h"
#include "engine/physics/Collider.h"

// The contacts of its object as streams of the other collider:
//   object.GetOrAddComponent<ContactStreams>()->TriggerEntered().Subscribe(this, [this](auto& other) { … });
class ContactStreams : public Component {
public:
    using Contacts = Subject<Ref<Collider>>;

    Stream<Ref<Collider>> TriggerEntered() const { return triggerEntered; }
    Stream<Ref<Collider>> TriggerStays() const { return triggerStays; }  // once a physics step
    Stream<Ref<Collider>> TriggerLeft() const { return triggerLeft; }
    Stream<Ref<Collider>> CollisionEntered() const { return collisionEntered; }
    Stream<Ref<Collider>> CollisionStays() const { return collisionStays; }
    Stream<Ref<Collider>> CollisionLeft() const { return collisionLeft; }

    void OnTriggerEnter(Collider& other) override { triggerEntered.Publish(&other); }
    void OnTriggerStay(Collider& other) override { triggerStays.Publish(&other); }
    void OnTriggerExit(Collider& other) override { triggerLeft.Publish(&other); }
    // For collisions the other side alone goes on; contact.own is dropped here.
    void OnCollisionEnter(const Collision& contact) override { collisionEntered.Publish(&contact.other); }
    void OnCollisionStay(const Collision& contact) override { collisionStays.Publish(&contact.other); }
    void OnCollisionExit(const Collision& contact) override { collisionLeft.Publish(&contact.other); }

private:
    Contacts triggerEntered, triggerStays, triggerLeft, collisionEntered, collisionStays, collisionLeft;
};
