/*
 * Keeps players' files and serves them over a local web server. Permit hands out a secret for a
 * POST that saves or deletes, and DownloadAddress a random name for a GET. The server asks Refusal
 * about the head of a request, and Serve then passes it to Change or Download. Both look up the
 * account and key in a map, so a request cannot choose another player's file.
 */
#include "engine/services/ContentStorage.h"

#include "engine/core/Text.h"
#include "engine/data/Cryptography.h"
#include "engine/data/Files.h"
#include "engine/data/Json.h"
#include "engine/data/Resource.h"
#include "engine/services/HostedAccounts.h"

static std::string FileOf(const std::string& account, const std::string& key) {
    return HostedAccounts::Folder(account) + "Content/" + key;
}

static void CheckKey(const std::string& account, const std::string& key) {
    bool plain = !key.empty();
    // Each part between slashes is checked by itself: "a/b.png" is tested as "a" and "b.png".
    for (auto& part : Split(key, '/')) plain = plain && Files::IsPlainName(part);
    if (!plain) Refuse(ServiceErrorCode::InvalidParams, "This is no content key: " + key);
    Files::Join(Files::Folder(), FileOf(account, key));
}

ContentStorage::ContentStorage(std::function<void(const std::string&)> deleteAccount)
    : deleteAccount(std::move(deleteAccount)),
      server([this](auto& request) { return Serve(request); }, [this](auto& head) { return Refusal(head); }) {
}

// Only who has a secret may send a body.
std::optional<LocalServer::Response> ContentStorage::Refusal(const LocalServer::Request& head) const {
    if (head.method == "GET" && !head.headers.contains("content-length")) return {};
    if (head.method != "POST") return {{405}};
    auto secret = head.headers.find("x-api-key");
    if (secret != head.headers.end() && permitted.contains(secret->second)) return {};
    return {{403, "This key is unknown"}};
}

LocalServer::Response ContentStorage::Serve(const LocalServer::Request& request) {
    if (request.method == "POST") return Change(request);
    return Download(request.path.substr(request.path.rfind('/') + 1));
}

ContentStorage::Permission ContentStorage::Permit(const std::string& account, const std::string& key) {
    CheckKey(account, key);
    std::string secret = Cryptography::RandomName(16);
    permitted[secret] = {account, key};
    return {server.Address() + "/content", secret};
}

std::string ContentStorage::DownloadAddress(const std::string& account, const std::string& key) {
    CheckKey(account, key);
    // The same account and key get the same address again; the name is empty only at the first
    // request.
    std::string& name = addresses[{account, key}];
    if (name.empty()) name = Cryptography::RandomName(16);
    downloads[name] = {account, key};
    return server.Address() + "/content/" + name;
}

LocalServer::Response ContentStorage::Change(const LocalServer::Request& request) {
    // Refusal has let through only requests with this header, so at() finds it. The secret is
    // looked up again because another request may have spent it since.
    auto permission = permitted.find(request.headers.at("x-api-key"));
    if (permission == permitted.end()) return {403, "This key was used meanwhile"};
    Subject subject = permission->second;
    // Spent before anything else is checked, so a request that fails below needs a new secret too.
    // The subject was copied, as erasing ends the entry.
    permitted.erase(permission);

    auto json = Json::Parse(request.body).value_or(Json());
    const Json& payload = json["payload"];
    const std::string& action = json["action"].AsText();
    if (json["playerId"].AsText() != subject.account || payload["contentKey"].AsText() != subject.key)
        return {403, "The key was given for something else"};

    std::string file = FileOf(subject.account, subject.key);
    if (action == "save") {
        auto bytes = DecodeBase64(payload["contentBytes"].AsText());
        // The type is checked as well, so that missing bytes are not saved as an empty file.
        if (!bytes || !payload["contentBytes"].IsText()) return {400, "The file cannot be read"};
        Files::SaveInBackground(file, *bytes);
        return {200};
    }
    if (action == "delete") {
        Files::Delete(file);
        return {200};
    }
    // Only a permission whose key is the account's own id can delete the account.
    if (action == "delete_account" && subject.key == subject.account) {
        deleteAccount(subject.account);
        return {200};
    }
    return {400, "There is no such action"};
}

LocalServer::Response ContentStorage::Download(const std::string& name) {
    auto found = downloads.find(name);
    if (found == downloads.end()) return {403};
    auto& [account, key] = found->second;
    // The player's own file goes before a shipped one of the same key.
    if (auto own = Files::Read(FileOf(account, key))) return {200, *own};
    // What ships with the game may be named without its extension.
    for (auto extension : {"", ".png"})
        if (auto shipped = Resources::LoadFile(key + extension)) return {200, *shipped};
    return {404};
}
