/*
 * Gives each enabled collider a shape in the physics world and keeps it in line with the settings.
 * A setter stores its value first and then tells the shape, if there is one; while disabled, the
 * fields alone hold the state. The kinds differ in MakeShape, which turns their measures and the
 * object's scale into a new Bullet shape that the caller has to own.
 */
#include "engine/physics/Collider.h"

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

void Collider::SetFriction(float newFriction) {
    friction = newFriction;
    ShapeChanged();
}

void Collider::ShapeChanged() {
    if (!shape) return;
    shape->resized = true;
    shape->Change();
}

// Without a shape that can answer, the nearest enabled body counts, from the collider's own object
// upwards; disabled ones are passed over.
Ref<Body> Collider::GetBody() const {
    if (shape && !shape->otherBody) return shape->body ? &shape->body->owner : nullptr;
    for (Ref<SceneObject> above = &object; above; above = above->Parent())
        if (auto body = above->GetComponent<Body>(); body && body->IsEnabled()) return body;
    return {};
}

Bounds Collider::GetBounds() const {
    if (!shape) return {transform.Position(), {}};
    // Pending changes have to be taken in before the box is measured.
    shape->world.TakeChanges();
    btVector3 min, max;
    shape->shape->getAabb(shape->Place(), min, max);
    return Bounds::FromCorners(FromBullet(min), FromBullet(max));
}

void BoxCollider::SetSize(Vector3 newSize) {
    size = newSize;
    ShapeChanged();
}

btCollisionShape* BoxCollider::MakeShape(Vector3 scale) const {
    // Bullet wants half the size, and never negative: size 2 at scale -3 gives 3. The floor leaves
    // a flat box some thickness.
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

btCollisionShape* SphereCollider::MakeShape(Vector3 scale) const {
    // A sphere cannot be stretched, so the largest scale counts: radius 0.5 at scale (1, 2, 3)
    // gives 1.5.
    float most = std::max({std::abs(scale.x), std::abs(scale.y), std::abs(scale.z)});
    return new btSphereShape(std::max(radius * most, 1e-4f));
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

btCollisionShape* CapsuleCollider::MakeShape(Vector3 scale) const {
    float scales[] = {std::abs(scale.x), std::abs(scale.y), std::abs(scale.z)};
    int along = std::clamp(axis, 0, 2);  // content may say anything
    float thickness = std::max(radius * std::max(scales[(along + 1) % 3], scales[(along + 2) % 3]), 1e-4f);
    // The height includes both round ends, while Bullet wants only the part between their centres.
    // Radius 0.5 and height 2 leave 1; a height below 1 leaves 0, which is a sphere.
    float between = std::max(height * scales[along] - 2 * thickness, 0.0f);
    if (along == 0) return new btCapsuleShapeX(thickness, between);
    if (along == 2) return new btCapsuleShapeZ(thickness, between);
    return new btCapsuleShape(thickness, between);
}

void MeshCollider::SetMesh(std::shared_ptr<Mesh> newMesh) {
    mesh = std::move(newMesh);
    ShapeChanged();
}

void MeshCollider::SetConvex(bool newConvex) {
    convex = newConvex;
    ShapeChanged();
}

namespace {

// Owns the triangles that its shape looks at.
struct MeshTriangles {
    // Bullet keeps bare pointers into both vectors, so they are filled before their addresses are
    // taken and must not grow or move afterwards.
    MeshTriangles(const Mesh& mesh, Vector3 scale) : corners(mesh.triangles.begin(), mesh.triangles.end()) {
        for (Vector3 vertex : mesh.vertices) vertices.push_back(vertex * scale);
        btIndexedMesh part;
        part.m_numTriangles = int(corners.size() / 3);
        part.m_triangleIndexBase = reinterpret_cast<const unsigned char*>(corners.data());
        part.m_triangleIndexStride = 3 * sizeof(uint32_t);
        part.m_numVertices = int(vertices.size());
        part.m_vertexBase = reinterpret_cast<const unsigned char*>(vertices.data());
        part.m_vertexStride = sizeof(Vector3);
        triangles.addIndexedMesh(part);
    }
    std::vector<Vector3> vertices;
    std::vector<uint32_t> corners;
    btTriangleIndexVertexArray triangles;
};

// The order of the bases matters: the triangles must exist before Bullet's constructor builds its
// tree over them, and outlive it.
struct MeshShape : MeshTriangles, btBvhTriangleMeshShape {
    MeshShape(const Mesh& mesh, Vector3 scale)
        : MeshTriangles(mesh, scale), btBvhTriangleMeshShape(&triangles, true) {}
};

btCollisionShape* MakeHull(const Mesh& mesh, Vector3 scale) {
    constexpr int FEW_POINTS = 64;
    auto* hull = new btConvexHullShape();
    hull->setMargin(0.02f);  // a flat one has a thickness, too
    // With false the bounds are not worked out anew for every point; recalcLocalAabb does it once
    // at the end. Only above 64 points are those inside the hull sorted out.
    for (Vector3 vertex : mesh.vertices) hull->addPoint(ToBullet(vertex * scale), false);
    if (hull->getNumPoints() > FEW_POINTS) hull->optimizeConvexHull();
    hull->recalcLocalAabb();
    return hull;
}

}  // namespace

btCollisionShape* MeshCollider::MakeShape(Vector3 scale) const {
    if (!mesh || mesh->vertices.empty()) return new btEmptyShape();
    // Bullet's triangle meshes are not made for bodies moved by forces, so a pushed one becomes
    // its hull. This reads the shape member, so unless convex is set, MakeShape must not run
    // before OnEnable has stored it.
    if (convex || shape->pushed) return MakeHull(*mesh, scale);
    // A corner beyond the vertices would make Bullet read outside the array, so a single one turns
    // the whole mesh into an empty shape. The hull above uses no triangles and needs no such test.
    auto outside = [&](uint32_t corner) { return corner >= mesh->vertices.size(); };
    if (mesh->triangles.size() < 3 || std::ranges::any_of(mesh->triangles, outside))
        return new btEmptyShape();
    return new MeshShape(*mesh, scale);
}

REFLECT(Collider) {
    FIELD_AS("isTrigger", trigger);
    FIELD(center);
    FIELD(friction);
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
    FIELD(convex);
}
