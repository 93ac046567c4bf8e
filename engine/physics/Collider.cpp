#include "engine/physics/Collider.h"

#include <BulletCollision/CollisionShapes/btScaledBvhTriangleMeshShape.h>

#include "engine/core/Reflection.h"
#include "engine/physics/PhysicsWorld.h"
#include "engine/render/Mesh.h"

Collider::Collider() = default;
Collider::~Collider() = default;

void Collider::OnEnable() { shape = std::make_unique<PhysicsShape>(PhysicsWorld::Get(), *this); }
void Collider::OnDisable() { shape.reset(); }

void Collider::SetTrigger(bool newTrigger) {
    trigger = newTrigger;
    if (shape) shape->Change();
}

void Collider::SetCenter(Vector3 newCenter) {
    center = newCenter;
    if (shape) shape->Change();
}

void Collider::ShapeChanged() {
    if (!shape) return;
    shape->resized = true;
    shape->Change();
}

Ref<Body> Collider::GetBody() const {
    if (shape && !shape->otherBody) return shape->body ? &shape->body->owner : nullptr;
    for (Ref<SceneObject> above = &object; above; above = above->Parent())
        if (auto body = above->GetComponent<Body>(); body && body->IsEnabled()) return body;
    return {};
}

Bounds Collider::GetBounds() const {
    if (!shape) return {transform.Position(), {}};
    shape->world.TakeChanges();
    btVector3 min, max;
    shape->shape->getAabb(shape->Place(), min, max);
    return Bounds::FromCorners(FromBullet(min), FromBullet(max));
}

void BoxCollider::SetSize(Vector3 newSize) {
    size = newSize;
    ShapeChanged();
}

btCollisionShape* BoxCollider::MakeShape(PhysicsShape&, Vector3 scale) const {
    btVector3 half = ToBullet(size * scale / 2).absolute();
    half.setMax({1e-4f, 1e-4f, 1e-4f});
    auto* box = new btBoxShape(half);
    box->setSafeMargin(half);  // thinner than the box
    return box;
}

void SphereCollider::SetRadius(float newRadius) {
    radius = newRadius;
    ShapeChanged();
}

btCollisionShape* SphereCollider::MakeShape(PhysicsShape&, Vector3 scale) const {
    return new btSphereShape(std::max(radius * std::max({scale.x, scale.y, scale.z}), 1e-4f));
}

void CapsuleCollider::SetRadius(float newRadius) {
    radius = newRadius;
    ShapeChanged();
}

void CapsuleCollider::SetHeight(float newHeight) {
    height = newHeight;
    ShapeChanged();
}

void CapsuleCollider::SetAxis(int newAxis) {
    axis = newAxis;
    ShapeChanged();
}

btCollisionShape* CapsuleCollider::MakeShape(PhysicsShape&, Vector3 scale) const {
    float scales[] = {scale.x, scale.y, scale.z};
    int along = std::clamp(axis, 0, 2);  // content may say anything
    float thickness = std::max(radius * std::max(scales[(along + 1) % 3], scales[(along + 2) % 3]), 1e-4f);
    float between = std::max(height * scales[along] - 2 * thickness, 0.0f);
    if (along == 0) return new btCapsuleShapeX(thickness, between);
    if (along == 2) return new btCapsuleShapeZ(thickness, between);
    return new btCapsuleShape(thickness, between);
}

void MeshCollider::SetMesh(std::shared_ptr<Mesh> newMesh) {
    mesh = std::move(newMesh);
    ShapeChanged();
}

namespace {
// Keeps the triangles that the shape looks at.
struct MeshShape : btScaledBvhTriangleMeshShape {
    struct Content {
        std::vector<Vector3> vertices;
        std::vector<uint32_t> corners;
        btTriangleIndexVertexArray triangles;
        std::unique_ptr<btBvhTriangleMeshShape> shape;
    };
    std::unique_ptr<Content> content;

    MeshShape(std::unique_ptr<Content> made, Vector3 scale)
        : btScaledBvhTriangleMeshShape(made->shape.get(), ToBullet(scale)), content(std::move(made)) {}
};
}  // namespace

btCollisionShape* MeshCollider::MakeShape(PhysicsShape& shape, Vector3 scale) const {
    auto content = std::make_unique<MeshShape::Content>();
    if (mesh) content->vertices = mesh->vertices, content->corners = mesh->triangles;
    auto outside = [&](uint32_t corner) { return corner >= content->vertices.size(); };
    if (content->corners.size() < 3 || std::ranges::any_of(content->corners, outside))
        return new btEmptyShape();

    btIndexedMesh part;
    part.m_numTriangles = int(content->corners.size() / 3);
    part.m_triangleIndexBase = reinterpret_cast<const unsigned char*>(content->corners.data());
    part.m_triangleIndexStride = 3 * sizeof(uint32_t);
    part.m_numVertices = int(content->vertices.size());
    part.m_vertexBase = reinterpret_cast<const unsigned char*>(content->vertices.data());
    part.m_vertexStride = sizeof(Vector3);
    content->triangles.addIndexedMesh(part);
    content->shape = std::make_unique<btBvhTriangleMeshShape>(&content->triangles, true);

    auto hull = std::make_unique<btConvexHullShape>();
    for (const Vector3& vertex : content->vertices) hull->addPoint(ToBullet(vertex * scale), false);
    hull->recalcLocalAabb();
    shape.hull = std::move(hull);
    return new MeshShape(std::move(content), scale);
}

REFLECT(Collider) {
    FIELD_AS("isTrigger", trigger);
    FIELD(center);
    OPERATION(SetTrigger);
}
REFLECT(BoxCollider) {
    BASE(Collider);
    FIELD(size);
}
REFLECT(SphereCollider) {
    BASE(Collider);
    FIELD(radius);
}
REFLECT(CapsuleCollider) {
    BASE(Collider);
    FIELD(radius);
    FIELD(height);
    FIELD(axis);
}
REFLECT(MeshCollider) {
    BASE(Collider);
    FIELD(mesh);
}
