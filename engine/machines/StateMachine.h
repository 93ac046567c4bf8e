#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/Reflection.h"

// The logic of a thing in a level, written in its template or scene:
//
//   "StateMachine": {
//     "variables": { "isWatered": false, "delay": 1.5 },
//     "anywhere": { "RainInteractionEvent": "Growing" },
//     "states": {
//       "Withered": { "on": { "TriggerEnter:Player": [ "./Hint.Show" ] } },
//       "Growing": { "final": true, "then": "Grown", "do": [
//         { "set": "isWatered", "to": true },
//         { "call": "./Plant.Play", "with": "Grow" },
//         { "wait": "$delay" } ] },
//       "Grown": { "final": true }
//     }
//   }
//
// A scene changes the variables of a template's machine, and adds actions to the end of its states:
//
//   { "template": "Things/Vine",
//     "StateMachine": { "variables": { "delay": 3 }, "when": { "Grown": "Gate.Open" } } }
//
// To change a template's state, name it again in "states": all that it had gives way to the new one.
//
// STATES. The machine begins in "start", or else in the first: before its first frame, or with its first
// event. A state does its actions one after another; when all are done it goes to "then", or stays.
//
// EVENTS are handled inside the call that sends them: by the state's "on", or else by "anywhere", unless the
// state is "final". An answer is a state to go to, a list of actions to do without leaving the state (they
// cannot wait), or null for nothing. Unknown events are ignored, and all while the machine is disabled or
// inactive. "events" declares further ones. Colliders of the machine's object or body send TriggerEnter,
// TriggerStay, TriggerExit, CollisionEnter and CollisionExit; "TriggerEnter:Player" is for one tag only. The
// variable "other", if there is one, gets who it was.
//
// VARIABLES have the type of their first value: true, 3, 3.0, "text", [0, 1, 0], a list of texts ([] too),
// null for an object. Wherever an action takes a value, "$name" is that of a variable. Further types:
//   { "object": "./Lid" }  { "objects": [] }  { "integers": [] }  { "numbers": [] }  { "template": "Puff" }
//
// MEMBERS are operations and fields (see Reflection.h), or else events and variables of a target's machines:
//   "Destroy"             of the machine's own object, its transform ("position") or its components
//   "./Lid.Open"          of an object by path (see SceneFile.h); the parent's is "../.Open"
//   "./Lid:Lamp.enabled"  of one certain component
//   "$other.Destroy"      of the object in a variable
//   "Player.Cheer"        of a class: static, or else of the first active one in the loaded scenes
// An object that is gone, or an empty variable, is passed over.
//
// ACTIONS. A list of one needs no brackets in "do" and "when".
//   "Gate.Open"                                            a call without arguments
//   { "call": "Gate.Lift", "with": [2, "$other"], "into": "height" }     "into" keeps the result
//   { "await": "Gate.Swing", "with": 90 }                  waits for the routine that "call" would only start
//   { "set": "isOpen", "to": true }                        a variable or a field
//   { "get": "./Lid.position", "into": "spot" }
//   { "add": 1, "to": "hits" }
//   { "wait": 1.5 }                                        seconds of game time
//   { "until": "Gate.State", "is": "Open" }                asked once a frame
//   { "go": "Broken" }
//   { "send": "Open", "to": "Gate" }                       without "to": to this machine
//   { "broadcast": "Dawn" }
//   { "PlaySound": { "name": "$tune" } }                   a class of the game (see MachineAction.h);
//   { "PlaySound": "Bell" }                                a lone value is its first field
//
// CONDITIONS. "if" or "unless" can stand in any action but "until":
//   { "if": "hits", "atLeast": 3, "go": "Broken" }
// All three name a variable, a field or an operation without arguments, and compare it by "is", "below",
// "above", "atLeast", "atMost" or, for a list, "has". Alone they ask for true, not 0, not empty or alive.
//
// What does not exist is reported when the file is read. An action that fails is reported and counts as done.

struct MachineRun;

// What stands behind "StateMachine", in a ".machine" file of its own, for machines that are added in play or
// that say "template": "PATH". Its paths begin at the machine's object.
class MachineTemplate : public Resource {
public:
    Json content;
};

class StateMachine : public Component {
public:
    StateMachine();
    ~StateMachine() override;

    std::string name;              // tells several on one object apart
    bool restartOnEnable = false;  // else it goes on where it was

    static Ref<StateMachine> Named(const SceneObject& object, std::string_view name);

    // For a machine that has no states yet. With none it stays so.
    void SetTemplate(const std::shared_ptr<const MachineTemplate>& source);
    bool IsFromTemplate() const;

    void SendEvent(std::string_view event);
    static void Broadcast(std::string_view event);  // to every machine in the loaded scenes

    const std::vector<std::string>& Events() const;  // all that it declares or answers anywhere in its file
    bool HasEvent(std::string_view event) const;
    bool HasGlobalTransition(std::string_view event) const;  // in "anywhere"
    bool WaitsFor(std::string_view event) const;             // now, to go to another state
    bool Answers(std::string_view event) const;              // with that or anything else

    const std::string& State() const;  // empty without states
    void Restart();                    // the variables stay

    // Values are converted: an object to its component, a list of texts to members of an enumeration. A
    // variable that the machine doesn't have takes nothing and gives "otherwise".
    bool HasVariable(std::string_view variable) const { return Variable(variable).type; }
    template <class T>
    T Get(std::string_view variable, T otherwise = {}) const {
        GetVariable(variable, TypeOf<T>::VALUE, &otherwise);
        return otherwise;
    }
    template <class T>
    void Set(std::string_view variable, const T& value) {
        SetVariable(variable, ValueView::Of(value));
    }
    void Set(std::string_view variable, const char* text) { Set(variable, std::string(text)); }
    ValueView Variable(std::string_view variable) const;
    void SetVariable(std::string_view variable, ValueView value);

    void OnEnable() override;
    void OnStart() override;
    void OnFrame() override;
    void OnTriggerEnter(Collider& other) override;
    void OnTriggerStay(Collider& other) override;
    void OnTriggerExit(Collider& other) override;
    void OnCollisionEnter(const Collision& collision) override;
    void OnCollisionExit(const Collision& collision) override;

private:
    template <class>
    friend class TypeBuilder;

    void GetVariable(std::string_view variable, const ValueType& type, void* value) const;
    void Touched(std::string_view event, Collider& other);

    std::unique_ptr<MachineRun> run;
};
