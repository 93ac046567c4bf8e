/*
 * Finds the shared looks through a single registered instance, made from its template on first
 * request. Registration happens in OnCreate, not here, so Instance() only reads what that has set.
 */
#include "game/foundation/VORK2ResourceManager.h"

#include "engine/core/Reflection.h"
#include "engine/core/Template.h"
#include "engine/render/Texture.h"
#include "game/foundation/ChannelLogger.h"

REFLECT(Pencil) {
    FIELD(type);
    FIELD(image);
    FIELD(trailParticle);
    FIELD(effectParticle);
    FIELD(interactionParticle);
}

REFLECT(VORK2ResourceManager) {
    FIELD(pencils);
    FIELD(playerHitEffect);
    FIELD(fireEffect);
    FIELD(poisonEffect);
    FIELD(stormEffect);
    FIELD(corruptionEffect);
    FIELD(freezeEffect);
    FIELD(lightningStormEffect);
    FIELD(wrongToolEffect);
    FIELD(oneInkPickup);
    FIELD(fiveInkPickup);
    FIELD(twentyFiveInkPickup);
    FIELD(oneHundredInkPickup);
    FIELD(heartPickup);
    FIELD(pagePickup);
}

Ref<VORK2ResourceManager> VORK2ResourceManager::Instance() {
    if (instance) return instance;
    if (auto original = Resources::Load<Template>("Prefabs/VORK2ResourceManager")) {
        // What Instantiate returns is not needed: the new component's OnCreate has to set the
        // instance before the next line reads it.
        original->Instantiate();
        return instance;
    }
    ChannelLogger::LogChannel("info", LogSeverity::Error, "ResourceManager cannot be loaded from resources");
    return {};
}

Pencil VORK2ResourceManager::GetPencil(PencilType type) const {
    // The first entry of a type wins. The caller gets a copy, and one of type None without images
    // when nothing matches.
    for (auto& pencil : pencils)
        if (pencil.type == type) return pencil;
    return {};
}
