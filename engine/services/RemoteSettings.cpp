/*
 * Plays the settings server from a content file: Fetch and Push take over what is in onServer in a
 * later turn of the frame loop, then publish the outcome.
 */
#include "engine/services/RemoteSettings.h"

#include "engine/data/Resource.h"
#include "engine/services/Application.h"

std::unique_ptr<RemoteSettings> RemoteSettings::MakeLocal() {
    return std::make_unique<LocalRemoteSettings>();
}

LocalRemoteSettings::LocalRemoteSettings() {
    constexpr int RESPONSE_NOT_FOUND = 404;
    if (auto text = Resources::LoadFile("Service/RemoteSettings.json"))
        onServer = Json::Parse(*text).value_or(Json());
    if (!onServer.IsObject()) response = RESPONSE_NOT_FOUND;
}

void LocalRemoteSettings::Fetch() {
    Application::Later([this] {
        // A failed answer leaves the old values in place, and fetching equal values again reports
        // no change.
        bool answered = response == RESPONSE_OK, changed = answered && fetched != onServer;
        if (changed) fetched = onServer;
        // Published after the assignment, so that subscribers already read the new Values.
        completed.Publish({answered, changed, response});
    });
}

void LocalRemoteSettings::Push() {
    Application::Later([this] {
        fetched = onServer;
        updated.Publish(true);
    });
}
