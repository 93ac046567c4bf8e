/*
 * Ends subscriptions singly or as a list, and logs what a listener throws.
 */
#include "engine/core/Subscription.h"

#include <utility>

#include "engine/core/Connection.h"
#include "engine/core/Log.h"

void Subscription::Dispose() {
    // The handle is empty before the connection ends, so a repeated call does nothing.
    if (auto ending = std::exchange(connection, nullptr)) ending->Dispose();
}

Subscription::operator bool() const { return connection && connection->IsOpen(); }

Subscriptions::Subscriptions() = default;
Subscriptions::~Subscriptions() { Dispose(); }

void Subscriptions::Add(Subscription subscription) {
    // Ended ones are dropped only when the list would have to grow, which spares a search on each
    // Add.
    if (list.size() == list.capacity()) std::erase_if(list, [](auto& one) { return !one; });
    list.push_back(std::move(subscription));
}

void Subscriptions::Dispose() {
    for (auto& subscription : std::exchange(list, {})) subscription.Dispose();
}

void ReportListenerError() {
    try {
        // Rethrows to learn the type, so call this only inside a catch block.
        throw;
    } catch (const std::exception& error) {
        LOG_ERROR("A listener failed: {0}", error.what());
    } catch (...) {
        LOG_ERROR("A listener failed");
    }
}
