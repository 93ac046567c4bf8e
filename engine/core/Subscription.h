#pragma once

#include <memory>
#include <vector>

class Connection;

// What Subscribe returns. Letting go of it does not end it; Dispose does.
class Subscription {
public:
    Subscription() = default;
    explicit Subscription(std::shared_ptr<Connection> connection) : connection(std::move(connection)) {}

    void Dispose();
    explicit operator bool() const;  // it has not ended

private:
    std::shared_ptr<Connection> connection;
};

// Subscriptions that end together, at the latest with this list.
class Subscriptions {
public:
    Subscriptions();
    Subscriptions(const Subscriptions&) = delete;
    Subscriptions& operator=(const Subscriptions&) = delete;
    ~Subscriptions();

    void Add(Subscription subscription);
    void operator+=(Subscription subscription) { Add(std::move(subscription)); }
    void Dispose();  // the list can be used again

private:
    std::vector<Subscription> list;
};

void ReportListenerError();  // logs the exception in flight
