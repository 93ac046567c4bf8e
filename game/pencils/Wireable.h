#pragma once

#include <cstdint>
#include <vector>

#include "engine/core/Component.h"
#include "engine/core/Event.h"

class StateMachine;
class Terminal;

// A thing that gives power, or needs it, or is set off by a fuse. Its machine hears "WireablePoweredEvent",
// "WireableUnpoweredEvent", "FuseLit" and, when that has burnt down, "FuseInteractionEvent".
class Wireable : public Component {
public:
    Ref<StateMachine> wireableFSM;  // none: the one on its object
    Property<bool> powered;
    bool powerSource = false;
    std::vector<Ref<Terminal>> terminals;
    bool needAllPowered = false;
    bool isExplosive = false;
    Event<> onPoweredEvent, onUnpoweredEvent;

    bool IsPowered() const { return powered; }
    bool IsConnectedToPowerSource() const;
    void OnStart() override;

private:
    void PowerUp();
    void PowerDown();
    void GoDark();
    bool CheckWireable(uint64_t search) const;
    void Tell(const char* event);

    mutable uint64_t lastSearch = 0;  // the number of the last one that came by
};
