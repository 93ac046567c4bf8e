#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/animation/Skeleton.h"
#include "engine/animation/Tween.h"
#include "game/creatures/bosses/AttackQueue.h"
#include "game/creatures/bosses/Boss.h"
#include "game/creatures/bosses/BossState.h"
#include "game/creatures/bosses/FlameSweep.h"
#include "game/creatures/bosses/RollingChase.h"

class Body;
class ContactStreams;
class Health;
class StateMachine;
class Template;

// The boss of the volcano. His heat is his speed and his armour: on fire he cannot be hurt, and cold he
// cannot move. It rises by itself, and the level's machines say what else changes it. Twice, as his health
// falls, he floods the arena with lava.
//
// He begins as soon as he is active and the hero has spawned. His attacks are in GiantSalamanderAttacks.cpp.
class GiantSalamander : public Boss {
public:
    GiantSalamander() : Boss("GiantSalamander", "Boss_Salamander") {}

    CLASS_ENUM(SalamanderState, LavaFlood, Active, Attacking, Dying, Dead)
    CLASS_ENUM(HeatState, OnFire, Hot, Cool, Cold)
    CLASS_ENUM(Attack, None, Charge, Roll, FlameGrenades, FlameStream)
    static constexpr int MAX_HEAT = 11;

    BossState<SalamanderState> salamanderState{*this, SalamanderState::Active};
    Property<HeatState> heatState{HeatState::OnFire};
    Property<int> heatGrade{MAX_HEAT};
    int phase = -1;          // 1 when the battle begins, and one more with each flood and with his death
    float staysColdFor = 0;  // seconds in which a cold one does not warm up by itself
    float maxAttackSpeed = 10, curAttackSpeed = 0, curTimeScale = 1;

    Ref<Health> health;
    Ref<StateMachine> victoryFSM;  // is sent "startSequence" …
    float dyingTimeInterval = 3;   // … so long after his death

    std::vector<Ref<StateMachine>> bossSpouts;  // the vents: they take "turnAllVentsOff" and "turnFireOn"
    std::vector<std::string> availableSpoutNames{"Fire", "Lava", "Water"};

    Ref<SceneObject> flameStreamSpot;  // his perch
    Ref<SceneObject> lavaFloodObj;
    float lavaFloodRestY = -50, lavaFloodActiveY = -25;
    float lavaUpSpeed = 5;                           // seconds, as all of these: of his leap to the perch
    float lavaTime_phase2 = 3, lavaTime_phase3 = 4;  // until the flood, and until the lava vents before it
    float lavaFloodTime_phase3 = 5;                  // of those vents
    float lavaFloodSpeedUp = 5, lavaFloodDelayTime = 5, lavaFloodSpeedDown = 3;

    int chargeAttackDamage = 20, rollAttackDamage = 15, flameGrenadeDamage = 15, flameStreamDamage = 10;
    float attackPauseTimeInterval = 5;  // he rolls and pauses in turn
    int flameGrenadeCount = 0;          // left of this volley
    std::shared_ptr<Template> flameGrenadePrefab, explosionPrefab;
    Ref<SceneObject> shotSpot, flameStreamObj;
    Ref<SceneObject> flameStreamTarget, flameStreamTargetBegin, flameStreamTargetEnd;

    std::string animName_Idle = "Idle", animName_Walk = "Walk", animName_Roar = "Roar",
                animName_Drool = "Drool";
    std::string animName_Flames = "Flames", animName_SuperHot = "SuperHot",
                animName_CooledDown = "CooledDown", animName_Cold = "Cold";
    std::string animName_BallMode = "BallMode", animName_BallSpeedUp = "BallSpeedUp",
                animName_BallSpeedUp2 = "BallSpeedUp2", animName_RollBounce = "RollBounce",
                animName_FastRoll = "FastRoll", animName_SlowRoll = "SlowRoll";
    std::string animName_FlameGrenade = "FlameGrenade", animName_FlameStream = "FlameStream";
    std::string animEvent_BallSpeedUp_MaxSpeed = "MaxSpeed", animEvent_FlameAttack_Fire = "Fire";
    int animTrack_Main01 = 0, animTrack_Main02 = 1, animTrack_Heat01 = 2, animTrack_Heat02 = 3,
        animTrack_Ambient = 4;

    SalamanderState CurrentState() const { return salamanderState.Get(); }
    Attack CurrentAttack() const { return attacks.Current().value_or(Attack::None); }

    void BeginBattle();
    void PM_AddHeat(int amt);
    void PM_RemoveHeat(int amt);

    void OnStart() override;
    void OnPhysicsStep() override;
    void OnFrame() override { attacks.BeginAction(); }

private:
    void SetTimeScale(float scale);
    void Roar();

    void HeatChanged(int grade);
    void ShowHeat(HeatState heat);
    void MoveAtHeatsPace();
    bool IsFrozen() const { return heatState.Get() == HeatState::Cold; }

    void StartVents();
    void ChangeVents();
    void StopVents();
    void TurnVents(const std::string& kind);

    void HealthChanged(int left);
    void EnterLavaFlood();
    void Flood();
    void Ebb();
    Tween MoveLava(float height, float seconds);
    void EnterDying();

    void Perform(Attack attack);
    void QueueOpening();
    void FinishAction();
    void BreakOffAttacks();
    void HandleAnimationEvent(const std::string& event);
    void HandleAnimationComplete(const std::string& animation);
    void Stride(Vector3 velocity);
    void RunOverHero(int damage);
    void LeapToPerch(float height, float seconds);

    void Charge();
    void RollAction();
    void StartRolling();
    void PauseRolling();
    void ThrowGrenade();
    void FlameStream();
    void Breathe();

    AttackQueue<Attack> attacks{[this](Attack attack) { Perform(attack); }};
    Subscriptions attackStreams;  // of the attack that he is making
    Subscriptions rolling;        // until the roll's next pause
    Subscription ventChanges;
    Tween leap, lava;
    FlameSweep breath;
    RollingChase chase;
    bool isRollingPause = false;
    float coldUntil = 0;  // game time
    Ref<Body> rigidbody;
    Ref<ContactStreams> collisionTrigger;
};
