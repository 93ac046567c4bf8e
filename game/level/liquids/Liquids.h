#pragma once

#include <map>

#include "game/level/liquids/LiquidPatch.h"

ENUM(QualityLevel, Simple, Normal, Beautiful)

// Above the patches of a level, as on its terrain: says how richly they are painted.
class Liquids : public Component {
public:
    static inline Ref<Liquids> instance;
    bool ready = false;  // a second after its start

    static const ComponentClass& GetLiquidClassFromType(LiquidType type);
    void SetGraphicsQuality(QualityLevel quality);

    void OnCreate() override;
    void OnStart() override;

private:
    std::vector<Ref<LiquidPatch>> patches;
    std::map<std::pair<LiquidType, QualityLevel>, std::shared_ptr<Shader>> shaders;
};
