/*
 * Turns the words of a script line into a function that can be asked again and again whether
 * something holds. An empty answer means yes, and other text tells what is the case instead.
 * ReadCondition chooses by the first word and leaves the rest to ReadThingCondition, which expects
 * the name of a thing. Words are taken from the line while reading, so bad wording throws there,
 * but scenes, things and values are looked up at each call.
 */
#include "engine/walkthrough/Condition.h"

#include "engine/audio/Audio.h"
#include "engine/core/Reflection.h"
#include "engine/core/Scene.h"
#include "engine/core/Time.h"
#include "engine/data/Files.h"
#include "engine/machines/StateMachine.h"
#include "engine/walkthrough/Script.h"
#include "engine/walkthrough/Sight.h"

static std::string Unless(bool holds, std::string instead) { return holds ? "" : std::move(instead); }

static Condition Negated(Condition condition) {
    // Whatever kept the inner condition from holding makes this one hold, a missing thing
    // included.
    return [condition] { return Unless(!condition().empty(), "it is so"); };
}

// A condition on a thing, which has to be there first.
static Condition About(std::string name, std::function<std::string(SceneObject&)> test) {
    // Looked up by name at each call, so a thing that appears later is found and no reference to
    // an old one is kept.
    return [=] { return Sight::Named(name).empty() ? "there is no " + name : test(*Sight::Require(name)); };
}

static Condition IsShown(std::string name) {
    return About(name, [](SceneObject& object) { return Unless(Sight::Shows(object), "it is hidden"); });
}

static Condition IsNear(ScriptLine& line, std::string name, bool near) {
    float limit = line.TakeNumber().value_or(6);
    // The result is ignored because this word may be left out, as may the number before it, which
    // is then 6.
    line.Take(near ? "to" : "from");
    return About(name, [=, other = line.Word()](SceneObject& object) {
        // Height is left out: things 3, 10 and 4 apart along the axes have a distance of 5.
        Vector3 apart = object.transform.Position() - Sight::Require(other)->transform.Position();
        float distance = Vector2{apart.x, apart.z}.Length();
        // One comparison serves both: exactly at the limit is near, and not far.
        return Unless((distance <= limit) == near, Format("they are {0} apart", distance));
    });
}

static std::string Spelled(ValueView value) {
    if (value.IsReference()) return value.Target() ? "set" : "none";
    Json json = value.Write();
    if (value.type && value.type->enumeration) return value.type->enumeration().NameOf(int(json.AsInteger()));
    return json.IsText() ? json.AsText() : json.Write();
}

// Only what cannot change anything is called.
static std::string ValueText(SceneObject& object, const std::string& name) {
    // Machines come before the object's own members, so a variable hides a field of the same name,
    // and "state" is answered by the first machine.
    for (auto& machine : object.GetComponents<StateMachine>()) {
        if (name == "state") return machine->State();
        if (machine->HasVariable(name)) return Spelled(machine->Variable(name));
    }
    Object* target = &object;
    Member member = FindMember(target, name);
    Any room;
    if (member.field) return Spelled(member.field->Get(member.OwnerIn(target), room));
    if (member && member.operation->isConst)
        return Spelled(member.Call(member.OwnerIn(target), {}, nullptr).View());
    throw Error(Format("{0} has no {1} to look at", object.name, name));
}

// A 4 may be written as "4.0".
static bool SaysTheSame(const std::string& value, const std::string& wanted) {
    auto number = ParseNumber(value), wantedNumber = ParseNumber(wanted);
    // Compared as floats, so 0.10000000149 matches 0.1. Anything else is compared as text, where
    // True matches true.
    if (number && wantedNumber) return float(*number) == float(*wantedNumber);
    return EqualsIgnoringCase(value, wanted);
}

static Condition HasValue(ScriptLine& line, std::string name, std::string member) {
    bool above = line.Take("above"), below = !above && line.Take("below");
    if (above || below) {
        return About(name, [=, limit = line.Number()](SceneObject& object) {
            std::string value = ValueText(object, member);
            auto number = ParseNumber(value);
            // A value that is no number is neither above nor below, and one equal to the limit
            // isn't either.
            return Unless(number && (above ? *number > limit : *number < limit), "it is " + value);
        });
    }
    bool negated = line.Take("not");
    return About(name, [=, wanted = line.Word()](SceneObject& object) {
        std::string value = ValueText(object, member);
        return Unless(SaysTheSame(value, wanted) != negated, "it is " + value);
    });
}

static Condition ReadThingCondition(ScriptLine& line) {
    std::string name = line.Word();
    if (line.Take("shows")) return IsShown(name);
    if (!line.Take("is")) throw Error(Format("\"is\" or \"shows\" has to follow {0}", name));
    // Also holds when there is no such thing, since About's complaint is negated too. A quoted
    // "gone" is not taken here and is compared as a state instead.
    if (line.Take("gone")) return Negated(IsShown(name));
    if (line.Take("near")) return IsNear(line, name, true);
    if (line.Take("far")) return IsNear(line, name, false);

    // Split at the last dot: shop.panel.count asks the thing shop.panel for count. Without a dot,
    // the state is meant.
    size_t dot = name.rfind('.');
    if (dot == name.npos) return HasValue(line, name, "state");
    return HasValue(line, name.substr(0, dot), name.substr(dot + 1));
}

Condition ReadCondition(ScriptLine& line) {
    if (line.Take("no")) return Negated(ReadCondition(line));
    if (line.Take("scene")) {
        return [name = line.Word()] {
            return Unless(Scenes::Active().name == name, "the scene is " + Scenes::Active().name);
        };
    }
    if (line.Take("text"))
        return [words = line.Word()] { return Unless(Sight::TextShows(words), "no text says so"); };
    if (line.Take("sound")) {
        return [path = line.Word()] {
            return Unless(std::ranges::any_of(Audio::InstancesOf(path), &EventInstance::IsPlaying),
                          "it is silent");
        };
    }
    if (line.Take("time")) {
        if (!line.Take("runs")) throw Error("\"runs\" has to follow \"time\"");
        // Slowed, hastened or stopped time doesn't count as running.
        return [] { return Unless(Time::Scale() == 1, Format("its scale is {0}", Time::Scale())); };
    }
    if (line.Take("file"))
        return [path = line.Word()] { return Unless(Files::Exists(path), "it is missing"); };
    return ReadThingCondition(line);
}
