#pragma once

#include <compare>

#include "engine/core/DateTime.h"
#include "game/drawing/Line.h"
#include "game/foundation/DrawingTypes.h"

// All lines of a drawing as one mesh that remembers their colours. Made once for each stored drawing.
class CombinedMesh : public DrawingMesh {
public:
    struct DrawingKey {
        DrawingType drawingType;
        DateTime lastModified;
        friend auto operator<=>(const DrawingKey&, const DrawingKey&) = default;
    };
    using Lines = std::vector<std::shared_ptr<Line>>;

    static std::shared_ptr<CombinedMesh> Get(const Drawing& drawing, std::shared_ptr<Shader> lineShader,
                                             const Lines& lines);

    CombinedMesh(std::shared_ptr<Shader> lineShader, const Lines& lines, const Transform& transform);
    CombinedMesh(std::shared_ptr<Shader> lineShader, const CombinedMesh& original, const Drawing& drawing);

    void MakeEvil() override;
};
