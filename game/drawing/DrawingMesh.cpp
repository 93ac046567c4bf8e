/*
 * Bends a drawn mesh with its drawing's rig and plays its death. The unbent shape lives in
 * originalVertices and the shown one in mesh->vertices; deaths change the former and Deform()
 * works out the latter from it afresh, so bends do not add up. SetMesh() has to come first, since
 * Update() does nothing until the mesh is complete. Die() chooses a step method, and in each frame
 * StepDeath() has it build one Move that is applied to all vertices, before the rig bends the
 * result.
 */
#include "game/drawing/DrawingMesh.h"

#include <random>

#include "engine/core/Random.h"
#include "engine/core/SceneObject.h"
#include "engine/core/Time.h"
#include "game/drawing/Distortion.h"
#include "game/drawing/Drawing.h"
#include "game/drawing/DrawingUtilities.h"
#include "game/foundation/PalloColors.h"

// The rig's rest place lies above the drawing's origin and is twice as large.
static Vector3 ToRig(Vector3 v) { return {2 * v.x, 2 * v.y + 10, 2 * v.z}; }
// Has to undo ToRig() exactly, or even a rig at rest would shift the mesh: y = 3 becomes 16 there
// and 3 again here.
static Vector3 FromRig(Vector3 v) { return {v.x / 2, (v.y - 10) / 2, v.z / 2}; }

static constexpr float TREMBLE = 0.15f;
static constexpr int TREMBLES_EVERY = 3;  // vertices stand still between two that tremble

void DrawingMesh::BelongTo(const Transform& transform) {
    parentObject = &transform.object;
    parentDrawing = transform.object.GetComponent<Drawing>();
}

void DrawingMesh::SetMesh(std::shared_ptr<Mesh> newMesh, const Transform& transform) {
    BelongTo(transform);
    mesh = std::move(newMesh);
    // A copy, because Deform() overwrites the mesh's own vertices.
    originalVertices = mesh->vertices;
    RecalculateBounds2d();
    complete = true;
}

void DrawingMesh::SetLineColor(Color color) {
    originalColor = color;
    if (material) material->color = color;
}

void DrawingMesh::RecalculateBounds2d() {
    Bounds bounds = mesh->GetBounds();
    meshBounds2d = Rect::FromCorners(bounds.Min().XY(), bounds.Max().XY());
    // Without finger points abstractBounds2d keeps its former value.
    if (abstractPoints.empty()) return;
    Vector2 min = abstractPoints[0].XY(), max = min;
    for (Vector3 point : abstractPoints) {
        min = {std::min(min.x, point.x), std::min(min.y, point.y)};
        max = {std::max(max.x, point.x), std::max(max.y, point.y)};
    }
    abstractBounds2d = Rect::FromCorners(min, max);
}

void DrawingMesh::ShowOriginal() {
    mesh->vertices = originalVertices;
    mesh->Changed();
}

void DrawingMesh::TransposeMesh(Vector3 amount) {
    if (!mesh || originalVertices.empty()) return;
    for (Vector3& vertex : originalVertices) vertex += amount;
    for (Vector3& point : abstractPoints) point += amount;
    // Comes before the bounds, which are measured on the mesh and not on originalVertices.
    ShowOriginal();
    RecalculateBounds2d();
}

void DrawingMesh::Update() {
    if (!complete) return;
    // Stepped before the rig is looked at, so a mesh without one still dies; StepDeath() shows the
    // moved vertices itself.
    bool moved = dying && StepDeath();
    if (!distortion || !mesh) return;
    // Bending every vertex is skipped while neither the vertices nor the rig's shape changed. An
    // evil mesh trembles anew each frame, so it is not skipped.
    if (!moved && !evil && shownShape == distortion->Shape()) return;
    Deform(evil);
    shownShape = distortion->Shape();
}

void DrawingMesh::ForceDistort() {
    if (distortion && mesh && !originalVertices.empty()) Deform(false);
}

void DrawingMesh::Deform(bool tremble) {
    mesh->vertices.resize(originalVertices.size());
    for (size_t i = 0; i < originalVertices.size(); i++) {
        Vector3 vertex = FromRig(distortion->Distort(ToRig(originalVertices[i])));
        // Every fourth vertex trembles. The counter runs on between frames, so the trembling ones
        // change: of 10 vertices, first 3 and 7, then 1, 5 and 9.
        if (tremble && evilCounter++ >= TREMBLES_EVERY) {
            evilCounter = 0;
            vertex.x += Random::Range(-TREMBLE, TREMBLE);
            vertex.y += Random::Range(-TREMBLE, TREMBLE);
        }
        mesh->vertices[i] = vertex;
    }
    mesh->Changed();
}

// Needs a material. originalColor is left alone, so a later death fades from the colour before the
// corruption.
void DrawingMesh::MakeEvil() {
    material->color = Lerp(material->color, PalloColors::Purple, 0.5f);
    evil = true;
}

float DrawingMesh::SetDeath(DamageSource damageSource) {
    struct Death {
        LineDeaths kind;
        Color color;
    };
    static const std::map<DamageSource, Death> DEATHS{
        {DamageSource::Fire, {LineDeaths::Melt, PalloColors::DamageRed}},
        {DamageSource::Poison, {LineDeaths::Melt, PalloColors::Green}},
        {DamageSource::Freeze, {LineDeaths::Jaggy, PalloColors::BlizzardBlue}},
        {DamageSource::Storm, {LineDeaths::Jaggy, PalloColors::Yellow}},
        {DamageSource::Corruption, {LineDeaths::Melt, PalloColors::Purple}}};
    auto found = DEATHS.find(damageSource);
    // Sources missing from the table die jaggedly in red.
    Death death = found != DEATHS.end() ? found->second : Death{LineDeaths::Jaggy, PalloColors::DamageRed};
    Die(death.kind, death.color, 1, 1, {});
    return 1;
}

void DrawingMesh::Die(LineDeaths deathType, std::optional<Color> color, float time, float mod,
                      std::optional<Vector3> point) {
    static const std::map<LineDeaths, Move (DrawingMesh::*)()> STEPS{
        {LineDeaths::Implode, &DrawingMesh::Implode},
        {LineDeaths::Jaggy, &DrawingMesh::Jaggify},
        {LineDeaths::Spin, &DrawingMesh::Spin},
        {LineDeaths::Melt, &DrawingMesh::Melt},
        {LineDeaths::SuckTowardsPoint, &DrawingMesh::SuckTowardsPoint},
        {LineDeaths::Pop, &DrawingMesh::Pop}};
    deathMod = mod;
    if (color) {
        useDeathColor = true;
        deathColor = *color;
    }
    if (point) deathPoint = point;
    dying = true;
    // Counts down to zero. A time of 0 ends the death on the first step, before anything is
    // divided by deathTime.
    deathCounter = deathTime = time;
    preDeathVertices = originalVertices;
    auto step = STEPS.find(deathType);
    // A mesh that keeps its shape gets no action unless it is pulled to a point; it then only
    // counts down and changes colour.
    bool moves = step != STEPS.end() && (!keepsShape || deathType == LineDeaths::SuckTowardsPoint);
    deathAction = moves ? step->second : nullptr;
}

// Whether the vertices moved.
bool DrawingMesh::StepDeath() {
    // Death is declared one call after the time ran out: with 1 second and steps of 0.4, the
    // counter goes 0.6, 0.2, -0.2, and the fourth call sets dead.
    if (deathCounter <= 0) {
        dead = true;
        dying = false;
        return false;
    }
    deathCounter -= Time::RealDelta();
    if (useDeathColor && material)
        material->color = Lerp(deathColor, originalColor, deathCounter / deathTime);
    if (!deathAction || !mesh || originalVertices.empty()) return false;
    // Built once per frame, so centre, target and step size are worked out once and shared by all
    // vertices.
    Move move = (this->*deathAction)();
    for (Vector3& vertex : originalVertices) vertex = move(vertex);
    ShowOriginal();
    return true;
}

Vector3 DrawingMesh::Center() const {
    // A drawing that has landed in a level keeps its centre in the world's space.
    if (parentDrawing && meshType == LineMeshType::XYZ)
        return parentDrawing->transform.PointToLocal(parentDrawing->center);
    if (parentDrawing) return parentDrawing->center;
    return parentObject ? parentObject->transform.Position() : Vector3::Zero;
}

Vector3 DrawingMesh::DeathTarget() const {
    // Vertices are in the object's space, so the given point is converted to it. Without a point
    // the drawing's own centre attracts.
    if (deathPoint && parentObject) return parentObject->transform.PointToLocal(*deathPoint);
    return Center();
}

Vector3 DrawingMesh::InPlane(Vector3 offset) const {
    if (meshType == LineMeshType::XY) return {offset.x, offset.y};
    // The second coordinate becomes depth, so (1, 2, 3) turns into (1, 0, 2).
    if (meshType == LineMeshType::XZ) return {offset.x, 0, offset.y};
    return offset;
}

Vector3 DrawingMesh::Jitter() const {
    // A mod of 1 means no jitter, and 1.5 means up to 0.5 either way.
    float range = deathMod - 1;
    if (range == 0) return {};
    float x = Random::Range(-range, range), y = Random::Range(-range, range);
    return InPlane({x, y, meshType == LineMeshType::XYZ ? Random::Range(-range, range) : 0});
}

DrawingMesh::Move DrawingMesh::Implode() {
    return [center = Center()](Vector3 vertex) {
        // About half of the vertices stay put in each frame, which makes the stroke crumble
        // unevenly.
        if (Random::Value() <= 0.5f) return vertex;
        return vertex + (center - vertex).Normalized() * Random::Range(0.0f, 0.5f);
    };
}

// The whole stroke slides, the same way every time it dies.
DrawingMesh::Move DrawingMesh::Jaggify() {
    // Starts again from the shape before death, so the offset replaces the last one instead of
    // adding to it. The generator's fixed seed keeps the direction, and only the range grows: with
    // mod 1 and a quarter of the time left it is 0.75.
    originalVertices = preDeathVertices;
    float range = deathMod * (deathTime - deathCounter) / deathTime;
    std::mt19937 generator(0);
    // Dropping 8 bits leaves 24, which a float holds exactly; the result lies between -range and
    // range.
    auto next = [&] { return range * (2 * float(generator() >> 8) / float(1 << 24) - 1); };
    float x = next(), y = next(), z = next();
    return [offset = InPlane({x, y, z})](Vector3 vertex) { return vertex + offset; };
}

DrawingMesh::Move DrawingMesh::Spin() {
    bool flat = meshType == LineMeshType::XY;
    Vector3 size =
        parentDrawing ? Vector3(0, parentDrawing->height, parentDrawing->depth) : mesh->GetBounds().Size();
    float radius = flat ? size.y : size.z, speed = 5 / deathTime;
    return [=, pivot = Center(), axis = flat ? Vector3::Forward : Vector3::Up](Vector3 vertex) {
        if (radius <= 0) return vertex;
        // Turns fastest at the pivot, not at all at the radius, and backwards beyond it. With a
        // deathTime of 1, a vertex at half the radius gets 5 * 0.75 = 3.75.
        float turn = speed * (1 - DrawingUtilities::DistanceSquared(vertex, pivot) / (radius * radius));
        vertex = DrawingUtilities::RotateAround(vertex, pivot, Quaternion::AngleAxis(turn * 5, axis));
        return vertex + (vertex - pivot).Normalized() * (turn * 0.01f);
    };
}

DrawingMesh::Move DrawingMesh::Melt() {
    float speed = parentDrawing ? parentDrawing->height / deathTime / 30 : 0.5f;
    float floor = -std::numeric_limits<float>::infinity();
    bool flat = meshType == LineMeshType::XY;
    if (parentDrawing) floor = flat ? -parentDrawing->height / 2 : parentDrawing->zMin;
    return [=](Vector3 vertex) {
        if (Random::Value() <= 0.5f) return vertex;
        float& height = flat ? vertex.y : vertex.z;
        // Stops at the floor, but does not lift what already lies below it: with the floor at 0, a
        // height of 0.1 dropping by 0.3 ends at 0, and -1 stays -1. Without a drawing the floor is
        // infinitely deep.
        height = std::max(height - Random::Range(0.0f, speed), std::min(height, floor));
        return vertex;
    };
}

DrawingMesh::Move DrawingMesh::SuckTowardsPoint() {
    Vector3 target = DeathTarget();
    float speed = 0.1f;
    if (parentObject) speed = std::clamp(Distance(target, parentObject->transform.Position()), 10.0f, 100.0f);
    // Scaled by frame time: a speed of 10, a deathTime of 2 and a frame of 0.02 seconds give a
    // step of 0.1.
    float step = speed / deathTime * Time::RealDelta();
    return [=, this](Vector3 vertex) { return MoveTowards(vertex, target, step) + Jitter(); };
}

DrawingMesh::Move DrawingMesh::Pop() {
    Vector3 target = DeathTarget();
    float step = 0.5f / deathTime * Time::RealDelta();
    return [=, this](Vector3 vertex) {
        Vector3 away = target - vertex;
        // Adds a rise as large as the distance to the push outwards. A vertex at (3, 4) from the
        // target moves along (3, 9), while one straight below it does not move.
        away.y -= away.Length();
        return vertex - away * (2 * step) + Jitter();
    };
}
