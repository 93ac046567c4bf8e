#pragma once

#include <functional>
#include <memory>

#include "engine/animation/Tween.h"
#include "engine/core/Curve.h"
#include "engine/core/Event.h"
#include "engine/ui/Overlays.h"
#include "game/hero/Rararadi.h"

class Camera;
class ControlStack;
class DrawingData;
class InteractableData;
class ParticleSystem;
class PickupTally;
class PlayerJetpack;
class StatusEffects;
class Text;
struct NavigationPath;

// The hero whom the player steers: one for the whole run, inactive in menus and between scenes.
// Its chapters have a file each: Player, PlayerWalking, PlayerTools, PlayerLife and PlayerMoves.
class Player : public Rararadi {
public:
    static constexpr float WALK_DELAY = 0.25f;

    static inline Ref<Player> instance;
    // The hero when it is created and whenever it is held still; none when it goes.
    static inline Value<Ref<Player>> playerNotification;
    static inline bool firstMoved = false;

    // At once when the hero exists, else once it does, unless the one who waits is gone by then.
    static void WaitFor(std::function<void()> action, Owner actionObject = {});

    Property<bool> Ready;        // it has had its drawing
    Property<bool> playerReady;  // it stands in the level; false for one step at death
    Property<bool> playerSpawned, playerInControl, playerCollecting, rararadiLoaded;
    Property<bool> lockRotation;  // it stays upright while out of control
    // Set by what it stands in.
    Property<bool> InCorruptionVolume, InCorruptionNegateVolume, TakingCorruptionDamage, TakingLavaDamage,
        InIceVolume, InHeatZone;
    Event<> onRespawn;

    bool playerHasControlInitially = true;
    bool CutSceneInvincible = false, DebugInvincible = false;
    ToolType toolInHand = ToolType::None;

    Ref<Interactable> interactable;  // a child that stands for the hero towards creatures and things
    Ref<InteractableData> interactableData;
    Ref<PlayerJetpack> jetpack;
    Ref<Camera> drawingCamera;
    Ref<Text> debugField;  // shows the last action; may be none
    Ref<SceneObject> nextLevelTrigger;
    std::shared_ptr<Template> walkTarget, landingParticlePrefab, walkParticlePrefab;
    Curve jumpCurve, jumpToCurve, jumpFromCurve;

    // Control. Whoever takes it gives it back; the player has it while nobody holds it.
    bool isPlayerReady() const { return playerReady.Get(); }
    bool AllowMovement() const { return allowMovement; }
    bool IsBusy() const;  // in the air or in ice: nothing but himself holds him, and soon he is free again
    void DisableControl(Ref<SceneObject> from);
    void EnableControl(Ref<SceneObject> from);  // drops all holds of that one
    void ForceEnableControl();                  // of everybody
    void DisableControl();                      // what the first hold does
    void EnableControl();                       // what the last release does
    void EnableMovement();
    void DisableMovement();
    void EnableGravity();
    void DisableGravity();
    void EnableCollision();
    void DisableCollision();
    void EnableGravityAndCollision();
    void Initialize();
    void Deactivate();  // before a scene change

    // Walking. These three say whether it sets out, or acts.
    bool SetWalkTarget(Vector3 point, Ref<Interactable> thing, bool touchMovement);
    bool ClickedTarget(uint64_t interactionId, Ref<Interactable> thing);
    bool PathToTarget(Vector3& point, bool touchMovement, bool toInteractable);
    void PerformInteractTargetAction() override;
    virtual void PerformAllInteractTargetActions();  // a swing at whatever is around
    void CancelAction() override;
    void StopMovement() override;
    void DelayWalkTarget() override { walkTargetDelay += WALK_DELAY; }

    // The drawing and the tools.
    static SketchbookDrawingType GetLastSketchbookDrawingType();
    static SketchbookDrawingType GetSketchbookDrawingTypeFromToolType(ToolType type);
    bool LoadRararadi(bool inSketchbook, SketchbookDrawingType type);  // true when it was built anew
    void FinishedAddingRararadi();
    void SetRararadiDrawing(Ref<RararadiDrawing> stickFigure) override;
    void SetColliderSize(Vector3 scale) override;
    void AdaptToRararadi() override;
    bool SetActiveTool(std::shared_ptr<DrawingData> data);
    void Equip(Ref<ITool> tool, bool playSound, bool removeOld) override;
    void Unequip(bool remove) override;
    void PreloadToolDrawings();
    void PreloadToolDrawing(ToolType type);
    void DestroyToolDrawings();
    void UsePortalKey();
    void UseCurrentTool();  // the one from before the key
    void PlayAnimation(int animTrack, std::string animName, bool loop);
    int GetInkTotal() const { return 0; }

    // Life and death.
    void Hurt(int amount, DamageSource damageSource, std::string deathSource) override;
    void Die() override;
    void Respawn(Vector3 position, bool firstSpawn, float respawnHealthMult = 1);
    void SetPositionByForce(Vector3 position);   // there, but not yet spawned
    void ResetMaxHealth(bool forceMax = false);  // health follows at the end of the frame
    void UpdatePlayerHealthTitleData(int value);
    void SaveForNextStart();                   // the game may end now
    DamageSource CurrentDamageSource() const;  // the latest status effect while it lasts
    void EndDamageSource(DamageSource type);
    void MeltIceBlock() { EndDamageSource(DamageSource::Freeze); }
    void PutFireOut() { EndDamageSource(DamageSource::Fire); }
    void PlayLandingParticle();
    void EnableWalkingParticle(bool isEnable);
    void PickedUpInk(int amount);
    void PickedUpPage();

    // Moves for a level's machines. Places are on the ground; each move holds control until it ends.
    void PM_MoveToPoint(Vector3 point, float time);
    void PM_JumpToPoint(Vector3 point, Vector3 peak, float time, bool showParticle);
    void PM_JumpToPoint(Vector3 point, float time);
    void PM_JumpToPoint(Ref<SceneObject> point);
    void PM_JumpToPoint(Ref<SceneObject> point, Ref<SceneObject> peak, float time);
    void PM_JumpToPoint(Ref<SceneObject> point, float height, float time);
    void PM_JumpToMushroom(Vector3 mushroomPos, float time);
    void PM_JumpToLedge(Vector3 mushroomPos, Vector3 ledgePos, float timePerJump);
    void PM_ClimbVines(Vector3 climbToPos, Vector3 exitPos, bool climbingUp);
    void PM_ClimbVinesAndMove(Vector3 climbToPos, Vector3 exitPos, Vector3 movePos, bool climbingUp);
    void PM_BeginLogAnimation(Ref<SceneObject> log);
    void PM_AttachToSwingingVine(Ref<SceneObject> vine);
    void PM_JumpFromVine(Ref<SceneObject> ledge);  // without a ledge it drops
    void PM_UpdateCollectDrawingPool();
    bool PM_IsPlayerPassedLevel(int level, int stage) const;

    void OnCreate() override;
    void OnStart() override;
    void OnFrame() override;
    void OnDestroy() override;
    void OnApplicationFocus(bool focused) override;
    void OnApplicationPause(bool paused) override;
    void OnApplicationQuit() override;

protected:
    void UpdateAlive() override;

private:
    void MakeParticles();
    void WatchParent();
    void WaitForDrawing();

    Vector3 OutOfWater(Vector3 point, bool touchMovement) const;
    bool PlanNearInteractable(Vector3 point);
    bool PlanToEdge(Vector3& point);
    Vector3 ValidatePath(const NavigationPath& path);
    void GoOn();
    void PlayWalkTargetSound();
    void NoteFirstWalk();
    void ResetHighlight();

    void BuildRararadi(const std::shared_ptr<DrawingData>& data, bool inSketchbook);
    void TakeCurrentTool();

    void Blink();
    void BeginStage();
    void SaveHealth(int value, bool immediately);

    Vector3 AboveGround(Vector3 point) const { return point + Vector3::Up * walkTargetOffset; }
    Tween Leap(Vector3 to, float seconds, const Curve& easing);
    void Climb(std::vector<Vector3> stops, bool climbingUp);
    void Land();

    Ref<ControlStack> controlStack;
    Ref<StatusEffects> statusEffects;
    Ref<PickupTally> pickups;
    Ref<ParticleSystem> landingParticle, walkingParticle;
    Quaternion initRotation;
    Tween cameraLooseness, turning, move;
    Subscription blink, movementDelay, dying;
    Overlays::Hold death;  // until it stands again: nothing may be opened meanwhile but its own menu

    bool allowMovement = false;
    float walkTargetDelay = 0;     // it does not walk before this has run out
    uint64_t lastInteraction = 0;  // the collider that was tapped last
    // Where a tap has sent it. A scene that cuts in only delays that.
    struct Errand {
        Vector3 place;
        Ref<Interactable> thing;
        std::optional<Vector3> leftOffAt = {};
    };
    std::optional<Errand> errand;
    bool lastPathFound = true;
    Vector3 lastPointTarget;

    bool loadingRararadi = false;
    std::string currDrawingName;
    std::optional<DateTime> currDrawingLastUpdate;
    ToolType toolInHandBackup = ToolType::None;
};
