/*
 * Ties one Bullet rigid body to a Body component. When the world takes its changes, TakePlace
 * brings in the object's place and Refit gathers the solids, their middle and the settings. Around
 * the simulation, BeginStep carries out a wished move, and EndStep checks the way that was covered
 * and hands the place to the glide, which Show uses between steps. The rigid body sits at the
 * middle of its parts, not at the object's origin; Place and Put convert between the two.
 */
#include "engine/physics/PhysicsWorld.h"

// What is stopped at a surface stays this deep in it, so that the next step finds the contact.
static constexpr float SINK = 0.005f;

PhysicsBody::PhysicsBody(PhysicsWorld& world, Body& owner)
    : world(world), owner(owner), glide(owner.transform) {
    btRigidBody::btRigidBodyConstructionInfo settings(1, nullptr, &solids, {1, 1, 1});
    rigid = std::make_unique<btRigidBody>(settings);
    rigid->setFlags(rigid->getFlags() | BT_DISABLE_WORLD_GRAVITY);
    rigid->setCollisionFlags(btCollisionObject::CF_CUSTOM_MATERIAL_CALLBACK);  // for SmoothSeam
    rigid->setSleepingThresholds(0.05f, 0.05f);                                // slow things do move on
    // Group and mask 0: it meets nothing until Refit has given it its layers.
    world.dynamics.addRigidBody(rigid.get(), 0, 0);
    world.bodies.push_back(this);
    world.bodyOf[&owner.object] = this;
    owner.transform.AddFollower(*this);
    Change();
    ChangeFit();
    for (auto& collider : owner.object.GetComponentsInChildren<Collider>(true))
        if (auto* shape = PhysicsWorld::Find(*collider)) shape->Change(true);
}

// The shapes outlive the body. RemoveSolid needs the body pointer, so it comes before the pointer
// is cleared; without a body inBody means a place in the world, hence the sensor's; and
// Change(true) lets each shape look for another body further up.
PhysicsBody::~PhysicsBody() {
    for (PhysicsShape* shape : shapes) {
        shape->RemoveSolid();
        shape->body = nullptr;
        shape->inBody = shape->sensor.getWorldTransform();
        shape->ChangeFilter();
        shape->Change(true);
    }
    owner.transform.RemoveFollower(*this);
    world.dynamics.removeRigidBody(rigid.get());
    std::erase(world.bodies, this);
    world.bodyOf.erase(&owner.object);
    std::erase(world.changedBodies, this);
}

// Moves made by a glide or by this body's own EndStep are no new place. Taken as one, a glide
// would drag the rigid body back to where it is merely shown.
void PhysicsBody::Moved() {
    if (world.showing || world.moving == this) return world.unwatched.push_back(&owner.transform);
    Change();
}

void PhysicsBody::Change() {
    if (!changed) world.changedBodies.push_back(this);
    changed = true;
}

bool PhysicsBody::IsPushed() const {
    return !owner.kinematic && (owner.frozenPosition != Axes::All || owner.frozenRotation != Axes::All);
}

// The inverse of Put. With middle (0, 1, 0) and the unturned rigid body at (5, 3, 0), the object
// is at (5, 2, 0).
btTransform PhysicsBody::Place() const {
    const btTransform& place = rigid->getWorldTransform();
    return btTransform(place.getBasis(), place * -middle);
}

void PhysicsBody::Put(const btTransform& place) {
    rigid->setWorldTransform(btTransform(place.getBasis(), place * middle));
    // A kinematic body gets its speed from the difference of these two places. Made equal, a jump
    // gives it none.
    rigid->setInterpolationWorldTransform(rigid->getWorldTransform());
    // A jump may pass through walls: the next check of the way starts here, not at the old place.
    safePlace = rigid->getWorldTransform().getOrigin();
    rigid->updateInertiaTensor();
    rigid->activate(true);
    world.dynamics.updateSingleAabb(rigid.get());
    for (PhysicsShape* shape : shapes) shape->MoveSensor();
}

void PhysicsBody::TakePlace() {
    changed = false;
    tookShownPlace |= !Time::InPhysicsStep();
    Put(btTransform(ToBullet(owner.transform.Rotation()), ToBullet(owner.transform.Position())));
}

void PhysicsBody::BeginStep() {
    glide.End();
    // Taken before the goal is applied, so EndStep also notices a body that moved by its goal
    // alone.
    start = rigid->getWorldTransform();
    if (!goal) return;
    btVector3 way = ToBullet(*goal) - Place().getOrigin(), to = start.getOrigin() + way;
    goal.reset();
    if (!owner.kinematic) to = Slide(start.getOrigin(), start.getOrigin() + way * rigid->getLinearFactor());
    // The place before stays known: a kinematic body gets its speed from it, and takes along what lies on it.
    rigid->getWorldTransform().setOrigin(to);
    safePlace = to;
    rigid->activate(true);
    world.dynamics.updateSingleAabb(rigid.get());
}

void PhysicsBody::EndStep() {
    btTransform& place = rigid->getWorldTransform();
    if (place == start) return;
    btVector3 to = place.getOrigin();
    // Small moves do not renew safePlace but add up: with a stride of 0.1 and 0.04 a step, the
    // third one, at 0.12, has the whole line from safePlace tested.
    if (IsPushed() && to.distance2(safePlace) > safeStride * safeStride) {
        safePlace = solids.getNumChildShapes() ? Slide(safePlace, to) : PauseInSurface(safePlace, to);
        place.setOrigin(safePlace);
        if (safePlace != to) world.dynamics.updateSingleAabb(rigid.get());
    }

    Vector3 position = FromBullet(Place().getOrigin());
    // A body above has just carried it elsewhere: its own way is added to that.
    if (changed) position += owner.transform.Position() - FromBullet(start * -middle);
    btQuaternion turn = place.getRotation();
    bool turned = IsPushed() && owner.frozenRotation != Axes::All;
    world.moving = this;
    glide.Step(position,
               turned ? Quaternion{turn.x(), turn.y(), turn.z(), turn.w()} : owner.transform.Rotation());
    world.moving = nullptr;
    world.WatchAgain();
    if (!owner.interpolated) glide.End();
}

void PhysicsBody::Show(float share) {
    if (!glide.IsUnderWay()) return;
    world.showing = true;
    glide.Show(share);
    world.showing = false;
    world.WatchAgain();
}

// How far its solids reach from their middle, in a direction of the world.
float PhysicsBody::Reach(const btVector3& direction) const {
    btVector3 own = direction * rigid->getWorldTransform().getBasis();
    float reach = 0;
    for (int i = 0; i < solids.getNumChildShapes(); i++) {
        if (!solids.getChildShape(i)->isConvex()) continue;
        auto& solid = static_cast<const btConvexShape&>(*solids.getChildShape(i));
        const btTransform& place = solids.getChildTransform(i);
        // A ball of radius 0.5 centred 1 to the right of the middle reaches 1.5 to the right and,
        // as reach starts at 0, 0 to the left.
        reach = std::max(reach, own.dot(place * solid.localGetSupportingVertex(own * place.getBasis())));
    }
    return reach;
}

// The first ground or wall on a line: what nothing pushes aside.
std::optional<PhysicsBody::Surface> PhysicsBody::FindSurface(const btVector3& from,
                                                             const btVector3& to) const {
    struct Nearest : btCollisionWorld::ClosestRayResultCallback {
        using ClosestRayResultCallback::ClosestRayResultCallback;
        bool needsCollision(btBroadphaseProxy* proxy) const override {
            return proxy->m_collisionFilterGroup & m_collisionFilterMask;
        }
    } nearest(from, to);
    nearest.m_collisionFilterMask = int(touchedLayers);
    world.dynamics.rayTest(from, to, nearest);
    if (!nearest.hasHit() || nearest.m_hitNormalWorld.fuzzyZero()) return {};
    return Surface{nearest.m_hitPointWorld, nearest.m_hitNormalWorld.normalized()};
}

// Where its middle ends when it goes along what is in its way. The dynamics only look at where a step ends,
// and would let it through everything that is thinner than its stride.
btVector3 PhysicsBody::Slide(btVector3 from, btVector3 to) {
    constexpr int SIDES_OF_A_CORNER = 3;
    if (solids.getNumChildShapes() == 0) return to;
    for (int i = 0; i < SIDES_OF_A_CORNER; i++) {
        if ((to - from).fuzzyZero()) return to;
        btVector3 direction = (to - from).normalized();
        // The line goes on by the reach, so that the front of the solids is tested and not just
        // their middle.
        auto surface = FindSurface(from, to + direction * Reach(direction));
        if (!surface) return to;
        const btVector3& normal = surface->normal;
        float reach = Reach(-normal), height = normal.dot(from - surface->point);
        // In numbers: reach 0.5, height 1, endHeight -1. Then least is 0.495; from moves on by
        // 0.505 / 2 of the way, to height 0.495, and to is lifted by 1.495 to the same height.
        // What is left between them runs along the surface.
        float endHeight = normal.dot(to - surface->point);
        // How deep it lies already is left to the dynamics, unless they are about to lose it.
        float least = std::max(std::min(height, reach - SINK), reach / 2);
        if (endHeight >= least - SINK) return to;

        if (height > least) from = from.lerp(to, (height - least) / (height - endHeight));
        to += normal * (least - endHeight) * rigid->getLinearFactor();
        btVector3 velocity = rigid->getLinearVelocity();
        velocity -= normal * std::min(velocity.dot(normal), 0.0f);
        rigid->setLinearVelocity(velocity * rigid->getLinearFactor());
    }
    // After three surfaces the last way has not been tested, so it ends at the last place it
    // reached.
    return from;
}

// A body of triggers goes through everything, but ends its step in a surface, so that the two feel each
// other.
btVector3 PhysicsBody::PauseInSurface(const btVector3& from, const btVector3& to) const {
    // The middle alone is tested. It ends just behind the surface, where the next line starts, so
    // the body goes on from there instead of stopping again.
    auto surface = FindSurface(from, to);
    return surface ? surface->point - surface->normal * SINK : to;
}

void PhysicsBody::ChangeFit() { refit = world.refitDue = true; }

// Must run before a shape of the body is deleted: the compound and the cached pairs refer to the
// shapes.
void PhysicsBody::DropSolids() {
    ChangeFit();
    if (solids.getNumChildShapes() == 0) return;
    world.WakeAround(*rigid);
    world.solidBroadphase.getOverlappingPairCache()->cleanProxyFromPairs(rigid->getBroadphaseHandle(),
                                                                         &world.solidDispatcher);
    rigid->setCollisionShape(&solids);
    while (int count = solids.getNumChildShapes()) solids.removeChildShapeByIndex(count - 1);
    solids.recalculateLocalAabb();
}

void PhysicsBody::Refit() {
    DropSolids();
    // After DropSolids, which marks the body for a refit again.
    refit = false;
    std::vector<PhysicsShape*> parts;
    for (PhysicsShape* shape : shapes)
        if (shape->solid) parts.push_back(shape);
    bool hasSolids = !parts.empty();
    if (!hasSolids) parts = shapes;

    // Read with the old middle; Put sets it again with the new one, so that the object does not
    // jump.
    btTransform place = Place();
    uint32_t layers = 0;
    touchedLayers = 0;
    middle.setZero();
    safeStride = BT_LARGE_FLOAT;
    for (PhysicsShape* part : parts) {
        btVector3 min, max;
        part->shape->getAabb(part->inBody, min, max);
        middle += (min + max) / float(2 * parts.size());
        btVector3 size = max - min;
        safeStride = std::min(safeStride, size[size.minAxis()] / (hasSolids ? 4 : 2));
        layers |= 1u << (part->layer & 31);
        touchedLayers |= world.layers[part->layer & 31];
    }
    if (hasSolids) AddSolids(parts);
    TakeSettings();
    Put(place);
    rigid->getBroadphaseHandle()->m_collisionFilterGroup = hasSolids ? int(layers) : 0;
    rigid->getBroadphaseHandle()->m_collisionFilterMask = hasSolids ? int(touchedLayers) : 0;
    // Pairs are filtered when they arise, so new layers count once the proxy is made anew.
    world.dynamics.refreshBroadphaseProxy(rigid.get());
}

void PhysicsBody::AddSolids(const std::vector<PhysicsShape*>& parts) {
    float friction = 0;
    for (PhysicsShape* part : parts) {
        solids.addChildShape(btTransform(part->inBody.getBasis(), part->inBody.getOrigin() - middle),
                             part->shape.get());
        friction += part->Grip() / float(parts.size());
    }
    rigid->setFriction(friction);
    // A lone solid in the middle needs no compound around it, which would cost much more.
    const btTransform& first = solids.getChildTransform(0);
    if (parts.size() == 1 && first.getOrigin().length2() < 1e-8f && first.getRotation().getAngle() < 1e-3f)
        rigid->setCollisionShape(solids.getChildShape(0));
}

void PhysicsBody::TakeSettings() {
    constexpr int STATIC = btCollisionObject::CF_STATIC_OBJECT,
                  KINEMATIC = btCollisionObject::CF_KINEMATIC_OBJECT;
    float mass = IsPushed() ? std::max(owner.mass, LEAST_MASS) : 0;
    btVector3 inertia(mass, mass, mass);
    if (mass > 0 && solids.getNumChildShapes())
        rigid->getCollisionShape()->calculateLocalInertia(mass, inertia);
    // Without any inertia to turn it, the solver sees at once that a push moves it whole.
    if (owner.frozenRotation == Axes::All) inertia.setZero();
    // Mass 0 lets Bullet mark the body as static, so the flags are set afterwards, and gravity
    // too, as Bullet turns it into a force with the mass.
    rigid->setMassProps(mass, inertia);
    rigid->setCollisionFlags((rigid->getCollisionFlags() & ~(STATIC | KINEMATIC)) |
                             (IsPushed() ? 0 : KINEMATIC));
    rigid->setLinearFactor(ToBullet(FreeAxes(owner.frozenPosition)));
    rigid->setAngularFactor(ToBullet(FreeAxes(owner.frozenRotation)));
    rigid->setGravity(ToBullet(owner.gravity ? world.gravity : Vector3::Zero));
    // Bullet leaves (1 - damping) to the power of the seconds of the speed. So a damping of 2
    // leaves exp(-2), about 0.14, after one second, and no value from 0 up leaves the range 0 to
    // 1.
    rigid->setDamping(1 - std::exp(-owner.damping), 1 - std::exp(-owner.angularDamping));
}
