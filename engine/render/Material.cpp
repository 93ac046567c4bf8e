#include "engine/render/Material.h"

#include "engine/core/Log.h"
#include "engine/data/RecordResource.h"

REFLECT(Material) {
    FIELD(shader);
    FIELD(color);
    FIELD(texture);
    FIELD(queue);
    FIELD(masking);
    FIELD(colors);
    FIELD(numbers);
    FIELD(textures);
}

static const ResourceLoader<Shader> SHADERS(".glsl", [](const std::string& bytes, const std::string&) {
    auto shader = std::make_shared<Shader>();
    shader->source = bytes;
    return shader;
});
static const ResourceLoader<Material> MATERIALS(".material", &ReadResource<Material>);

Material::Material(std::shared_ptr<Shader> shader, Color color) : shader(std::move(shader)), color(color) {}

Material::Material(std::string_view shaderPath, Color color)
    : Material(Resources::Load<Shader>(shaderPath), color) {
    if (!shader) LOG_ERROR("There is no shader {0}", shaderPath);
}

void Material::Set(const std::string& name, Color value) {
    (name == "_Color" ? color : colors[name]) = value;
}

void Material::Set(const std::string& name, std::shared_ptr<Texture> value) {
    (name == "_MainTex" ? texture : textures[name]) = std::move(value);
}

template <class T>
static T Look(const std::map<std::string, T>& values, const std::string& name, T otherwise) {
    auto found = values.find(name);
    return found == values.end() ? otherwise : found->second;
}

Color Material::GetColor(const std::string& name) const {
    return name == "_Color" ? color : Look(colors, name, Color::White);
}
float Material::GetNumber(const std::string& name) const { return Look(numbers, name, 0.0f); }
std::shared_ptr<Texture> Material::GetTexture(const std::string& name) const {
    return name == "_MainTex" ? texture : Look(textures, name, std::shared_ptr<Texture>());
}
