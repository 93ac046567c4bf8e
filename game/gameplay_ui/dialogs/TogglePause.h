#pragma once

#include "game/foundation/PointerEnterSettable.h"

// The world stands still for as long as its object is active.
class TogglePause : public PointerEnterSettable {
public:
    void OnEnable() override;
    void OnDisable() override;
    void OnDestroy() override;

    void Stop();
    void Continue();  // whatever else is open
};
