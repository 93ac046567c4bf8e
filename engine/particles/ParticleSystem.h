#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "engine/particles/EmissionShape.h"
#include "engine/particles/ParticleMeshes.h"
#include "engine/particles/Scatter.h"
#include "engine/render/Renderer.h"

// Many small pictures that are born, fly and fade: flames, rain, sparks. In a template:
//
//   "ParticleSystem": {
//     "sprites": ["Particles/Flame"], "rate": 40, "lifetime": [0.6, 1], "speed": 3, "size": [2, 3],
//     "shape": { "kind": "Cone", "spread": 15 }, "gravity": -4,
//     "sizeOverLife": [0, 1, 0.7, 0], "colorOverLife": ["#ffffff", "#f0793c", "#f0793c00"]
//   }
//   "ParticleSystem": { "loops": false, "bursts": [{ "count": 30 }], "speed": [8, 16], "gravity": 30 }
//
// And in code, where every field may be set at any time:
//
//   fire->shape.mesh = outline;
//   fire->Stop();        // the flames in the air burn out
//   splash->Emit(30);
//
// It plays when it becomes active, and its particles go when it no longer is. It takes its place and turn
// from the world, but only its own scale: a mirrored hero's dust, or the fire on a stretched drawing, looks
// the same. Below a canvas it lies flat among the images and goes with them, in the canvas's units.
class ParticleSystem : public Renderer {
public:
    struct Burst {
        float time = 0;  // seconds into each round
        int count = 0;
    };
    CLASS_ENUM(Space, World, Local)             // whether the particles stay behind, or move with the object
    CLASS_ENUM(Facing, Camera, Motion, Ground)  // Motion: like Camera, the picture's top ahead

    // When they are born.
    bool playsByItself = true;
    bool loops = true;
    bool emitting = true;   // off: the rounds go on, but only Emit makes particles
    bool realTime = false;  // goes on while the game's time stands still
    float delay = 0;        // before the first round
    float duration = 1;     // of a round
    float rate = 0;         // a second
    float ratePerUnit = 0;  // of the way that its object moves: a trail without gaps
    std::vector<Burst> bursts;
    int maxParticles = 1000;

    // How they are born. Of a list, each gets one.
    EmissionShape shape;
    Ref<ParticleSystem> bornOn;  // on that one's shape and in its wind: ".." for the embers of a fire
    Between lifetime = 1;        // seconds
    Between speed = 0;
    Between size = 1;  // the picture's width
    Between turn = 0;  // degrees, anticlockwise
    Between spin = 0;  // degrees a second
    std::vector<Color> colors;
    std::vector<std::shared_ptr<Sprite>> sprites;  // none: squares; later ones lie over earlier ones

    // How they live. The values over life are evenly spaced, and multiply the particle's own.
    Space space = Space::World;
    float gravity = 0;  // units a second squared; below 0 they rise
    float drag = 0;     // 1 leaves a good third of the speed after a second
    Vector3 velocity;   // of all of them, in the world, on top of their own: a wind
    float flutter = 0;  // how far they sway from side to side
    std::vector<float> sizeOverLife;
    std::vector<Color> colorOverLife;

    Facing facing = Facing::Camera;
    std::shared_ptr<Material> material;  // none: the plain one

    // These three also reach the systems below it.
    void Play();  // from the start, unless it is playing
    void Stop();  // those in the air live on
    void Clear();

    void Emit(int count);         // at once, playing or not
    void Advance(float seconds);  // besides what the frames do
    void SetEmitting(bool on) { emitting = on; }
    bool IsPlaying() const { return playing; }

    struct Particle {
        Vector3 position, velocity;  // in the system's space
        float age, aging;            // 0 to 1; how much of it a second
        float size, turn, spin;
        uint16_t color, sprite;  // places in the lists
        float phase;             // of its flutter
    };
    const std::vector<Particle>& Particles() const { return particles; }  // the oldest first

    static void SetLongestStep(float seconds);  // a longer time is advanced in several steps

    ParticleSystem();
    void OnEnable() override;
    void OnDisable() override;
    void Draw(const Camera& camera) override;
    Bounds GetBounds() const override;
    int Queue() const override;

private:
    struct All;

    // How the system lies in the world.
    struct Frame {
        Matrix birth;  // from the shape's space to that of the particles
        Matrix shown;  // from there to the world
        bool local, onCanvas;
    };
    Frame CurrentFrame() const;
    Vector3 Wind() const;

    void Begin();
    void Move(float seconds, const Frame& frame);
    void EmitDue(float seconds, const Frame& frame, Vector3 offset, Vector3 way);
    int CountBursts(double from, double to) const;
    void Bear(const Frame& frame, Vector3 offset, float secondsAgo);

    std::vector<Particle> particles;
    Scatter scatter;
    bool playing = false;
    double time = 0;  // since the first round began
    float owed = 0;   // the part of a particle that the rates have come to
    std::optional<Vector3> lastPlace;
    ParticleMeshes meshes;
};
