/*
 * Changes the whole terrain pool at its object's position, from water to ice or from blight to
 * clear ground. Freeze and Cleanse look the pool up anew and do nothing unless it carries the
 * patch they act on. That patch goes at once, so the liquid stops acting immediately, while the
 * colours and the strewn particles take the given seconds.
 */
#include "game/level/liquids/PoolMagic.h"

#include "engine/animation/Tween.h"
#include "engine/core/Reflection.h"
#include "engine/core/Template.h"
#include "engine/navigation/NavigationShapes.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/terrain/RegionMeshes.h"
#include "engine/terrain/Terrain.h"
#include "engine/terrain/TerrainMap.h"
#include "engine/terrain/Theme.h"
#include "game/foundation/Constants.h"
#include "game/level/liquids/LiquidPatch.h"

REFLECT(PoolMagic) {
    FIELD(effect);
    OPERATION(Freeze);
    OPERATION(Cleanse);
    OPERATION(Sprinkle);
}

// To three colours of the theme.
static void DyePool(const Pool& pool, const char* shallow, const char* deep, const char* foam,
                    float seconds) {
    for (auto [uniform, paint] : {std::pair{"_Shallow", shallow}, {"_Deep", deep}, {"_Foam", foam}}) {
        auto dye = [surface = pool.surface, name = uniform](Color color) { surface->Set(name, color); };
        // Starts from the colour the surface has now, not from a fixed one. The active terrain is
        // there, since the caller's pool was found through it.
        Tween::Value(pool.object, pool.surface->GetColor(uniform), Terrain::Active()->theme->Paint(paint),
                     seconds, dye);
    }
}

// It laps a little over the shore, to join the ways there.
static std::shared_ptr<Mesh> WayOverPool(const Pool& pool) {
    auto way = std::make_shared<Mesh>();
    AddFloor(*way, pool.region, 0);
    AddRibbon(*way, pool.region, [](Vector2 place, Vector2 outwards, float) {
        return Rung{{{TerrainMap::ToWorld(place)}, {TerrainMap::ToWorld(place + outwards)}}};
    });
    return way;
}

const Pool* PoolMagic::FindPool() const {
    auto terrain = Terrain::Active();
    return terrain ? terrain->PoolAt(transform.Position()) : nullptr;
}

void PoolMagic::Freeze(float seconds) {
    const Pool* pool = FindPool();
    auto water = pool ? pool->object->GetComponent<WaterPatch>() : nullptr;
    if (!water) return;
    // Removed before the ice is added, so that the pool never holds both, and a second Freeze
    // finds no water.
    water->DestroyNow();
    pool->object->layer = LayerConstants::IgnoreRaycast;
    pool->object->AddComponent<IcePatch>()->type = LiquidType::Ice;
    pool->object->AddComponent<NavigationFloor>()->mesh = WayOverPool(*pool);
    pool->surface->Set("_Flow", 0.0f);
    // The names are crossed on purpose of the call: shallow takes ice-foam, and foam takes
    // ice-deep.
    DyePool(*pool, "ice-foam", "ice", "ice-deep", seconds);
    Sprinkle(effect, seconds);
}

void PoolMagic::Cleanse(float seconds) {
    const Pool* pool = FindPool();
    auto blight = pool ? pool->object->GetComponent<CorruptionPatch>() : nullptr;
    if (!blight) return;
    blight->DestroyNow();
    DyePool(*pool, "ground", "ground", "ground-light", seconds);
    Tween::Value(pool->object, 1.0f, 0.0f, seconds,
                 [stain = pool->stain](float left) { stain->color.a = left; });
    Sprinkle(effect, seconds);
    // The fades run on this object, so it has to last as long as they do.
    pool->object->DestroyAfter(seconds);
}

void PoolMagic::Sprinkle(const std::shared_ptr<Template>& particles, float seconds) {
    constexpr float LONGEST_LIFE = 3;
    const Pool* pool = FindPool();
    // A change that takes no time strews nothing.
    if (!pool || !particles || seconds <= 0) return;
    auto area = std::make_shared<Mesh>();
    AddFloor(*area, pool->region, 0.3f);
    auto strewn = particles->Instantiate();
    auto system = strewn->GetComponent<ParticleSystem>();
    system->shape.mesh = area;
    // Stopping comes before destroying, to let the last particles live out their time: with 2
    // seconds, the system stops at 2 and its object goes at 5.
    system->StartRoutine(AfterWait(Seconds(seconds), [system] { system->Stop(); }));
    strewn->DestroyAfter(seconds + LONGEST_LIFE);
}
