#pragma once

#include <functional>
#include <optional>

#include "engine/animation/Tween.h"
#include "game/hero/SceneCamera.h"

class Camera;
enum class HubEditMode : int;

// The camera of every level and hub: it follows the hero, glides to places, and is moved by hand while the
// hub is being edited.
class MainCamera : public SceneCamera {
public:
    static inline Ref<MainCamera> instance;
    // Once a camera has found the hero; it stays so over scenes.
    static void WaitFor(std::function<void()> action);

    Property<bool> lockedOnPlayer;       // a glide to the hero or the spawn has ended
    Property<bool> alreadyFollowPlayer;  // as FollowPlayer
    Ref<Camera> camera;
    Ref<SceneObject> worldDrawCanvas;

    Vector3 worldRelationalPosition{43.1f, -37.5f, 36.2f};  // from the camera to the hero
    float distanceOffset = 1.5f;                            // times that on a tall screen
    float narrowestView = 0;  // width by height: a tall screen sees as far to the sides as one of this shape
    float worldRelationalDistance = 65;             // while the hero swings
    float posLerpPerc = 0.25f, rotLerpPerc = 0.1f;  // of the way that is left, in each physics step
    float foesReach = 17;    // to each side: what it does there is kept in view with it
    float nearestToFoe = 0;  // it goes no farther up the map with a hero who is this near to a foe up there
    float snapThresh = 0.001f;
    float moveThresh = 0.05f;        // the hero moves this far before a resting camera wakes
    float hubItemFocusTime = 0.25f;  // real seconds of every glide
    float hubCameraPanSpeed = 5, hubCameraZoomSpeed = 2;
    Vector2 minMaxPanX, minMaxPanZ, minMaxZoom;
    Vector3 targetVector, targetOffset;
    Ref<SceneObject> targetObject;

    bool FollowPlayer() const { return alreadyFollowPlayer.Get(); }
    void SetFollowPlayer(bool follow) { alreadyFollowPlayer = follow; }
    Vector3 WorldRelationalPosition() const { return worldRelationalPosition; }
    float DistanceForWindow() const;  // how many times as far back it stands as on a wide screen

    Vector2 SeenAhead(float height) const;  // along the ground: to the bottom and the middle of the picture

    void ResetToPlayer();
    void ResetToSpawn();
    void LockedOnPlayer();
    void DisableLockedOnPlayer();
    void SetTarget(Ref<SceneObject> target);  // glides there
    void SetTarget(Vector3 point);            // only notes it
    void Enable();
    void Disable();
    void UpdateFov(float aspect);           // height by width
    void StepBack(float times);             // for the rest of the scene, so that a large boss fits in
    void KeepInView(Ref<SceneObject> foe);  // beside the hero, as long as the picture is wide enough for both
    Ref<SceneObject> Foe() const { return foe && foe->IsActive() ? foe : nullptr; }  // in a fight
    void Raise(float height);  // up the screen from its usual place, so that a tall one does
    void InitPlayerFollow();
    void EditModeChanged(HubEditMode mode);  // the hub's editor calls it
    void TransformHubBoundaries();

    void OnLateFrame() override;
    void OnDestroy() override;

protected:
    void ClaimSceneCamera() override;
    void OnSceneStart() override;

private:
    Vector3 FollowTarget() const;
    Vector3 AsideToFoe() const;
    Vector3 BackFromFoe() const;
    Vector3 LoweredToFoe(Vector3 eye) const;
    void Follow();
    void ClearHaze() const;
    void FitSight();  // which ends farther off as the camera steps back
    Tween GlideTo(Vector3 point);
    void Pan(Vector3 inputPosition);
    void Pinch();
    void Zoom(float amount);

    bool foundHero = false, moving = false;
    Vector3 playerStaticPos;  // where the hero was when the camera came to rest
    Vector3 originalWorldRelationalPosition;
    Vector3 raised;
    Ref<SceneObject> foe;
    float steppedBack = 1;
    float usualFarthest = 0;
    Quaternion localRotation;  // relative to the hero
    float lastAspect = 0;
    Tween glide;

    Subscriptions editing;
    std::optional<Vector3> lastInputPosition;
    std::optional<float> lastPinch;  // pixels between the fingers
};
