#pragma once

#include <vector>

#include "engine/render/Camera.h"
#include "engine/render/GraphicsSide.h"

// Everything that waits to be drawn, and the way it gets onto a picture. Needs the graphics side only when
// something is really drawn.
class Stage {
public:
    Stage();
    ~Stage();
    static Stage& Get();

    struct Submission {
        std::shared_ptr<Mesh> mesh;
        Matrix place;
        std::shared_ptr<Material> material;
        int layer;
    };
    void Submit(Submission submission);
    void DrawFrame();
    void DrawCamera(const Camera& camera, RenderTexture& target);
    void Draw(const Mesh& mesh, const Matrix& place, const Material& material);

    RenderTexture& Screen();
    void DrawScreen();  // all cameras that look onto it, and the overlays

    Vector2 screenSize{1280, 720};
    bool windowIsOpen = false;
    Material plain{"Shaders/Sprite"};

private:
    struct Vertex {
        Vector3 position;
        Vector2 uv;
        Color32 color;
    };
    // One camera's turn.
    struct Pass {
        RenderTexture* target = nullptr;
        Matrix toScreen;
    };
    void DrawMasks(const Camera& camera);
    void DrawOverlays();
    Shader::Graphics* Use(const Material& material, const Matrix& toScreen, Color color);
    void Gather(const Mesh& mesh, const Matrix& place, Color color);
    void Flush();

    std::vector<Submission> submissions;
    bool submissionsAreDrawn = false;
    bool screenIsDrawn = false;  // with the last frame
    std::shared_ptr<RenderTexture> screen;
    std::unique_ptr<SceneObject> pixels;  // holds the camera of the overlays

    Pass pass;
    // Small meshes with one look are gathered and drawn together.
    Material look;
    std::vector<Vertex> vertices;
    std::vector<uint32_t> triangles;
    Kept array, buffer, indices;
    Texture white{1, 1, {255, 255, 255}};
};
