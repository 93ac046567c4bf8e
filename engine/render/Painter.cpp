/*
 * Carries out a written pass with OpenGL calls on a target. Paint binds and clears the target,
 * sends the gathered vertices and corners in one go, and then draws the calls in their order,
 * setting uniforms and state afresh for each. Just before the first call that can be covered, the
 * covers go into the stencil, so that calls of lower tiers fail the stencil test beneath them.
 * Colours are premultiplied by alpha throughout, in the clear as in the blending.
 */
#include "engine/render/Painter.h"

#include <cstddef>
#include <span>

#include "engine/core/Loop.h"

Painter& Painter::Get() { return Loop::Get().Part<Painter>(); }

// The stencil's lowest bit is for sprite masks; the others hold the tier of the foremost cover.
static constexpr GLuint MASK_BIT = 1, TIER_BITS = 0xfe;

// Clearing and testing cost much without a graphics chip, so only what matters is done.
static bool NeedsDepth(const RenderPass& pass) {
    // Depth and stencil share one buffer, so a pass that only masks needs it as much as one with
    // solid shaders or covers.
    return !pass.covers.empty() || std::ranges::any_of(pass.calls, [](auto& call) {
        return call.look.shader->OnGraphicsSide().solid || call.look.masking != Masking::None;
    });
}

static void ClearFor(const RenderPass& pass, bool goesOn, bool hasDepth) {
    Color back = pass.background.value_or(Color::Clear);
    glClearColor(back.r * back.a, back.g * back.a, back.b * back.a, back.a);
    // glClear obeys the write masks, and the last call drawn may have left them shut.
    glColorMask(GL_TRUE, GL_TRUE, GL_TRUE, GL_TRUE);
    glDepthMask(GL_TRUE);
    glStencilMask(MASK_BIT | TIER_BITS);
    // A pass that goes on from its middle keeps the colours already there, but starts with fresh
    // depth and stencil. The calls before that point must therefore have left nothing in either.
    glClear((pass.background && !goesOn ? GL_COLOR_BUFFER_BIT : 0) |
            (hasDepth ? GL_DEPTH_BUFFER_BIT | GL_STENCIL_BUFFER_BIT : 0));
}

static void SetMixing(const RenderPass::Look& look, const Shader::Graphics& shader, bool afterSolids,
                      bool afterCovers) {
    auto set = [](GLenum what, bool on) { on ? glEnable(what) : glDisable(what); };
    set(GL_DEPTH_TEST, afterSolids && !shader.inFront);
    // Equal depth passes, so the same surface can be drawn again over itself.
    glDepthFunc(GL_LEQUAL);
    glDepthMask(shader.solid);
    glFrontFace(GL_CW);
    set(GL_CULL_FACE, shader.oneSided);
    set(GL_BLEND, !shader.solid);
    glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);

    constexpr GLenum TESTS[] = {GL_ALWAYS, GL_EQUAL, GL_NOTEQUAL};
    // A shape for masks leaves only its bit in the stencil. Its alpha becomes sample coverage,
    // which lets see-through parts of a multisampled shape leave samples unmarked.
    bool shows = !look.ontoStencil;
    glColorMask(shows, shows, shows, shows);
    set(GL_SAMPLE_ALPHA_TO_COVERAGE, look.ontoStencil);
    // TierOf gives NEVER_COVERED to whatever is masked or drawn onto the stencil, so one call
    // never needs both the tier test and the mask test.
    bool isCovered = afterCovers && !shader.inFront && look.tier != RenderPass::NEVER_COVERED;
    set(GL_STENCIL_TEST, isCovered || look.masking != Masking::None || look.ontoStencil);
    glStencilMask(look.ontoStencil ? MASK_BIT : 0);
    glStencilOp(GL_KEEP, GL_KEEP, look.ontoStencil ? GL_REPLACE : GL_KEEP);
    // Passes where the call's tier is at least the one stored. Tier 1 compares as 2 and fails
    // where a cover of tier 2 left 4; the prop that brought that cover compares 4 with 4 and is
    // drawn. The last tier, 127, becomes 254 and just fits the bits.
    if (isCovered)
        glStencilFunc(GL_GEQUAL, look.tier << 1, TIER_BITS);
    else
        glStencilFunc(TESTS[int(look.masking)], MASK_BIT, MASK_BIT);
}

static void DrawCorners(size_t first, size_t count) {
    // With an index buffer bound, the pointer argument is an offset in bytes: corner 6 begins at
    // byte 24.
    glDrawElements(GL_TRIANGLES, GLsizei(count), GL_UNSIGNED_INT,
                   reinterpret_cast<void*>(first * sizeof(uint32_t)));
}

// Without a graphics chip the driver sorts triangles on this thread, while its own wait to be told.
static void BeginOnWhatIsThere() {
    if (!Device::Get().hasGraphicsChip) glFlush();
}

void Painter::Paint(const RenderPass& pass, const RenderTexture& target, size_t firstCall, size_t endCall) {
    bool hasDepth = NeedsDepth(pass);
    target.Bind(hasDepth);
    rows = target.Height();
    ClearFor(pass, firstCall > 0, hasDepth);
    SendGathered(pass);
    bool afterSolids = false, afterCovers = false, lastWasSolid = false;
    // The range must lie within the calls, for subspan does not check it.
    for (auto& call : std::span(pass.calls).subspan(firstCall, endCall - firstCall)) {
        auto& shader = call.look.shader->OnGraphicsSide();
        if (!shader.program.name) continue;
        // What can't be covered comes first and may leave depth behind, which the covers are then
        // tested against. Painted any earlier, they would also mark places where a nearer solid
        // hides them.
        if (!afterCovers && !pass.covers.empty() && call.look.tier != RenderPass::NEVER_COVERED) {
            BeginOnWhatIsThere();
            PaintCovers(pass);
            afterCovers = true;
        }
        if (lastWasSolid && !shader.solid) BeginOnWhatIsThere();
        lastWasSolid = shader.solid;
        // Has to be set before SetMixing: while the depth test is disabled OpenGL writes no depth
        // either, so the first solid call already needs it on.
        afterSolids |= shader.solid;
        SetValues(shader, pass, call);
        SetMixing(call.look, shader, afterSolids, afterCovers);
        if (call.mesh) {
            glDrawElements(GL_TRIANGLES, call.mesh->Bind(), GL_UNSIGNED_INT, nullptr);
            continue;
        }
        glBindVertexArray(array.name);
        DrawCorners(call.first, call.count);
    }
    // A shape for masks may have been the last call. With the colour mask still shut, the clearing
    // of a newly made frame would do nothing.
    glColorMask(GL_TRUE, GL_TRUE, GL_TRUE, GL_TRUE);
}

// Only into the stencil, and only where their meshes will pass the depth test too.
void Painter::PaintCovers(const RenderPass& pass) {
    glEnable(GL_DEPTH_TEST);
    glDepthFunc(GL_LESS);
    // The covers leave no depth, or their own meshes would have to compete with them.
    glDepthMask(GL_FALSE);
    glDisable(GL_BLEND);
    glDisable(GL_CULL_FACE);
    glDisable(GL_SAMPLE_ALPHA_TO_COVERAGE);
    glColorMask(GL_FALSE, GL_FALSE, GL_FALSE, GL_FALSE);
    glEnable(GL_STENCIL_TEST);
    glStencilMask(TIER_BITS);
    glStencilOp(GL_KEEP, GL_KEEP, GL_REPLACE);
    glBindVertexArray(array.name);
    for (auto& cover : pass.covers) {
        auto& shader = cover.look.shader->OnGraphicsSide();
        if (!shader.program.name || cover.look.tier == RenderPass::NEVER_COVERED) continue;
        SetValues(shader, pass, cover);
        // Replaces whatever tier is there. Tiers only rise in the order covers are added, so a
        // later cover never lowers the mark of an earlier one.
        glStencilFunc(GL_ALWAYS, cover.look.tier << 1, TIER_BITS);
        // The corners of covers lie behind all the shown ones in the same index buffer, as
        // SendGathered puts them.
        DrawCorners(pass.triangles.size() + cover.first, cover.count);
    }
}

void Painter::SendGathered(const RenderPass& pass) {
    using Vertex = RenderPass::Vertex;
    // The names belong to one device, so they are made again once that device is gone.
    if (!array.Lives()) {
        array.device = buffer.device = indices.device = Device::Current();
        glGenVertexArrays(1, &array.name);
        glGenBuffers(1, &buffer.name);
        glGenBuffers(1, &indices.name);
    }
    // The array remembers the index buffer and the attribute layout, so it has to be bound before
    // either is set.
    glBindVertexArray(array.name);
    glBindBuffer(GL_ARRAY_BUFFER, buffer.name);
    glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(pass.vertices.size() * sizeof(Vertex)), pass.vertices.data(),
                 GL_STREAM_DRAW);
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, indices.name);
    auto shown = GLsizeiptr(pass.triangles.size() * sizeof(uint32_t));
    auto covering = GLsizeiptr(pass.coverTriangles.size() * sizeof(uint32_t));
    // Takes memory for both lists at once, and then fills it in two parts.
    glBufferData(GL_ELEMENT_ARRAY_BUFFER, shown + covering, nullptr, GL_STREAM_DRAW);
    glBufferSubData(GL_ELEMENT_ARRAY_BUFFER, 0, shown, pass.triangles.data());
    glBufferSubData(GL_ELEMENT_ARRAY_BUFFER, shown, covering, pass.coverTriangles.data());
    auto point = [](GLuint slot, GLint size, GLenum type, size_t offset) {
        glEnableVertexAttribArray(slot);
        // Bytes are normalised, so that 255 reaches the shader as 1.
        glVertexAttribPointer(slot, size, type, type == GL_UNSIGNED_BYTE, sizeof(Vertex),
                              reinterpret_cast<void*>(offset));
    };
    point(0, 3, GL_FLOAT, offsetof(Vertex, position));
    point(1, 2, GL_FLOAT, offsetof(Vertex, uv));
    point(2, 4, GL_UNSIGNED_BYTE, offsetof(Vertex, color));
}

void Painter::SetValues(const Shader::Graphics& shader, const RenderPass& pass,
                        const RenderPass::Call& call) {
    const RenderPass::Look& look = call.look;
    glUseProgram(shader.program.name);
    glUniformMatrix4fv(shader.toScreen, 1, GL_FALSE, (pass.toScreen * call.place).m);
    glUniformMatrix4fv(shader.toWorld, 1, GL_FALSE, call.place.m);
    glUniform4f(shader.color, call.color.r, call.color.g, call.color.b, call.color.a);
    glUniform2f(shader.textureOffset, look.textureOffset.x, look.textureOffset.y);
    glUniform1f(shader.rows, float(rows));
    // OpenGL uses this constant wherever the bound array has slot 2 switched off.
    glVertexAttrib4f(2, 1, 1, 1, 1);  // for meshes without colours

    // The material's own value holds over the shared one.
    auto find = [&]<class T>(std::map<std::string, T> ShaderValues::*list, const std::string& name, T usual) {
        for (const ShaderValues* values : {look.values.get(), pass.shared.get()}) {
            if (!values) continue;
            if (auto found = (values->*list).find(name); found != (values->*list).end()) return found->second;
        }
        return usual;
    };
    for (auto& [name, place, type, unit] : shader.uniforms) {
        if (type == GL_SAMPLER_2D) {
            glActiveTexture(GLenum(GL_TEXTURE0 + unit));
            // The main texture comes from the look alone, since a sprite brings its own. A sampler
            // that finds no texture gets plain white, which leaves a product unchanged.
            auto texture = name == "_MainTex" ? look.texture : find(&ShaderValues::textures, name, {});
            (texture ? *texture : white).OnGraphicsSide();
        } else if (type == GL_FLOAT) {
            glUniform1f(place, find(&ShaderValues::numbers, name, name == "_Time" ? pass.time : 0.0f));
        } else if (type == GL_FLOAT_VEC4) {
            Color value = find(&ShaderValues::colors, name, Color::White);
            glUniform4f(place, value.r, value.g, value.b, value.a);
        }
    }
}
