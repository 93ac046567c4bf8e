#pragma once

#include <memory>
#include <string>

#include "game/creatures/bosses/AttackTurns.h"
#include "game/creatures/bosses/Boss.h"
#include "game/creatures/bosses/Diver.h"
#include "game/creatures/bosses/FlameSweep.h"

class SummonGrid;
class Template;

// The dragon of the high peaks. She announces each attack, and until it comes one pencil disrupts it; now and
// then she dives to her other station. She has no health: the level animates her, counts the disruptions and
// stops her.
class Dragon : public Boss {
public:
    Dragon() : Boss("Dragon", "Boss_Dragon") {}

    CLASS_ENUM(DragonState, Idle, Attacking, Disrupted, ChangePositions)
    CLASS_ENUM(Action, None, FlameStream, FreezeGrenades, LightningStorm)

    Property<DragonState> dragonState{DragonState::Idle};
    float attackPrepTime = 3, disruptedTime = 5;
    Ref<SceneObject> mouthSpot;

    float dragonChangePositionsTime = 3;  // down, and as long up
    Ref<SceneObject> dragonPositionA, dragonPositionB;
    Ref<SceneObject> curDragonPosition;  // during a dive, the one where she will come up

    int flameStreamDamage = 10;
    Ref<SceneObject> flameStreamObj;  // a beam, inactive at rest
    Ref<SceneObject> flameStreamTarget, flameStreamTargetBegin, flameStreamTargetEnd;

    std::shared_ptr<Template> freezeGrenadePrefab;
    int freezeGrenadeDamage = 5, freezeGrenadeCount = 3;
    float freezeGrenadeInterval = 2;

    Ref<SummonGrid> summonGrid;
    std::shared_ptr<Template> lightningStrikePrefab;
    int lightningStrikeDamage = 10, lightningStormVolleys = 3, lightningStrikesPerVolley = 25;
    float lightningStormDelay = 3, lightningStormInterval = 2, lightningStrikeLifetime = 3;

    DrawingType CurrentVulnerability() const;  // to the pencil that would disrupt her now
    Action AnnouncedAction() const;            // while it can be disrupted
    Action CurrentAction() const { return turns.Current().value_or(Action::None); }  // announced, or running

    void BeginBattle();
    bool PM_HitWithDrawing(DrawingType type);  // true when that has disrupted her
    void Stop();                               // for good, and nothing more comes of what she had begun

    void OnStart() override;

private:
    void Enter(DragonState state);
    void EnterAttacking();
    void EnterDisrupted();
    void EnterChangePositions();
    void Clear();
    void EndAttacks();
    void RollDive();

    void SelectAttack();
    static DrawingType WeaknessOf(Action action);
    void Perform(Action action);
    void FlameStream();
    void FreezeGrenades();
    void LightningStorm();
    void LightningVolley();

    AttackTurns<Action> turns{*this,
                              {.select = [this] { SelectAttack(); },
                               .weakness = WeaknessOf,
                               .perform = [this](Action action) { Perform(action); }}};
    bool battleBegun = false;
    Diver diver;
    FlameSweep breath;
    Subscriptions recoveries;  // from disruptions; they outlast a dive
};
