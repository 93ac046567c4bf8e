#pragma once

#include <optional>
#include <vector>

#include "engine/render/GraphicsSide.h"

// Puts meshes onto a picture, one over the other. Small ones with the same look are gathered and drawn
// together.
class Painter {
public:
    // While it lives, everything goes onto this picture; then the one before is painted on again.
    class Turn {
    public:
        Turn(Painter& painter, const RenderTexture& target, const Matrix& toScreen);
        Turn(const Turn&) = delete;
        ~Turn();

    private:
        void Begin() const;

        friend class Painter;
        Painter& painter;
        const RenderTexture& target;
        Matrix toScreen;
        Turn* outer;
        bool hasSolids = false;
    };
    bool HasTurn() const { return turn; }

    void Draw(const Mesh& mesh, const Matrix& place, const Material& material);
    void DrawOntoStencil(bool on);  // shapes for masked materials, and nothing to see
    void Flush();                   // before the graphics side is told anything else

private:
    struct Vertex {
        Vector3 position;
        Vector2 uv;
        Color32 color;
    };
    bool Use(const Material& material, const Matrix& toScreen, Color color);
    void Gather(const Mesh& mesh, const Matrix& place, Color color);
    void BindGathered();

    Turn* turn = nullptr;
    bool ontoStencil = false;
    Material look;  // of what is gathered
    std::vector<Vertex> vertices;
    std::vector<uint32_t> triangles;
    Kept array, buffer, indices;
    Texture white{1, 1, {255, 255, 255}};
};
