#pragma once

#include "engine/core/Event.h"
#include "engine/ui/Overlays.h"

class Dialog;

// Lets the back key close the dialog on which this lies, or else do something. On no dialog it answers while
// nothing covers the world.
class EscapeCaster : public Component {
public:
    Ref<Dialog> notification;
    Event<> callAction;

    void OnEnable() override;
    void OnDisable() override { overlay.Close(); }

private:
    void Answer();

    Overlays::Hold overlay;
};
