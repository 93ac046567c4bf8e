/*
 * Copies variables of a state machine to and from one text per object in the stage's state.
 * LevelStateSave merges its entries with those stored before, and LevelStateLoad looks each wanted
 * name up in that text. Both take their key from ObjectName, so a load finds a save only if the
 * two resolve to the same name. WaitForPlayer stands apart: it chains waits for the hero, if
 * wanted the camera, and the hero's readiness, and only then sends its event and finishes.
 */
#include "game/level/LevelStateActions.h"

#include <algorithm>

#include "engine/core/Text.h"
#include "game/hero/MainCamera.h"
#include "game/hero/Player.h"
#include "game/progress/LevelStateManager.h"

REFLECT(LevelStateAction) {
    FIELD(varBools);
    FIELD(varInts);
    FIELD(varFloats);
    FIELD(varVector3s);
    FIELD(gameObject);
}
REFLECT(LevelStateSave) { BASE(LevelStateAction); }
REFLECT(LevelStateLoad) { BASE(LevelStateAction); }

REFLECT(WaitForPlayer) {
    FIELD(finishEvent);
    FIELD(lockedOn);
}

static std::string WithoutCharacters(std::string text, std::string_view unwanted) {
    std::erase_if(text, [&](char one) { return unwanted.find(one) != unwanted.npos; });
    return text;
}

// The value of the first entry of that name; case, spaces and braces mean nothing.
static std::optional<std::string> FindStateEntry(const std::string& state, const std::string& name) {
    // "{isOpen: True, turns: 3}" is first reduced to "isOpen:True,turns:3", so that a search for
    // "Turns" returns "3". An entry that does not split into exactly two parts is passed over.
    for (auto& entry : Split(WithoutCharacters(state, "{} "), ',')) {
        auto parts = Split(entry, ':');
        if (parts.size() == 2 && EqualsIgnoringCase(parts[0], WithoutCharacters(name, " "))) return parts[1];
    }
    return {};
}

static std::optional<Vector3> ParseStateVector(const std::string& text) {
    auto parts = Split(WithoutCharacters(text, "()"), '|');
    if (parts.size() != 3) return {};
    auto x = ParseNumber(parts[0]), y = ParseNumber(parts[1]), z = ParseNumber(parts[2]);
    if (!x || !y || !z) return {};
    return Vector3{float(*x), float(*y), float(*z)};
}

const std::string& LevelStateAction::ObjectName() const {
    return gameObject ? gameObject->name : Machine().object.name;
}

void LevelStateSave::OnEnter() {
    const StateMachine& machine = Machine();
    std::vector<std::string> entries, written;
    auto write = [&](const std::string& name, const auto& value) {
        entries.push_back(Format("{0}:{1}", name, value));
        written.push_back(name);
    };
    for (auto& name : varBools) write(name, machine.Get<bool>(name));
    for (auto& name : varInts) write(name, machine.Get<int>(name));
    for (auto& name : varFloats) write(name, machine.Get<float>(name));
    for (auto& name : varVector3s) {
        auto spot = machine.Get<Vector3>(name);
        // Bars part the numbers because a comma would end the entry when the text is split again.
        write(name, Format("({0}|{1}|{2})", spot.x, spot.y, spot.z));
    }

    auto& stage = LevelStateManager::Instance();
    ObjectData old = stage.GetObjectState(ObjectName()).value_or(ObjectData{});
    for (auto& entry : Split(old.data, ',')) {
        auto parts = Split(entry, ':');
        // Old entries survive unless their name was just written: "isOpen:False,keys:2" keeps only
        // "keys:2" when isOpen is saved. The new entries stand first, and FindStateEntry takes the
        // first match.
        bool replaced = parts.size() == 2 && std::ranges::count(written, parts[0]);
        if (!entry.empty() && !replaced) entries.push_back(entry);
    }
    stage.SetObjectState({ObjectName(), Join(entries, ",")});
    Finish();
}

void LevelStateLoad::OnEnter() {
    auto state = LevelStateManager::Instance().GetObjectState(ObjectName());
    if (!state) return Finish();

    auto read = [&](const std::vector<std::string>& names, auto parse) {
        for (auto& name : names) {
            auto text = FindStateEntry(state->data, name);
            if (!text) continue;
            if (auto value = parse(*text)) Machine().Set(name, *value);
        }
    };
    // Any text other than "true" counts as false, so an existing entry sets the variable in either
    // case.
    read(varBools, [](auto& text) { return std::optional(EqualsIgnoringCase(text, "true")); });
    read(varInts, [](auto& text) {
        auto number = ParseInteger(text);
        // A number outside the range of int, such as 3000000000, counts as unreadable and leaves
        // the variable alone.
        return number && std::in_range<int>(*number) ? std::optional(int(*number)) : std::nullopt;
    });
    read(varFloats, [](auto& text) { return std::optional<float>(ParseNumber(text)); });
    read(varVector3s, ParseStateVector);
    Finish();
}

void WaitForPlayer::OnEnter() {
    auto heroIsThere = [this] {
        auto camera = MainCamera::instance;
        // Without a camera the wait for it is skipped, even if lockedOn is set.
        if (lockedOn && camera)
            camera->lockedOnPlayer.OnceTrue(&Machine(), [this] { WaitUntilReady(); });
        else
            WaitUntilReady();
    };
    Player::WaitFor(heroIsThere, &Machine());
}

void WaitForPlayer::WaitUntilReady() {
    Player::instance->playerReady.OnceTrue(&Machine(), [this] {
        Machine().SendEvent(finishEvent);
        Finish();
    });
}
