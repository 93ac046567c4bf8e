#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/services/HostedRecords.h"

// All that the service keeps of one player, in one file: it is always whole and of one moment.
struct HostedAccount {
    // A currency that fills up by itself was counted last at this moment.
    struct Balance {
        int Amount = 0;
        DateTime CountedAt;
    };

    std::string Id;  // 16 hexadecimal digits
    std::string Username, Email, ContactEmail;
    std::string PasswordSalt, PasswordHash;
    std::vector<std::string> CustomIds, AndroidDeviceIds, IosDeviceIds;  // the latest last
    DateTime Created;
    std::optional<DateTime> LastLogin;

    UserDataRecords Data;
    TextMap InternalData;
    ItemInstances Inventory;
    std::map<std::string, Balance> Currencies;
    std::vector<std::string> Friends;
    TextMap PushDevices;  // a digest of the token, by platform

    std::vector<std::string>* DeviceIds(LoginMethod method);  // none for a method without them
};

// The accounts in their files, "Service/ID/Account.json".
class HostedAccounts {
public:
    HostedAccounts();
    ~HostedAccounts() { SaveChanged(); }
    HostedAccounts(const HostedAccounts&) = delete;

    HostedAccount* Find(std::string_view id);
    HostedAccount* FindByName(std::string_view username);
    HostedAccount* FindByEmail(std::string_view email);
    HostedAccount* FindByDevice(LoginMethod method, std::string_view id);

    HostedAccount& Create();
    // With whatever else changes until SaveChanged, in the next frame at the latest.
    void Save(HostedAccount& account);
    void SaveChanged();
    void Delete(std::string id);  // with all its files

    static std::string Folder(std::string_view id) { return "Service/" + std::string(id) + "/"; }

private:
    template <class Test>
    HostedAccount* FindIf(Test test);
    std::vector<std::unique_ptr<HostedAccount>> accounts;
    std::vector<std::string> changed;  // ids
};

// How the service turns a call down.
[[noreturn]] void Refuse(ServiceErrorCode code, std::string message,
                         std::map<std::string, std::vector<std::string>> details = {});
