#pragma once

#include "engine/ui/Dialogs.h"

// The game's settings window.
class SettingsDialog : public Component {
public:
    Ref<Dialog> notification;

    void Init() {}  // it has no controls yet
    void Close() {
        if (notification) notification->Hide();
    }
};
