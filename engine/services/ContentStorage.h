#pragma once

#include <functional>
#include <map>
#include <string>

#include "engine/services/LocalServer.h"

// The players' own files, behind web addresses on this machine. An upload or a deletion needs a secret that
// is good for one request of one player about one key:
//   POST {playerId, action: "save" | "delete" | "delete_account", payload: {contentKey, contentBytes}}
// with the secret in the header "x-api-key". A key names a file below the player's folder.
class ContentStorage {
public:
    explicit ContentStorage(std::function<void(const std::string& account)> deleteAccount);

    struct Permission {
        std::string address, secret;
    };
    // Both refuse a key that would leave the folder.
    Permission Permit(const std::string& account, const std::string& key);
    std::string DownloadAddress(const std::string& account, const std::string& key);

private:
    struct Subject {
        std::string account, key;
        friend auto operator<=>(const Subject&, const Subject&) = default;
    };
    std::optional<LocalServer::Response> Refusal(const LocalServer::Request& head) const;
    LocalServer::Response Serve(const LocalServer::Request& request);
    LocalServer::Response Change(const LocalServer::Request& request);
    LocalServer::Response Download(const std::string& name);

    std::function<void(const std::string&)> deleteAccount;
    std::map<std::string, Subject> permitted, downloads;  // by their secret part
    std::map<Subject, std::string> addresses;
    LocalServer server;
};
