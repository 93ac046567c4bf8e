/*
 * Keeps pictures as RGBA pixels with row 0 at the bottom, turns them from and into PNG, and cuts
 * sprites out of them. A picture from a file starts as its packed bytes plus a size. Pixels and
 * EditPixels unpack it on first need; EditPixels also drops the packed bytes, so what was painted
 * cannot be thrown away by PackAgain. Painting ends in Changed, which counts the edit and widens
 * the rectangle still to be handed over.
 */
#include "engine/render/Texture.h"

#include <png.h>

#include <csetjmp>

#include "engine/core/Error.h"
#include "engine/data/RecordResource.h"
#include "engine/render/GraphicsSide.h"
#include "engine/render/Mesh.h"

// Reads no further than the size here, so loading stays cheap; the pixels follow when somebody
// asks for them.
static const ResourceLoader<Texture> TEXTURES(".png", [](const std::string& bytes, const std::string&) {
    return Texture::PackedPng(bytes);
});
// A sprite's own file says what is special about it; any picture is a sprite too.
REFLECT(Sprite) {
    FIELD(texture);
    FIELD(part);
    FIELD(pivot);
    FIELD(pixelsPerUnit);
    FIELD(border);
}
static const ResourceLoader<Sprite> SPRITES(".sprite", [](const std::string& bytes, const std::string& path) {
    auto sprite = std::static_pointer_cast<Sprite>(ReadResource<Sprite>(bytes, path));
    if (!sprite || !sprite->texture) return std::shared_ptr<Sprite>();
    // A part left out of the file means the whole picture; a passing sprite is made just to
    // measure it.
    if (sprite->part == Rect()) sprite->part = Sprite::Create(sprite->texture)->part;
    // A frame is squeezed one way only, and calming it would smear its lines.
    auto [left, bottom, right, top] = sprite->border;
    // This sets the texture itself, so whoever else holds the same texture gets the linear
    // filtering too.
    if (left + bottom + right + top > 0) sprite->texture->filtering = Filtering::Linear;
    return sprite;
});
static const ResourceLoader<Sprite> PICTURES(".png", [](const std::string&, const std::string& path) {
    auto texture = Resources::Load<Texture>(path);
    return texture ? Sprite::Create(texture) : nullptr;
});

Texture::Texture(int width, int height, Color32 fill) : width(width), height(height) {
    if (width < 1 || height < 1) throw Error("a picture needs at least one pixel");
    // Widened before multiplying, so that the product is not worked out in int.
    pixels.assign(size_t(width) * height, fill);
}

// Brings a coordinate into 0 to size - 1. With size 4, -1 becomes 3 when repeating and 0
// otherwise; 5 becomes 1 or 3. The remainder of a negative number is negative in C++, hence the
// added size.
static int Inside(int place, int size, bool repeats) {
    if (!repeats) return std::clamp(place, 0, size - 1);
    place %= size;
    return place < 0 ? place + size : place;
}

Color32 Texture::GetPixel(int x, int y) const {
    // Asking Pixels first also unpacks, which makes it right to index the member directly below. A
    // picture without pixels reads as transparent.
    if (Pixels().empty()) return {0, 0, 0, 0};
    return pixels[size_t(Inside(y, height, repeats)) * width + Inside(x, width, repeats)];
}

void Texture::SetPixel(int x, int y, Color32 color) {
    // The bounds are tested before EditPixels, so a stroke outside neither unpacks the picture nor
    // drops its packed bytes.
    if (x < 0 || y < 0 || x >= width || y >= height || EditPixels().empty()) return;
    pixels[size_t(y) * width + x] = color;
    Changed(x, y, 1, 1);
}

void Texture::Fill(Color32 color) {
    std::ranges::fill(EditPixels(), color);
    Changed();
}

Color Texture::Sample(Vector2 uv) const {
    float x = uv.x * width, y = uv.y * height;
    if (filtering == Filtering::Nearest) return GetPixel(int(std::floor(x)), int(std::floor(y)));
    // Pixel centres lie at halves. In a width of 4, uv.x 0.5 gives 2, then 1.5: pixels 1 and 2 are
    // mixed equally. At uv.x 0 the left neighbour is -1, which GetPixel clamps or wraps; floor is
    // needed because a cast would round it to 0.
    x -= 0.5f;
    y -= 0.5f;
    int left = int(std::floor(x)), bottom = int(std::floor(y));
    Color low = Lerp(GetPixel(left, bottom), GetPixel(left + 1, bottom), x - left);
    Color high = Lerp(GetPixel(left, bottom + 1), GetPixel(left + 1, bottom + 1), x - left);
    return Lerp(low, high, y - bottom);
}

// A packed picture answers from its coarse grid. Once painted it has no packed bytes, and the
// answer comes from the pixels themselves.
float Texture::InkAt(Vector2 uv) const { return packed ? packed->InkAt(uv) : Sample(uv).a; }

std::shared_ptr<Texture> Texture::Copy() const {
    auto copy = std::make_shared<Texture>(width, height);
    // The copy gets loose pixels and no packed bytes, so PackAgain leaves it alone.
    if (!Pixels().empty()) copy->pixels = pixels;
    copy->filtering = filtering;
    copy->repeats = repeats;
    return copy;
}

void Texture::Changed(int x, int y, int w, int h) {
    // Clipped to the picture; right and top are exclusive. A change wholly outside ends below
    // without counting as one.
    int left = std::max(x, 0), bottom = std::max(y, 0), right = std::min(x + w, width),
        top = std::min(y + h, height);
    if (left >= right || bottom >= top) return;
    changes++;
    // Must be worked out before the four lines below overwrite the sides. Changes of one pixel at
    // 2, 2 and then at 5, 3 leave a rectangle from 2, 2 to 6, 4.
    bool nothingYet = changedLeft >= changedRight;
    changedLeft = nothingYet ? left : std::min(changedLeft, left);
    changedBottom = nothingYet ? bottom : std::min(changedBottom, bottom);
    changedRight = nothingYet ? right : std::max(changedRight, right);
    changedTop = nothingYet ? top : std::max(changedTop, top);
}

// libpng jumps out of its calls on an error, so nothing with a destructor lives between here and there.
std::string Texture::EncodePng() const {
    std::string bytes;
    std::vector<png_const_bytep> rows;
    // PNG wants the topmost row first, so the rows are listed from height - 1 down to 0. The list
    // points into the pixels, which must stay put until the writing ends.
    for (int y = height; y-- > 0 && !Pixels().empty();)
        rows.push_back(reinterpret_cast<png_const_bytep>(&pixels[size_t(y) * width]));
    if (rows.empty()) return bytes;

    png_structp png = png_create_write_struct(PNG_LIBPNG_VER_STRING, nullptr, nullptr, nullptr);
    png_infop info = png ? png_create_info_struct(png) : nullptr;
    // setjmp gives 0 at first; an error in a later libpng call comes back here with another value,
    // and the half-written bytes are given up for an empty string.
    if (!info || setjmp(png_jmpbuf(png))) {
        png_destroy_write_struct(&png, &info);
        return {};
    }
    png_set_write_fn(
        png, &bytes,
        [](png_structp png, png_bytep data, size_t size) {
            static_cast<std::string*>(png_get_io_ptr(png))->append(reinterpret_cast<char*>(data), size);
        },
        nullptr);
    png_set_IHDR(png, info, width, height, 8, PNG_COLOR_TYPE_RGB_ALPHA, PNG_INTERLACE_NONE,
                 PNG_COMPRESSION_TYPE_DEFAULT, PNG_FILTER_TYPE_DEFAULT);
    png_write_info(png, info);
    png_write_image(png, const_cast<png_bytepp>(rows.data()));
    png_write_end(png, nullptr);
    png_destroy_write_struct(&png, &info);
    return bytes;
}

// Without a place for the pixels it only reads the size.
static bool ReadPng(std::string_view bytes, int& width, int& height, std::vector<Color32>* pixels) {
    png_image image{};
    image.version = PNG_IMAGE_VERSION;
    // The sides are checked before any room is made: the largest allowed picture already takes
    // 8192 * 8192 * 4 bytes, or 256 MiB.
    bool good = png_image_begin_read_from_memory(&image, bytes.data(), bytes.size()) &&
                image.width <= Texture::LARGEST_SIDE && image.height <= Texture::LARGEST_SIDE;
    width = int(image.width);
    height = int(image.height);
    if (good && pixels) {
        pixels->resize(size_t(width) * height);
        // libpng converts whatever kind the file holds into this one, which matches the four bytes
        // of a Color32.
        image.format = PNG_FORMAT_RGBA;
        // A negative step from row to row: files begin with the topmost one.
        good = png_image_finish_read(&image, nullptr, pixels->data(), -width * 4, nullptr);
    }
    png_image_free(&image);
    return good;
}

std::shared_ptr<Texture> Texture::DecodePng(std::string_view bytes, std::vector<Color32> memory) {
    int width, height;
    // Resizing reuses the given memory when it is large enough, which saves an allocation for
    // pictures decoded one after another.
    if (!ReadPng(bytes, width, height, &memory)) return {};
    // Made with one pixel, because the constructor would fill a full-sized picture that is
    // replaced at once.
    auto texture = std::make_shared<Texture>(1, 1);
    texture->width = width;
    texture->height = height;
    texture->pixels = std::move(memory);
    return texture;
}

std::shared_ptr<Texture> Texture::PackedPng(std::string bytes) {
    int width, height;
    // Must come before the bytes are moved away. Damage behind the header goes unnoticed until the
    // pixels are unpacked.
    if (!ReadPng(bytes, width, height, nullptr)) return {};
    auto texture = std::make_shared<Texture>(1, 1);
    texture->width = width;
    texture->height = height;
    texture->pixels = {};
    texture->packed = std::make_shared<Packed>(std::move(bytes));
    return texture;
}

std::vector<Color32> Texture::Packed::Read() {
    int w, h;
    std::vector<Color32> pixels;
    ReadPng(png, w, h, &pixels);  // of a damaged one, as much as there is
    // Unpacking and InkAt can both get here, perhaps on different threads and again after
    // PackAgain; the grid is built the first time alone.
    std::call_once(inking, [&] {
        width = w;
        height = h;
        // Rounded up, so a last cell that is not full still has its column.
        columns = (w + CELL - 1) / CELL;
        ink.resize(size_t(columns) * ((h + CELL - 1) / CELL));
        const Color32* pixel = pixels.data();
        for (int y = 0; y < h; y++)
            for (int x = 0; x < w; x++, pixel++) {
                uint8_t& cell = ink[size_t(y / CELL) * columns + x / CELL];
                // A cell is as opaque as its most opaque pixel, so thin lines are still found.
                cell = std::max(cell, pixel->a);
            }
        // Set last, since InkAt takes it as the sign that the grid can be read.
        isInked = true;
    });
    return pixels;
}

float Texture::Packed::InkAt(Vector2 uv) {
    // The first question decodes the whole picture, keeps the grid and lets the pixels go.
    if (!isInked) Read();
    int x = std::clamp(int(uv.x * width), 0, width - 1), y = std::clamp(int(uv.y * height), 0, height - 1);
    return ink[size_t(y / CELL) * columns + x / CELL] / 255.0f;
}

void Texture::Unpack() const {
    if (!packed || packed->isOpen) return;
    std::lock_guard lock(packed->opening);
    // Asked again under the lock: another thread may have unpacked it while this one waited. The
    // flag is raised after the pixels are in place, for those who skip the lock.
    if (packed->isOpen) return;
    pixels = packed->Read();
    packed->isOpen = true;
}

void Texture::PackAgain() const {
    // The exchange closes it and tells whether it was open, in one step. The next look at the
    // pixels decodes them anew.
    if (!packed || !packed->isOpen.exchange(false)) return;
    pixels = std::vector<Color32>();  // "{}" would keep the memory
}

Vector2 Sprite::UvAt(Vector2 share) const {
    // For a part that begins at 64 and is 32 wide, in a texture 128 wide, a share of 0.5 is pixel
    // 80, so 0.625.
    Vector2 pixel = part.Min() + share * part.Size();
    return {pixel.x / float(texture->Width()), pixel.y / float(texture->Height())};
}

std::shared_ptr<Mesh> Sprite::ToMesh(bool flipX, bool flipY) const {
    // The outline is shared, so a copy is flipped in its stead.
    auto mesh = outline ? outline->Copy() : Mesh::Quad();
    for (size_t i = 0; i < mesh->vertices.size(); i++) {
        Vector3& place = mesh->vertices[i];
        if (!outline) {
            // The plain quad's uvs serve as shares of the part, so the place has to be taken
            // before the next line replaces them.
            place = PlaceAt(mesh->uvs[i]);
            mesh->uvs[i] = UvAt(mesh->uvs[i]);
        }
        // The pivot is at 0, 0, so changing the sign mirrors around it.
        place = {flipX ? -place.x : place.x, flipY ? -place.y : place.y};
    }
    return mesh;
}

std::shared_ptr<Sprite> Sprite::Create(std::shared_ptr<Texture> texture) {
    // Measured before the texture is moved away below.
    Rect whole{0, 0, float(texture->Width()), float(texture->Height())};
    return Create(std::move(texture), whole, {0.5f, 0.5f});
}

std::shared_ptr<Sprite> Sprite::Create(std::shared_ptr<Texture> texture, Rect part, Vector2 pivot,
                                       float pixelsPerUnit) {
    auto sprite = std::make_shared<Sprite>();
    sprite->texture = std::move(texture);
    sprite->part = part;
    sprite->pivot = pivot;
    sprite->pixelsPerUnit = pixelsPerUnit;
    return sprite;
}
