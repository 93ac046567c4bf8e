#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "engine/render/Material.h"
#include "engine/render/Mesh.h"

// What one camera draws in one frame, written down without the graphics side. Two equal passes give the same
// picture, so the second need not be painted; and one whose picture nobody looks at never is.
//
// What a later mesh will paint over is not shaded at all. Such a mesh brings a cover, its wholly opaque part.
// Every few covers begin a new tier of calls, and hide the tiers before theirs.
struct RenderPass {
    static constexpr int FIRST_COVERED_QUEUE = 1200;  // what may itself hide a cover has to come earlier
    static constexpr int NEVER_COVERED = -1, LAST_TIER = 127;

    // All that decides how triangles look, apart from their colour.
    struct Look {
        std::shared_ptr<Shader> shader;
        std::shared_ptr<Texture> texture;
        std::shared_ptr<const ShaderValues> values;  // none: the material has none
        Vector2 textureOffset;
        Masking masking = Masking::None;
        bool ontoStencil = false;
        int tier = 0;

        bool operator==(const Look& other) const;
    };
    // One large mesh, or else a run of the gathered triangles.
    struct Call {
        Look look;
        std::shared_ptr<const Mesh::Snapshot> mesh;
        Matrix place;
        Color color = Color::White;
        size_t first = 0, count = 0;

        bool operator==(const Call& other) const;
    };
    struct Vertex {
        Vector3 position;  // in the world
        Vector2 uv;
        Color32 color;
    };

    // A small mesh that never moves or changes, as a pass gathers it.
    struct Fixed {
        std::vector<Vertex> vertices;  // and then those of its cover
        std::vector<uint16_t> corners;
        size_t shownCorners = 0;  // the rest are its cover's

        Fixed() = default;
        Fixed(const Mesh& mesh, const Mesh* cover, const Matrix& place);  // in the colours of the mesh alone
    };

    RenderPass() = default;
    RenderPass(RenderPass&&) = default;
    RenderPass& operator=(RenderPass&&) = default;
    ~RenderPass();
    static RenderPass WithRoom();  // empty, in the memory of an earlier one
    static void MakeRoom();        // for the widest view, which would otherwise take it in the middle of play

    Matrix toScreen;
    std::optional<Color> background;  // none: it goes over what is there
    std::shared_ptr<const ShaderValues> shared;
    float time = 0;
    bool ontoStencil = false;  // what is added is a shape for masked materials, and nothing to see

    std::vector<Call> calls;
    std::vector<Vertex> vertices;  // small meshes are gathered, and those with the same look drawn together
    std::vector<uint32_t> triangles;
    std::vector<Call> covers;  // they share the vertices
    std::vector<uint32_t> coverTriangles;
    std::vector<Texture::Edition> editions;  // of its textures, once they have caught up

    void Add(const Mesh& mesh, const Matrix& place, const Material& material);
    void Add(const Sprite& sprite, const Matrix& place, const Material& material, Color color,
             Masking masking);
    void Add(const Fixed& fixed, const Material& material);
    void CatchUpTextures();
    bool operator==(const RenderPass& other) const;
    // How many of its first calls look as in the other one, if they can be painted apart from the rest.
    size_t CallsAsIn(const RenderPass& other) const;

private:
    void JoinRun(std::vector<Call>& runs, const Material& material, const std::shared_ptr<Texture>& texture,
                 Masking masking, size_t first, size_t end) const;
    int TierOf(const Material& material, Masking masking) const;
    Look LookOf(const Material& material, const std::shared_ptr<Texture>& texture, Masking masking) const;
    void Gather(const Mesh& mesh, const Matrix& place, Color color);

    int tier = 0, coverCount = 0;
};
