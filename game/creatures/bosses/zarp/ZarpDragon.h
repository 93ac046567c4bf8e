#pragma once

#include <memory>
#include <string>
#include <vector>

#include "game/creatures/bosses/AttackTurns.h"
#include "game/creatures/bosses/Boss.h"
#include "game/creatures/bosses/Diver.h"
#include "game/creatures/bosses/HazardGrid.h"

class Health;
class SummonGrid;
class Template;

// The last boss: Zarp as a dragon of ink. He attacks and summons by turns, and the right pencil disrupts an
// attack that he prepares. Only the parts that a morph shows can hurt him; one that is left standing brings
// on the scourge. The level sets Attacking, Morphed and BeamAttack, animates him, and stops him at the end.
//
// His states are in ZarpDragon.cpp, what he does in them in ZarpDragonAttacks.cpp.
class ZarpDragon : public Boss {
public:
    ZarpDragon() : Boss("Dragon", "Boss_ZarpDragon") {}

    CLASS_ENUM(ZarpDragonState, Idle, Attacking, ChangePositions, ScourgeAttack, BeamAttack, Morphed,
               Disrupted)
    CLASS_ENUM(Action, None, FlameGrenade, AreaFreeze, LightningFollow, WingFlap, DebrisSummon,
               IceMirrorSummon, ThornyBushSummon)

    static constexpr int HEALTH_OF_A_PART = 1000;

    Property<ZarpDragonState> zarpDragonState{ZarpDragonState::Idle};
    float attackPrepTime = 3, disruptedTime = 3, morphedTime = 5;
    Ref<Health> health;
    std::vector<Ref<SceneObject>> dragonBreakables;  // each inactive, and with a Health

    // The lower bounds of the bands of health by which he and his tail choose their stations.
    int posOneHealthVal = 4000, posTwoHealthVal = 3000, posThreeHealthVal = 2000;
    float dragonChangePositionsTime = 3;  // down, and as long up
    Ref<SceneObject> tailObj, dragonPositionA, dragonPositionB;
    Ref<SceneObject> dragonTailPosition1, dragonTailPosition2, dragonTailPosition3, dragonTailPosition4A,
        dragonTailPosition4B;

    Ref<SceneObject> mouthSpot;
    std::shared_ptr<Template> flameGrenadePrefab, explosionPrefab;
    int flameGrenadeDamage = 10, flameGrenadeCount = 3;
    float flameGrenadeInterval = 2;

    Ref<SceneObject> areaFreezeObj;  // a trigger, scaled to 0 while at rest
    int areaFreezeDamage = 5;
    float freezeSphereActiveRadius = 50, areaFreezeExpandTime = 3, areaFreezeShrinkTime = 0.5f;

    std::shared_ptr<Template> lightningStrikePrefab;
    int lightningStrikeDamage = 5, lightningFollowCount = 5;
    float lightningFollowInterval = 2, lightningStrikeLifetime = 3;
    Vector3 spawnAngles = HazardGrid::SPAWN_ANGLES;  // of a strike

    Ref<SummonGrid> summonGrid;
    std::vector<std::shared_ptr<Template>> debrisPrefabs;
    std::shared_ptr<Template> debrisBurstPrefab, iceMirrorPrefab, thornyBushPrefab;
    int debrisDamage = 10, debrisVolleyCount = 3, debrisPerVolley = 3, iceMirrorCount = 2,
        thornyBushCount = 3;
    float debrisSummonInterval = 3;  // also the delay of mirrors and bushes

    Ref<SceneObject> attackTarget;  // active during a sweep: what it carries does the harm
    Ref<SceneObject> scourgeJet;    // likewise, stretched from the mouth to the target
    std::vector<Ref<SceneObject>> scourgeAttackPoints;
    int scourgeAttackPasses = 3;
    float scourgeAttackTime = 5, scourgeAttackDelay = 1;

    ZarpDragonState CurrentState() const { return zarpDragonState.Get(); }
    DrawingType CurrentVulnerability() const;  // to the pencil that would disrupt him now
    Action AnnouncedAction() const { return turns.Announced().value_or(Action::None); }
    Action CurrentAction() const { return turns.Current().value_or(Action::None); }  // announced, or running

    void PM_HitWithDrawing(DrawingType type);
    void BreakableDestroyed();
    void BreakableSurvived();
    void MoveTail(Ref<SceneObject> newPosition);
    void ScourgeAttack();  // one sweep
    void Stop();           // Idle, and nothing more comes of what he had begun

    void OnStart() override;

private:
    struct Band {
        Ref<SceneObject> beamStation, tailStation;
    };

    void Enter(ZarpDragonState state);
    void ClearActionStreams();
    void EndActions();
    void EnterAttacking();
    void EnterDisrupted();
    void EnterChangePositions();
    void EnterScourge();
    void EnterBeam();
    void EnterMorphed();
    void ChangeStation();
    Band HealthBand() const;
    void VerifyTailPosition();

    void SelectAttack();
    static DrawingType WeaknessOf(Action action);
    void Perform(Action action);
    void FlameGrenade();
    void AreaFreeze();
    void LightningFollow();
    void DropDebris(int volleys);
    void IceMirrorSummon();
    void ThornyBushSummon();
    void AimScourge();
    void ShowScourge(bool shown);

    AttackTurns<Action> turns{*this,
                              {.select = [this] { SelectAttack(); },
                               .weakness = WeaknessOf,
                               .perform = [this](Action action) { Perform(action); }}};
    bool summonNext = false;
    ZarpDragonState previousState = ZarpDragonState::Idle;  // to which a dive returns
    Diver dragon, tail;
    std::vector<Ref<Health>> shownParts;
    Subscriptions actionStreams;   // until a state clears
    Subscriptions lastingStreams;  // until he is stopped
    Tween freeze, sweep;
};
