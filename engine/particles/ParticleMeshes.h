#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "engine/render/Graphics.h"

class ParticleSystem;

// The particles of one system as rectangles in the world, a mesh for each sprite. Only what a camera sees is
// made.
class ParticleMeshes {
public:
    // The rectangles lie in the XY plane of the view; the wind counts for the direction of their motion.
    void Fill(const ParticleSystem& system, const Matrix& toWorld, Quaternion view, Vector3 wind);
    void Draw(const ParticleSystem& system);

    static float Reach(const ParticleSystem& system);  // the farthest corner of a particle of size 1, ever

private:
    std::vector<std::shared_ptr<Mesh>> meshes;
    std::optional<Material> plain;
};
