#pragma once

#include <functional>
#include <vector>

#include "engine/animation/Tween.h"
#include "engine/core/Event.h"
#include "engine/ui/Overlays.h"

class Camera;

struct CameraPathPoint {
    Ref<SceneObject> flythroughPoint;
    Ref<SceneObject> lookAtPoint;  // none: the camera does not turn
    float flyToTime = 0;           // seconds; 0: two
    float flyStayTime = 0;         // before the flight to this point
    Event<> onReachingPoint;
};

// Flies the camera along some points, between letterbox bars, while the hero and the creatures wait.
class CameraPath : public Component {
public:
    Event<> onCompleted;  // not when it is stopped by force
    Ref<Camera> mainCamera;
    CameraPathPoint startingPoint;
    std::vector<CameraPathPoint> flythroughPoints;
    bool autoStart = false;     // it opens the scene
    bool useAnimation = false;  // its animator moves a camera in its first child, in place of a flight

    virtual bool InitCutScene() { return false; }
    virtual void TriggerFlythrough();  // flies when no other path does
    virtual void TriggerFlythroughOnceGamePlayControllerAvailable();
    virtual void StartFlyThrough();
    virtual void SetToStart();
    virtual void Cancel();
    virtual void Completed();
    virtual void ForcedCancel();
    virtual void ForcedCompleted();  // it does not fly again in this scene
    virtual void ShowLetterBox();
    virtual void HideLetterBox();
    virtual void EnablePlayerControl();
    virtual void DisablePlayerControl();
    virtual void FlyToPoint();

    void OnStart() override;

protected:
    void WhenNoneFlies(std::function<void()> action);  // never while this one does
    bool IsPastLastPoint() const { return curPathIndex >= int(flythroughPoints.size()); }
    void StopFlying();

private:
    Ref<SceneObject> CameraObject() const;
    void TakeOff();
    void ReachPoint();
    void BreakOff();
    void Land();
    void GiveBackControlOnceLockedOn();

    int curPathIndex = -1;  // of the point that it flies to
    bool inFlythrough = false;
    bool waitsForOthers = false;
    bool pointsShifted = false;
    Tween move, turn;
    Subscription controlReturn;
    Overlays::Hold overlay;
};
