/*
 * Fetches the published news after a login, keeps the items that are current, and gets their
 * pictures. Nothing happens until WaitForLogin has subscribed: a successful LoginEvent sends the
 * request, and the TitleNewsEvent that answers it leads to Process, which rebuilds availableNews.
 * The messages ask for their pictures by name; the address comes back first, then the download,
 * and the finished sprite goes into the shared map sprites, from which the messages that name it
 * take it.
 */
#include "game/backend/TitleNews.h"

#include "engine/core/Loop.h"
#include "engine/core/Reflection.h"
#include "engine/render/Texture.h"
#include "game/backend/PlayFabWrapper.h"
#include "game/foundation/ChannelLogger.h"
#include "game/foundation/LoadingProgress.h"

static constexpr float NEWS_RETRY_INTERVAL = 60;

REFLECT(MOTDMessageItem) {
    FIELD(Language);
    FIELD(Title);
    FIELD(SubHeading);
    FIELD(MessageBody);
    FIELD(ExternalLink);
    FIELD(InternalLink);
    FIELD(Image);
}
REFLECT(MOTDItem) {
    FIELD(Message);
    FIELD(ExpiryTimestamp);
    FIELD(Image);
    FIELD(Platforms);
    FIELD(ItemID);
}
REFLECT(MOTDStatusItem) {
    FIELD(ItemID);
    FIELD(LastSeenTimestamp);
}
REFLECT(MOTDStatus) { FIELD(items); }

TitleNews& TitleNews::Instance() { return Loop::Get().Part<TitleNews>(); }

void TitleNews::WaitForLogin() {
    subscriptions += PlayFabWrapper::EventStream<TitleNewsEvent>().Subscribe([this](auto& event) {
        LoadingProgress::Instance().AddInternalProgress(event->Success() ? "GetTitleNews Success"
                                                                         : "GetTitleNews Failed");
        if (event->Success()) {
            retry.Dispose();
            return Process(event->news);
        }
        // A timer that is already running goes on, so further failures do not add a second one;
        // the first success disposes of it.
        if (retry) return;
        retry = Interval(NEWS_RETRY_INTERVAL, ClockKind::Real).Subscribe([](int) {
            PlayFabWrapper::Instance().GetTitleNews(false);  // nobody has asked
        });
        subscriptions += retry;
    });
    subscriptions += PlayFabWrapper::EventStream<LoginEvent>().Subscribe([](auto& event) {
        if (!event->Success()) return;
        LoadingProgress::Instance().AddInternalProgress("GetTitleNews");
        PlayFabWrapper::Instance().GetTitleNews(false);
    });
}

// The patterns are tried in order and the first that fits wins. A text that fits none gives no
// value, and ReadItem then drops the item as if it had expired.
static std::optional<DateTime> ReadExpiry(std::string_view text) {
    for (auto pattern :
         {"yyyy-MM-dd'T'HH:mm:ss.fff'Z'", "yyyy-MM-dd'T'HH:mm:ss'Z'", "yyyy-MM-dd'T'HH:mm:ss",
          "yyyy-MM-dd HH:mm:ss", "yyyy-MM-dd HH:mm", "yyyy-MM-dd", "M/d/yyyy H:mm:ss", "M/d/yyyy"})
        if (auto time = DateTime::Read(text, pattern)) return time;
    return {};
}

// The item to show, or none when it is not for now or not for here.
static std::shared_ptr<MOTDItem> ReadItem(const NewsItem& news, DateTime now) {
    if (news.Timestamp > now) return {};
    auto item = std::make_shared<MOTDItem>();
    if (!ReadRecord(news.Body, *item)) {
        LOG_ERROR("ProcessTitleNews: Title news is not in the right format on PlayFab: {0}", news.Body);
        return {};
    }
    std::string platforms = ToLower(item->Platforms);
    // This searches within the lowercased text: "iOS, Android" passes, "ios" is dropped, and an
    // empty text counts as every platform.
    if (!platforms.empty() && platforms.find("android") == platforms.npos) return {};
    if (item->ExpiryTimestamp.empty()) return {};
    auto expiry = ReadExpiry(item->ExpiryTimestamp);
    if (!expiry)
        LOG_ERROR("Title news {0} has an unreadable expiry: {1}", news.NewsId, item->ExpiryTimestamp);
    if (!expiry || *expiry <= now) return {};
    item->ExpiryTime = *expiry;
    // The id of the news entry replaces whatever ItemID the body carried.
    item->ItemID = news.NewsId;
    return item;
}

void TitleNews::Process(const std::vector<NewsItem>& news) {
    availableNews.clear();
    for (auto& one : news) {
        auto item = ReadItem(one, DateTime::Now());
        if (!item) continue;
        for (auto& message : item->Message)
            if (message) message->PopulateFromData();
        availableNews.push_back(item);
    }
    // Set last, so that whoever waits for it finds the list already filled.
    dataLoaded = true;
}

void MOTDMessageItem::PopulateFromData() {
    if (!PlayFabWrapper::Instance().LoggedInToPlayFab()) return;  // the login was refused meanwhile
    auto& news = TitleNews::Instance();
    // try_emplace leaves an empty entry that marks the picture as asked for. A second message with
    // the same Image stops here and gets its sprite when the first one's download completes.
    if (Image.empty() || !news.sprites.try_emplace(Image).second) return;
    news.fetching.push_back(shared_from_this());
    PlayFabWrapper::Instance().GetCDNFileURLFromPlayFab(Image, shared_from_this());
}

void MOTDMessageItem::RefreshImage() {
    auto& pictures = TitleNews::Instance().sprites;
    auto found = pictures.find(Image);
    // The lookup uses find because operator[] would insert an empty entry, which PopulateFromData
    // would take for a request under way.
    if (!sprite.Get() && found != pictures.end() && found->second) sprite = found->second;
}

void MOTDMessageItem::ReceivedCDNPath(const DownloadEvent& event, const std::string&) {
    PlayFabWrapper::Instance().DownloadSpriteFromCDN(event);
}

void MOTDMessageItem::DownloadComplete(const DownloadEvent& event, const Downloaded& downloaded) {
    if (!event.Success() || !downloaded.picture) return;
    auto& news = TitleNews::Instance();
    news.sprites[Image] = Sprite::Create(downloaded.picture);
    // This goes through the current list, which may have been rebuilt since the request, so newer
    // messages with the same Image are served too.
    for (auto& item : news.availableNews)
        for (auto& message : item->Message)
            if (message) message->RefreshImage();
}

void MOTDMessageItem::LogError() {
    ChannelLogger::LogChannel("Notify Error", LogSeverity::Error,
                              " Error Object Details: TitleNews '{0}' image not found", Title);
}
