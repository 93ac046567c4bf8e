#pragma once

#include "engine/core/Event.h"

class Dialog;

// Lets the back key close the dialog on which this lies, or else do something.
class EscapeCaster : public Component {
public:
    Ref<Dialog> notification;
    Event<> callAction;

    void OnStart() override;

private:
    void Answer();
};
