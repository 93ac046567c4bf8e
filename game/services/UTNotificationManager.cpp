/*
 * Hands the device's push token to the hosted service and withdraws the local reminder when
 * notifications are switched off.
 */
#include "game/services/UTNotificationManager.h"

#include "engine/core/Log.h"
#include "engine/data/Cryptography.h"
#include "engine/services/HostedBackend.h"
#include "game/services/LocalNotificationsManager.h"

void UTNotificationManager::Init() { LOG_INFO("The notification manager initializes"); }

void UTNotificationManager::SetEnableNotifications(bool enabled) {
    // The reminders' manager may not exist yet, hence the test. Switching on schedules nothing
    // here; that is left to the next pause.
    auto reminders = LocalNotificationsManager::Instance();
    if (!enabled && reminders) reminders->WithdrawInactiveNotification();
}

void UTNotificationManager::CreateScheduledNotifications(int timeInSeconds, const std::string& title,
                                                         const std::string& text) {
    LOG_INFO("Notification \"{0}\", \"{1}\" in {2} seconds", title, text, timeInSeconds);
}

void UTNotificationManager::SendRegistrationId(const std::string& providerName,
                                               std::optional<std::string> registrationId) {
    LOG_INFO("Registering for push notifications with {0}", providerName);
    // Stored before the test for null, so a null token replaces an earlier one and SendAgain then
    // registers nothing.
    NotificationRegistrationId = registrationId;
    if (!registrationId) {
        LOG_INFO("The push token was null");
        return;
    }
    // A null error means success. The outcome is only logged, and nothing is tried again from
    // here.
    auto answer = [](const Done&, const ServiceError* error) {
        if (error)
            LOG_WARNING("The push registration failed: {0}", error->ErrorMessage);
        else
            LOG_INFO("The push registration succeeded");
    };
    // Apple's token is sent as hexadecimal text, Google's as it came. Any other provider name
    // registers nothing, though the token has been stored.
    if (providerName == "APNS")
        HostedBackend::Get().RegisterForPush(PushNotificationPlatform::Apple,
                                             Cryptography::ToHexadecimal(*registrationId), answer);
    else if (providerName == "FCM")
        HostedBackend::Get().RegisterForPush(PushNotificationPlatform::Google, *registrationId, answer);
}
