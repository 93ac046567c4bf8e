#pragma once

#include <memory>
#include <vector>

#include "engine/core/Component.h"
#include "engine/render/Graphics.h"
#include "engine/render/Listed.h"
#include "engine/render/RenderPass.h"

class Camera;

struct PlacedMesh {
    std::shared_ptr<Mesh> mesh;
    Matrix place;
    std::shared_ptr<Material> material;
    // Drawn in its place, for a prop. It may have a cover, a wholly opaque part: what lies under it is not
    // shaded.
    RenderPass::Fixed fixed;
};

// Has more meshes than it could have renderers, such as a terrain with its thousands of props. Each camera
// that sees its layer asks it for those that may be in sight, and sorts them in with everything else.
class MeshSource : public Component, public Listed<MeshSource> {
public:
    virtual void Offer(const Camera& camera, std::vector<const PlacedMesh*>& seen) = 0;
};
