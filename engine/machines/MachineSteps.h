#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/machines/MachineRun.h"

// Something that an action names: a variable of its machine, or a member of somebody.
struct MachineName {
    enum class Kind {
        Variable,    // in the slot
        OfObject,    // of the object in the slot, which is always the same
        OfVariable,  // of whatever object is in the slot
        OfFirstOfClass,
        Static
    };
    Kind kind = Kind::Variable;
    int slot = MachineChart::NONE;
    std::string name;
    Member member;  // none while the target is unknown, and for the events and variables of its machines

    struct Found {
        Object* object = nullptr;
        Member member;
    };
    Found Find(MachineRun& run) const;
    ValueView Get(MachineRun& run, Any& room) const;
    void Set(MachineRun& run, ValueView value) const;
};

// The machines that an object or a component stands for.
std::vector<Ref<StateMachine>> MachinesOf(Object* target);

struct MachineCondition {
    enum class Test { IsSet, Is, Below, Above, AtLeast, AtMost, Has };
    MachineName subject;
    Test test = Test::IsSet;
    int operand = MachineChart::NONE;
    bool wanted = true;

    bool Holds(MachineRun& run) const;
};

// One action of a chart.
struct MachineStep {
    virtual ~MachineStep() = default;
    virtual bool Begin(MachineRun& run) const = 0;  // true when that is all
    virtual bool IsDone(MachineRun& run) const { return true; }
    virtual MachineAction* Action(MachineRun& run) const { return nullptr; }

    std::optional<MachineCondition> condition;
};

struct CallStep : MachineStep {
    MachineName callee;
    std::vector<int> arguments;
    Json unreadArguments;       // while the operation is unknown
    bool isDirect = false;      // nothing to look up, convert or keep
    ptrdiff_t ownerOffset = 0;  // of a direct call: from the target to its part that has the operation
    bool waits = false;
    std::optional<MachineName> into;

    bool Begin(MachineRun& run) const override;
    bool IsDone(MachineRun& run) const override { return !run.routine.Running(); }

private:
    [[gnu::noinline]] bool LookUpAndCall(MachineRun& run) const;
    std::vector<Any> Arguments(MachineRun& run, const Operation& operation) const;
};

struct SetStep : MachineStep {
    MachineName from, to;
    bool Begin(MachineRun& run) const override;
};

struct AddStep : MachineStep {
    int amount = MachineChart::NONE;
    MachineName to;
    bool Begin(MachineRun& run) const override;
};

struct WaitStep : MachineStep {
    int seconds = MachineChart::NONE;
    bool Begin(MachineRun& run) const override;
    bool IsDone(MachineRun& run) const override;
};

struct UntilStep : MachineStep {
    MachineCondition awaited;
    bool Begin(MachineRun& run) const override { return awaited.Holds(run); }
    bool IsDone(MachineRun& run) const override { return awaited.Holds(run); }
};

struct GoStep : MachineStep {
    int state = MachineChart::NONE;
    bool Begin(MachineRun& run) const override;
};

struct SendStep : MachineStep {
    int event = MachineChart::NONE;
    int target = MachineChart::NONE;  // else the machine itself
    bool toAll = false;
    bool Begin(MachineRun& run) const override;
};

struct ClassStep : MachineStep {
    struct TiedField {
        Member member;
        int slot;
    };
    size_t action = 0;
    std::vector<TiedField> tiedFields;

    bool Begin(MachineRun& run) const override;
    bool IsDone(MachineRun& run) const override;
    MachineAction* Action(MachineRun& run) const override { return run.actions[action].get(); }
};
