#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "engine/machines/MachineSteps.h"

// Turns the actions of a machine's file into steps, and says what is wrong with them.
class ActionReader {
public:
    ActionReader(MachineRun& run, MachineChart& chart, Reading& reading)
        : run(run), chart(chart), reading(reading) {}

    void ReadList(const Json& json, MachineChart::Steps& steps, bool mayWait);  // leaves out what is wrong
    int StateCalled(const Json& name);
    void CheckExpectations();

private:
    enum class Use { Call, Get, Set };
    using Step = std::unique_ptr<MachineStep>;

    // These raise an Error for what cannot be understood.
    Step ReadAction(const Json& json, bool mayWait);
    Step ReadCall(const Json& json);
    Step ReadSet(const Json& json);
    Step ReadGet(const Json& json);
    Step ReadAdd(const Json& json);
    Step ReadWait(const Json& json);
    Step ReadUntil(const Json& json);
    Step ReadGo(const Json& json);
    Step ReadSend(const Json& json);
    Step ReadClass(const std::string& name, const Json& fields);
    MachineCondition ReadCondition(const Json& json, const Json& subject);
    MachineName ReadName(const Json& json, Use use);
    MachineName ReadMember(const std::string& target, const std::string& member, Use use);
    int ReadOperand(const Json& json, const ValueType* wanted);
    int SlotOfVariable(std::string_view name);

    int AddValue(Any value);
    const ValueType* TypeBehind(const MachineName& name) const;  // none when only play can tell
    void ExpectOfMachines(Object& target, const std::string& member);

    MachineRun& run;
    MachineChart& chart;
    Reading& reading;
};
