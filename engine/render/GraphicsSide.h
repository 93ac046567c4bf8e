#pragma once

#include <GLES3/gl3.h>

#include <atomic>
#include <future>
#include <mutex>
#include <string>
#include <vector>

#include "engine/render/Device.h"
#include "engine/render/Material.h"
#include "engine/render/Mesh.h"
#include "engine/render/Texture.h"

// What OpenGL keeps of our pictures, meshes and shaders. For the files of this folder only.

// A name in one context; forgotten with it.
struct GlName {
    GLuint name = 0;
    int device = 0;
    bool Lives() const { return name && device == Device::Current(); }
};

// The file of a picture, of which each thread may ask the pixels.
struct Texture::Packed {
    explicit Packed(std::string png) : png(std::move(png)) {}
    std::vector<Color32> Read();
    float InkAt(Vector2 uv);

    const std::string png;
    std::mutex opening;
    std::atomic<bool> isOpen = false;

private:
    // The most opaque pixel of each cell, kept from the first time that anybody reads the picture.
    static constexpr int CELL = 8;
    std::vector<uint8_t> ink;
    int width = 0, height = 0, columns = 0;
    std::once_flag inking;
    std::atomic<bool> isInked = false;
};

struct Texture::Graphics {
    // The picture and its smaller copies, each half as wide and high as the one before; or no copies yet.
    using Sizes = std::vector<std::vector<Color32>>;
    std::shared_future<Sizes> coming;  // on its way from a packed picture
    GlName texture;
    // Only for pictures that are drawn into. For smooth edges each pixel is painted several times, and the
    // mix goes to the texture at the end.
    GlName frame, depth, multisampled, color;
    bool wasPainted = false;  // since its smaller copies were made
    void FinishPainting(int width, int height);

    Filtering filtering = Filtering::Linear;
    bool repeats = false;
    ~Graphics();
};

// The buffers that a mesh's snapshots use, one after the other.
struct MeshBuffers {
    GlName array, buffer, indices;
    uint64_t holds = 0;  // the number of a snapshot
    GLsizei count = 0;

    ~MeshBuffers();
};

struct Mesh::Snapshot {
    std::vector<Vector3> vertices;
    std::vector<Vector2> uvs;
    std::vector<Color32> colors;
    std::vector<uint32_t> triangles;
    uint64_t number;
    std::shared_ptr<MeshBuffers> buffers;

    GLsizei Bind() const;  // gives how many corners there are to draw
};

struct Shader::Graphics {
    GlName program;
    bool solid = false;  // hides what is behind it, instead of mixing with it
    bool oneSided = false, inFront = false;
    GLint toScreen = -1, toWorld = -1, color = -1, textureOffset = -1, rows = -1;
    struct Uniform {
        std::string name;
        GLint place;
        GLenum type;
        int unit;  // for textures
    };
    std::vector<Uniform> uniforms;
    ~Graphics();
};
