/*
 * Times one frame of a fountain with 10,000 particles, from motion to finished rectangles. The
 * engine's side steps a Loop, asks for the bounds and fills the meshes; the bare side does the
 * motion, spin, growth and fading in one loop over an array. Both are brought to a steady mix of
 * young and old particles before the timing starts.
 */
#include "bench/Ratio.h"
#include "engine/core/Loop.h"
#include "engine/core/SceneObject.h"
#include "engine/particles/ParticleSystem.h"

static const Ratio PARTICLES("10,000 particles, moved and made into rectangles", "Particles", "ParticlesBare",
                             2);

static constexpr int PARTICLE_COUNT = 10000;
static constexpr float PARTICLE_FRAME = 1 / 60.0f, PARTICLE_LIFE = 2;

// A fountain that spins, grows and fades, in which as many are born as go.
static void Particles(benchmark::State& state) {
    Loop loop;
    auto fountain = SceneObject::Create()->AddComponent<ParticleSystem>();
    fountain->maxParticles = PARTICLE_COUNT;
    // 10,000 particles over 2 seconds make 5,000 births a second, which just replaces those whose
    // life ends.
    fountain->rate = PARTICLE_COUNT / PARTICLE_LIFE;
    fountain->lifetime = PARTICLE_LIFE;
    fountain->shape.spread = 30;
    fountain->speed = {5, 10};
    fountain->spin = {-90, 90};
    fountain->gravity = 10;
    fountain->sizeOverLife = {1, 2};
    fountain->colorOverLife = {Color::White, Color::Clear};
    // Runs two lifetimes ahead, because the first frames of a new fountain would have few
    // particles to move.
    fountain->Advance(PARTICLE_LIFE * 2);
    ParticleMeshes meshes;
    for (auto _ : state) {
        loop.Step(PARTICLE_FRAME);
        benchmark::DoNotOptimize(fountain->GetBounds());
        meshes.Fill(*fountain, {}, {}, {});
    }
}

static void ParticlesBare(benchmark::State& state) {
    struct Drop {
        Vector3 position, velocity;
        float age, spin;
    };
    Scatter scatter(1);
    auto born = [&](float age) {
        return Drop{{},
                    {scatter.Pick({-3, 3}), scatter.Pick({5, 10}), scatter.Pick({-3, 3})},
                    age,
                    scatter.Pick({-1.5f, 1.5f})};
    };
    std::vector<Drop> drops;
    // Random ages spread the deaths out: a life lasts 120 frames, so about 83 drops are reborn in
    // each.
    for (int i = 0; i < PARTICLE_COUNT; i++) drops.push_back(born(scatter.Value() * PARTICLE_LIFE));
    std::vector<Vector3> vertices(PARTICLE_COUNT * 4);
    std::vector<Color32> colors(PARTICLE_COUNT * 4);
    Vector3 right{1, 0, 0}, up{0, 1, 0};
    // Hides the values of the axes from the compiler, which could otherwise drop the
    // multiplications by 0 and 1 below.
    benchmark::DoNotOptimize(right);
    benchmark::DoNotOptimize(up);
    for (auto _ : state) {
        Vector3* vertex = vertices.data();
        Color32* color = colors.data();
        for (Drop& drop : drops) {
            drop.age += PARTICLE_FRAME;
            // The new drop takes the place of the old one, so the count stays the same and nothing
            // is allocated.
            if (drop.age >= PARTICLE_LIFE) drop = born(0);
            drop.velocity.y -= 10 * PARTICLE_FRAME;
            drop.position += drop.velocity * PARTICLE_FRAME;
            // Half the side grows from 0.5 to 1, as the side does from 1 to 2. At an age of 1
            // second the share is 0.5, half is 0.75 and the fade below becomes 127.
            float share = drop.age / PARTICLE_LIFE, half = (1 + share) / 2, angle = drop.spin * drop.age;
            float cosine = std::cos(angle) * half, sine = std::sin(angle) * half;
            // The two half sides of the rectangle, turned by the angle. Their sums and differences
            // give the corners in order around it.
            Vector3 x = right * cosine + up * sine, y = up * cosine - right * sine;
            for (Vector3 corner : {-x - y, y - x, x + y, x - y}) *vertex++ = drop.position + corner;
            auto fade = uint8_t(255 * (1 - share));
            // fill_n returns the place after the last color written, which is where the next drop
            // goes on.
            color = std::fill_n(color, 4, Color32(fade, fade, fade, fade));
        }
        benchmark::DoNotOptimize(vertices.data());
        benchmark::DoNotOptimize(colors.data());
        benchmark::ClobberMemory();
    }
}

BENCHMARK(Particles)->Unit(benchmark::kMicrosecond);
BENCHMARK(ParticlesBare)->Unit(benchmark::kMicrosecond);
