#pragma once

#include <memory>
#include <string>

#include "engine/core/Component.h"
#include "engine/core/Enumeration.h"

class StateMachine;
class Template;

ENUM(FlowerList, Sunflower, Emberflower, Frostflower)

// Grows one of three flowers, which the ice moth looks after.
class FlowerPot : public Component {
public:
    FlowerList currentFlower = FlowerList::Sunflower;
    std::shared_ptr<Template> sunFlowerPrefab, emberFlowerPrefab, frostFlowerPrefab;
    Ref<SceneObject> flowerSpawnSpot;
    Ref<SceneObject> currentFlowerObj;
    // Names in the flower.
    std::string isGrownString = "isGrown", isLitString = "isLit", growEventName = "Grow";
    std::string haloObjName = "Quad_Halo";  // a potted one has no halo

    bool IsFlowerAlive() const;
    bool IsFlowerLit() const;
    void SendIceMothInteraction();

    void OnStart() override;

private:
    Ref<StateMachine> Flower() const;
};
