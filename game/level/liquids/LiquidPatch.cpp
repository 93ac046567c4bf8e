/*
 * Gives each liquid its effect on whatever enters or leaves it. The base class takes outline and
 * colour from the terrain's pool and passes the compound trigger's events to the Entered and Left
 * of the subclass. Water tells heroes, creatures and critters; ice, lava and corruption raise a
 * flag on the hero, and corruption also tells creatures. Water looks twice a second, besides, for
 * a hero who is stuck in it.
 */
#include "game/level/liquids/LiquidPatch.h"

#include "engine/core/Reflection.h"
#include "engine/navigation/Navigation.h"
#include "engine/physics/Physics.h"
#include "engine/render/Renderer.h"
#include "engine/terrain/Terrain.h"
#include "game/creatures/Creature.h"
#include "game/creatures/Critter.h"
#include "game/foundation/ChannelLogger.h"
#include "game/hero/Player.h"
#include "game/hero/WalkTarget.h"
#include "game/level/liquids/ObservableCompoundTriggerTrigger.h"

REFLECT(LiquidPatch) {
    FIELD(type);
    FIELD(color);
    FIELD(points);
}
REFLECT(WaterPatch) { BASE(LiquidPatch); }
REFLECT(IcePatch) { BASE(LiquidPatch); }
REFLECT(LavaPatch) { BASE(LiquidPatch); }
REFLECT(CorruptionPatch) { BASE(LiquidPatch); }

void LiquidPatch::OnCreate() { renderers = object.GetComponentsInChildren<MeshRenderer>(); }

void LiquidPatch::OnStart() {
    // Without a pool the patch keeps the points and colour it was given.
    if (const Pool* pool = FindPool()) {
        SetOutline(pool->Shore());
        color = pool->surface->GetColor("_Shallow");
    }
    trigger = GetComponent<ObservableCompoundTriggerTrigger>();
    if (!trigger) return;
    trigger->Entered().Subscribe(this, [this](auto& other) { Entered(*other); });
    trigger->Left().Subscribe(this, [this](auto& other) { Left(*other); });
}

void LiquidPatch::OnDisable() {
    if (trigger) trigger->OnDisable();
}

const Pool* LiquidPatch::FindPool() const {
    auto terrain = Terrain::Active();
    return terrain ? terrain->PoolOf(object) : nullptr;
}

void LiquidPatch::SetOutline(std::vector<Vector2> outline) {
    points = outline;
    polygon = {std::move(outline), {}};
}

// A null shader changes nothing. The renderers were gathered in OnCreate, so some may be gone by
// now, and children added later are not reached.
void LiquidPatch::SetQualityLevel(const std::shared_ptr<Shader>& shader) {
    if (!shader) return;
    if (const Pool* pool = FindPool()) pool->surface->shader = shader;
    for (auto& renderer : renderers)
        if (renderer && renderer->material) renderer->OwnMaterial()->shader = shader;
}

void WaterPatch::OnStart() {
    // The base class subscribes to the trigger; without this call the water would hear of nobody
    // entering or leaving.
    LiquidPatch::OnStart();
    Interval(0.5f).Subscribe(this, [this] { HelpHeroAshore(); });
}

// True for a hero in control, carried by nothing, whose place lies in this very pool and off the
// navigation mesh. Where the mesh reaches into the pool he can walk out by himself.
bool WaterPatch::HoldsHero() const {
    auto hero = Player::instance;
    const Pool* pool = FindPool();
    if (!pool || !hero || !hero->playerInControl || hero->object.Parent()) return false;  // a raft carries it
    Vector3 place = hero->transform.Position();
    // The terrain needs no check here, as FindPool gives a pool only when there is one.
    return Terrain::Active()->PoolAt(place) == pool && !Navigation::IsOnMesh(place);
}

// A blow can throw the hero too far in to be pulled back, and no path starts there. Who has only just fallen
// in may be helped by what he fell from.
void WaterPatch::HelpHeroAshore() {
    constexpr float FARTHEST = 80, SECONDS = 0.6f;
    // The exchange stores the new answer and gives back the one from half a second ago. Help needs
    // both to be true, so it comes between half a second and a second after the fall.
    bool heldHero = std::exchange(holdsHero, HoldsHero());
    if (!heldHero || !holdsHero) return;
    auto hero = Player::instance;
    // If no point of the mesh lies within 80, nothing happens now, and the next round tries again.
    if (auto shore = Navigation::NearestPoint(hero->transform.Position(), FARTHEST))
        hero->PM_JumpToPoint(*shore, SECONDS);
}

bool WaterPatch::IsWater(Vector3 point, float) const {
    auto hit = Physics::Raycast({point + Vector3::Up * 10, Vector3::Down});
    if (!hit) return false;
    // The ray comes from ten units above, so a bridge or anything else over the water is hit first
    // and makes the answer false.
    bool own = hit->object->GetComponentInParent<WaterPatch>().Get() == this;
    ChannelLogger::LogChannel("info", LogSeverity::Message, "HIT WATER: {0}", own);
    return own;
}

void WaterPatch::Entered(Collider& other) {
    if (auto hero = other.GetComponent<Player>()) hero->HitWater();
    if (auto creature = other.GetComponent<Creature>()) creature->HitWater();
    if (auto critter = other.GetComponent<Critter>()) critter->HitWater();
    // The rest concerns only the mark the hero walks to: in water his action is cancelled, and the
    // mark's exit is reported by hand although it may still lie there.
    if (!other.GetComponent<WalkTarget>()) return;
    if (Player::instance) Player::instance->CancelAction();
    trigger->OnTriggerExit(other);
}

void WaterPatch::Left(Collider& other) {
    if (auto hero = other.GetComponent<Player>()) hero->LeftWater();
    if (auto creature = other.GetComponent<Creature>()) creature->LeftWater();
    if (auto critter = other.GetComponent<Critter>()) critter->LeftWater();
}

IcePatch::IcePatch() : flag(&Player::InIceVolume) {}

void IcePatch::Entered(Collider& other) {
    auto hero = other.GetComponent<Player>();
    if (!hero) return;
    ChannelLogger::LogChannel("info", LogSeverity::Message, "InIce");
    flag.Raise(hero);
}

void IcePatch::Left(Collider& other) {
    if (!other.GetComponent<Player>()) return;
    flag.Lower();
    ChannelLogger::LogChannel("info", LogSeverity::Message, "OutIce");
}

LavaPatch::LavaPatch() : flag(&Player::TakingLavaDamage) {}

void LavaPatch::Entered(Collider& other) {
    if (auto hero = other.GetComponent<Player>()) flag.Raise(hero);
}

void LavaPatch::Left(Collider& other) {
    if (other.GetComponent<Player>()) flag.Lower();
}

CorruptionPatch::CorruptionPatch() : flag(&Player::InCorruptionVolume) {}

void CorruptionPatch::Entered(Collider& other) {
    if (auto hero = other.GetComponent<Player>()) flag.Raise(hero);
    // Both lookups can find the same creature, when the collider sits on the creature's own
    // object; the second finds it from a collider on one of its parts. The check of
    // InCorruptionVolume before each call is there to keep it from being told twice.
    for (auto creature : {other.GetComponent<Creature>(), other.object.GetComponentInParent<Creature>()})
        if (creature && !creature->InCorruptionVolume) creature->CoruptionEnterInteraction();
}

void CorruptionPatch::Left(Collider& other) {
    if (other.GetComponent<Player>()) flag.Lower();
    // The same pair of lookups as on entering; a creature that no longer counts as inside is
    // passed over.
    for (auto creature : {other.GetComponent<Creature>(), other.object.GetComponentInParent<Creature>()})
        if (creature && creature->InCorruptionVolume) creature->CoruptionExitInteraction();
}
