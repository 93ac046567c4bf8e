#include "game/appflow/Launch.h"

#include "engine/core/Loop.h"

int Launch(const std::vector<std::string>& arguments) {
    Loop loop;
    loop.Step(1 / 60.0f);
    return 0;
}
