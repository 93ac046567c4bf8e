#include "game/level/liquids/ObservableCompoundTriggerTrigger.h"

#include "engine/core/Reflection.h"
#include "engine/physics/Collider.h"

REFLECT(ObservableCompoundTriggerTrigger) {}

// Counted before it is told, so that a listener may call OnTriggerExit.
void ObservableCompoundTriggerTrigger::OnTriggerEnter(Collider& other) {
    std::erase_if(overlaps, [](auto& entry) { return !entry.first; });
    if (++overlaps[&other] == 1) entered.Publish(&other);
}

void ObservableCompoundTriggerTrigger::OnTriggerExit(Collider& other) {
    auto known = overlaps.find(&other);
    if (known != overlaps.end() && --known->second == 0) left.Publish(&other);
}

// Physics reports no exit from what is gone.
void ObservableCompoundTriggerTrigger::OnDisable() {
    for (auto& [other, count] : std::exchange(overlaps, {}))
        if (other && count > 0) left.Publish(other);
}
