#pragma once

#include "engine/core/Event.h"

class Dialog;

// Lets the back key close a dialog, or else do something.
class EscapeCaster : public Component {
public:
    Ref<Dialog> notification;
    Event<> callAction;

    void OnFrame() override;
};
