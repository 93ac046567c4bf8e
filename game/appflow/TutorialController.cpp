#include "game/appflow/TutorialController.h"

#include <algorithm>

#include "engine/ui/AnimatedElement.h"

bool TutorialController::AnyTutorialsOpen() {
    auto tutorial = Instance();
    return tutorial && tutorial->setup &&
           std::ranges::any_of(tutorial->uiElements, [](auto& part) { return part && part->IsVisible(); });
}
