#pragma once

#include "game/creatures/bosses/tree/TreeBoss.h"

// The flower tree in Zarp's garden. The level shows its attacks, says how many there are, and animates it.
class Zedivuzurur : public TreeBoss {
public:
    TreeState displayState = TreeState::Idle;  // as it was when the battle began

private:
    void OnBattleBegun() override { displayState = treeState; }
};
