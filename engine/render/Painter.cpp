#include "engine/render/Painter.h"

#include <cstddef>

#include "engine/core/Error.h"

// A mesh up to this size costs less when it is copied together with others than when it is drawn alone.
static constexpr size_t SMALL_MESH = 128;
static constexpr size_t FULL = 1 << 16;

Painter::Turn::Turn(Painter& painter, const RenderTexture& target, const Matrix& toScreen)
    : painter(painter), target(target), toScreen(toScreen), outer(painter.turn) {
    painter.Flush();
    painter.turn = this;
    Begin();
}

Painter::Turn::~Turn() {
    painter.Flush();
    painter.turn = outer;
    if (outer) outer->Begin();
}

void Painter::Turn::Begin() const {
    target.Target();
    glViewport(0, 0, target.Width(), target.Height());
}

static bool LooksLike(const Material& a, const Material& b) {
    return a.shader == b.shader && a.texture == b.texture && a.masking == b.masking &&
           a.textures == b.textures && a.numbers == b.numbers && a.colors == b.colors;
}

void Painter::Draw(const Mesh& mesh, const Matrix& place, const Material& material) {
    if (!turn) throw Error("things are drawn only in a camera's turn");
    if (mesh.triangles.size() < 3 || !material.shader) return;
    bool isSmall = mesh.vertices.size() <= SMALL_MESH;
    if (!isSmall || vertices.size() >= FULL || !LooksLike(material, look)) Flush();
    if (isSmall) {
        if (vertices.empty()) look = material;
        return Gather(mesh, place, material.color);
    }
    if (!Use(material, turn->toScreen * place, material.color)) return;
    glDrawElements(GL_TRIANGLES, mesh.OnGraphicsSide().count, GL_UNSIGNED_INT, nullptr);
}

void Painter::Gather(const Mesh& mesh, const Matrix& place, Color color) {
    uint32_t first = uint32_t(vertices.size()), count = uint32_t(mesh.vertices.size());
    bool hasUvs = mesh.uvs.size() == count, hasColors = mesh.colors.size() == count;
    bool isWhite = color.r == 1 && color.g == 1 && color.b == 1 && color.a == 1;
    Color32 plain = color;
    for (uint32_t i = 0; i < count; i++) {
        Color32 tint = !hasColors ? plain : isWhite ? mesh.colors[i] : Color32(mesh.colors[i] * color);
        vertices.push_back({place.Point(mesh.vertices[i]), hasUvs ? mesh.uvs[i] : Vector2{}, tint});
    }
    for (size_t i = 0; i + 2 < mesh.triangles.size(); i += 3) {
        const uint32_t* corner = &mesh.triangles[i];
        if (corner[0] >= count || corner[1] >= count || corner[2] >= count) continue;
        triangles.insert(triangles.end(), {first + corner[0], first + corner[1], first + corner[2]});
    }
}

void Painter::Flush() {
    if (vertices.empty()) return;
    if (Use(look, turn->toScreen, Color::White)) {
        BindGathered();
        glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(vertices.size() * sizeof(Vertex)), vertices.data(),
                     GL_STREAM_DRAW);
        glBufferData(GL_ELEMENT_ARRAY_BUFFER, GLsizeiptr(triangles.size() * sizeof(uint32_t)),
                     triangles.data(), GL_STREAM_DRAW);
        glDrawElements(GL_TRIANGLES, GLsizei(triangles.size()), GL_UNSIGNED_INT, nullptr);
    }
    vertices.clear();
    triangles.clear();
}

void Painter::DrawOntoStencil(bool on) {
    Flush();
    ontoStencil = on;
    glColorMask(!on, !on, !on, !on);
    glStencilOp(GL_KEEP, GL_KEEP, on ? GL_REPLACE : GL_KEEP);
    if (on)
        glEnable(GL_SAMPLE_ALPHA_TO_COVERAGE);
    else
        glDisable(GL_SAMPLE_ALPHA_TO_COVERAGE);
}

void Painter::BindGathered() {
    bool isNew = !array.Lives();
    if (isNew) {
        array.device = buffer.device = indices.device = Device::Current();
        glGenVertexArrays(1, &array.name);
        glGenBuffers(1, &buffer.name);
        glGenBuffers(1, &indices.name);
    }
    glBindVertexArray(array.name);
    glBindBuffer(GL_ARRAY_BUFFER, buffer.name);
    if (!isNew) return;
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, indices.name);
    auto point = [](GLuint slot, GLint size, GLenum type, size_t offset) {
        glEnableVertexAttribArray(slot);
        glVertexAttribPointer(slot, size, type, type == GL_UNSIGNED_BYTE, sizeof(Vertex),
                              reinterpret_cast<void*>(offset));
    };
    point(0, 3, GL_FLOAT, offsetof(Vertex, position));
    point(1, 2, GL_FLOAT, offsetof(Vertex, uv));
    point(2, 4, GL_UNSIGNED_BYTE, offsetof(Vertex, color));
}

// Gives false when the shader cannot be used.
bool Painter::Use(const Material& material, const Matrix& toScreen, Color color) {
    auto& shader = material.shader->OnGraphicsSide();
    if (!shader.program.name) return false;
    glUseProgram(shader.program.name);
    glUniformMatrix4fv(shader.toScreen, 1, GL_FALSE, toScreen.m);
    glUniform4f(shader.color, color.r, color.g, color.b, color.a);
    for (auto& uniform : shader.uniforms) {
        if (uniform.unit >= 0) {
            glActiveTexture(GLenum(GL_TEXTURE0 + uniform.unit));
            auto texture = material.GetTexture(uniform.name);
            (texture ? *texture : white).OnGraphicsSide();
        } else if (uniform.type == GL_FLOAT) {
            glUniform1f(uniform.place, material.GetNumber(uniform.name));
        } else if (uniform.type == GL_FLOAT_VEC4) {
            Color value = material.GetColor(uniform.name);
            glUniform4f(uniform.place, value.r, value.g, value.b, value.a);
        }
    }

    glVertexAttrib4f(2, 1, 1, 1, 1);  // for meshes without colours
    glDisable(GL_CULL_FACE);
    // Tests cost much where the driver draws without a graphics chip, so only those that matter are made.
    auto set = [](GLenum what, bool on) { on ? glEnable(what) : glDisable(what); };
    turn->hasSolids |= shader.solid;
    set(GL_DEPTH_TEST, turn->hasSolids);
    glDepthFunc(GL_LEQUAL);
    glDepthMask(shader.solid);
    set(GL_BLEND, !shader.solid);
    glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    set(GL_STENCIL_TEST, material.masking != Masking::None || ontoStencil);
    constexpr GLenum TESTS[] = {GL_ALWAYS, GL_EQUAL, GL_NOTEQUAL};
    glStencilFunc(TESTS[int(material.masking)], 1, 0xff);
    return true;
}
