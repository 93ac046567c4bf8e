/*
 * Passes each published value to the connections of one publisher in the order they subscribed.
 * The state sits in Listeners, held by shared pointer, so a stream can go on using it after the
 * publisher's end. Deliveries under way form a chain on the stack, and ended connections are swept
 * out only while that chain is empty, because a delivery finds its place by index.
 */
#include <algorithm>

#include "engine/core/AnyStream.h"
#include "engine/core/Connection.h"
#include "engine/core/TakeOut.h"

class Publisher::Listeners : public StreamSource {
public:
    std::vector<std::shared_ptr<Connection>> connections;
    AnyValue remembered;
    AnyValue::Copier copy = nullptr;
    bool abandoned = false;  // by its publisher: only streams still hold it

    void Connect(const std::shared_ptr<Connection>& connection) override {
        if (!latest && connections.size() == connections.capacity()) RemoveEnded();
        connections.push_back(connection);  // first, so that it hears what is set during its first value
        // A copy is told, so that the listener may replace the remembered value while it still
        // reads this one.
        if (copy) connection->Tell(copy(remembered.Get()).Get());
        if (abandoned) connection->Dispose();
    }

    void Publish(const void* value) {
        Delivery delivery{value, connections.size(), latest};
        latest = &delivery;
        Finish(delivery);
        latest = delivery.earlier;
        if (!latest && anyEnded) RemoveEnded();
    }

private:
    // A value on its way.
    struct Delivery {
        const void* value;
        size_t count;  // who subscribes meanwhile gets the next value
        Delivery* earlier;
        size_t next = 0;
    };

    // Older values go first: with listeners A and B, if A publishes 2 on hearing 1, B still hears
    // 1 before both hear 2.
    void Finish(Delivery& delivery) {
        if (delivery.earlier) Finish(*delivery.earlier);
        while (delivery.next < delivery.count) {
            // The index moves on before the call, so a nested publish resumes with the following
            // listener.
            Connection& connection = *connections[delivery.next++];
            if (connection.IsOpen())
                connection.Tell(delivery.value);
            else
                anyEnded = true;
        }
    }

    void RemoveEnded() {
        anyEnded = false;
        for (auto& ended : TakeOut(connections, [](auto& one) { return !one->IsOpen(); })) ended->Dispose();
    }

    Delivery* latest = nullptr;
    bool anyEnded = false;
};

Publisher::Publisher() : listeners(std::make_shared<Listeners>()) {}

Publisher::~Publisher() {
    listeners->abandoned = true;
    // Goes through a copy, as disposing may run code that changes the list; whoever connects
    // meanwhile is ended by the flag set above.
    for (auto& connection : std::vector(listeners->connections)) connection->Dispose();
}

AnyStream Publisher::AsStream() const { return AnyStream(listeners); }

void Publisher::Publish(const void* value) {
    if (listeners->connections.empty()) return;
    auto keep = listeners;  // a listener may destroy this publisher
    keep->Publish(value);
}

bool Publisher::HasListeners() const {
    return std::ranges::any_of(listeners->connections, [](auto& one) { return one->IsOpen(); });
}

void Publisher::Remember(AnyValue value, AnyValue::Copier copy) {
    listeners->remembered = std::move(value);
    listeners->copy = copy;
}

void* Publisher::Remembered() const { return listeners->remembered.Get(); }
