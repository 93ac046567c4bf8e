/*
 * Paints a written pass, or a range of its calls, onto a target. The vertex array, its two buffers
 * and the white texture are kept between passes, while each Paint sends new contents and sets the
 * rows that SetValues hands on.
 */
#pragma once

#include "engine/render/GraphicsSide.h"
#include "engine/render/RenderPass.h"

// Tells the graphics side what a pass has written down.
class Painter {
public:
    static Painter& Get();

    void Paint(const RenderPass& pass, const RenderTexture& target) {
        Paint(pass, target, 0, pass.calls.size());
    }
    void Paint(const RenderPass& pass, const RenderTexture& target, size_t firstCall, size_t endCall);

private:
    void PaintCovers(const RenderPass& pass);
    void SendGathered(const RenderPass& pass);
    void SetValues(const Shader::Graphics& shader, const RenderPass& pass, const RenderPass::Call& call);

    int rows = 0;  // of the target
    GlName array, buffer, indices;
    Texture white{1, 1, {255, 255, 255}};
};
