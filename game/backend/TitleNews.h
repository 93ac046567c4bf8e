#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "engine/core/DateTime.h"
#include "engine/core/Stream.h"
#include "game/backend/IPlayFabNotify.h"
#include "game/backend/PlayFabEvents.h"

class Sprite;

// One language version of a message of the day.
class MOTDMessageItem : public IPlayFabNotify, public std::enable_shared_from_this<MOTDMessageItem> {
public:
    std::string Language, Title, SubHeading, MessageBody;
    std::string ExternalLink;               // opened outside the game
    std::string InternalLink;               // a place inside it
    std::string Image;                      // the picture's name in content storage
    Value<std::shared_ptr<Sprite>> sprite;  // none while it is on its way

    void PopulateFromData();  // asks for the picture, once for each name
    void RefreshImage();      // takes the picture once one of the messages that share it has fetched it

    void DownloadComplete(const DownloadEvent& event, const Downloaded& downloaded) override;
    void ReceivedCDNPath(const DownloadEvent& event, const std::string& address) override;
    void LogError() override;
};

struct MOTDItem {
    std::vector<std::shared_ptr<MOTDMessageItem>> Message;  // one per language
    std::string ExpiryTimestamp;                            // an item without one is never shown
    std::string Image;
    std::string Platforms;  // empty for all
    std::string ItemID;
    DateTime ExpiryTime;
};

// What the player has seen of it, kept under the player's key "TitleNewsStatus".
struct MOTDStatusItem {
    std::string ItemID, LastSeenTimestamp;
};
struct MOTDStatus {
    std::vector<MOTDStatusItem> items;
};

// The news that the service publishes, as messages of the day. Without a login there are none.
class TitleNews {
public:
    static TitleNews& Instance();

    Value<bool> dataLoaded{false};
    std::vector<std::shared_ptr<MOTDItem>> availableNews;
    std::map<std::string, std::shared_ptr<Sprite>> sprites;  // by name; none while it is on its way
    // Whoever has asked for a picture hears of it, although the news may have been read again meanwhile.
    std::vector<std::shared_ptr<MOTDMessageItem>> fetching;

    void WaitForLogin();  // once, when the player data object is made

private:
    void Process(const std::vector<NewsItem>& news);

    Subscriptions subscriptions;
    Subscription retry;
};
