#pragma once

#include <set>
#include <string>

#include "engine/core/DateTime.h"
#include "engine/services/Service.h"

struct Notification {
    int id = 0;
    std::string channel, title, text;
    DateTime fireTime;
};

enum class NotificationStatus { Unavailable = -1, Unknown, Scheduled, Delivered };

// Messages that the device shows later, also when the game has ended.
class Notifications : public Service<Notifications> {
public:
    virtual void RegisterChannel(const std::string& id, const std::string& name) = 0;
    virtual bool Send(const Notification& notification) = 0;  // in the place of one with the same id
    virtual NotificationStatus StatusOf(int id) const = 0;
    virtual void Cancel(int id) = 0;

    static std::unique_ptr<Notifications> MakeLocal();
};

// A notification is a row in "Notifications.json" of the data folder, and delivered once its time has come.
class LocalNotifications : public Notifications {
public:
    bool knowsStatus = true;
    double secondsAhead = 0;  // of the device's clock

    void RegisterChannel(const std::string& id, const std::string&) override { channels.insert(id); }
    bool Send(const Notification& notification) override;
    NotificationStatus StatusOf(int id) const override;
    void Cancel(int id) override;

    static std::vector<Notification> Rows();

private:
    std::set<std::string> channels;
};
