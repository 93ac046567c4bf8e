#pragma once

#include <memory>
#include <vector>

#include "engine/core/Component.h"
#include "engine/render/Graphics.h"
#include "engine/render/Listed.h"

class Camera;

struct PlacedMesh {
    std::shared_ptr<Mesh> mesh;
    Matrix place;
    std::shared_ptr<Material> material;
};

// Has more meshes than it could have renderers, such as a terrain with its thousands of props. Each camera
// that sees its layer asks it for those that may be in sight, and sorts them in with everything else.
class MeshSource : public Component, public Listed<MeshSource> {
public:
    virtual void Offer(const Camera& camera, std::vector<const PlacedMesh*>& seen) = 0;
};
