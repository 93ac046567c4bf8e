#pragma once

#include "engine/ui/Dialogs.h"
#include "game/foundation/PointerEnterSettable.h"

// Dresses the standard box when it shows.
class NotificationDialogBox : public PointerEnterSettable, public DialogListener {
public:
    struct NotificationDataExtra {
        std::function<void(Dialog&)> showCallback;  // once it is dressed
        std::vector<std::optional<Color>> buttonColors;
        std::vector<std::shared_ptr<Sprite>> buttonSprites;
    };

    void OnShowNotification(Dialog& dialog) override;
};
