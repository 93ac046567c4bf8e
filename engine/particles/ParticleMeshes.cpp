/*
 * Builds a rectangle facing the view for each particle, in one mesh for each sprite, and draws
 * them. Fill counts the particles of each sprite, gives the meshes their size and then writes four
 * vertices and four colours a particle through pointers that run along the arrays. Draw shows what
 * the last Fill left and pairs meshes with sprites by index, so the list of sprites must stay the
 * same in between. Reach tells how far such a rectangle extends from its particle.
 */
#include "engine/particles/ParticleMeshes.h"

#include <bit>
#include <span>
#include <utility>

#include "engine/particles/ParticleSystem.h"

namespace {

// Vertices, picture places and indices share this order; 0 and 2 are opposite corners.
constexpr Vector2 CORNERS[] = {{0, 0}, {0, 1}, {1, 1}, {1, 0}};
constexpr float SWAYS_A_SECOND = 0.8f;

// A sprite as it is laid on a particle of size 1.
struct Stamp {
    explicit Stamp(const Sprite* sprite) {
        if (!sprite || !sprite->texture || sprite->part.width <= 0) return;
        // The width becomes 1: a part of 64 by 32 measures 1 by 0.5, and a pivot in its middle
        // lays it from (-0.5, -0.25) to (0.5, 0.25).
        Vector2 size = sprite->part.Size() / sprite->part.width;
        Vector2 pixel{1 / float(sprite->texture->Width()), 1 / float(sprite->texture->Height())};
        area = Rect::FromCorners(-sprite->pivot * size, (Vector2::One - sprite->pivot) * size);
        uvs = Rect::FromCorners(sprite->part.Min() * pixel, sprite->part.Max() * pixel);
    }
    Rect area{-0.5f, -0.5f, 1, 1}, uvs{0, 0, 1, 1};
};

const Sprite* SpriteOf(const ParticleSystem& system, size_t index) {
    return index < system.sprites.size() ? system.sprites[index].get() : nullptr;
}

// A colour or a place in one register: its four numbers are worked on at once.
using Lanes = float __attribute__((vector_size(sizeof(Color))));
Lanes ToLanes(Color color) { return std::bit_cast<Lanes>(color); }
Lanes ToLanes(Vector3 v) { return Lanes{v.x, v.y, v.z, 0}; }
float ToLanes(float number) { return number; }
Vector3 ToVector(Lanes place) { return {place[0], place[1], place[2]}; }

// Cosine and sine in the first two lanes, right to a ten-thousandth and at a fraction of the library's cost.
Lanes CosineAndSine(float degrees) {
    Lanes turns = degrees * (1 / 360.0f) + Lanes{0.25f, 0, 0, 0};
    constexpr float NO_FRACTIONS = 3 << 22;  // a sum of this size is rounded to a whole number
    // Takes off whole turns: 450 degrees are 1.25 turns and leave 0.25, whose sine is 1. That
    // keeps x within half a turn either way, where the polynomial fits. Under relaxed
    // floating-point rules the sum could be folded away and the turns would stay.
    Lanes x = turns - ((turns + NO_FRACTIONS) - NO_FRACTIONS), xx = x * x;
    return x * (6.283054f + xx * (-41.33112f + xx * (81.3655f + xx * (-74.47098f + xx * 32.7689f))));
}

template <class T>
auto AtAge(std::span<const T> values, float age, T otherwise) {
    if (values.size() < 2) return ToLanes(values.empty() ? otherwise : values[0]);
    int last = int(values.size()) - 1;
    float place = age * float(last);
    // Three values at age 0.75 give place 1.5, halfway between the second and the third. At age 1
    // the limit keeps the next index inside the list, and the last value gets full weight.
    int before = std::min(int(place), last - 1);
    auto from = ToLanes(values[before]), to = ToLanes(values[before + 1]);
    return from + (to - from) * (place - float(before));
}

Color32 ToBytes(Lanes color) {
    using Whole = int32_t __attribute__((vector_size(sizeof(Lanes))));
    // Colours below 0 or above 1 would wrap around as bytes.
    color = color > 0 ? color : 0;
    color = color < 1 ? color : 1;
    Whole whole = __builtin_convertvector(color * 255 + 0.5f, Whole);
    return {uint8_t(whole[0]), uint8_t(whole[1]), uint8_t(whole[2]), uint8_t(whole[3])};
}

// Triangles and picture places are the same for every frame, and mostly few rectangles are new.
void Resize(Mesh& mesh, uint32_t rectangles, const Stamp& stamp) {
    mesh.vertices.resize(rectangles * 4);
    mesh.colors.resize(rectangles * 4);
    // Corners 0 and 2 tell whether the sprite's part has changed; if so, the picture places are
    // written anew.
    if (!mesh.uvs.empty() && (mesh.uvs[0] != stamp.uvs.Min() || mesh.uvs[2] != stamp.uvs.Max()))
        mesh.uvs.clear();
    while (mesh.uvs.size() < rectangles * 4)
        for (Vector2 corner : CORNERS) mesh.uvs.push_back(stamp.uvs.Min() + corner * stamp.uvs.Size());
    mesh.uvs.resize(rectangles * 4);
    // 12 indices are 2 rectangles, so the next one starts at vertex 8.
    for (auto first = uint32_t(mesh.triangles.size() / 6 * 4); first < rectangles * 4; first += 4)
        for (uint32_t corner : {0, 1, 2, 0, 2, 3}) mesh.triangles.push_back(first + corner);
    mesh.triangles.resize(rectangles * 6);
    mesh.Changed();
}

}  // namespace

void ParticleMeshes::Fill(const ParticleSystem& system, const Matrix& toWorld, Quaternion view,
                          Vector3 wind) {
    struct Batch {
        Stamp stamp;
        uint32_t count = 0;
        Vector3* vertices = nullptr;
        Color32* colors = nullptr;
    };
    std::vector<Batch> batches;
    for (size_t i = 0; i < std::max<size_t>(system.sprites.size(), 1); i++)
        batches.push_back({Stamp(SpriteOf(system, i))});
    auto batchOf = [&](auto& particle) -> Batch& {
        // A sprite number past the end of the list falls to the last batch.
        return batches[std::min<size_t>(particle.sprite, batches.size() - 1)];
    };
    if (batches.size() == 1)
        batches[0].count = uint32_t(system.Particles().size());
    else
        for (auto& particle : system.Particles()) batchOf(particle).count++;
    meshes.resize(batches.size());
    for (size_t i = 0; i < batches.size(); i++) {
        if (!meshes[i]) meshes[i] = std::make_shared<Mesh>();
        Resize(*meshes[i], batches[i].count, batches[i].stamp);
        // Taken after Resize, which may move the arrays. The counts must match what the loop below
        // writes, for nothing checks these pointers.
        batches[i].vertices = meshes[i]->vertices.data();
        batches[i].colors = meshes[i]->colors.data();
    }

    float scale = toWorld.Direction(Vector3::Right).Length();
    Vector3 right = view * Vector3::Right * scale, up = view * Vector3::Up * scale;
    Lanes across = ToLanes(right), upwards = ToLanes(up);
    bool moved = !std::ranges::equal(toWorld.m, Matrix().m);
    std::span sizes = system.sizeOverLife;
    std::span fades = system.colorOverLife, colors = system.colors;
    for (auto& particle : system.Particles()) {
        // Age is a share of the whole life and aging its gain a second: an age of 0.25 at 0.5 a
        // second is half a second.
        float seconds = particle.age / particle.aging;
        float degrees = particle.turn + particle.spin * seconds;
        if (system.facing == ParticleSystem::Facing::Motion) {
            Vector3 motion = toWorld.Direction(particle.velocity) + wind;
            // The angle that turns the sprite's up onto the motion as seen: flying to the right
            // gives -90 degrees.
            degrees += std::atan2(-Dot(motion, right), Dot(motion, up)) * RADIANS_TO_DEGREES;
        }
        float size = particle.size * AtAge(sizes, particle.age, 1.0f);
        Lanes turn = CosineAndSine(degrees) * size;
        Lanes x = across * turn[0] + upwards * turn[1], y = upwards * turn[0] - across * turn[1];

        Lanes middle = ToLanes(moved ? toWorld.Point(particle.position) : particle.position);
        if (system.flutter != 0) {
            // The value at birth is taken off, so the sway begins at 0 whatever the phase.
            float sway =
                std::sin(particle.phase + seconds * SWAYS_A_SECOND * 2 * PI) - std::sin(particle.phase);
            middle += across * (sway * system.flutter / 2);
        }
        Lanes color = AtAge(fades, particle.age, Color{1, 1, 1, 1});
        if (particle.color < colors.size()) color *= ToLanes(colors[particle.color]);

        Batch& batch = batchOf(particle);
        const Rect& area = batch.stamp.area;
        Lanes corner = middle + x * area.x + y * area.y, width = x * area.width, height = y * area.height;
        Vector3* vertex = std::exchange(batch.vertices, batch.vertices + 4);
        vertex[0] = ToVector(corner);
        vertex[1] = ToVector(corner + height);
        vertex[2] = ToVector(corner + height + width);
        vertex[3] = ToVector(corner + width);
        batch.colors = std::fill_n(batch.colors, 4, ToBytes(color));
    }
}

void ParticleMeshes::Draw(const ParticleSystem& system) {
    if (!system.material && !plain) plain.emplace("Shaders/Sprite");
    // A copy, so that the textures set below stay out of the system's own material.
    Material look = system.material ? *system.material : *plain;
    for (size_t i = 0; i < meshes.size(); i++) {
        if (const Sprite* sprite = SpriteOf(system, i)) look.texture = sprite->texture;
        Graphics::DrawNow(*meshes[i], {}, look);
    }
}

float ParticleMeshes::Reach(const ParticleSystem& system) {
    float reach = 0;
    for (size_t i = 0; i < std::max<size_t>(system.sprites.size(), 1); i++) {
        // The plain square reaches about 0.71, half its diagonal.
        Rect area = Stamp(SpriteOf(system, i)).area;
        for (Vector2 corner : CORNERS) reach = std::max(reach, (area.Min() + corner * area.Size()).Length());
    }
    // Sizes between two entries never exceed the larger one, so the largest entry bounds them. The
    // particle's own size is not counted in.
    return system.sizeOverLife.empty() ? reach : reach * std::ranges::max(system.sizeOverLife);
}
