/*
 * Turns the places of a stroke into a mesh of dots and ribbons, and keeps the places themselves in
 * abstractPoints. A growing stroke gets its ribbons one by one through AddSegment and is closed by
 * Complete; the loaders build a whole stroke from a list through the same AddRibbon. In an XYZ
 * mesh two ribbons cross, and nearly straight stretches are merged while they grow. lastQuad and
 * lastQuadPerp remember the edges where the ribbons ended, so that the next quads join without a
 * gap.
 */
#include "game/drawing/Line.h"

#include "engine/core/Log.h"
#include "engine/core/SceneObject.h"
#include "game/drawing/Distortion.h"
#include "game/drawing/DrawingUtilities.h"

static constexpr float STRETCHED_SIZE = 7;
static constexpr float HARDLY_SEEN = 0.025f;  // thicknesses that a place may lie off the middle of its ribbon
static constexpr float SHARP_TURN = 0.85f;  // cosine of the angle from which a ribbon would show its corners

Line::Line(std::shared_ptr<Shader> lineShader, Color color, float thickness, LineMeshType meshType,
           const Transform& transform)
    : thickness(thickness), pointVertexResolution(thickness < 0.5f ? 13 : 25) {
    mesh = std::make_shared<Mesh>();
    material = std::make_shared<Material>(std::move(lineShader), color);
    originalColor = color;
    this->meshType = meshType;
    BelongTo(transform);
}

// A fan around the point, in the plane of the two directions.
void Line::AddDot(Vector3 point, Vector3 right, Vector3 up) {
    // pointVertexResolution counts the centre too: 13 makes a ring of 12.
    uint32_t center = uint32_t(mesh->vertices.size()), ring = uint32_t(pointVertexResolution - 1);
    mesh->vertices.push_back(point);
    for (uint32_t i = 0; i < ring; i++) {
        float angle = 2 * PI * float(i) / float(ring);
        mesh->vertices.push_back(point + (right * std::sin(angle) + up * std::cos(angle)) * (thickness / 2));
        mesh->triangles.insert(mesh->triangles.end(), {center, center + 1 + i, center + 1 + (i + 1) % ring});
    }
    mesh->Changed();
}

void Line::AddStartDot(Vector3 point) {
    if (meshType == LineMeshType::XY) return AddDot(point, Vector3::Right, Vector3::Up);
    // Turns the dot towards the eye. Looking straight up or down there is no direction across, and
    // the dot lies flat instead.
    Vector3 view = (point - eye).Normalized(), across = Cross(view, Vector3::Up).Normalized();
    if (meshType == LineMeshType::XZ || across == Vector3::Zero)
        return AddDot(point, Vector3::Left, Vector3::Back);
    AddDot(point, across, Cross(across, view));
}

void Line::AddSinglePoint(Vector3 point) {
    abstractPoints.push_back(point);
    AddStartDot(point);
    if (meshType == LineMeshType::XYZ) AddDot(point, Vector3::Forward, Vector3::Up);
}

Line::Quad Line::MakeQuad(Vector3 start, Vector3 end, bool perpendicular) {
    Vector3 along = end - start;
    // For XYZ this is the normal of the plane through the eye and the segment. The plain side then
    // lies in that plane, so its ribbon is seen edge on; crossing once more gives the side of the
    // ribbon that faces the eye.
    Vector3 normal = meshType == LineMeshType::XYZ ? Cross(end - eye, start - eye)
                     : parentObject                ? parentObject->transform.Forward()
                                                   : Vector3::Forward;
    Vector3 side = Cross(normal, along);
    if (perpendicular) side = Cross(side, along);
    side = side.Normalized() * (thickness / 2);
    auto& last = perpendicular ? lastQuadPerp : lastQuad;
    // Starts at the edge where the last quad of its kind ended, or at an edge of its own if there
    // is none. As each call moves that edge on, call it once per quad.
    Quad quad{last.value_or(Edge{start + side, start - side}), {end + side, end - side}};
    last = quad.end;
    return quad;
}

void Line::AddQuad(const Quad& quad) {
    uint32_t first = uint32_t(mesh->vertices.size());
    mesh->vertices.insert(mesh->vertices.end(), {quad.start.a, quad.start.b, quad.end.a, quad.end.b});
    mesh->triangles.insert(mesh->triangles.end(),
                           {first, first + 1, first + 2, first + 1, first + 3, first + 2});
}

void Line::AddRibbon(Vector3 start, Vector3 end, bool perpendicular) {
    bool first = abstractPoints.size() <= 1;
    // Build and GoOnFrom may have stored the start already.
    if (first && std::find(abstractPoints.begin(), abstractPoints.end(), start) == abstractPoints.end())
        abstractPoints.push_back(start);
    abstractPoints.push_back(end);
    if (meshType == LineMeshType::XYZ) return AddCrossingRibbons(start, end);
    Quad quad = MakeQuad(start, end, perpendicular);
    if (first) {
        AddQuad(quad);
    } else {  // goes on from the last quad's end
        // Only two new vertices are needed, as the mesh's last two are the previous quad's end.
        // Nothing else may be added to the mesh between two ribbons.
        uint32_t next = uint32_t(mesh->vertices.size());
        mesh->vertices.insert(mesh->vertices.end(), {quad.end.a, quad.end.b});
        mesh->triangles.insert(mesh->triangles.end(), {next - 2, next - 1, next, next - 1, next + 1, next});
    }
    mesh->Changed();
}

// One faces the eye. The other is seen from the side, and goes around the corner where the stroke turns
// sharply.
void Line::AddCrossingRibbons(Vector3 start, Vector3 end) {
    // While the stroke runs straight on, the mesh is cut back to where the run began and one
    // longer pair of quads is made from there. Anything else added since then would be cut off as
    // well. abstractPoints still gets each place.
    if (run && LengthenRun(end)) {  // its quads are made again
        start = run->start;
        mesh->vertices.resize(run->vertices);
        mesh->triangles.resize(run->triangles);
        lastQuad = run->lastQuad;
        lastQuadPerp = run->lastQuadPerp;
    } else {
        run = Run{start, {}, {}, mesh->vertices.size(), mesh->triangles.size(), lastQuad, lastQuadPerp};
    }
    // Copied first, because MakeQuad overwrites it.
    auto before = lastQuadPerp;
    Quad quad = MakeQuad(start, end, true);
    Vector3 side = quad.end.Side(), sideBefore = before ? before->Side() : side;
    // The lengths are multiplied in instead of normalizing both sides; the limit is a turn of
    // about 32 degrees. Without an edge before, a side is compared with itself and never turns, so
    // `before` has a value wherever it is used below.
    bool turns = Dot(sideBefore, side) < SHARP_TURN * sideBefore.Length() * side.Length();
    if (turns) quad.start = {start + side, start - side};
    AddQuad(quad);
    // RoundCorner takes the mesh's last four vertices for the quad, so it has to follow AddQuad
    // directly. The second ribbon is left out of this stretch.
    if (turns)
        RoundCorner(*before, quad.start, start, end - start);
    else
        AddQuad(MakeQuad(start, end, false));
    mesh->Changed();

    // A length above 0 means that an old run was lengthened. A new one takes its directions from
    // its first segment.
    if (run->length > 0) return;
    run->ahead = (end - start).Normalized();
    run->aside = side.Normalized();
    LengthenRun(end);
}

// False when the place lies off its way.
bool Line::LengthenRun(Vector3 end) {
    float ahead = Dot(end - run->start, run->ahead), aside = Dot(end - run->start, run->aside);
    if (ahead <= run->length) return false;
    // Each accepted place narrows the slopes that a straight line from the start may have to pass
    // close enough to all of them. With thickness 1, a place 1 ahead and 0 aside allows -0.025 to
    // 0.025; one at 2 and 0.04 has slope 0.02 and leaves 0.0075 to 0.025; one at 3 and 0 is then
    // refused.
    float slope = aside / ahead, off = thickness * HARDLY_SEEN / ahead;
    if (slope < run->lowest || slope > run->highest) return false;
    run->length = ahead;
    run->lowest = std::max(run->lowest, slope - off);
    run->highest = std::min(run->highest, slope + off);
    return true;
}

// Between the edge at which the last ribbon ended and that of the quad just added.
void Line::RoundCorner(const Edge& before, const Edge& after, Vector3 corner, Vector3 along) {
    uint32_t next = uint32_t(mesh->vertices.size()), outer = next - 4, inner = next - 3;
    Vector3 view = corner - eye, ahead = Cross(Cross(view, along), view).Normalized();
    Vector3 from = before.Side().Normalized(), to = after.Side().Normalized();
    // The outer side of the bend is the one that points away from the new direction. The gap there
    // is filled by a fan around the inner corner.
    if (Dot(from, ahead) > 0) {  // the other side is the outer one
        std::swap(outer, inner);
        from = -from;
        to = -to;
    }
    // On a full turn back the two sides cancel out, and the small share of `ahead` decides where
    // the middle lies. In a right angle the new vertices lie at about 0, 22.5, 45 and 67.5
    // degrees, and the quad's own corner closes the fan.
    Vector3 middle = (from + to - ahead * 0.01f).Normalized();  // also when it turns right back
    for (Vector3 way : {from, from + middle, middle, middle + to})
        mesh->vertices.push_back(corner + way.Normalized() * (thickness / 2));
    for (uint32_t i = 0; i < 4; i++)
        mesh->triangles.insert(mesh->triangles.end(), {inner, next + i, i < 3 ? next + i + 1 : outer});
    // The second ribbon paused at this corner, so it begins afresh instead of being joined to its
    // old edge.
    lastQuad.reset();
}

void Line::AddSegment(Vector3 start, Vector3 end) { AddRibbon(start, end, meshType != LineMeshType::XY); }

// The other line needs at least one point. Its edges are still there only if it was not completed
// as the end of a stroke.
void Line::GoOnFrom(const Line& before) {
    abstractPoints.push_back(before.abstractPoints.back());
    lastQuad = before.lastQuad;
    lastQuadPerp = before.lastQuadPerp;
}

void Line::Complete(bool strokeGoesOn) {
    complete = true;
    run.reset();
    if (abstractPoints.empty()) {
        dead = true;
        LOG_INFO("Warning! Abstract Points is empty for some stupid reason!?");
        return;
    }
    Vector3 end = abstractPoints.back();
    // The last place is stored a second time either way, but only a stroke that stops here gets a
    // dot.
    if (strokeGoesOn)
        abstractPoints.push_back(end);
    else
        AddSinglePoint(end);
    // Taken after the closing dot, so that Stretch, which works on this copy, moves the dot too.
    originalVertices = mesh->vertices;
    RecalculateBounds2d();
    if (!strokeGoesOn) {
        lastQuad.reset();
        lastQuadPerp.reset();
    }
    if (needSimplified && !simplified) SimplifyAbstractPoints();
}

void Line::Build(const std::vector<Vector3>& points, bool perpendicular) {
    if (points.empty()) return;
    abstractPoints.push_back(points[0]);
    for (size_t i = 1; i < points.size(); i++) AddRibbon(points[i - 1], points[i], perpendicular);
}

void Line::LoadVector3List(const std::vector<Vector3>& points) {
    if (points.empty()) return;
    AddDot(points[0], Vector3::Right, Vector3::Up);
    Build(points, false);
}

void Line::LoadLineData(LineData lineData) {
    if (needSimplified && !lineData.simplified)
        lineData = DrawingUtilities::SimplifyLineData(std::move(lineData));
    simplified = lineData.simplified;
    zIndex = lineData.zIndex;
    std::vector<Vector3> points;
    for (auto& point : lineData.points) points.push_back({point.x, point.y, point.z});
    if (points.empty()) return;
    // The dot comes first, as ribbons go on from the last vertices of the mesh.
    AddStartDot(points[0]);
    Build(points, meshType != LineMeshType::XY);
}

void Line::SimplifyAbstractPoints() {
    simplified = true;
    abstractPoints = DrawingUtilities::Simplify(abstractPoints);
}

void Line::Stretch(float width, float height, float left, float bottom, bool normalize) {
    Vector3 scale{1, 1, 1};
    if (distortion)
        scale = {distortion->topWidth / width, distortion->leftHeight / height, 1};
    else if (normalize)
        scale.x = scale.y = std::min(STRETCHED_SIZE / height, STRETCHED_SIZE / width);
    // The middle of the given rectangle moves to the origin. Normalized, 14 by 7 at (2, 1) is
    // scaled by 0.5: its centre is (4.5, 2.25) and its corners end up at (-3.5, -1.75) and (3.5,
    // 1.75). Width and height must not be 0 when scaling. A distortion takes precedence over
    // `normalize`.
    Vector3 center = scale * Vector3(width / 2 + left, height / 2 + bottom);
    for (Vector3& vertex : originalVertices) vertex = scale * vertex - center;
    for (Vector3& point : abstractPoints) point = scale * point - center;
    ShowOriginal();
    RecalculateBounds2d();
}

std::vector<Vector3> Line::GetTransformedAbstractPoints(const Transform& transform) const {
    std::vector<Vector3> points;
    // Uses the x scale for all axes and no rotation, so the result fits evenly scaled, unturned
    // transforms.
    for (Vector3 point : abstractPoints)
        points.push_back(point * transform.LocalScale().x + transform.Position());
    return points;
}
