#pragma once

#include <deque>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/core/SceneObject.h"
#include "game/hero/HeroTypes.h"
#include "game/hero/ITool.h"

class Body;
class CapsuleCollider;
class Distortion;
class Interactable;
class PlayerController;
class RararadiDrawing;
class Template;
class ToolDrawing;

// The body that carries a drawn hero through a level: it walks, turns, swings a tool, is hurt and dies.
// Its place is the middle of its capsule, walkTargetOffset above the ground. It never reads input.
class Rararadi : public Component {
public:
    static constexpr float REACH = 13;  // it acts on what is this near

    float speed = 9;
    float speedMod = 1, cutsceneSpeedMod = 1;
    float walkTargetOffset = 3.2f;
    float endReachedDistance = 0.1f;  // grows with the object's scale
    float stuckThreshold = 0.1f;      // less than this in a step is no movement
    float targetThreshold = 0.1f;     // a nearer target is none
    float vertVelocity = 0.5f;        // added upwards in every walking step
    float swingDelayTime = 0.125f;    // seconds from a hit to its sound

    Property<int> health{10}, maxHealth{0};
    Property<bool> IsDead{false};  // follows health
    int RespawnHealth = 0;         // what the next continue gives
    float invincibilityTime = 1;   // seconds after a hit
    bool invincibile = false;      // until the next spawn
    bool hurtme = false;           // for trying things out: a hit in every step

    Ref<Body> rigidbody;
    Ref<CapsuleCollider> myCollider;
    Ref<PlayerController> pc;
    Ref<SceneObject> footOffset;  // a child at the drawing's feet
    Bounds bounds{{}, {5, 5, 5}};
    bool playerInInvalidLocation = false;  // it is being pulled out of water
    bool rotateRararadiDrawing = true;

    std::shared_ptr<Template> shadowPrefab;
    Ref<SceneObject> shadow;
    bool updateShadow = true;

    Ref<ITool> activeTool;
    std::map<ToolType, Ref<ToolDrawing>> ToolDrawingDictionary;  // built once, hidden while not in hand
    std::vector<Ref<Interactable>> currentInteractables;         // whose triggers it stands in

    bool IsMaxHealth() const { return health.Get() >= maxHealth.Get(); }
    bool LooksHealthy() const;    // less than half a heart is missing
    float HealthPercent() const;  // 0 to 1
    bool IsRespawnMaxHealth() const { return RespawnHealth >= maxHealth.Get(); }
    float RespawnHealthPercent() const;
    virtual void Hurt(int amount, DamageSource damageSource, std::string deathSource);
    virtual void GainHealth(int amount);
    virtual void Knockback(Vector3 origin, float force);
    virtual void Die();  // once, when health falls below 1
    void RespawnHealPercent(float share);
    void EndGraceAfterHit() { invincibilityTimer = 0; }

    bool Moving() const { return moving; }
    bool IsSwinging() const;  // the tool
    bool Stopped() const { return stopped; }
    bool PathWalking() const { return pathWalking; }
    bool MovingTowardTarget() const { return movingTowardTarget; }
    bool ExecutingCutsceneAction() const { return executingCutsceneAction; }
    Vector3 Target() const { return target; }
    float RealSpeed() const { return realSpeed; }
    int StuckUpdates() const { return stuckUpdates; }
    RararadiAction CurrentAction() const { return currentAction; }
    virtual void WalkToPathPoint(Vector3 newTarget);
    virtual void StopMovement();
    virtual void SetAction(RararadiAction newAction);
    virtual void CancelAction();
    virtual void SetFacingDirection(Vector3 point);
    virtual void HitWater();  // back to where it stood before
    virtual void LeftWater() { playerInInvalidLocation = false; }
    virtual Routine ReturnPlayerToOriginalPosition();
    virtual void DelayWalkTarget() {}
    void SetIsKinematic(bool isKinematic);  // after the next physics step
    void Shrink(float shrinkTime, bool destroyOnShrink);

    static RararadiAction GetAction(ToolType tool);
    virtual bool HasInteractTarget() const { return bool(interactTarget); }
    virtual void PerformInteractTargetAction();  // swings at it, or else touches it
    virtual void PerformInteraction();           // the swing lands
    virtual void ValidateCurrentInteractables();
    virtual void PlayInteractAnimation(InteractionType type);
    virtual void PlayInteractAudio(ToolType type);
    virtual void CreateHitEffect(Vector3 place);

    Ref<RararadiDrawing> CurrentRararadiDrawing() const { return rararadiDrawing; }
    Ref<Distortion> Rig() const;  // of the drawing; may be none
    Hand ActiveHand() const { return activeHand; }
    virtual void SetRararadiDrawing(Ref<RararadiDrawing> stickFigure);
    virtual void SetColliderSize(Vector3 scale);  // the drawing's
    virtual void AdaptToRararadi();
    virtual void Equip(Ref<ITool> tool, bool playSound, bool removeOld);
    virtual void Unequip(bool remove);
    virtual void Hide();  // the tool

    void OnCreate() override;
    void OnStart() override;
    void OnPhysicsStep() override;
    void OnFrame() override;
    void OnLateFrame() override { UpdateShadow(); }
    void OnCollisionEnter(const Collision& collision) override;
    void OnCollisionStay(const Collision& collision) override;

protected:
    virtual void UpdateAlive();
    virtual void UpdateHealthAndDamage();
    virtual void UpdateShadow();
    virtual void HandleAnimationEvent(const std::string& event);
    void Unshrink();
    void StopWalking();  // tells the controller, which sets Idle

    Ref<RararadiDrawing> rararadiDrawing;
    Ref<Interactable> interactTarget;
    Hand activeHand = Hand::Right;

    DamageSource lastDamage = DamageSource::Generic;  // also of a hit that did no harm
    std::string lastDeathSource;
    float deathTimer = 0;  // seconds that the drawing takes to die

    Vector3 target;
    std::deque<Vector3> walkPath;  // the corners after the target
    std::optional<Vector3> movingLastPosition;
    bool moving = false, pathWalking = false, movingTowardTarget = false;
    int stuckUpdates = 0;

private:
    bool StepTowardsTarget();  // false when it is stuck
    void StandStill();
    void Arrive();
    void Halt();
    void PutToolAway(bool destroyUncached);
    Ref<ToolDrawing> ToolDrawingInHand() const;

    RararadiAction currentAction = RararadiAction::None;
    bool stopped = false, executingCutsceneAction = false;
    float realSpeed = 10;
    float invincibilityTimer = 0, facingDelay = 0;
    float drawingScaleX = 0, objectScaleX = 0;  // when it faces right
    float shadowScaleY = 0;
    Color shadowColor;
    std::deque<Vector3> previousPosition;  // of the last two steps, the older first
    Vector3 lastStuck;

    struct Shrinking {
        Vector3 from;
        float seconds = 0, elapsed = 0;
    };
    std::optional<Shrinking> shrinking;
};
