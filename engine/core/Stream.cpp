#include "engine/core/Stream.h"

#include "engine/core/Log.h"

Subscription Subscription::When(std::function<void()> disposed) {
    struct Once : Connection {
        std::function<void()> action;
        void End() override {
            if (auto ending = std::exchange(action, nullptr)) ending();
        }
        bool Ended() const override { return !action; }
    };
    auto once = std::make_shared<Once>();
    once->action = std::move(disposed);
    return Subscription(once);
}

void Subscriptions::Add(Subscription subscription) {
    if (list.size() == list.capacity()) std::erase_if(list, [](auto& one) { return !one; });
    list.push_back(std::move(subscription));
}

void Subscriptions::Dispose() {
    for (auto& subscription : std::exchange(list, {})) subscription.Dispose();
}

void ReportListenerError() {
    try {
        throw;
    } catch (const std::exception& error) {
        LOG_ERROR("A listener failed: {0}", error.what());
    } catch (...) {
        LOG_ERROR("A listener failed");
    }
}
