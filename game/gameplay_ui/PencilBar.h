#pragma once

#include "game/foundation/Enumerations.h"
#include "game/gameplay_ui/HideableUI.h"

// The pencils that the player has taken along.
class PencilBar : public HideableUI {
public:
    virtual void MoveInOrOut(bool up) = 0;
    virtual void ReselectButton(DrawingType type) = 0;
    virtual void UnselectButton(DrawingType type) = 0;
    virtual Ref<SceneObject> GetTrailParticles(DrawingType type) const = 0;
};
