/*
 * Builds a machine's chart and first values from Json, laying a file over what its template gave.
 * ReadMachine works on a copy of the chart, lets MachineReader fill it, checks what is expected of
 * objects in variables, and only then hands it to the run. Values and actions go straight into the
 * run. Read calls itself through ReadTemplate, so the innermost template is laid down first and
 * each file above it changes the result.
 */
#include "engine/machines/MachineReader.h"

#include <algorithm>

#include "engine/core/Template.h"
#include "engine/machines/ActionReader.h"

namespace {
class MachineReader {
public:
    MachineReader(MachineRun& run, MachineChart& chart, Reading& reading)
        : run(run), chart(chart), reading(reading), actions(run, chart, reading) {}

    void Read(const Json& json);

private:
    template <class F>
    void ForEachMember(const Json& json, const F& read);
    void ReadTemplate(const Json& path);
    void ReadVariable(const std::string& name, const Json& json, bool mayDeclare);
    void ReadState(MachineChart::State& state, const Json& json);
    void ReadAnswers(const Json& json, std::vector<MachineChart::Answer>& answers);
    void Declare(const std::string& event);

    MachineRun& run;
    MachineChart& chart;
    Reading& reading;
    ActionReader actions;
    // The paths are never taken out again: a file names at most one template, so they form a
    // single chain, and a path that comes twice is a circle.
    std::vector<std::string> openTemplates;
};

// An error costs only the member that it is in.
template <class F>
void MachineReader::ForEachMember(const Json& json, const F& read) {
    // Null passes without complaint, which lets a member be left out.
    if (!json.IsObject() && !json.IsNull()) reading.Complain("expected an object, found " + json.Write());
    for (auto& member : json.AsMembers()) {
        Reading::Step step(reading, member.key);
        try {
            read(member.key, member.value);
        } catch (const Error& error) {
            reading.Complain(error.what());
        }
    }
}

// In three rounds, so that the order in the file does not matter.
void MachineReader::Read(const Json& json) {
    // The template must come first, since everything after it adds to or replaces what the
    // template put into the chart.
    if (auto* path = json.Find("template")) ReadTemplate(*path);

    // Without states of its own, a scene that names an unknown variable has misspelled one.
    bool mayDeclare = chart.states.empty() || json.Find("states");
    // The first round only makes variables and states known, because steps refer to them by slot
    // and index. Other members are left to the later rounds.
    ForEachMember(json, [&](const std::string& key, const Json& part) {
        if (key == "variables")
            ForEachMember(part, [&](auto& name, auto& value) { ReadVariable(name, value, mayDeclare); });
        if (key != "states") return;
        // A state that the template already has keeps its index, so the steps, answers and "then"
        // that lead to it stay right. New states go to the end.
        for (auto& state : part.AsMembers())
            if (!std::ranges::count(chart.states, state.key, &MachineChart::State::name))
                chart.states.push_back({state.key});
    });

    // The second round adds no states, so the reference that ReadState gets stays valid while it
    // reads.
    ForEachMember(json, [&](const std::string& key, const Json& part) {
        if (key == "states") {
            ForEachMember(part, [&](auto& name, auto& state) {
                ReadState(chart.states[actions.StateCalled(name)], state);
            });
        } else if (key == "start") {
            chart.start = actions.StateCalled(part);
        } else if (key == "anywhere") {
            ReadAnswers(part, chart.anywhere);
        } else if (key == "events") {
            std::vector<std::string> events;
            Codec<std::vector<std::string>>::Read(part, events, reading);
            for (auto& event : events) Declare(event);
        } else if (key != "template" && key != "variables" && key != "when") {
            // The other three are read in the rounds before and after. The Error costs only this
            // member, as ForEachMember catches it.
            throw Error("unknown member of a machine");
        }
    });

    // The third round appends to the steps of a state. It has to follow the second, where
    // ReadState empties a state before reading it: a step added earlier would be lost. If the
    // template's state has two steps and "when" adds one, the new one runs third.
    Reading::Step step(reading, "when");
    ForEachMember(json["when"], [&](const std::string& name, const Json& added) {
        actions.ReadList(added, chart.states[actions.StateCalled(name)].steps, true);
    });
}

void MachineReader::ReadTemplate(const Json& path) {
    auto source = Resources::Load<MachineTemplate>(path.AsText());
    if (!source) return reading.Complain("there is no machine template " + path.Write());
    if (std::ranges::count(openTemplates, source->path))
        return reading.Complain("the template contains itself");
    openTemplates.push_back(source->path);
    run.isFromTemplate = true;
    Reading::Step step(reading, source->path);
    // The members removed below are taken from a copy, because the loaded template serves other
    // machines too.
    Json content = source->content;
    // A name that is already set stays, so the machine's own goes before the template's, and an
    // outer template's before that of an inner one.
    if (run.machine.name.empty()) run.machine.name = source->content["name"].AsText();
    run.machine.restartOnEnable |= source->content["restartOnEnable"].AsBool();
    // Read would refuse these two as unknown members.
    content.Remove("name");
    content.Remove("restartOnEnable");
    Read(content);
}

const ValueType* NamedVariableType(const Json& json) {
    static const std::pair<std::string_view, const ValueType*> TYPES[] = {
        {"object", &TypeOf<Ref<Object>>::VALUE},
        {"objects", &TypeOf<std::vector<Ref<Object>>>::VALUE},
        {"integers", &TypeOf<std::vector<int>>::VALUE},
        {"numbers", &TypeOf<std::vector<float>>::VALUE},
        {"template", &TypeOf<std::shared_ptr<Template>>::VALUE}};
    // The word must be the only member, as in {"integers": [1, 2]}.
    for (auto [word, type] : TYPES)
        if (json.Size() == 1 && json.Find(word)) return type;
    return nullptr;
}

// The first value settles the type: 3 makes an int, 2.5 a float, [1, 2, 3] a Vector3 and null a
// reference to an object. Integers are asked for before numbers, since they are numbers as well.
const ValueType& VariableTypeOf(const Json& json) {
    if (json.IsNull()) return TypeOf<Ref<Object>>::VALUE;
    if (json.IsBool()) return TypeOf<bool>::VALUE;
    if (json.IsInteger()) return TypeOf<int>::VALUE;
    if (json.IsNumber()) return TypeOf<float>::VALUE;
    if (json.IsText()) return TypeOf<std::string>::VALUE;
    if (json.IsArray())
        return json[0].IsNumber() ? TypeOf<Vector3>::VALUE : TypeOf<std::vector<std::string>>::VALUE;
    if (auto* named = NamedVariableType(json)) return *named;
    throw Error("no variable can hold " + json.Write());
}

void MachineReader::ReadVariable(const std::string& name, const Json& json, bool mayDeclare) {
    // A variable that the template declared keeps its slot and type and only gets a new value.
    int slot = chart.SlotOf(name);
    if (slot == MachineChart::NONE) {
        if (!mayDeclare) throw Error("the machine has no such variable");
        slot = int(run.values.size());
        run.values.emplace_back(VariableTypeOf(json));
        chart.variables.push_back({name, slot});
    }
    Any& variable = run.values[slot];
    if (variable.Type() == &TypeOf<int>::VALUE && json.IsNumber() && !json.IsInteger())
        throw Error("the variable holds whole numbers: declare it with a point");
    // Of {"integers": [1, 2]} only [1, 2] is the value; the word around it has done its work in
    // choosing the type.
    variable.Type()->Read(NamedVariableType(json) ? json.AsMembers()[0].value : json, variable.Data(),
                          reading);
}

void MachineReader::ReadState(MachineChart::State& state, const Json& json) {
    // A state in the file replaces the template's state of that name as a whole: only the name
    // stays, while steps, answers, "then" and "final" start anew.
    state = {state.name};
    ForEachMember(json, [&](const std::string& key, const Json& part) {
        if (key == "do")
            actions.ReadList(part, state.steps, true);
        else if (key == "on")
            ReadAnswers(part, state.answers);
        else if (key == "then")
            state.then = actions.StateCalled(part);
        else if (key == "final")
            Codec<bool>::Read(part, state.isFinal, reading);
        else
            throw Error("unknown member of a state");
    });
}

void MachineReader::ReadAnswers(const Json& json, std::vector<MachineChart::Answer>& answers) {
    ForEachMember(json, [&](const std::string& event, const Json& given) {
        MachineChart::Answer answer{event};
        if (given.IsText())
            answer.state = actions.StateCalled(given);
        else
            actions.ReadList(given, answer.steps, false);
        // The later answer to an event replaces the earlier one, which under "anywhere" may come
        // from the template.
        std::erase_if(answers, [&](auto& earlier) { return earlier.event == event; });
        answers.push_back(std::move(answer));
        Declare(event);
    });
}

void MachineReader::Declare(const std::string& event) {
    if (!std::ranges::count(chart.events, event)) chart.events.push_back(event);
    // Once set, this stays set, even if the answer that caused it is replaced.
    chart.hearsContacts |= event.starts_with("Trigger") || event.starts_with("Collision");
}
}  // namespace

void ReadMachine(const Json& json, MachineRun& run, Reading& reading) {
    // A running machine points into the states of its chart, so the chart must not be exchanged
    // under it.
    if (run.HasBegun()) return reading.Complain("a machine that runs cannot be changed");
    // The present chart may be shared with other machines, so the changes go into a copy.
    auto chart = std::make_shared<MachineChart>(*run.chart);
    MachineReader(run, *chart, reading).Read(json);
    // Only now do the variables have their final values, also those that the template uses and
    // this file fills.
    ActionReader(run, *chart, reading).CheckExpectations();
    run.chart = chart;
}

static std::shared_ptr<Resource> ReadMachineTemplate(const std::string& bytes, const std::string& path) {
    auto made = std::make_shared<MachineTemplate>();
    // The content is only stored here; ReadTemplate interprets it anew for each machine that uses
    // it.
    return ReadRecord(bytes, made->content) ? made : nullptr;
}
static const ResourceLoader<MachineTemplate> MACHINE_TEMPLATES(".machine", &ReadMachineTemplate);
