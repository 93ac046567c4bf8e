#pragma once

#include <map>
#include <memory>
#include <string>
#include <string_view>

#include "engine/core/Enumeration.h"
#include "engine/core/Maths.h"
#include "engine/data/Resource.h"
#include "engine/render/Texture.h"

// A program of the graphics side, from "NAME.glsl" below the content folder: both parts in one text, that of
// the vertices under "#ifdef VERTEX". It finds Place(), InWorld(), Uv() and Tint() there, passes values on
// with "PASS vec4 tint;" and gives "result", a colour multiplied by its alpha, as pictures are too. One that
// only colours a picture leaves the vertices out: it finds "tint", "place" and the picture "_MainTex".
//
//   #pragma solid                  hides what lies behind instead of mixing with it
//   #pragma oneSided               shows only triangles whose corners go clockwise on the screen
//   #pragma inFront                nothing solid hides it, which spares each pixel a test
//   #include "Shaders/Haze.inc"    a file below the content folder, once
//   uniform vec4 _Haze;            the material's value of that name, or else the one of Graphics::Share
//   uniform float _Time;           seconds of game time; a picture with such a shader on it is never still
//   _Rows                          the height in pixels of what is drawn into; for the vertices
//
// Without a graphics chip a pixel pays for each number that it reads from a uniform, a fifth of what its
// being painted at all costs, and "texture" pays half as much again to choose among a picture's sizes. So a
// shader that fills much of the screen lets the vertices do both, hands the results on with "flat PASS", and
// uses "textureLod".
class Shader : public Resource {
public:
    explicit Shader(std::string_view text);

    const std::string source;  // with what it includes
    bool UsesTime() const { return usesTime; }
    bool IsSolid() const { return isSolid; }

    struct Graphics;
    Graphics& OnGraphicsSide();

private:
    bool usesTime, isSolid;
    std::shared_ptr<Graphics> graphics;
};

// What shaders find by name.
struct ShaderValues {
    std::map<std::string, Color> colors;
    std::map<std::string, float> numbers;
    std::map<std::string, std::shared_ptr<Texture>> textures;

    // The values as they are now, for a pass to keep: copied only when they changed, and none when empty.
    std::shared_ptr<const ShaderValues> Snapshot() const;
    bool operator==(const ShaderValues& other) const;

private:
    mutable std::shared_ptr<const ShaderValues> snapshot;
};

// Whether it shows everywhere, or only inside or outside the camera's sprite masks.
ENUM(Masking, None, Inside, Outside)

// How a surface looks: a shader with its colours, numbers and pictures by name.
class Material : public Resource, public ShaderValues {
public:
    explicit Material(std::shared_ptr<Shader> shader = {}, Color color = Color::White);
    explicit Material(std::string_view shaderPath, Color color = Color::White);

    std::shared_ptr<Shader> shader;
    Color color;                       // "_Color" in the shader
    std::shared_ptr<Texture> texture;  // "_MainTex"; none is plain white
    Vector2 textureOffset;             // added to the mesh's uvs
    int queue = 3000;                  // lower is drawn earlier
    Masking masking = Masking::None;

    void Set(const std::string& name, Color value);
    void Set(const std::string& name, float value) { numbers[name] = value; }
    void Set(const std::string& name, std::shared_ptr<Texture> value);
    Color GetColor(const std::string& name) const;
    float GetNumber(const std::string& name) const;
    std::shared_ptr<Material> Copy() const { return std::make_shared<Material>(*this); }
};
