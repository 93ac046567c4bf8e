#pragma once

#include "engine/machines/StateMachine.h"

// An action that the game adds to those of StateMachine.h. Content uses it by the name of its class:
//
//   class WaitForDawn : public MachineAction {        { "WaitForDawn": { "finishEvent": "$next" } }
//   public:
//       std::string finishEvent;
//       void OnFrame() override {
//           if (!IsDay()) return;
//           Machine().SendEvent(finishEvent);
//           Finish();
//       }
//   };
//   REFLECT(WaitForDawn) { FIELD(finishEvent); }
//
// A field that content ties to a variable gets its value before every OnEnter. The action holds its state
// until it calls Finish: the actions behind it and "then" wait, events do not. It lives as long as its
// machine, which is the owner for what it subscribes to.
class MachineAction {
public:
    using Family = MachineAction;
    virtual ~MachineAction() = default;

    virtual void OnCreate() {}     // once, before the machine enters its first state
    virtual void OnEnter() {}      // whenever its turn comes
    virtual void OnFrame() {}      // while it holds its state
    virtual void OnInterrupt() {}  // the state that it holds is left

protected:
    StateMachine& Machine() const;
    void Finish();  // the state goes on at once; means nothing after the state was left

private:
    friend struct MachineRun;
    friend struct ClassStep;

    MachineRun* run = nullptr;
    bool finished = false;
};
