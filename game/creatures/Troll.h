#pragma once

#include "game/creatures/Creature.h"

class Butterfly;

// Too strong to fight, but it follows a butterfly anywhere; and where the level says so, it turns to a stone
// that a pickaxe or an axe can break.
class Troll : public Creature {
public:
    std::string stoneAnimation = "WarmDeath";
    float butterflyRange = 10;  // this near, it stops and gazes
    Ref<Butterfly> butterfly;   // the one that it follows
    bool isStoned = false;

    void SetButterfly(Ref<Butterfly> followed);
    void ButterflyFlee();
    bool CheckCurrentButterflyTarget(Ref<SceneObject> target) const { return target == currentTarget; }
    void TurnToStone();

    void PlayerInCollecting(bool isCollecting) override;
    void OnKilled() override;
    void ReturnHomePosition() override;
    void OnTriggerEnter(Collider& other) override;

protected:
    bool IsStone() const override { return isStoned; }
    Stream<float> Ticks() const override;
    void AlertUpdate() override;
    bool CheckAttackTarget() override;
    void HandleAnimationComplete(const Skeleton::Track& trackEntry) override;
    void CheckTrollTarget();  // one step after something that is not the hero

private:
    bool Chases(const std::string& tag) const;
    void FallSilent();
    void Harden();
};
