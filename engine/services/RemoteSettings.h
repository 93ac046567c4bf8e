#pragma once

#include "engine/data/Json.h"
#include "engine/services/Service.h"

// Values by key that the game's makers can change from afar.
class RemoteSettings : public Service<RemoteSettings> {
public:
    static constexpr int RESPONSE_OK = 200;

    struct Completion {
        bool wasUpdatedFromServer = false, settingsChanged = false;
        int response = 0;
    };
    Subject<Completion> completed;  // once for every Fetch
    Subject<bool> updated;          // the values changed without being asked for

    virtual void Fetch() = 0;
    virtual const Json& Values() const = 0;  // an object; empty before the first answer

    static std::unique_ptr<RemoteSettings> MakeLocal();
};

// The server is the file "Service/RemoteSettings.json" of the content.
class LocalRemoteSettings : public RemoteSettings {
public:
    LocalRemoteSettings();

    Json onServer;
    int response = RESPONSE_OK;

    void Fetch() override;
    const Json& Values() const override { return fetched; }
    void Push();  // what is on the server now

private:
    Json fetched = Json::Object();
};
