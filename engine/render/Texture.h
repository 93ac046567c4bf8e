#pragma once

#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/Enumeration.h"
#include "engine/core/Maths.h"
#include "engine/data/Resource.h"

class Mesh;
struct RenderPass;

// How it looks in another size than its own: as squares, with neighbours mixed, or calm also when it is much
// smaller.
ENUM(Filtering, Nearest, Linear, Smooth)

// A picture whose pixels live in memory, row 0 at the bottom. The graphics side gets them when they
// changed and the picture is drawn, so everything here works without a window. One of the content is unpacked
// only when somebody looks at its pixels: most are just painted, and many never.
class Texture : public Resource {
public:
    Texture(int width, int height, Color32 fill = {0, 0, 0, 0});

    Filtering filtering = Filtering::Smooth;
    bool repeats = false;      // outside 0..1, instead of going on with the edge
    bool isOnlyShown = false;  // nobody looks at its pixels once the graphics side has them

    int Width() const { return width; }
    int Height() const { return height; }

    Color32 GetPixel(int x, int y) const;        // outside: the nearest one, or going round when it repeats
    void SetPixel(int x, int y, Color32 color);  // nothing, outside
    void Fill(Color32 color);
    Color Sample(Vector2 uv) const;  // 0..1 each way, filtered
    float InkAt(Vector2 uv) const;   // how opaque it is thereabouts, without unpacking it: for a finger
    std::shared_ptr<Texture> Copy() const;

    // Direct access for code that touches many pixels; afterwards say which part changed.
    const std::vector<Color32>& Pixels() const {
        if (packed) Unpack();
        return pixels;
    }
    std::vector<Color32>& EditPixels() {
        if (packed) Unpack(), packed = nullptr;
        return pixels;
    }
    void Changed() { Changed(0, 0, width, height); }
    void Changed(int x, int y, int width, int height);

    std::string EncodePng() const;
    // None when it cannot be read. It takes the memory that an earlier one's pixels lay in, if given.
    static std::shared_ptr<Texture> DecodePng(std::string_view bytes, std::vector<Color32> memory = {});
    static std::shared_ptr<Texture> PackedPng(std::string bytes);  // the same, unpacked on demand
    void Unpack() const;                                           // ahead, on any thread
    void PackAgain() const;  // unless somebody has painted into it; no other thread may look at it now
    static constexpr int LARGEST_SIDE = 8192;  // of what is decoded

    // Differs whenever it would look different.
    struct Edition {
        unsigned changes;
        Filtering filtering;
        bool repeats;

        bool operator==(const Edition&) const = default;
    };
    virtual Edition CatchUp();  // with all that was drawn into it

    struct Graphics;  // the copy on the graphics side
    Graphics& OnGraphicsSide() const;
    virtual void LeaveGraphicsSide();  // for a long rest, which ends when it is next drawn

protected:
    struct OnlyOnGraphicsSide {};
    Texture(int width, int height, OnlyOnGraphicsSide) : width(width), height(height) {}

    int width, height;
    unsigned changes = 0;

private:
    struct Packed;
    mutable std::shared_ptr<Packed> packed;
    mutable std::vector<Color32> pixels;  // none in a RenderTexture

protected:
    mutable std::shared_ptr<Graphics> graphics;
    mutable int changedLeft = 0, changedBottom = 0, changedRight = 0, changedTop = 0;  // not handed over yet
};

// A picture that cameras draw into. What they draw is painted only when the picture is looked at, and not at
// all when it would look as it does already. Its pixels are on the graphics side until Read fetches them.
// Scenes share one by the path of its file, "NAME.target" with width and height.
class RenderTexture : public Texture {
public:
    // The window's own surface can only be looked at, and not be drawn elsewhere.
    enum class Surface { Smooth, Plain, Window };
    RenderTexture(int width, int height, Surface surface = Surface::Smooth);
    ~RenderTexture() override;

    void Clear(Color color = {0, 0, 0, 0});
    std::shared_ptr<Texture> Read();  // exactly what was drawn: white is 255, 255, 255, 255

    void Add(RenderPass pass);
    bool Paint();       // the passes that wait; gives whether the graphics side had anything to do
    void PaintAgain();  // what it shows already, for a window that has lost it
    Edition CatchUp() override;
    void LeaveGraphicsSide() override;        // it is empty until somebody draws into it again
    void Bind(bool withDepth = false) const;  // makes it the place that the graphics side draws on
    unsigned Frame() const;                   // the name of the graphics side for what it shows

    const Surface surface;

private:
    std::vector<RenderPass> waiting, painted;
    struct Still;
    std::unique_ptr<Still> still;
};

// A part of a texture, shown 100 pixels to the unit unless it says otherwise. From "NAME.sprite", which has
// the members below, or from "NAME.png" alone.
class Sprite : public Resource {
public:
    std::shared_ptr<Texture> texture;
    Rect part;                  // in pixels
    Vector2 pivot{0.5f, 0.5f};  // 0..1 of the part
    float pixelsPerUnit = 100;
    Vector4 border;                       // left, bottom, right, top in pixels: what does not stretch
    std::shared_ptr<const Mesh> outline;  // drawn in place of the whole rectangle; an atlas makes one

    Vector2 Size() const { return part.Size() / pixelsPerUnit; }
    Vector2 PlaceAt(Vector2 share) const { return (share - pivot) * Size(); }  // share: 0..1 of the part
    Vector2 UvAt(Vector2 share) const;
    std::shared_ptr<Mesh> ToMesh(bool flipX = false, bool flipY = false) const;  // its pivot at 0, 0
    // The whole of it, pivot at its centre; or a part.
    static std::shared_ptr<Sprite> Create(std::shared_ptr<Texture> texture);
    static std::shared_ptr<Sprite> Create(std::shared_ptr<Texture> texture, Rect part, Vector2 pivot,
                                          float pixelsPerUnit = 100);
};
