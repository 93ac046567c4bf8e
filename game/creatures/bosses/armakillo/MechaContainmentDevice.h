#pragma once

#include <vector>

#include "engine/core/Component.h"

class ContactStreams;
class MechaArmakillo;
class Terminal;

// A trap for the mecha armakillo. With power on all three lines it holds the boss that enters, and shows a
// console with which the hero drains it, once. A boss that is held too long breaks out and tears the wires.
class MechaContainmentDevice : public Component {
public:
    Ref<ContactStreams> containmentTrigger;                  // shown while all lines have power
    Ref<SceneObject> containmentBounds, containmentConsole;  // shown while it holds the boss
    std::vector<Ref<Terminal>> terminals;
    Property<bool> linesPowered;

    void Line1Powered(bool powered) { SetLine(line1Powered, powered); }
    void Line2Powered(bool powered) { SetLine(line2Powered, powered); }
    void Line3Powered(bool powered) { SetLine(line3Powered, powered); }
    void ConsoleActivated();
    void BrokeContainmentField();

    void OnStart() override;

private:
    void SetLine(bool& line, bool powered);
    void PowerContainmentDevice(bool powered);
    void Catch(const Collider& other);
    void ShowContainmentBounds(bool shown);

    bool line1Powered = false, line2Powered = false, line3Powered = false;
    Ref<MechaArmakillo> bossReference;
    Subscription triggerStream;
};
