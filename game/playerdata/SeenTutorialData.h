#pragma once

#include <string>
#include <vector>

// The tutorials that are shown once only and have been seen.
struct SeenTutorialData {
    std::vector<std::string> OnceTutorials;
};
