/*
 * Loads shaders and materials as resources and keeps the values that shaders find by name. A
 * shader's text is first joined with its includes, then searched for the words that set its flags.
 * Materials route "_Color" and "_MainTex" to fields of their own and other names to the maps,
 * which Snapshot copies for passes.
 */
#include "engine/render/Material.h"

#include <set>

#include "engine/core/Log.h"
#include "engine/core/Text.h"
#include "engine/data/RecordResource.h"

REFLECT(Material) {
    FIELD(shader);
    FIELD(color);
    FIELD(texture);
    FIELD(textureOffset);
    FIELD(queue);
    FIELD(masking);
    FIELD(colors);
    FIELD(numbers);
    FIELD(textures);
}

static const ResourceLoader<Shader> SHADERS(".glsl", [](const std::string& bytes, const std::string&) {
    return std::make_shared<Shader>(bytes);
});
static const ResourceLoader<Material> MATERIALS(".material", &ReadResource<Material>);

// The set is shared through the whole recursion, so a repeated include vanishes and files that
// include each other come to an end.
static std::string WithIncludes(std::string_view text, std::set<std::string>& included) {
    std::string whole;
    for (auto& line : Split(text, '\n')) {
        auto quoted = Split(line, '"');
        // Split at its quotes, a proper include gives at least three parts, the path being the
        // second.
        if (!line.starts_with("#include") || quoted.size() < 3) {
            whole += line + '\n';
            continue;
        }
        if (!included.insert(quoted[1]).second) continue;
        auto file = Resources::LoadFile(quoted[1]);
        // A missing file becomes an #error line, so that compiling the shader reports its name.
        whole += file ? WithIncludes(*file, included) : "#error there is no " + quoted[1] + '\n';
    }
    return whole;
}

static std::string WithIncludes(std::string_view text) {
    std::set<std::string> included;
    return WithIncludes(text, included);
}

// The flags read the finished source, so it must stay declared before them; included files can set
// them too.
Shader::Shader(std::string_view text)
    : source(WithIncludes(text)),
      usesTime(source.find("_Time") != source.npos),
      isSolid(source.find("#pragma solid") != source.npos) {}

// Textures are compared by pointer, not by pixels, and the kept snapshot is left out.
bool ShaderValues::operator==(const ShaderValues& other) const {
    return colors == other.colors && numbers == other.numbers && textures == other.textures;
}

std::shared_ptr<const ShaderValues> ShaderValues::Snapshot() const {
    if (colors.empty() && numbers.empty() && textures.empty()) return nullptr;
    if (snapshot && *snapshot == *this) return snapshot;
    snapshot = nullptr;  // lest each copy holds on to the one before
    snapshot = std::make_shared<ShaderValues>(*this);
    return snapshot;
}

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

// Unlike operator[], this adds no entry for an unknown name.
template <class T>
static T Look(const std::map<std::string, T>& values, const std::string& name, T otherwise) {
    auto found = values.find(name);
    return found == values.end() ? otherwise : found->second;
}

Color Material::GetColor(const std::string& name) const {
    return name == "_Color" ? color : Look(colors, name, Color::White);
}
float Material::GetNumber(const std::string& name) const { return Look(numbers, name, 0.0f); }
