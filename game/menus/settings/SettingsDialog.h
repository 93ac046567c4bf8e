#pragma once

#include "engine/ui/Dialogs.h"
#include "game/foundation/Singleton.h"

// The game's settings window.
class SettingsDialog : public Singleton<SettingsDialog> {
public:
    Ref<Dialog> notification;

    void Init() {}  // it has no controls yet
    bool IsOpen() const { return notification && !notification->IsHiding(); }
    bool HandleBack() {
        bool open = IsOpen();
        Close();
        return open;
    }
    void Close() {
        if (notification) notification->Hide();
    }
};
