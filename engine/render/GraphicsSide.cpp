/*
 * Uploads pixels, vertex lists and shader sources to OpenGL, and deletes the names again when
 * their owners go. Each kind is brought over on use: Texture::OnGraphicsSide, Mesh::Snapshot::Bind
 * and Shader::OnGraphicsSide check whether what they hold belongs to the current context, and make
 * it anew if not. CatchUp can prepare a Texture earlier, by unpacking it on a worker thread for
 * OnGraphicsSide to fetch. Meshes go by way of TakeSnapshot, whose numbers tell Bind whether the
 * buffers are up to date.
 */
#include "engine/render/GraphicsSide.h"

#include <algorithm>

#include "engine/core/Log.h"
#include "engine/core/Loop.h"
#include "engine/core/SameBytes.h"
#include "engine/core/Workers.h"

// How pictures, meshes and shaders get to the graphics side and leave it.

Texture::Graphics::~Graphics() {
    // A name from a context that is gone must not be deleted, as the same number may belong to
    // something else in the new one.
    if (texture.Lives()) glDeleteTextures(1, &texture.name);
    if (!frame.Lives()) return;
    for (GLuint name : {frame.name, multisampled.name}) glDeleteFramebuffers(1, &name);
    for (GLuint name : {color.name, depth.name}) glDeleteRenderbuffers(1, &name);
}

MeshBuffers::~MeshBuffers() {
    if (!array.Lives()) return;
    glDeleteVertexArrays(1, &array.name);
    glDeleteBuffers(1, &buffer.name);
    glDeleteBuffers(1, &indices.name);
}

Shader::Graphics::~Graphics() {
    if (program.Lives()) glDeleteProgram(program.name);
}

// Colours go over multiplied by their alpha: neighbours then mix without a dark seam, and what was drawn
// into a picture can be drawn again as it is.
static std::vector<Color32> Multiplied(const std::vector<Color32>& pixels, int stride, int x, int y, int w,
                                       int h) {
    std::vector<Color32> result(size_t(w) * h);
    auto* to = result.data();
    for (int row = y; row < y + h; row++) {
        const Color32* from = &pixels[size_t(row) * stride + x];
        for (int i = 0; i < w; i++, from++, to++) {
            unsigned a = from->a;
            // Adding 127 rounds to the nearest: 200 at an alpha of 128 gives 25727 / 255, which is
            // 100.
            auto part = [a](unsigned c) { return uint8_t((c * a + 127) / 255); };
            *to = {part(from->r), part(from->g), part(from->b), uint8_t(a)};
        }
    }
    return result;
}

// Halves them also where a side is odd or 1, as the graphics side wants it.
static std::vector<Color32> Halved(const std::vector<Color32>& pixels, int width, int height) {
    int halfWidth = std::max(width / 2, 1), halfHeight = std::max(height / 2, 1);
    // Steps to the neighbours to the right and in the next row. Where a side is 1 the step is 0,
    // so the same pixel counts twice instead of one beyond the end. At an odd width the last
    // column is left out: 5 pixels give 2, from the pairs 0, 1 and 2, 3.
    size_t right = width > 1, up = height > 1 ? size_t(width) : 0;
    std::vector<Color32> half(size_t(halfWidth) * halfHeight);
    auto* to = half.data();
    for (int y = 0; y < halfHeight; y++) {
        const Color32* from = &pixels[size_t(y) * 2 * width];
        for (int x = 0; x < halfWidth; x++, from += 2, to++) {
            auto mean = [&](auto part) {
                return uint8_t(
                    (from[0].*part + from[right].*part + from[up].*part + from[up + right].*part + 2) / 4);
            };
            *to = {mean(&Color32::r), mean(&Color32::g), mean(&Color32::b), mean(&Color32::a)};
        }
    }
    return half;
}

// Expects the full size in sizes already, and makes each copy from the one before it, down to a
// single pixel: 8 by 2 is followed by 4 by 1, 2 by 1 and 1 by 1.
static void AddSmallerCopies(Texture::Graphics::Sizes& sizes, int width, int height) {
    for (; width > 1 || height > 1; width = std::max(width / 2, 1), height = std::max(height / 2, 1))
        sizes.push_back(Halved(sizes.back(), width, height));
}

namespace {
// Pictures that are seen for the first time are unpacked beside each other, as when a book is opened.
struct Unpackers {
    // Half the processor's threads, but from 1 to 4: 8 threads give 4, and an unknown number,
    // which is reported as 0, gives 1.
    Workers workers{std::clamp(std::thread::hardware_concurrency() / 2, 1u, 4u)};
};
}  // namespace

// Starts the unpacking of a picture that has not been on the graphics side yet, without waiting
// for it. The edition it returns differs once the contents or the sampling have changed, and
// Device::Present compares it with the one on the window.
Texture::Edition Texture::CatchUp() {
    if (packed && !packed->isOpen && !graphics) {
        graphics = std::make_shared<Graphics>();
        // The job gets copies of all that it needs, so it does not read the Texture from another
        // thread.
        graphics->coming = Loop::Get().Part<Unpackers>().workers.Promise(
            [packed = packed, width = width, height = height, isSmooth = filtering == Filtering::Smooth] {
                Graphics::Sizes sizes{packed->Read()};
                if (sizes[0].empty()) return sizes;
                sizes[0] = Multiplied(sizes[0], width, 0, 0, width, height);
                if (isSmooth) AddSmallerCopies(sizes, width, height);
                return sizes;
            });
    }
    return {changes, filtering, repeats};
}

// Works on whichever texture is bound, so the right one must be bound before.
static void SetSampling(Texture::Graphics& graphics, Filtering filtering, bool repeats) {
    graphics.filtering = filtering;
    graphics.repeats = repeats;
    GLint filter = filtering == Filtering::Nearest ? GL_NEAREST : GL_LINEAR;
    GLint edge = repeats ? GL_REPEAT : GL_CLAMP_TO_EDGE;
    // Mixing two sizes costs twice as much without a graphics chip.
    GLint smooth = Device::Get().hasGraphicsChip ? GL_LINEAR_MIPMAP_LINEAR : GL_LINEAR_MIPMAP_NEAREST;
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, filtering == Filtering::Smooth ? smooth : filter);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, filter);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, edge);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, edge);
}

// Leaves the texture bound to the active unit.
Texture::Graphics& Texture::OnGraphicsSide() const {
    Device::Get();
    bool isNew = !graphics || !graphics->texture.Lives();
    std::shared_future<Graphics::Sizes> coming;
    if (isNew) {
        // Saved before graphics is replaced, or the worker's result would be lost with the old
        // one.
        if (graphics) coming = std::move(graphics->coming);
        graphics = std::make_shared<Graphics>();
        graphics->texture.device = Device::Current();
        glGenTextures(1, &graphics->texture.name);
    }
    glBindTexture(GL_TEXTURE_2D, graphics->texture.name);
    bool shrinks = false;  // the smaller copies are out of date
    // Copies may be missing when the filtering has just become Smooth, so a change of sampling has
    // them made as well.
    if (isNew || graphics->filtering != filtering || graphics->repeats != repeats) {
        SetSampling(*graphics, filtering, repeats);
        shrinks = true;
    }
    if (isNew) {
        auto whole = [this](const std::vector<Color32>& own) {
            return own.empty() ? own : Multiplied(own, width, 0, 0, width, height);
        };
        bool isReady = packed && coming.valid();  // else somebody has painted into it since
        Graphics::Sizes made;
        if (!isReady) made.push_back(packed && !packed->isOpen ? whole(packed->Read()) : whole(pixels));
        // Waits here if the worker has not finished.
        const Graphics::Sizes& sizes = isReady ? coming.get() : made;
        // One level for each size that is there. An empty list still reserves the room, with
        // undefined contents, as for a picture that is to be drawn into.
        for (size_t i = 0; i < sizes.size(); i++)
            glTexImage2D(GL_TEXTURE_2D, GLint(i), GL_RGBA8, std::max(width >> i, 1), std::max(height >> i, 1),
                         0, GL_RGBA, GL_UNSIGNED_BYTE, sizes[i].empty() ? nullptr : sizes[i].data());
        // The worker has made the smaller copies itself if there is more than one size; otherwise
        // OpenGL makes them below.
        shrinks = sizes.size() == 1;
        // Assigning an empty list gives the memory back, where clear would keep it.
        if (isOnlyShown) pixels = std::vector<Color32>();
    } else if (changedLeft < changedRight && !pixels.empty()) {
        int w = changedRight - changedLeft, h = changedTop - changedBottom;
        auto part = Multiplied(pixels, width, changedLeft, changedBottom, w, h);
        glTexSubImage2D(GL_TEXTURE_2D, 0, changedLeft, changedBottom, w, h, GL_RGBA, GL_UNSIGNED_BYTE,
                        part.data());
    }
    changedLeft = changedRight = changedBottom = changedTop = 0;
    // Drawing into the picture reaches its full size only, so the smaller copies must follow. The
    // flag is taken down here, to do this once for each painting.
    shrinks |= std::exchange(graphics->wasPainted, false);
    if (shrinks && filtering == Filtering::Smooth) glGenerateMipmap(GL_TEXTURE_2D);
    return *graphics;
}

void Texture::LeaveGraphicsSide() { graphics = nullptr; }

// Gives back the same snapshot while the lists hold the same bytes, even if they were written
// again in between. Its number then stays too, and Bind has nothing to upload.
std::shared_ptr<const Mesh::Snapshot> Mesh::TakeSnapshot() const {
    if (!changed) return snapshot;
    changed = false;
    if (snapshot && SameBytes(vertices, snapshot->vertices) && SameBytes(uvs, snapshot->uvs) &&
        SameBytes(colors, snapshot->colors) && SameBytes(triangles, snapshot->triangles))
        return snapshot;
    // Numbers begin at 1, which leaves 0 in holds to mean that the buffers hold nothing.
    static uint64_t taken = 0;
    // Successive snapshots of a mesh share one set of buffers, so a change refills them instead of
    // making new names.
    auto buffers = snapshot ? snapshot->buffers : std::make_shared<MeshBuffers>();
    snapshot = std::make_shared<Snapshot>(Snapshot{vertices, uvs, colors, triangles, ++taken, buffers});
    return snapshot;
}

// Leaves the vertex array bound and returns how many indices to draw, 0 for a mesh that cannot be
// drawn.
GLsizei Mesh::Snapshot::Bind() const {
    if (!buffers->array.Lives()) {
        buffers->array.device = Device::Current();
        glGenVertexArrays(1, &buffers->array.name);
        glGenBuffers(1, &buffers->buffer.name);
        glGenBuffers(1, &buffers->indices.name);
        buffers->holds = 0;
    }
    glBindVertexArray(buffers->array.name);
    // As the buffers are shared, binding an older snapshot after a newer one uploads its lists
    // again.
    if (buffers->holds == number) return buffers->count;
    // Noted before the check below, so that a faulty mesh is reported once and not at each further
    // Bind of the same snapshot.
    buffers->holds = number;

    uint32_t highest = 0;
    for (uint32_t index : triangles) highest = std::max(highest, index);
    if (highest >= vertices.size()) {
        LOG_ERROR("A mesh has {0} vertices, but a triangle at {1}", vertices.size(), highest);
        buffers->count = 0;
        return 0;
    }
    // Whole triangles only: 7 indices count as 6.
    buffers->count = GLsizei(triangles.size() / 3 * 3);

    // One list after the other, just as they lie in memory.
    bool hasUvs = uvs.size() == vertices.size();
    // Colours or uvs that do not match the vertices in number are left out altogether.
    bool hasColors = colors.size() == vertices.size();
    // Four vertices with uvs and colours take 48, 32 and 16 bytes, so the uvs start at 48 and the
    // colours at 80.
    size_t places = vertices.size() * sizeof(Vector3), pictures = hasUvs ? uvs.size() * sizeof(Vector2) : 0;
    size_t tints = hasColors ? colors.size() * sizeof(Color32) : 0;
    glBindBuffer(GL_ARRAY_BUFFER, buffers->buffer.name);
    // Fresh room each time, so that the driver need not wait for draws that still use the old
    // contents.
    glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(places + pictures + tints), nullptr, GL_STREAM_DRAW);
    glBufferSubData(GL_ARRAY_BUFFER, 0, GLsizeiptr(places), vertices.data());
    if (pictures) glBufferSubData(GL_ARRAY_BUFFER, GLintptr(places), GLsizeiptr(pictures), uvs.data());
    if (tints)
        glBufferSubData(GL_ARRAY_BUFFER, GLintptr(places + pictures), GLsizeiptr(tints), colors.data());
    // The vertex array remembers this binding, so it must be bound already, as it is above.
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, buffers->indices.name);
    glBufferData(GL_ELEMENT_ARRAY_BUFFER, GLsizeiptr(triangles.size() * sizeof(uint32_t)), triangles.data(),
                 GL_STREAM_DRAW);

    auto point = [](GLuint slot, bool there, GLint size, GLenum type, bool toOne, size_t offset) {
        // The vertex array still has the slots of the snapshot before, so one that is no longer
        // filled must be turned off.
        if (!there) return glDisableVertexAttribArray(slot);
        glEnableVertexAttribArray(slot);
        glVertexAttribPointer(slot, size, type, toOne, 0, reinterpret_cast<void*>(offset));
    };
    point(0, true, 3, GL_FLOAT, false, 0);
    point(1, hasUvs, 2, GL_FLOAT, false, places);
    // Bytes from 0 to 255 reach the shader as 0 to 1.
    point(2, hasColors, 4, GL_UNSIGNED_BYTE, true, places + pictures);
    return buffers->count;
}

// Has to come first in the assembled source, since nothing but blanks and comments may stand
// before the version.
static const char* const BOTH = R"(#version 300 es
precision highp float;
precision highp int;
)";
// The locations match the slots that Bind fills. PASS becomes out here and in for the fragments,
// so one declaration serves both parts. Tint multiplies by alpha, as the pixels of textures are.
static const char* const VERTEX = R"(#define VERTEX
#define PASS out
layout(location = 0) in vec3 position;
layout(location = 1) in vec2 uv;
layout(location = 2) in vec4 color;
uniform mat4 _ToScreen, _ToWorld;
uniform vec2 _TextureOffset;
uniform vec4 _Color;
uniform float _Rows;
vec4 Place() { return _ToScreen * vec4(position, 1.0); }
vec3 InWorld() { return (_ToWorld * vec4(position, 1.0)).xyz; }
vec2 Uv() { return uv + _TextureOffset; }
vec4 Tint() { vec4 tint = color * _Color; return vec4(tint.rgb * tint.a, tint.a); }
)";
static const char* const FRAGMENT = R"(#define PASS in
out vec4 result;
)";
// The vertices' part of most pictures, for a shader without one of its own.
static const char* const PICTURE = R"(PASS vec4 tint;
PASS vec2 place;
#ifdef VERTEX
void main() {
    gl_Position = Place();
    tint = Tint();
    place = Uv();
}
#else
uniform sampler2D _MainTex;
#endif
)";

static GLuint Compile(const Shader& shader, GLenum kind) {
    bool forVertices = kind == GL_VERTEX_SHADER;
    bool hasBoth = shader.source.find("#ifdef VERTEX") != shader.source.npos;
    const char* parts[] = {BOTH, forVertices ? VERTEX : FRAGMENT, hasBoth ? "" : PICTURE, "#line 1\n",
                           forVertices && !hasBoth ? "" : shader.source.c_str()};
    GLuint part = glCreateShader(kind);
    glShaderSource(part, GLsizei(std::size(parts)), parts, nullptr);
    glCompileShader(part);
    GLint good = 0;
    glGetShaderiv(part, GL_COMPILE_STATUS, &good);
    if (good) return part;
    char text[2000] = "";
    glGetShaderInfoLog(part, sizeof text, nullptr, text);
    LOG_ERROR("The shader {0} cannot be used: {1}", shader.path, text);
    glDeleteShader(part);
    return 0;
}

static void Link(const Shader& shader, Shader::Graphics& graphics) {
    GLuint vertex = Compile(shader, GL_VERTEX_SHADER), fragment = Compile(shader, GL_FRAGMENT_SHADER);
    if (vertex && fragment) {
        glAttachShader(graphics.program.name, vertex);
        glAttachShader(graphics.program.name, fragment);
        glLinkProgram(graphics.program.name);
    }
    // An attached part lives on until its program lets go of it, and a 0 is ignored.
    glDeleteShader(vertex);
    glDeleteShader(fragment);
    GLint good = 0, count = 0;
    glGetProgramiv(graphics.program.name, GL_LINK_STATUS, &good);
    if (!good) {
        // If a part is missing, Compile has reported it already.
        if (vertex && fragment) LOG_ERROR("The two parts of the shader {0} do not fit together", shader.path);
        glDeleteProgram(graphics.program.name);
        graphics.program.name = 0;
        return;
    }
    // glUniform1i below sets values in the program in use, so this must come first.
    glUseProgram(graphics.program.name);
    glGetProgramiv(graphics.program.name, GL_ACTIVE_UNIFORMS, &count);
    // Each sampler gets a texture unit of its own, in the order they are listed: the first 0, the
    // next 1. The unit is set once here and stays with the program.
    int units = 0;
    for (GLint i = 0; i < count; i++) {
        char name[200];
        GLint size;
        GLenum type;
        glGetActiveUniform(graphics.program.name, GLuint(i), sizeof name, nullptr, &size, &type, name);
        GLint place = glGetUniformLocation(graphics.program.name, name);
        if (std::string_view(name) == "_ToScreen")
            graphics.toScreen = place;
        else if (std::string_view(name) == "_ToWorld")
            graphics.toWorld = place;
        else if (std::string_view(name) == "_TextureOffset")
            graphics.textureOffset = place;
        else if (std::string_view(name) == "_Color")
            graphics.color = place;
        else if (std::string_view(name) == "_Rows")
            graphics.rows = place;
        else
            graphics.uniforms.push_back({name, place, type, type == GL_SAMPLER_2D ? units++ : -1});
        if (type == GL_SAMPLER_2D) glUniform1i(place, units - 1);
    }
}

Shader::Graphics& Shader::OnGraphicsSide() {
    Device::Get();
    // Compares the device alone and not Lives, as a program that failed has the name 0. It is thus
    // not compiled and reported anew on each use, but only in another context.
    if (graphics && graphics->program.device == Device::Current()) return *graphics;
    graphics = std::make_shared<Graphics>();
    graphics->program = {glCreateProgram(), Device::Current()};
    graphics->solid = isSolid;
    graphics->oneSided = source.find("#pragma oneSided") != source.npos;
    graphics->inFront = source.find("#pragma inFront") != source.npos;
    Link(*this, *graphics);
    return *graphics;
}
