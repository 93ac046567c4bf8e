/*
 * Gathers passes for a picture and paints them only when it is wanted, and only if they differ
 * from the last ones painted. Add queues a pass, Paint compares the queue with what was painted,
 * and PaintAgain hands it to Painter. Without a graphics chip, Still watches for a beginning that
 * stays the same over several frames, which is then copied from a picture of its own instead of
 * being painted. Frames are made at first use, and again once their device is gone.
 */
#include "engine/data/Json.h"
#include "engine/render/Device.h"
#include "engine/render/Painter.h"
#include "engine/render/Texture.h"

static const ResourceLoader<RenderTexture> TARGETS(
    ".target", [](const std::string& bytes, const std::string&) -> std::shared_ptr<RenderTexture> {
        Json file = Json::Parse(bytes).value_or(Json());
        auto width = file["width"].AsInteger(), height = file["height"].AsInteger();
        auto good = [](int64_t side) { return side > 0 && side <= Texture::LARGEST_SIDE; };
        if (!good(width) || !good(height)) return nullptr;
        auto target = std::make_shared<RenderTexture>(int(width), int(height));
        target->filtering = Filtering::Smooth;  // scenes show it in another size than its own
        return target;
    });

// Without a graphics chip every pixel costs the processor's time, so what stands still below the first thing
// that moves is painted once: a title's sky, or the level under an open menu.
struct RenderTexture::Still {
    struct Extent {
        size_t passes = 0, calls = 0;  // whole passes, and then the first calls of the next one
        // Compares the passes first and then the calls, so one whole pass counts for more than
        // fifty calls of the first.
        auto operator<=>(const Extent&) const = default;
    };
    std::shared_ptr<RenderTexture> picture;
    Extent shown, since;  // by the picture; for the last few frames
    int frames = 0;

    static Extent Common(const std::vector<RenderPass>& a, const std::vector<RenderPass>& b) {
        Extent extent;
        size_t most = std::min(a.size(), b.size());
        while (extent.passes < most && a[extent.passes] == b[extent.passes]) extent.passes++;
        if (extent.passes < most) extent.calls = a[extent.passes].CallsAsIn(b[extent.passes]);
        return extent;
    }
    void Watch(const std::vector<RenderPass>& before, const std::vector<RenderPass>& now);
};

void RenderTexture::Still::Watch(const std::vector<RenderPass>& before, const std::vector<RenderPass>& now) {
    constexpr int LONG_ENOUGH = 10;
    Extent common = Common(now, before);
    // Something inside the still picture has moved, so the picture is dropped and the count starts
    // over.
    if (common < shown) *this = {};
    // Keeps the least that was common in any of these frames: 40, 25 and 40 calls in the same pass
    // leave 25.
    since = frames++ ? std::min(since, common) : common;
    if (frames < LONG_ENOUGH) return;
    frames = 0;
    if (since <= shown) return;
    shown = since;
    // PaintAgain makes the larger picture when it finds none.
    picture = nullptr;
}

RenderTexture::RenderTexture(int width, int height, Surface surface)
    : Texture(width, height, OnlyOnGraphicsSide()), surface(surface) {
    filtering = Filtering::Linear;
}

RenderTexture::~RenderTexture() = default;

void RenderTexture::Add(RenderPass pass) {
    constexpr size_t MOST_WAITING = 16;  // they pile up where no camera clears
    // A background covers everything, so what waits below it would never be seen.
    if (pass.background) waiting.clear();
    if (waiting.size() == MOST_WAITING) Paint();
    // OpenGL leaves it undefined what is read when a picture is painted from itself.
    std::erase_if(pass.calls, [this](auto& call) { return call.look.texture.get() == this; });
    waiting.push_back(std::move(pass));
}

void RenderTexture::Clear(Color color) {
    RenderPass pass;
    pass.background = color;
    Add(std::move(pass));
}

bool RenderTexture::Paint() {
    if (waiting.empty()) return false;
    // Emptied before the textures catch up: if two targets show each other, the way back here
    // finds nothing waiting and ends.
    auto passes = std::exchange(waiting, {});
    for (RenderPass& pass : passes) pass.CatchUpTextures();
    bool isThere = surface == Surface::Window || (graphics && graphics->frame.Lives());
    // Without a background the passes go over what is there, so the same ones again would still
    // change the picture.
    if (isThere && passes.front().background && passes == painted) return false;

    // A smooth surface is left out, for the still picture is copied into the plain frame, and
    // FinishPainting would write over that from the multisampled one.
    if (surface != Surface::Smooth && passes.front().background && !Device::Get().hasGraphicsChip) {
        if (!still) still = std::make_unique<Still>();
        // Has to come before "painted" is replaced, since it compares the two.
        still->Watch(painted, passes);
    }
    painted = std::move(passes);
    PaintAgain();
    changes++;
    return true;
}

void RenderTexture::PaintAgain() {
    Still::Extent done = still ? still->shown : Still::Extent();
    if (done > Still::Extent()) {
        // The picture has its own frame, which can be lost with the device just as this one's can.
        if (!still->picture || !still->picture->graphics->frame.Lives()) {
            still->picture = std::make_shared<RenderTexture>(width, height, Surface::Plain);
            for (size_t i = 0; i < done.passes; i++) Painter::Get().Paint(painted[i], *still->picture);
            // The first calls of the pass that is only partly still. With 2 whole passes and 5
            // calls, passes 0 and 1 are painted in full, and then calls 0 to 4 of pass 2.
            if (done.calls) Painter::Get().Paint(painted[done.passes], *still->picture, 0, done.calls);
        }
        glBindFramebuffer(GL_READ_FRAMEBUFFER, still->picture->Frame());
        glBindFramebuffer(GL_DRAW_FRAMEBUFFER, Frame());
        glBlitFramebuffer(0, 0, width, height, 0, 0, width, height, GL_COLOR_BUFFER_BIT, GL_NEAREST);
    }
    // Goes on where the still picture ends. Only the first pass here may start in its middle;
    // later ones are painted from their first call.
    for (size_t i = done.passes; i < painted.size(); i++)
        Painter::Get().Paint(painted[i], *this, i == done.passes ? done.calls : 0, painted[i].calls.size());
    if (graphics) graphics->FinishPainting(width, height);
}

Texture::Edition RenderTexture::CatchUp() {
    // The edition must speak of the finished picture, so painting comes first.
    Paint();
    return Texture::CatchUp();
}

// Without a graphics chip, the driver holds on to all that a picture was painted with until it has as many
// pictures in hand again as it had then. So some tiny ones queue up behind a last wash of this one.
static void EmptyTheDriversHands(const RenderTexture& last) {
    constexpr int MOST_IN_HAND = 16;
    const RenderTexture tiny[] = {{1, 1, RenderTexture::Surface::Plain},
                                  {1, 1, RenderTexture::Surface::Plain}};
    last.Bind();
    glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
    for (int i = 0; i < MOST_IN_HAND; i++) {
        tiny[i % 2].Bind();
        glClear(GL_COLOR_BUFFER_BIT);
    }
}

void RenderTexture::LeaveGraphicsSide() {
    // Has to come first, while there is still a frame to bind.
    if (graphics && graphics->frame.Lives() && !Device::Get().hasGraphicsChip) EmptyTheDriversHands(*this);
    waiting.clear();
    painted.clear();
    still.reset();
    Texture::LeaveGraphicsSide();
}

static constexpr GLint SAMPLES = 4;  // what every device can do

// To the frame that is bound.
static void AddBuffer(GlName& buffer, const RenderTexture& target, GLenum format, GLenum slot) {
    buffer.device = Device::Current();
    glGenRenderbuffers(1, &buffer.name);
    glBindRenderbuffer(GL_RENDERBUFFER, buffer.name);
    // Zero samples give plain storage, so one call serves both kinds of surface.
    GLint samples = target.surface == RenderTexture::Surface::Smooth ? SAMPLES : 0;
    glRenderbufferStorageMultisample(GL_RENDERBUFFER, samples, format, target.Width(), target.Height());
    glFramebufferRenderbuffer(GL_FRAMEBUFFER, slot, GL_RENDERBUFFER, buffer.name);
}

static void MakeFrames(Texture::Graphics& graphics, const RenderTexture& target) {
    auto addFrame = [](GlName& frame) {
        frame.device = Device::Current();
        glGenFramebuffers(1, &frame.name);
        glBindFramebuffer(GL_FRAMEBUFFER, frame.name);
    };
    // New memory may hold anything, so both frames are cleared to see-through before use.
    glClearColor(0, 0, 0, 0);
    addFrame(graphics.frame);
    // The texture itself is what this frame paints into. A smooth surface paints into the second
    // frame, and this one receives the result.
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, graphics.texture.name, 0);
    glClear(GL_COLOR_BUFFER_BIT);
    if (target.surface != RenderTexture::Surface::Smooth) return;
    addFrame(graphics.multisampled);
    AddBuffer(graphics.color, target, GL_RGBA8, GL_COLOR_ATTACHMENT0);
    glClear(GL_COLOR_BUFFER_BIT);
}

unsigned RenderTexture::Frame() const {
    if (surface == Surface::Window) return 0;
    if (!graphics || !graphics->frame.Lives()) MakeFrames(OnGraphicsSide(), *this);
    return graphics->frame.name;
}

// Frame comes first because it may make the frames, and binds others while doing so.
void RenderTexture::Bind(bool withDepth) const {
    GLuint frame = Frame();
    glBindFramebuffer(GL_FRAMEBUFFER, surface == Surface::Smooth ? graphics->multisampled.name : frame);
    // The window's frame is 0 and takes no attachments from here. For others the buffer is made
    // once and kept for later passes.
    if (withDepth && frame && !graphics->depth.name)  // few need it, and it takes as much as the colours
        AddBuffer(graphics->depth, *this, GL_DEPTH24_STENCIL8, GL_DEPTH_STENCIL_ATTACHMENT);
    glViewport(0, 0, width, height);
}

void Texture::Graphics::FinishPainting(int width, int height) {
    wasPainted = true;
    if (!multisampled.name) return;
    glBindFramebuffer(GL_READ_FRAMEBUFFER, multisampled.name);
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, frame.name);
    // Copying from many samples to one blends them into the smooth picture, and both sizes have to
    // match for it.
    glBlitFramebuffer(0, 0, width, height, 0, 0, width, height, GL_COLOR_BUFFER_BIT, GL_NEAREST);
}

std::shared_ptr<Texture> RenderTexture::Read() {
    bool isNew = Paint();
    if (!isNew && surface == Surface::Window) PaintAgain();  // what was shown may be gone from there
    auto copy = std::make_shared<Texture>(width, height);
    auto& read = copy->EditPixels();
    glBindFramebuffer(GL_READ_FRAMEBUFFER, Frame());
    glReadPixels(0, 0, width, height, GL_RGBA, GL_UNSIGNED_BYTE, read.data());
    for (Color32& pixel : read) {
        unsigned a = pixel.a;
        // Nothing to undo at full alpha, and at zero there is no colour to win back and a division
        // by zero to avoid.
        if (a == 255 || a == 0) continue;
        // Takes the alpha back out of the colour, rounding to the nearest: 64 at alpha 128 gives
        // (16320 + 64) / 128 = 128. A colour above its alpha would pass 255, hence the limit.
        auto whole = [a](unsigned c) { return uint8_t(std::min((c * 255 + a / 2) / a, 255u)); };
        pixel = {whole(pixel.r), whole(pixel.g), whole(pixel.b), uint8_t(a)};
    }
    return copy;
}
