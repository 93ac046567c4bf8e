#pragma once

#include "game/drawing/DrawingMesh.h"
#include "game/drawing/LineData.h"

// One stroke of the finger: a round dot, a ribbon and a round dot. Add the first point, then segments,
// then complete it; or load all points at once and complete it. A stroke may go on in another line, and has
// no dots where the two meet.
class Line : public DrawingMesh {
public:
    Line(std::shared_ptr<Shader> lineShader, Color color, float thickness, LineMeshType meshType,
         const Transform& transform);

    float thickness;
    Vector3 eye;  // a line of crossing ribbons (XYZ) is as thick as that, and round, as seen from here
    Ref<SceneObject> interactionObject;  // the level's object that the stroke touched
    int zIndex = 0;
    bool simplified = false, needSimplified = false;

    void AddSinglePoint(Vector3 point);
    void AddSegment(Vector3 start, Vector3 end);
    void GoOnFrom(const Line& before);  // in place of the first point
    void Complete(bool strokeGoesOn = false);

    void LoadVector3List(const std::vector<Vector3>& points);
    void LoadLineData(LineData lineData);
    void SimplifyAbstractPoints();

    // Fits the finished stroke of a drawing of this size into the rig, or into 7 × 7 units, around the
    // origin.
    void Stretch(float width, float height, float left, float bottom, bool normalize);
    std::vector<Vector3> GetTransformedAbstractPoints(const Transform& transform) const;

private:
    struct Edge {
        Vector3 a, b;
        Vector3 Side() const { return (a - b) / 2; }
    };
    struct Quad {
        Edge start, end;
    };
    struct Run {  // of crossing ribbons that go straight on: it grows longer instead of getting more vertices
        Vector3 start, ahead, aside;
        size_t vertices, triangles;  // before it
        std::optional<Edge> lastQuad, lastQuadPerp;
        float length = 0, lowest = -1, highest = 1;  // the slopes at which no place yet would lie off it
    };
    Quad MakeQuad(Vector3 start, Vector3 end, bool perpendicular);
    void AddDot(Vector3 point, Vector3 right, Vector3 up);
    void AddStartDot(Vector3 point);
    void AddQuad(const Quad& quad);
    void AddRibbon(Vector3 start, Vector3 end, bool perpendicular);
    void AddCrossingRibbons(Vector3 start, Vector3 end);
    bool LengthenRun(Vector3 end);
    void RoundCorner(const Edge& before, const Edge& after, Vector3 corner, Vector3 along);
    void Build(const std::vector<Vector3>& points, bool perpendicular);

    int pointVertexResolution;
    std::optional<Edge> lastQuad, lastQuadPerp;  // the next quad of the kind starts with it
    std::optional<Run> run;
};
