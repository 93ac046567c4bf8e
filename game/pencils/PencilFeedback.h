#pragma once

#include <string>
#include <vector>

#include "engine/core/Component.h"

class WorldDrawing;

// Sees to it that nothing is drawn in silence. What one tick completes is judged together, after a moment in
// which the level can take it up. Else a thing that was touched says what it wants, a foe mocks it, one that
// was just missed says so, somebody who was touched says how that feels, one in sight calls for it, or the
// hero says what such a drawing needs.
namespace PencilFeedback {
void Watch(std::vector<Ref<WorldDrawing>> drawn);  // just completed
void HeroSays(const std::string& term);
}  // namespace PencilFeedback
