#pragma once

#include <functional>
#include <string>

class ScriptLine;

// What a walkthrough waits for. Gives nothing once it is true, and until then what is the case instead.
using Condition = std::function<std::string()>;

Condition ReadCondition(ScriptLine& line);
