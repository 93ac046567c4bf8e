#pragma once

#include <memory>
#include <string>

#include "engine/animation/Tween.h"
#include "game/creatures/bosses/tree/TreeBoss.h"

// A beam of fire that sweeps from its owner's left, past its front, to its right and back. On level ground
// its end draws a V, whose corners lie twice as far from the spawn point as that is high.
class GuardianTreeFireBeam : public Component {
public:
    Property<TreeBoss::TreeState> treeState{TreeBoss::TreeState::Idle};  // Attacking starts the sweep anew
    float facingAngle = 0, maxAngle = 180;
    Vector3 facingDirection;  // zero until it sweeps
    int fireBeamDamage = 5;
    std::string deathSource;
    Ref<SceneObject> fireSpawnPosition;
    std::shared_ptr<Template> fireBeamPrefab;

    void Initialize();
    void FireBeam();  // it burns as long as this component lives

    void OnFrame() override;

private:
    void Sweep();
    Vector3 Aim() const;
    void PointAtGround(SceneObject& beam) const;

    Tween sweep;
    Subscription attackActionDisposable;
};
