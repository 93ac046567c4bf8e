#pragma once

#include <map>
#include <memory>
#include <vector>

#include "engine/render/MeshSource.h"
#include "engine/terrain/Decoration.h"
#include "engine/terrain/Spring.h"

class Painting;
struct Pool;

// The picture of a terrain: meshes and props, kept in blocks so that what is out of sight costs nothing.
class Scenery {
public:
    // Solid things from high to low, so that what is hidden is never shaded; then what lies flat; then
    // what stands, which is sorted together with all figures.
    enum Queue {
        Tops = 1000,
        Cliffs = 1100,
        Liquids = 1200,
        Lowland = 1300,
        LandsEdge = 1400,
        Stains = 1900,
        Ink = 2000,
        Lying = 2100,
        Shadows = 2200,
        Standing = 3000,
        Margin = 4000
    };

    Scenery(const Painting& finished, const std::vector<Pool>& pools);

    void Offer(const Camera& camera, std::vector<const PlacedMesh*>& seen);
    void Nudge(const Prop& prop);  // one of the painting's

private:
    struct Piece : PlacedMesh {
        const Pool* pool = nullptr;  // with whose object it comes and goes
        const Prop* prop = nullptr;  // that it shows
        Bounds bounds;               // here, so that the meshes out of sight are not even touched
    };
    struct Block {
        Bounds bounds;
        std::vector<Piece> pieces;
    };

    // A prop that swings is drawn by its place, and no longer as it was written down for good.
    struct Nudged {
        Piece* piece;
        Spring spring;
        Matrix place;
        RenderPass::Fixed fixed;
    };

    void SwingProps();
    void AddGround(const std::shared_ptr<Texture>& wash);
    void AddCliffs();
    void AddPools(const Painting& painting, const std::vector<Pool>& pools);
    void AddStain(const Pool& pool);
    void AddProps(const std::vector<Prop>& props);
    void MakeMargins();
    std::shared_ptr<Material> NewMaterial(const std::string& shader, Queue queue) const;
    void PutOnPaper(Material& material, Queue queue) const;
    void AddInPieces(const Mesh& mesh, const std::shared_ptr<Material>& material, const Pool* pool = nullptr);
    void Add(Piece piece);

    const TerrainMap& map;
    const Theme& theme;
    std::shared_ptr<Texture> paper;
    std::map<std::pair<int, int>, Block> blocks;
    std::vector<PlacedMesh> margins;
    std::vector<Nudged> nudged;
};
