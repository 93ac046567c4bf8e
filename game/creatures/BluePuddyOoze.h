#pragma once

#include <memory>
#include <string>

#include "engine/core/Component.h"
#include "engine/core/Maths.h"

class ParticleSystem;
class Template;
class ToolInteractable;

// Beside a Creature: lets the ooze grow into a large one, or burst into three small ones. Its machine says
// when. For its first second it is not ready for either, nor for tools.
class BluePuddyOoze : public Component {
public:
    static constexpr int MaxDepthInFamilyTree = 2, splitAmount = 3;

    int DepthInFamilyTree = 0;  // how many splits it stems from
    std::shared_ptr<Template> BluePuddyOozePrefab, BabyPuddyOozePrefab;
    Ref<SceneObject> creatureAnimation;  // its figure
    Ref<ToolInteractable> toolInteractable;
    Ref<ParticleSystem> slimePartSys;
    std::string explodeAnimation = "Explode", spawnAnimation = "Spawn";

    bool ableToEvovle() const { return bluePuddyReady && DepthInFamilyTree <= MaxDepthInFamilyTree; }
    bool ableToSplit() const { return bluePuddyReady && DepthInFamilyTree < MaxDepthInFamilyTree; }
    void Grow();
    void Split();

    void OnStart() override;
    void OnCollisionEnter(const Collision& collision) override;

private:
    void WaitToBeReady();
    void Growing();
    Routine Splitting();
    void HideFigure();
    Ref<SceneObject> Bear(const Template& kind, Vector3 place, float push, int depth);

    bool bluePuddyReady = false;
};
