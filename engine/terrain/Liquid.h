#pragma once

#include <string_view>

// What lies in the pools of a map. Its name is also that of its colours in a theme.
struct Liquid {
    std::string_view name;
    std::string_view cells;  // where it is felt
    std::string_view shown;  // where it is seen: under bridges too
    float bank = 0;          // how much of the far bank is painted
    float flow = 0;          // the speed of its ripples
    bool stains = false;     // the ground around it withers
    bool glows = false;      // through the haze
};

constexpr Liquid LIQUIDS[] = {
    {.name = "water", .cells = "~", .shown = "~=", .bank = 2, .flow = 0.2f},
    {.name = "lava", .cells = "%", .shown = "%", .bank = 2, .flow = 0.08f, .glows = true},
    {.name = "ice", .cells = "*", .shown = "*", .bank = 1.6f},
    {.name = "blight", .cells = "&", .shown = "&", .flow = -0.15f, .stains = true},
};
