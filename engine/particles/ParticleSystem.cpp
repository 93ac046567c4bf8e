/*
 * Simulates short-lived particles and hands them to the meshes that draw them. Once a frame a
 * shared list of the enabled systems is walked, and each system cuts its time into short steps,
 * moving the living before it adds new ones. Positions are kept in the space that CurrentFrame
 * chooses, so moving, birth, drawing and bounds must all go by the same Frame. Stopping ends only
 * the births by the clock; those in the air are advanced until their age reaches 1.
 */
#include "engine/particles/ParticleSystem.h"

#include "engine/core/Loop.h"
#include "engine/core/Reflection.h"
#include "engine/core/SceneObject.h"
#include "engine/core/Time.h"
#include "engine/ui/Canvas.h"

template <>
struct Codec<Between> : PlainCopy<Between> {
    static void Read(const Json& json, Between& value, Reading& reading) {
        Vector2 both{value.min, value.max};
        if (json.IsNumber())
            both.x = both.y = float(json.AsNumber());
        else
            Codec<Vector2>::Read(json, both, reading);
        value = {both.x, both.y};
    }
    static Json Write(Between value) { return Codec<Vector2>::Write({value.min, value.max}); }
};

REFLECT(ParticleSystem::Burst) {
    FIELD(time);
    FIELD(count);
}

REFLECT(ParticleSystem) {
    BASE(Renderer);
    FIELD(playsByItself);
    FIELD(loops);
    FIELD(emitting);
    FIELD(realTime);
    FIELD(delay);
    FIELD(duration);
    FIELD(rate);
    FIELD(ratePerUnit);
    FIELD(bursts);
    FIELD(maxParticles);
    FIELD(shape);
    FIELD(bornOn);
    FIELD(lifetime);
    FIELD(speed);
    FIELD(size);
    FIELD(turn);
    FIELD(spin);
    FIELD(colors);
    FIELD(sprites);
    FIELD(space);
    FIELD(gravity);
    FIELD(drag);
    FIELD(velocity);
    FIELD(flutter);
    FIELD(sizeOverLife);
    FIELD(colorOverLife);
    FIELD(facing);
    FIELD(material);
    OPERATION(Play);
    OPERATION(Stop);
    OPERATION(Clear);
    OPERATION(Emit);
    OPERATION(SetEmitting);
}

// The active systems, which every frame advances.
struct ParticleSystem::All {
    static All& Get() { return Loop::Get().Part<All>(); }

    All() {
        Loop::Get().At(Phase::Particles, [this] {
            // Advance must not enable or disable a system, since that would change the list under
            // this loop.
            for (ParticleSystem* one : systems)
                one->Advance(one->realTime ? Time::RealDelta() : Time::Delta());
        });
    }

    std::vector<ParticleSystem*> systems;
    float longestStep = 0.05f;
};

void ParticleSystem::SetLongestStep(float seconds) { All::Get().longestStep = std::max(seconds, 0.001f); }

ParticleSystem::ParticleSystem() : scatter(uint32_t(Id())) {}

void ParticleSystem::OnEnable() {
    All::Get().systems.push_back(this);
    if (playsByItself) Begin();
}

void ParticleSystem::OnDisable() {
    std::erase(All::Get().systems, this);
    playing = false;
    particles.clear();
    lastPlace.reset();
}

void ParticleSystem::Begin() {
    if (playing) return;
    playing = true;
    // A delay of 2 starts the clock at -2, and EmitDue bears nothing until it has passed 0.
    time = -delay;
    owed = 0;
}

void ParticleSystem::Play() {
    for (auto& one : object.GetComponentsInChildren<ParticleSystem>()) one->Begin();
}

void ParticleSystem::Stop() {
    for (auto& one : object.GetComponentsInChildren<ParticleSystem>()) one->playing = false;
}

void ParticleSystem::Clear() {
    for (auto& one : object.GetComponentsInChildren<ParticleSystem>()) one->particles.clear();
}

// On a canvas or in local space the particles stay in the object's space and follow it through the
// shown matrix. In world space the placement is applied once, at birth, and later moves leave the
// living alone. A canvas overrides the space setting.
ParticleSystem::Frame ParticleSystem::CurrentFrame() const {
    if (object.GetComponentInParent<Canvas>()) return {{}, transform.ToWorld(), true, true};
    Matrix place = Matrix::Placement(transform.Position(), transform.Rotation(), transform.LocalScale());
    if (space == Space::Local) return {{}, place, true, false};
    return {place, {}, false, false};
}

Vector3 ParticleSystem::Wind() const { return bornOn ? velocity + bornOn->velocity : velocity; }

void ParticleSystem::Emit(int count) {
    Frame frame = CurrentFrame();
    for (int i = std::min(count, maxParticles); i > 0; i--) Bear(frame, {}, 0);
}

void ParticleSystem::Advance(float seconds) {
    if (!playing) lastPlace.reset();
    // Written so that NaN leaves here, too. lastPlace stays as it was, so way made while time
    // stands still counts later.
    if (!(seconds > 0) || (!playing && particles.empty())) return;
    Frame frame = CurrentFrame();
    Vector3 place = transform.Position(), way = place - lastPlace.value_or(place);
    lastPlace = place;

    // With a longest step of 0.05, 0.12 seconds become 3 steps of 0.04. Their offsets are -2, -1
    // and 0 strides, so the last ends where the object is now.
    int steps = int(std::ceil(seconds / All::Get().longestStep));
    float step = seconds / float(steps);
    Vector3 stride = way / float(steps);
    for (int left = steps - 1; left >= 0; left--) {
        // Moving comes first because Bear already ages and moves the new ones for their share of
        // the step.
        Move(step, frame);
        if (playing) EmitDue(step, frame, stride * float(-left), stride);
    }
}

void ParticleSystem::Move(float seconds, const Frame& frame) {
    // Gravity and wind follow the world's axes and are turned into the object's space if the
    // particles live there. On a canvas they follow the object's own axes.
    Quaternion fromWorld = frame.local && !frame.onCanvas ? transform.Rotation().Inverse() : Quaternion();
    Vector3 fall = fromWorld * Vector3{0, -gravity * seconds, 0};
    // Without drag this is the exact path under steady gravity, however the time is cut into
    // steps.
    Vector3 drift = (fromWorld * Wind() + fall / 2) * seconds;
    float kept = std::exp(-drag * seconds);
    // The survivors slide down over the dead in the same array and keep their order, oldest first.
    Particle* living = particles.data();
    for (Particle particle : particles) {
        particle.age += particle.aging * seconds;
        if (particle.age >= 1) continue;
        particle.position += particle.velocity * seconds + drift;
        particle.velocity = particle.velocity * kept + fall;
        *living++ = particle;
    }
    particles.resize(size_t(living - particles.data()));
}

// In these seconds the object has come a way, which ended at an offset from where it is now. The particles
// are spread over both time and way, or a fountain would come in puffs, one a frame.
void ParticleSystem::EmitDue(float seconds, const Frame& frame, Vector3 offset, Vector3 way) {
    double from = std::max(time, 0.0);
    time += seconds;
    double to = time;
    if (!loops && time > duration) {
        to = duration;
        playing = false;
    }
    // The clock has already moved on, so bursts that pass while emitting is off are lost, not made
    // up later.
    if (!emitting || time <= 0) return;

    for (int i = std::min(CountBursts(from, time), maxParticles); i > 0; i--) Bear(frame, offset, 0);
    float unit = frame.onCanvas ? std::max(std::abs(transform.Scale().x), 1e-6f) : 1;
    float due = rate * float(to - from) + ratePerUnit * way.Length() / unit;
    if (due <= 0) return;
    // The fraction left over waits for the next step. With 0.5 owed and 2 due, two are born, 0.75
    // and 0.25 of the step ago, and 0.5 stays owed. The earlier one goes first, which keeps the
    // list in order of age.
    for (owed = std::min(owed + due, float(maxParticles)); owed >= 1;) {
        owed--;
        float ago = std::min(owed / due, 1.0f);
        Bear(frame, offset - way * ago, seconds * ago);
    }
}

// Takes how often a burst has come before each end, and subtracts. A burst right at from counts
// and one right at to does not, so steps that join never count one twice. With a duration of 1 and
// a burst at 0.2, going from 1.1 to 1.3 gives 2 - 1 = 1.
int ParticleSystem::CountBursts(double from, double to) const {
    int count = 0;
    for (const Burst& burst : bursts) {
        auto timesBefore = [&](double moment) {
            if (moment <= burst.time) return 0;
            return loops && duration > 0 ? int(std::ceil((moment - burst.time) / duration)) : 1;
        };
        count += burst.count * (timesBefore(to) - timesBefore(from));
    }
    return count;
}

void ParticleSystem::Bear(const Frame& frame, Vector3 offset, float secondsAgo) {
    if (std::ssize(particles) >= maxParticles) return;
    Ray start = shape.Pick(scatter);
    if (bornOn) start.origin = bornOn->shape.Pick(scatter).origin;
    Particle particle;
    particle.velocity = frame.birth.Direction(start.direction * scatter.Pick(speed));
    particle.position = frame.birth.Point(start.origin) + particle.velocity * secondsAgo;
    // Local particles go with the object, so the way it has come is not added to them.
    if (!frame.local) particle.position += offset + Wind() * secondsAgo;
    particle.aging = 1 / std::max(scatter.Pick(lifetime), 1e-4f);
    particle.age = particle.aging * secondsAgo;
    particle.size = scatter.Pick(size) * frame.birth.Direction(Vector3::Right).Length();
    particle.turn = scatter.Pick(turn);
    particle.spin = scatter.Pick(spin);
    particle.color = uint16_t(scatter.Index(colors.size()));
    particle.sprite = uint16_t(scatter.Index(sprites.size()));
    particle.phase = scatter.Value() * 2 * PI;
    if (particle.age < 1) particles.push_back(particle);
}

void ParticleSystem::Draw(const Camera& camera) {
    if (particles.empty()) return;
    Frame frame = CurrentFrame();
    Quaternion view = facing == Facing::Ground ? Quaternion::Euler(90, 0, 0) : camera.transform.Rotation();
    meshes.Fill(*this, frame.shown, frame.onCanvas ? transform.Rotation() : view,
                frame.onCanvas ? frame.shown.Direction(Wind()) : Wind());
    meshes.Draw(*this);
}

Bounds ParticleSystem::GetBounds() const {
    if (particles.empty()) return {transform.Position(), {}};
    Vector3 min = particles[0].position, max = min;
    float widest = 0;
    for (const Particle& particle : particles) {
        Vector3 at = particle.position;
        min = {std::min(min.x, at.x), std::min(min.y, at.y), std::min(min.z, at.z)};
        max = {std::max(max.x, at.x), std::max(max.y, at.y), std::max(max.z, at.z)};
        widest = std::max(widest, particle.size);
    }
    Matrix shown = CurrentFrame().shown;
    Bounds bounds{shown.Point(min), {}};
    // The matrix may turn the box, so all eight corners count. The bits of i choose x, y and z: 5
    // is max x, min y, max z.
    for (int i = 1; i < 8; i++)
        bounds.Encapsulate(
            shown.Point({i & 1 ? max.x : min.x, i & 2 ? max.y : min.y, i & 4 ? max.z : min.z}));
    float reach = widest * ParticleMeshes::Reach(*this) + std::abs(flutter);
    bounds.extents += Vector3::One * (reach * shown.Direction(Vector3::Right).Length());
    return bounds;
}

int ParticleSystem::Queue() const { return material ? material->queue : Renderer::Queue(); }
