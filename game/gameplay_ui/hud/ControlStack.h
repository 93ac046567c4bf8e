#pragma once

#include <vector>

#include "engine/core/Event.h"

// A lock with named holders: its owner has control while nobody holds it. A holder that is destroyed has
// let go.
class ControlStack : public Component {
public:
    Event<> onDisableControl;  // the first holder is about to arrive
    Event<> onEnableControl;   // the last one has left

    void DisableControl(Ref<SceneObject> from);
    void EnableControl(Ref<SceneObject> from);  // however often that one has taken it
    void ForceEnableControl();                  // always tells, also when nobody held it
    bool IsHeld() const { return !holders.empty(); }
    bool IsHeldWithin(const SceneObject& whole) const;  // by nobody but that one and what is below it

    void OnDisableControl() { onDisableControl.Raise(); }
    void OnEnableControl() { onEnableControl.Raise(); }

    void OnLateFrame() override { Release({}); }

private:
    void Release(Ref<SceneObject> holder);  // and those that are gone

    std::vector<Ref<SceneObject>> holders;
};
