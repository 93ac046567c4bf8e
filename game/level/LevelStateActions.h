#pragma once

#include <string>
#include <vector>

#include "engine/machines/MachineAction.h"

// How a machine keeps variables in the stage's state:
//
//   { "LevelStateLoad": ["isOpen"] }
//   { "LevelStateSave": { "varBools": ["isOpen"], "varInts": ["turns"] } }
//
// They are stored under the name of an object, which must be the only one of that name in its stage, as
// "isOpen:True,turns:3,angle:12.5,spot:(1.5|0|-3)".
class LevelStateAction : public MachineAction {
public:
    std::vector<std::string> varBools, varInts, varFloats, varVector3s;  // names of variables
    Ref<SceneObject> gameObject;                                         // else the machine's

protected:
    const std::string& ObjectName() const;
};

// What other actions stored for the object stays.
class LevelStateSave : public LevelStateAction {
public:
    void OnEnter() override;
};

// A variable without a fitting entry keeps its value.
class LevelStateLoad : public LevelStateAction {
public:
    void OnEnter() override;
};

// Holds its state until the hero stands in the level.
class WaitForPlayer : public MachineAction {
public:
    std::string finishEvent;  // sent then, also when the state was left meanwhile
    bool lockedOn = false;    // the camera must have come to the hero first

    void OnEnter() override;

private:
    void WaitUntilReady();
};
