/*
 * Turns the combination into a particle cloud, taking the place of the members' own effect bounds
 * and sized by the width of a fire.
 */
#include "game/pencils/combinations/SteamDrawing.h"

#include "engine/core/Template.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/physics/Collider.h"

void SteamDrawing::ApplyCombinationDetails() {
    ComboDrawing::ApplyCombinationDetails(true);
    for (auto& member : Members()) member->DestroyEffectBounds();

    auto original = Resources::Load<Template>("Prefabs/SteamParticles");
    if (!original) return;
    auto steam = original->Instantiate(transform.Position(), {}, &object);
    auto puffs = steam->GetComponent<ParticleSystem>();
    float smallest = puffs->shape.radius;
    for (auto& fire : Members(DrawingType::Fire)) {
        // A fire no wider than the template's own radius changes nothing.
        if (fire->width <= smallest) continue;
        steam->GetComponent<PencilEffect>()->worldDrawing = fire;
        steam->GetComponent<SphereCollider>()->SetRadius(fire->width);
        puffs->shape.radius = fire->width;
        // Puffs sized 0.5 to 1 become 1.5 to 3 for a fire of width 3.
        puffs->size = {puffs->size.min * fire->width, puffs->size.max * fire->width};
    }
}
