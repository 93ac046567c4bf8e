#pragma once

#include <optional>
#include <string>

#include "game/foundation/Singleton.h"

// The player's switch for notifications, and the device's token for those that the hosted service pushes.
class UTNotificationManager : public Quenlo::Singleton<UTNotificationManager> {
public:
    std::optional<std::string> NotificationRegistrationId;  // a secret

    void Init();
    void SetEnableNotifications(bool enabled);  // switching off withdraws the reminder
    void CreateScheduledNotifications(int timeInSeconds, const std::string& title, const std::string& text);

    // The provider is "APNS" or "FCM".
    void SendRegistrationId(const std::string& providerName, std::optional<std::string> registrationId);
    void SendAgain() { SendRegistrationId("FCM", NotificationRegistrationId); }
};
