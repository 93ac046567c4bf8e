#pragma once

#include <string>

#include "game/foundation/Singleton.h"

// Asks a player who has left to come back, and takes that back when they have. By default only until it was
// delivered once.
class LocalNotificationsManager : public Singleton<LocalNotificationsManager> {
public:
    // False when the id is in use.
    bool ScheduleNotificationWithId(int id, const std::string& title, const std::string& text,
                                    DateTime fireTime);
    bool CheckIfScheduledOrDelivered(int id) const;
    bool CancelNotificationWithId(int id);  // whether it was still to come
    bool CheckHasScheduledTitleData(const std::string& key) const;

    void ScheduleInactiveNotification();
    void WithdrawInactiveNotification();

    void OnApplicationPause(bool paused) override;

private:
    void OnSingletonAwake() override;

    double _inactiveTime = 0.005;               // hours
    bool _refreshInactiveNotification = false;  // one was withdrawn before its time, and is still owed
};
