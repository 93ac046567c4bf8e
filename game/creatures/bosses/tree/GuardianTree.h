#pragma once

#include "game/creatures/bosses/tree/TreeBoss.h"

// The blotted tree in the heart of the wood. Each phase brings one element more: life, fire, wind and water.
class GuardianTree : public TreeBoss {
public:
    using GuardianState = TreeState;

    GuardianState guardianState() const { return treeState; }
    void SetGuardianState(GuardianState state) { treeState = state; }

    void InitializeAttackSequence() override;
    void DropSheild() { DropShield(); }
    void SpawnDropItems() { ShowDropPencils(true); }

    void OnStart() override;

private:
    void OnBattleBegun() override;
    void SetIdle() override;
    void MaybeBlink();
    void ShowDropPencils(bool shown);
};
