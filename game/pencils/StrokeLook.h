#pragma once

#include <memory>
#include <vector>

#include "engine/core/Component.h"
#include "engine/core/Maths.h"

class Line;
class Mesh;

// The meshes on which a finished drawing becomes fire, ice or a wire. "Shaders/Pencils/Stroke.inc" and
// "Fill.inc" say what their shaders find on them.
namespace StrokeLook {
using Lines = std::vector<std::shared_ptr<Line>>;

// A ribbon for each line, turned to the viewer. Those of one stroke join without a seam.
std::vector<std::shared_ptr<Mesh>> Ribbons(const Lines& lines, Quaternion view, float width,
                                           float worldScale);
// Spreads a picture over the fan, as large as the points appear to the viewer.
void MapFill(Mesh& fan, const std::vector<Vector3>& points, Quaternion view);

bool Continues(const Line& before, const Line& line);  // both are of one stroke
}  // namespace StrokeLook

// Beside a particle system of a pencil's effect: its particles are born on the very stroke that the player
// drew, and the longer that is, the more of them.
class AlongStroke : public Component {
public:
    float rate = 0;       // a second, for each unit of the stroke
    float atOnce = 0;     // for each unit, in the moment of completion
    float atEnd = 0;      // likewise, when the drawing dies
    bool inside = false;  // within the drawing's outline instead

    static void ShapeAll(SceneObject& effect, const StrokeLook::Lines& lines, std::shared_ptr<Mesh> outline,
                         float worldScale);
    static void EndAll(SceneObject& effect);

private:
    float length = 0;
};
