/*
 * Ends a listener's connection once and carries that end between it and its feeds in both
 * directions. A connection that ends disposes of its feeds; the last feed to end ends the
 * connection. Connections with a watched owner are also swept from a shared list.
 */
#include "engine/core/Connection.h"

#include <algorithm>
#include <utility>

#include "engine/core/TakeOut.h"

void Connection::WhenEnded(std::function<void()> step) { endSteps.push_back(std::move(step)); }

std::shared_ptr<Connection> Connection::AddFeed(AnyStream::Listener feedListener) {
    auto feed = std::make_shared<Connection>(owner, std::move(feedListener));
    if (state != State::Open) {
        feed->Dispose();
        return feed;
    }
    feeds.push_back(feed);
    // The two hold each other until the feed ends, when End takes the steps out and so breaks the
    // circle.
    feed->WhenEnded([self = shared_from_this(), feed = feed.get()] { self->FeedEnded(*feed); });
    return feed;
}

void Connection::FeedEnded(const Connection& feed) {
    // One disposed feed is enough to make the whole end as disposed, even if the others completed.
    feedsCompleted &= feed.HasCompleted();
    std::erase_if(feeds, [&](auto& one) { return one.get() == &feed; });
    if (!feeds.empty()) return;
    if (feedsCompleted) return Complete();
    Dispose();
}

void Connection::End(State how) {
    if (state != State::Open) return;
    state = how;
    auto keep = shared_from_this();  // the steps may hold the last reference
    // Each feed calls FeedEnded here, which erases from feeds, so the loop walks a list already
    // taken out. The Dispose that follows there returns at once, as state is set.
    for (auto& feed : std::exchange(feeds, {})) feed->Dispose();
    auto steps = std::exchange(endSteps, {});
    for (auto step = steps.rbegin(); step != steps.rend(); ++step) {
        try {
            (*step)();
        } catch (...) {
            ReportListenerError();
        }
    }
    ReleaseListener();
}

void Connection::ReleaseListener() {
    // A listener may end its own connection; Tell then releases it after the call returns.
    if (calls == 0) listener = {};
}

static std::vector<std::weak_ptr<Connection>> watchingOwners;

void Connection::WatchOwner() {
    if (owner.Id()) watchingOwners.push_back(weak_from_this());
}

void Connection::DisposeOrphans() {
    auto ended = [](auto& weak) { return weak.expired() || !weak.lock()->IsOpen(); };
    while (std::ranges::any_of(watchingOwners, ended))  // a final step may destroy another owner
        for (auto& weak : TakeOut(watchingOwners, ended))
            if (auto connection = weak.lock()) connection->Dispose();
}

AnyStream MakeStream(std::function<void(const std::shared_ptr<Connection>&)> connect) {
    struct Source : StreamSource {
        std::function<void(const std::shared_ptr<Connection>&)> connect;
        void Connect(const std::shared_ptr<Connection>& connection) override { connect(connection); }
    };
    auto source = std::make_shared<Source>();
    source->connect = std::move(connect);
    return AnyStream(source);
}
