#pragma once

#include <unordered_map>

#include "engine/core/Component.h"

// Makes one trigger of many volumes: a collider enters with the first that it touches, and leaves with the
// last. Volumes below its object reach it when that has a body. When it is hidden or destroyed, all leave.
class ObservableCompoundTriggerTrigger : public Component {
public:
    Stream<Ref<Collider>> Entered() const { return entered; }
    Stream<Ref<Collider>> Left() const { return left; }

    void OnTriggerEnter(Collider& other) override;
    void OnTriggerExit(Collider& other) override;
    void OnDisable() override;

private:
    std::unordered_map<Ref<Collider>, int> overlaps;
    Subject<Ref<Collider>> entered, left;
};
