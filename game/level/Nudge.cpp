/*
 * Finds the foremost drawing along a ray and lets it react. SeenAlong joins two sources, cutouts
 * in the scene and props of the terrain, into one Standing, so that its callers need not tell them
 * apart. NudgeAlong asks foes and animals first, then a speaker, then drawings and at last water.
 * RustleAlong only swings and sheds scraps, and FootOfAnimalAlong only looks.
 */
#include "game/level/Nudge.h"

#include "engine/core/Template.h"
#include "engine/machines/StateMachine.h"
#include "engine/physics/Physics.h"
#include "engine/render/Texture.h"
#include "engine/terrain/Cutout.h"
#include "engine/terrain/Decoration.h"
#include "engine/terrain/Terrain.h"
#include "engine/terrain/TerrainMap.h"
#include "engine/terrain/Theme.h"
#include "game/audio/FMODController.h"
#include "game/foundation/Constants.h"
#include "game/hero/StandingPicture.h"
#include "game/level/Speaker.h"
#include "game/pencils/PencilFeedback.h"
#include "game/pencils/things/Interactable.h"
#include "game/pencils/things/InteractableData.h"

// The distance is both limit and result: it comes in as the farthest allowed and leaves as that of
// the drawing found, or unchanged if there is none.
static Ref<Cutout> ForemostAlong(const Ray& ray, float& distance) {
    const Vector3 ahead = TerrainMap::Facing() * Vector3::Forward;
    Ref<Cutout> foremost;
    for (auto& drawing : Find::All<Cutout>()) {
        // Each drawing is taken as an upright plane through its foot, facing the view. If the foot
        // is 10 ahead and the ray gains 0.8 ahead per unit, the ray meets the plane after 10 / 0.8
        // = 12.5.
        float away = Dot(drawing->transform.Position() - ray.origin, ahead) / Dot(ray.direction, ahead);
        if (drawing->lies || away <= 0 || away >= distance || !drawing->IsMetBy(ray)) continue;
        distance = away;
        foremost = drawing;
    }
    return foremost;
}

// A flower bed is drawn in several parts, which stand close behind each other.
static void NudgeTogether(const Cutout& nudged) {
    constexpr float CLOSE = 0.5f;
    Vector3 foot = nudged.transform.Position();
    // The nudged drawing is at distance 0 from itself, so this loop swings it along with its
    // neighbours.
    for (auto& drawing : Find::All<Cutout>())
        if (!drawing->lies && Distance(drawing->transform.Position(), foot) < CLOSE) drawing->Nudge();
}

static constexpr const char* SPLASH = "Things/Effects/Splash";

static Ref<SceneObject> Shed(const std::string& what, Vector3 place) {
    constexpr float SECONDS = 3;
    auto fall = Resources::Load<Template>(what)->Instantiate(place);
    fall->DestroyAfter(SECONDS);
    return fall;
}

namespace {
struct Standing {  // a drawing, on its foot
    Vector3 foot;
    float height;
    const PropTraits& traits;
    const Prop* prop = nullptr;  // of the terrain, or else
    Ref<Cutout> cutout;

    // SeenAlong sets either prop or cutout, so whenever prop is null the cutout is there to be
    // used.
    void Swing() const { prop ? Terrain::Active()->Nudge(*prop) : NudgeTogether(*cutout); }

    // What has nothing of its own to shed is still of paper. Grass and flowers are in the way of every walk.
    Ref<SceneObject> ShedScraps() const {
        constexpr float SMALL = 3;
        // A drawing of height 2 sheds nothing, while one of height 4 sheds scraps 2 above its
        // foot.
        if (height < SMALL) return {};
        return Shed("Things/Effects/Scraps", foot + Vector3::Up * (height / 2));
    }
};
}  // namespace

static std::optional<Standing> SeenAlong(const Ray& ray, float distance) {
    // Needs an active terrain, which every caller tests beforehand.
    auto terrain = Terrain::Active();
    auto drawing = ForemostAlong(ray, distance);
    // By now the distance has shrunk to that of the foremost cutout, so a prop is wanted only if
    // it stands in front of it.
    if (const Prop* prop = terrain->PropAlong(ray, distance))
        return Standing{.foot = TerrainMap::ToWorld(prop->place, prop->floor),
                        .height = prop->drawing->Size().y * prop->size,
                        .traits = *prop->traits,
                        .prop = prop};
    if (!drawing) return {};
    // The traits are looked up by the last part of the path: "Things/Trees/Oak" gives "Oak".
    // Without a slash, npos + 1 wraps to 0 and the whole path is used.
    const std::string& path = drawing->sprite->path;
    return Standing{.foot = drawing->transform.Position(),
                    .height = drawing->sprite->Size().y * drawing->transform.Scale().y,
                    .traits = terrain->theme->TraitsOf(path.substr(path.rfind('/') + 1)),
                    .cutout = drawing};
}

static float DistanceToGround(const Ray& ray) {
    auto ground = Physics::Raycast(ray, Physics::FAR, LayerMaskConstants::Terrain);
    // Where the ray meets no ground, FAR stands in as the limit for the searches that follow.
    return ground ? ground->distance : Physics::FAR;
}

// By a foe, who says at once why he cannot be hit now, or by a small animal.
static bool IsFelt(const Ray& ray) {
    for (auto& hit : Physics::RaycastAll(ray, Physics::FAR)) {
        auto foe = hit.object->GetComponent<Interactable>();
        // Tease comes last, so only a foe that the ray really meets is teased. If it declines, the
        // search goes on with its machine and the hits behind it.
        if (foe && foe->fsmData && foe->fsmData->IsSeenAlong(ray) && foe->fsmData->Tease()) return true;
        auto machine = hit.object->GetComponent<StateMachine>();
        if (!machine || !machine->Answers("Nudged")) continue;
        machine->SendEvent("Nudged");
        return true;
    }
    return false;
}

void NudgeAlong(const Ray& ray) {
    if (!Terrain::Active() || IsFelt(ray)) return;
    // The ground limits the search, so nothing hidden behind a hill reacts.
    float distance = DistanceToGround(ray);
    auto picture = StandingPicture::SeenAlong(ray, distance);
    auto speaker = picture ? picture->GetComponent<Speaker>() : nullptr;
    // A reminder does not end the method: a drawing on the same ray still swings.
    if (speaker && speaker->IsEnabled()) speaker->Remind();
    if (auto drawing = SeenAlong(ray, distance)) {
        drawing->Swing();
        if (!drawing->traits.says.empty()) PencilFeedback::HeroSays(drawing->traits.says);
        const std::string& own = drawing->traits.sheds;
        auto fall = own.empty() ? drawing->ShedScraps() : Shed(own, drawing->foot);
        // Empty when a small drawing has nothing of its own to shed. It then swings without a
        // sound.
        if (fall)
            PlaySoundAt(own.ends_with("Splash") ? AudioReference::Splash : AudioReference::RustleBush, fall);
        return;
    }
    // Reached only if no drawing was met, so a reed in front of the water takes the tap for
    // itself.
    if (auto water = Physics::Raycast(ray, distance, LayerMaskConstants::Water))
        PlaySoundAt(AudioReference::Splash, Shed(SPLASH, water->point));
}

void RustleAlong(const Ray& ray) {
    if (!Terrain::Active()) return;
    auto drawing = SeenAlong(ray, DistanceToGround(ray));
    if (!drawing) return;
    drawing->Swing();
    drawing->ShedScraps();
}

std::optional<Vector3> FootOfAnimalAlong(const Ray& ray, float distance) {
    auto drawing = Terrain::Active() ? SeenAlong(ray, distance) : std::nullopt;
    // A drawing that sheds feathers and blocks {0, 0} counts, but a tree that sheds apples and
    // blocks {1, 1} does not.
    bool isAnimal = drawing && !drawing->traits.sheds.empty() && drawing->traits.blocks == Vector2{};
    return isAnimal ? std::optional(drawing->foot) : std::nullopt;
}
