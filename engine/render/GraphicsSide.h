#pragma once

#include <GLES3/gl3.h>

#include <string>
#include <vector>

#include "engine/render/Device.h"
#include "engine/render/Material.h"
#include "engine/render/Mesh.h"
#include "engine/render/Texture.h"

// What OpenGL keeps of our pictures, meshes and shaders. For the files of this folder only.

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
