#pragma once

#include <string>
#include <vector>

// Runs the game from its first frame to its last; gives the program's exit code.
int Launch(const std::vector<std::string>& arguments);
