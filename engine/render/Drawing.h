#pragma once

#include <GLES3/gl3.h>

#include <functional>
#include <string>
#include <vector>

#include "engine/render/Camera.h"

// The graphics side, for the files of this folder only: what OpenGL ES keeps, and how a frame is drawn.

// An OpenGL context in SDL's window, hidden until a window is opened. Made when something is first drawn or
// read back; gone with the loop. What was made in an older one is gone too, and is made again on use.
class Device {
public:
    Device();
    ~Device();
    static Device& Get();
    static int Current() { return current; }  // a number for each context; 0: there is none

    void Show(const std::string& title, int width, int height, bool wholeScreen, bool paced);
    void Present();  // the screen's picture to the window
    Vector2 WindowPixels() const;
    Vector2 WindowPoints() const;

    void* window = nullptr;
    void* context = nullptr;
    bool hasDisplay = false;

private:
    static inline int current = 0, last = 0;
};

// A name in one context; forgotten with it.
struct Kept {
    GLuint name = 0;
    int device = 0;
    bool Lives() const { return name && device == Device::Current(); }
};

struct Texture::Graphics {
    Kept texture;
    // Only for pictures that are drawn into: each pixel is painted several times, so that edges come out
    // smooth, and the mix goes to the texture when that is looked at.
    Kept painting, color, depth, frame;
    bool wasPainted = false;
    bool Finish(int width, int height);  // gives whether there was anything to do

    Filtering filtering = Filtering::Linear;
    bool repeats = false;
    ~Graphics();
};

struct Mesh::Graphics {
    Kept array, buffer, indices;
    GLsizei count = 0;
    bool hasColors = false;
    ~Graphics();
};

struct Shader::Graphics {
    Kept program;
    bool solid = false;  // hides what is behind it, instead of mixing with it
    GLint toScreen = -1, color = -1;
    struct Uniform {
        std::string name;
        GLint place;
        GLenum type;
        int unit;  // for textures
    };
    std::vector<Uniform> uniforms;
    ~Graphics();
};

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
