#pragma once

#include <memory>
#include <vector>

#include "engine/core/Component.h"

class Material;

// A root of a blotted tree, with crystals of ink on it. The upper half of its texture is sick, the lower
// well.
class GuardianTreeRoot : public Component {
public:
    Ref<SceneObject> rootObj, corruptionCrystalContainer;

    void Cleanse();  // health runs up the root, and the crystals shrink away

    void OnStart() override;

private:
    std::vector<std::shared_ptr<Material>> rootMaterials;
    std::vector<Ref<SceneObject>> crystalPivots;
};
