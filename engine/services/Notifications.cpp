/*
 * Keeps local notifications as rows of one JSON file and reads it anew for each question, so there
 * is no second list in memory to keep in step. Send and Cancel read the rows, change them and
 * write the whole file back. Channels are held in memory alone, so they have to be registered
 * again in each run before Send takes anything for them.
 */
#include "engine/services/Notifications.h"

#include <algorithm>

#include "engine/core/Log.h"
#include "engine/core/Reflection.h"
#include "engine/data/Files.h"

static constexpr char NOTIFICATIONS_FILE[] = "Notifications.json";

REFLECT(Notification) {
    FIELD(id);
    FIELD(channel);
    FIELD(title);
    FIELD(text);
    FIELD(fireTime);
}

std::unique_ptr<Notifications> Notifications::MakeLocal() { return std::make_unique<LocalNotifications>(); }

std::vector<Notification> LocalNotifications::Rows() {
    std::vector<Notification> rows;
    auto text = Files::ReadOrSetAside(NOTIFICATIONS_FILE);
    if (!text) return rows;
    bool readable = ReadRecord(*text, rows);
    size_t damaged = std::erase_if(rows, [](auto& row) { return row.channel.empty(); });
    if (readable && damaged == 0) return rows;
    // The damaged file goes first, because the intact rows are then written under the same name.
    Files::SetAside(NOTIFICATIONS_FILE);
    if (!rows.empty() && !Files::Write(NOTIFICATIONS_FILE, WriteRecord(rows, true)))
        LOG_WARNING("The intact notifications are lost too");
    return rows;
}

bool LocalNotifications::Send(const Notification& notification) {
    if (!channels.contains(notification.channel)) return false;
    auto rows = Rows();
    // Removing the old row before adding the new one keeps each id to a single row.
    std::erase_if(rows, [&](auto& row) { return row.id == notification.id; });
    rows.push_back(notification);
    return Files::Write(NOTIFICATIONS_FILE, WriteRecord(rows, true));
}

NotificationStatus LocalNotifications::StatusOf(int id) const {
    if (!knowsStatus) return NotificationStatus::Unavailable;
    auto rows = Rows();
    auto row = std::ranges::find(rows, id, &Notification::id);
    if (row == rows.end()) return NotificationStatus::Unknown;
    // With secondsAhead at 60, a row that is due in 40 seconds already counts as Delivered.
    bool due = row->fireTime <= DateTime::Now().PlusSeconds(secondsAhead);
    return due ? NotificationStatus::Delivered : NotificationStatus::Scheduled;
}

void LocalNotifications::Cancel(int id) {
    auto rows = Rows();
    // An unknown id leaves the file untouched.
    if (std::erase_if(rows, [&](auto& row) { return row.id == id; }) == 0) return;
    if (!Files::Write(NOTIFICATIONS_FILE, WriteRecord(rows, true))) LOG_WARNING("Notification {0} stays", id);
}
