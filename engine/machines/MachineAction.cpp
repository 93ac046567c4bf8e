/*
 * Lets a game's action reach its machine and release the state that it holds.
 */
#include "engine/machines/MachineAction.h"

#include "engine/machines/MachineRun.h"

StateMachine& MachineAction::Machine() const { return run->machine; }

void MachineAction::Finish() {
    finished = true;
    if (run->holdingAction == this && run->machine.IsActiveAndEnabled()) run->Release();
}
