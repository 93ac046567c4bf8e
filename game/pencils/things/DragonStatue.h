#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/animation/Tween.h"
#include "engine/audio/Audio.h"
#include "game/pencils/things/Interactable.h"

class Skeleton;

// A stone dragon's head that wakes when the hero comes near, and breathes fire, lava or a beam. It looks
// against its forward axis, and turns from its left (angle 0) to its right (maxAngle).
class DragonStatue : public WithInteractable {
public:
    CLASS_ENUM(StatueState, Idle, Active, NoBreath, Stunned, Deactivated)
    CLASS_ENUM(FacingDirection, Left, Front, Right)
    CLASS_ENUM(StatueMode, FollowPlayer, Static, ConstantRotation)
    CLASS_ENUM(BreathAction, Fire, Laser, Lava)

    Property<StatueState> statueState{StatueState::Idle};
    StatueMode statueRotationMode = StatueMode::FollowPlayer;
    FacingDirection initialFacingDirection = FacingDirection::Front;  // of a static one
    BreathAction statueBreathAction = BreathAction::Fire;
    float activeRange = 20;  // it sleeps again at one and a half times that
    int fireDamage = 5, lavaDamage = 5, laserDamage = 5;
    float fireballSpeed = 10, lavaballForce = 5;
    float maxAngle = 180;

    Ref<Skeleton> skeletonAnimation;
    Ref<SceneObject> mouthBone;
    std::vector<std::string> headAnims{"Left", "Front", "Right"};
    std::vector<std::string> shootAnims{"ShootLeft", "ShootFront", "ShootRight"};
    std::shared_ptr<Template> firePrefab, lavaPrefab, laserPrefab;

    float facingAngle = 0;
    Vector3 facingDirection;  // of the breath, in the world
    FacingDirection currentFacingDirection = FacingDirection::Front;

    void Stun(float time);
    void Activate() { statueState = StatueState::Active; }
    void Deactivate() { statueState = StatueState::Deactivated; }
    void SetupActions();  // breathing and turning
    void CancelActions();

    void OnStart() override;
    void OnDestroy() override;

private:
    void Initialize();
    void WakeOrSleep();

    void SetupRotationMode();
    void CalculateFacingDirectionFromSetting();
    void CalculateFacingDirectionFromAngle();
    void CalculateFacingDirectionFromPlayer();
    void SetAnimationFromAngle(bool force);
    void SetAnimation(int track, const std::string& name, bool loop);

    void SetupBreathAction();
    void BreathAction_Fire();
    void BreathAction_Lava();
    void BreathAction_Laser();
    Ref<SceneObject> Spit(const Template& ball, Vector3 velocity);
    void Aim(SceneObject& beam);

    void PlayBreathAudio();
    void SetupBreathAudio();
    void StopBreathAudio();

    Subscription rotationModeDisposable, breathActionDisposable, stun;
    Tween sweep;
    EventInstance breathAudio;
};
