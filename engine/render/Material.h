#pragma once

#include <map>
#include <memory>
#include <string>
#include <string_view>

#include "engine/core/Enumeration.h"
#include "engine/core/Maths.h"
#include "engine/data/Resource.h"
#include "engine/render/Texture.h"

// A program of the graphics side, from "NAME.glsl" below the content folder: both parts in one text, that
// of the vertices under "#ifdef VERTEX". It finds Place() and Tint() there, passes values on with "PASS vec4
// tint;" and gives "result", a colour multiplied by its alpha, as pictures are too. "#pragma solid" hides
// what lies behind instead of mixing with it. One that only colours a picture leaves the vertices out: it
// finds "tint", "place" and the picture "_MainTex".
class Shader : public Resource {
public:
    std::string source;

    struct Graphics;
    Graphics& OnGraphicsSide();

private:
    std::shared_ptr<Graphics> graphics;
};

// Whether it shows everywhere, or only inside or outside the camera's sprite masks.
ENUM(Masking, None, Inside, Outside)

// How a surface looks: a shader with its colours, numbers and pictures by name.
class Material : public Resource {
public:
    explicit Material(std::shared_ptr<Shader> shader = {}, Color color = Color::White);
    explicit Material(std::string_view shaderPath, Color color = Color::White);

    std::shared_ptr<Shader> shader;
    Color color;                       // "_Color" in the shader
    std::shared_ptr<Texture> texture;  // "_MainTex"; none is plain white
    int queue = 3000;                  // lower is drawn earlier
    Masking masking = Masking::None;

    void Set(const std::string& name, Color value);
    void Set(const std::string& name, float value) { numbers[name] = value; }
    void Set(const std::string& name, std::shared_ptr<Texture> value);
    Color GetColor(const std::string& name) const;
    float GetNumber(const std::string& name) const;
    std::shared_ptr<Texture> GetTexture(const std::string& name) const;
    std::shared_ptr<Material> Copy() const { return std::make_shared<Material>(*this); }

    std::map<std::string, Color> colors;
    std::map<std::string, float> numbers;
    std::map<std::string, std::shared_ptr<Texture>> textures;
};
