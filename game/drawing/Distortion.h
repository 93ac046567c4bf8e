#pragma once

#include <array>
#include <string>

#include "engine/animation/Skeleton.h"
#include "game/hero/HeroTypes.h"

class ITool;

// Makes a flat picture move like a living thing: a skeleton moves four corners, and every mesh of the drawing
// is stretched between them. It also plays the hero's animations and holds the tool in hand.
class Distortion : public Component {
public:
    static constexpr int ORDER = -10;  // notices the corners' moves before the drawings show themselves

    static constexpr const char *animName_Get = "Get", *animName_Cast = "Cast", *animName_Run = "Run",
                                *animName_Damage = "Damage", *animName_Death = "Death",
                                *animName_Cheer = "Cheer", *animName_Wrong = "Wrong", *animName_Peel = "Peel";
    // The attacks.
    static constexpr const char *animName_PickH = "PickH", *animName_PickV = "PickV",
                                *animName_SwordH = "SwordH", *animName_SwordV = "SwordV";
    static constexpr std::array animNames_Idles{"Idle01", "Idle02", "Idle03", "Idle04", "Idle05"};
    static constexpr int animTrack_Default = 0, animTrack_Attack = 1, animTrack_Hit = 2;

    Ref<SceneObject> TL, TR, BL, BR;  // the corners; only their local positions count
    Ref<SceneObject> toolSpot;        // a held tool becomes its child …
    Ref<SceneObject> toolOffset;      // … and this moves it to the drawn hand
    Ref<Skeleton> skeletonAnimation;

    float topWidth = 0, bottomWidth = 0, leftHeight = 0, rightHeight = 0;
    Vector3 TLold, TRold, BLold, BRold;  // where the corners were in the last frame
    bool changed = true;                 // a corner moved in the last frame
    bool actionTrigger = false;          // cleared when the hero cancels an action

    Vector3 Distort(Vector3 point) const;
    unsigned Shape() const { return shape; }  // another number after every move of a corner

    void SetToolOffset(Vector3 point);
    void SetAnimation(int track, const std::string& name, bool loop);
    void StopAnimationTrack(int track);
    void SetHurtAnimation() { SetAnimation(animTrack_Hit, animName_Damage, false); }
    void SetDeathAnimation() { SetAnimation(animTrack_Default, animName_Death, false); }
    void SetCheerAnimation() { SetAnimation(animTrack_Default, animName_Cheer, false); }
    void SetGetAnimation() { SetAnimation(animTrack_Default, animName_Get, false); }
    void SetPeelAnimation() { SetAnimation(animTrack_Default, animName_Peel, false); }
    void SetMovingAnimation();
    void SetWrongAnimation();
    void SetIdleAnimation();
    bool IsAttacking() const;
    void PerformAttackAnimation(const ITool* tool, InteractionType interaction);

    void OnCreate() override;
    void OnStart() override;
    void OnLateFrame() override;

private:
    void TakeCorners();
    bool IsPlaying(std::string_view name) const;
    void HandleAnimationComplete(const Skeleton::Track& track);

    float restLeft = 0, restBottom = 0, restWidth = 0, restHeight = 0;
    unsigned shape = 1;
};
