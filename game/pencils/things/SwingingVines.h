#pragma once

#include "engine/animation/Tween.h"
#include "engine/core/Component.h"

// A vine between two ledges: the hero swings on it until the next tap. It is placed at rest on the side of
// the first ledge, and swings about its pivot's Z axis.
class SwingingVines : public Component {
public:
    Ref<SceneObject> vinePivotPoint, vineGrabPoint;
    Ref<SceneObject> ledgeOne, ledgeTwo;
    float swingingTime = 2;          // from side to side
    float jumpSuccessAmount = 0.6f;  // of the way to a ledge, from which a jump reaches it

    bool IsSwinging() const { return isSwinging; }
    void StartSwinging(Ref<SceneObject> start, Ref<SceneObject> other);
    void StartWhereItRests();                       // for whoever takes hold of the vine itself
    bool HasCrossed() const { return hasCrossed; }  // with the last jump
    void Jump();
    void CheckRestingSide();  // it comes over to where the hero waits

    void OnCreate() override;
    void OnStart() override;
    void OnApplicationPause(bool paused) override { Jump(); }

private:
    float AngleAt(const Ref<SceneObject>& ledge) const {
        return ledge == ledgeOne ? rotateFrom : -rotateFrom;
    }
    float Angle() const;
    void SetAngle(float degrees);
    Tween& SettleAt(const Ref<SceneObject>& ledge);
    Routine RestLedges();

    float rotateFrom = 0;  // at the first ledge
    bool isSwinging = false, hasCrossed = false;
    float swing = 0;  // 0 at the ledge that the hero came from, 1 at the other
    Ref<SceneObject> startLedge, otherLedge;
    Tween motion;
    Subscription heroDeath;
};
