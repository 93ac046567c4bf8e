/*
 * Keeps the liquid patches below its object and the shaders to paint them with. OnCreate gathers
 * the patches and loads shaders for the types it finds, so it has to run before
 * SetGraphicsQuality, which looks up a shader for each patch by type and quality.
 */
#include "game/level/liquids/Liquids.h"

#include "engine/core/Reflection.h"
#include "engine/render/Material.h"
#include "game/foundation/Collections.h"

REFLECT(Liquids) {
    FIELD(ready);
    OPERATION(SetGraphicsQuality);
}

const ComponentClass& Liquids::GetLiquidClassFromType(LiquidType type) {
    switch (type) {
        case LiquidType::Corruption: return ComponentClass::Of<CorruptionPatch>();
        case LiquidType::Water: return ComponentClass::Of<WaterPatch>();
        case LiquidType::Lava: return ComponentClass::Of<LavaPatch>();
        // Wall, Ice and Combined get the plain patch, whose Entered and Left do nothing.
        default: return ComponentClass::Of<LiquidPatch>();
    }
}

void Liquids::OnCreate() {
    instance = this;
    patches = object.GetComponentsInChildren<LiquidPatch>();
    for (auto type : {LiquidType::Corruption, LiquidType::Water, LiquidType::Lava, LiquidType::Combined}) {
        if (std::ranges::none_of(patches, [type](auto& patch) { return patch->type == type; })) continue;
        for (auto quality : EnumValues<QualityLevel>()) {
            // Normal goes without a suffix: water loads WaterShader for it, but WaterShaderSimple
            // for Simple.
            std::string suffix = quality == QualityLevel::Normal ? "" : ToText(quality);
            shaders[{type, quality}] = Resources::Load<Shader>("Shaders/" + ToText(type) + "Shader" + suffix);
        }
    }
}

void Liquids::OnStart() {
    StartRoutine(AfterWait(Seconds(1), [this] { ready = true; }));
}

void Liquids::SetGraphicsQuality(QualityLevel quality) {
    // A patch may be gone by now, as water is once PoolMagic has frozen it.
    for (auto& patch : patches)
        if (patch)
            patch->SetQualityLevel(Extensions::GetValueOrDefault(shaders, std::pair{patch->type, quality}));
}
