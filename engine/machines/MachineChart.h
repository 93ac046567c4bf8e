#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

struct MachineStep;

// What a machine's file says. All copies of a machine share it, so whatever differs between them (variables,
// targets, constants that may name objects) lies in the values of their MachineRun, and is known here by its
// slot.
struct MachineChart {
    static constexpr int NONE = -1;
    using Steps = std::vector<std::shared_ptr<const MachineStep>>;

    struct Answer {
        std::string event;
        int state = NONE;
        Steps steps;
    };
    struct State {
        std::string name;
        Steps steps;
        std::vector<Answer> answers;
        int then = NONE;
        bool isFinal = false;
    };
    struct Variable {
        std::string name;
        int slot = NONE;
    };
    // "$gate.Open": checked whenever a file gives the variable an object.
    struct Expectation {
        int slot = NONE;
        std::string member;
    };

    std::vector<State> states;
    int start = 0;
    std::vector<Answer> anywhere;
    std::vector<std::string> events;
    std::vector<Variable> variables;
    std::vector<Expectation> expectations;
    bool hearsContacts = false;

    int SlotOf(std::string_view variable) const {
        for (auto& one : variables)
            if (one.name == variable) return one.slot;
        return NONE;
    }
    static const Answer* Find(const std::vector<Answer>& answers, std::string_view event) {
        if (event.empty()) return nullptr;
        for (auto& answer : answers)  // many events are equally long, few begin alike
            if (answer.event[0] == event[0] && answer.event == event) return &answer;
        return nullptr;
    }
};
