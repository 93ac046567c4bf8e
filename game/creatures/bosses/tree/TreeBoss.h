#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/audio/Audio.h"
#include "engine/core/Enumeration.h"
#include "engine/core/Event.h"
#include "game/creatures/bosses/Boss.h"

class Body;
class Material;
class StateMachine;
class Template;

// What the tree bosses share. A tree only counts, sounds and moves: the level's machine leads the fight, and
// tells it of every attack that the hero has undone.
class TreeBoss : public Boss {
public:
    TreeBoss() : Boss("GuardianTree", "Boss_GuardianTree") {}

    CLASS_ENUM(TreeState, Idle, Attacking, Stunned, Cleansing, Dying, Dead)

    Property<TreeState> treeState{TreeState::Idle};
    int phase = 0;          // 1 when the battle begins, and one more whenever the shield drops
    int activeAttacks = 0;  // still to be undone in this phase

    Ref<Body> rigidbody;
    std::shared_ptr<Material> lightMaterial, darkMaterial;  // it begins in the dark one
    Ref<StateMachine> victoryFSM;                           // its object is woken by the tree's death
    Event<> onDeadCallback;

    Ref<SceneObject> lifeAttackObj, fireAttackObj, windAttackObj, waterAttackObj, finalAttackObj;
    std::shared_ptr<Template> corruptionAttackPrefab;
    std::vector<Ref<SceneObject>> corruptionAttackSpawn;
    std::vector<Ref<SceneObject>> dropPencils;

    std::string animName_Blink = "Blink", animName_Death = "Death", animName_Idle = "Idle",
                animName_Idle2 = "Idle2", animName_Bliss = "Bliss", animName_Damage = "Damage",
                animName_Blow = "Blow", animName_BubbleWobble = "BubbleWobble", animName_Slam = "Slam";

    void BeginBattle();                                     // acts once
    virtual void InitializeAttackSequence() { SetIdle(); }  // at the start of each phase
    void AttackNegated();                                   // the last one drops the shield
    void DropShield();
    void CorruptionProjectileAttack();
    void FinalAttack();

    void TreeDying();
    void TreeDead();
    void StopAllAudio();
    void SetAnimation(int track, std::string name, bool loop) override;  // on track 0 at full speed

    void OnCreate() override;
    void OnStart() override;

protected:
    virtual void OnBattleBegun() {}
    virtual void SetIdle();  // also after every animation of track 0 but death, damage and bliss

private:
    void WatchSkeleton();

    EventInstance treeIdleLoopAudio;
};
