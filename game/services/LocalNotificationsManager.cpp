/*
 * Schedules a reminder when the game is paused and withdraws it when the player returns or starts
 * the game anew. The title data remembers that one was scheduled, while
 * _refreshInactiveNotification remembers that one was withdrawn before delivery. Together they let
 * a one-time reminder be scheduled again until it has been delivered.
 */
#include "game/services/LocalNotificationsManager.h"

#include "engine/data/Localization.h"
#include "engine/services/Notifications.h"
#include "game/backend/PlayerTitleData.h"
#include "game/foundation/Constants.h"
#include "game/services/VersionManager.h"

void LocalNotificationsManager::OnSingletonAwake() {
    object.KeepAcrossScenes();
    Notifications::Get().RegisterChannel(Constants::Local_Notification_Channel_Id,
                                         Constants::Local_Notification_Channel_Name);
    // Read once, so later remote values do not reach this object. VersionManager reads its
    // settings before it creates this manager.
    _inactiveTime = VersionManager::Instance().RemoteSettingsInactiveNotification;
    // A new start is a return, too.
    PlayerTitleData::Instance().dataLoaded.OnceTrue(this, [this] { WithdrawInactiveNotification(); });
}

bool LocalNotificationsManager::ScheduleNotificationWithId(int id, const std::string& title,
                                                           const std::string& text, DateTime fireTime) {
    // A delivered notification still occupies its id, which must be cancelled before it can be
    // scheduled again.
    if (CheckIfScheduledOrDelivered(id)) return false;
    return Notifications::Get().Send({id, Constants::Local_Notification_Channel_Id, title, text, fireTime});
}

bool LocalNotificationsManager::CheckIfScheduledOrDelivered(int id) const {
    return Notifications::Get().StatusOf(id) != NotificationStatus::Unknown;
}

bool LocalNotificationsManager::CancelNotificationWithId(int id) {
    // Read before cancelling, because the answer depends on the earlier status: a delivered
    // notification is cancelled too, but gives false.
    NotificationStatus status = Notifications::Get().StatusOf(id);
    if (status == NotificationStatus::Scheduled || status == NotificationStatus::Delivered)
        Notifications::Get().Cancel(id);
    return status == NotificationStatus::Scheduled;
}

bool LocalNotificationsManager::CheckHasScheduledTitleData(const std::string& key) const {
    return PlayerTitleData::Instance().TryGetPlayerTitleData(key) == Constants::True;
}

void LocalNotificationsManager::ScheduleInactiveNotification() {
    constexpr double SECONDS_PER_HOUR = 3600;
    // The mark below is saved only if the notification was really scheduled. The hours become
    // seconds here: 168 hours are 604,800 seconds.
    if (!ScheduleNotificationWithId(Constants::Local_Notification_Inactive_Id,
                                    Localization::Get("Notifications/LoginReminderTitle"),
                                    Localization::Get("Notifications/LoginReminderMessage"),
                                    DateTime::Now().PlusSeconds(_inactiveTime * SECONDS_PER_HOUR)))
        return;
    auto& values = PlayerTitleData::Instance();
    values.AddOrUpdatePlayerTitleData(PlayerTitleData::PlayerTitleData_Key_ScheduledInactiveNotif,
                                      Constants::True);
    values.SavePlayerTitleData(false);
}

void LocalNotificationsManager::WithdrawInactiveNotification() {
    if (CancelNotificationWithId(Constants::Local_Notification_Inactive_Id))
        _refreshInactiveNotification = true;
}

void LocalNotificationsManager::OnApplicationPause(bool paused) {
    // Both ways need the title data; until it is loaded, a pause schedules nothing.
    if (!PlayerTitleData::Instance().dataLoaded) return;
    if (!paused) return WithdrawInactiveNotification();

    // A player who never set the switch counts as wanting reminders.
    bool wanted = PlayerTitleData::LoadSettingBool(PlayerTitleData::PlayerTitleData_Key_PushNotification)
                      .value_or(true);
    bool usedUp = VersionManager::Instance().RemoteSettingsInactiveNotificationOneTime &&
                  CheckHasScheduledTitleData(PlayerTitleData::PlayerTitleData_Key_ScheduledInactiveNotif);
    // With the one-time setting on, the first pause schedules and leaves the mark. A return before
    // delivery sets the refresh flag, so the next pause schedules again; a return after delivery
    // does not, and the mark then blocks further ones.
    if (!wanted || (usedUp && !_refreshInactiveNotification)) return;
    ScheduleInactiveNotification();
    _refreshInactiveNotification = false;
}
