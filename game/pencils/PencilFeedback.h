#pragma once

#include <string>

#include "engine/core/Component.h"

class InteractableData;
class Speaker;
class WorldDrawing;

// Sees to it that no drawing comes to nothing in silence. It waits a moment for something to take the drawing
// up. Else the thing that was touched says what it wants, or the one that was just missed says so, or the
// hero says what such a drawing needs.
class PencilFeedback : public Component {
public:
    static void HeroSays(const std::string& term);

    void WasRefusedBy(const InteractableData& thing);
    void OnStart() override;

private:
    void Answer();
    Ref<Speaker> JustMissed(const WorldDrawing& drawing) const;

    Ref<Speaker> unmoved;
};
