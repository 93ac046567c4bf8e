#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/core/Log.h"
#include "engine/walkthrough/Condition.h"
#include "engine/walkthrough/Script.h"
#include "engine/walkthrough/Sight.h"

// A player made of text. It may look at anything by name, but it acts only through touches and keys. It steps
// the loop itself, a sixtieth of a second a frame however fast the machine is.
class Walkthrough {
public:
    static const char* const HELP;  // what a script may say

    struct Options {
        std::string pictures;   // their folder
        std::string walkerTag;  // of the one who goes where the ground is tapped
        // In place of Loop::Step, for whoever watches the frames.
        std::function<void(float seconds)> step = {};
    };
    explicit Walkthrough(Options options);

    // Raises an Error that names the line when a step does not come true in its time, or an error is logged.
    void Play(const std::vector<ScriptLine>& lines);
    void Finish();  // the same for what was logged after the last step, or was expected and never came

private:
    void Do(ScriptLine line);
    void DoWithin(const ScriptLine& line, ScriptLine step);

    void Until(ScriptLine& line);
    void Expect(ScriptLine& line);
    void If(ScriptLine& line);
    void Repeat(ScriptLine& line);
    void Try(ScriptLine& line);
    void Wait(ScriptLine& line);
    void Picture(ScriptLine& line);
    void Click(ScriptLine& line);
    void Hold(ScriptLine& line);
    void Tap(ScriptLine& line);
    void Go(ScriptLine& line);
    void Steer(ScriptLine& line);
    void Stroke(ScriptLine& line);
    void Circle(ScriptLine& line);
    void Push(ScriptLine& line);
    void Key(ScriptLine& line);
    void Type(ScriptLine& line);
    void Wheel(ScriptLine& line);
    void Fumble(ScriptLine& line);
    void Dismiss(ScriptLine& line);
    void Stroll(ScriptLine& line);

    void CheckLog();
    void Frame();
    void Pass(float seconds);
    void Await(const Condition& condition, float seconds);
    Vector2 AwaitReachable(const std::string& name);
    void Touch(const std::vector<Vector2>& corners, float restSeconds = 0);
    using Advance = std::function<void(const std::vector<Vector3>& way, const SceneObject* goal)>;
    void WalkTo(ScriptLine& line, const Advance& advance);
    bool HeroWalks();
    void WritePicture(const std::string& name);

    Options options;
    int frames = 0;
    size_t strollTaps = 0;
    bool fumbledOut = false;                  // of the game, which is a player's right
    std::vector<std::string> errors;          // logged, and not yet accounted for
    std::vector<std::string> expectedErrors;  // words of those that have to come
    Log::Listening listening;
};
