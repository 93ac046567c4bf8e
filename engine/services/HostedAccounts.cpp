#include "engine/services/HostedAccounts.h"

#include <algorithm>

#include "engine/core/Log.h"
#include "engine/core/Reflection.h"
#include "engine/data/Cryptography.h"
#include "engine/data/Files.h"
#include "engine/data/Resource.h"
#include "engine/services/Application.h"

REFLECT(HostedAccount::Balance) {
    FIELD(Amount);
    FIELD(CountedAt);
}

REFLECT(HostedAccount) {
    FIELD(Id);
    FIELD(Username);
    FIELD(Email);
    FIELD(ContactEmail);
    FIELD(PasswordSalt);
    FIELD(PasswordHash);
    FIELD(CustomIds);
    FIELD(AndroidDeviceIds);
    FIELD(IosDeviceIds);
    FIELD(Created);
    FIELD(LastLogin);
    FIELD(Data);
    FIELD(InternalData);
    FIELD(Inventory);
    FIELD(Currencies);
    FIELD(Friends);
    FIELD(PushDevices);
}

static std::string FileOf(std::string_view id) { return HostedAccounts::Folder(id) + "Account.json"; }

// What a player owns cannot be guessed. A record that has lost a part of it is none, as long as there is a
// better one.
class AccountReading : public Reading {
public:
    AccountReading() { ignoresUnknownMembers = true; }
    void Complain(const std::string& problem) override {
        Reading::Complain(problem);
        isWhole &= !Place().starts_with("Inventory") && !Place().starts_with("Currencies");
    }
    bool isWhole = true;
};

static std::unique_ptr<HostedAccount> ReadAccount(const std::string& id) {
    std::unique_ptr<HostedAccount> account;
    auto takeWhatIsLeft = [&](std::string_view text) {
        account = std::make_unique<HostedAccount>();
        return ReadRecord(text, *account) && account->Id == id;
    };
    auto takeWhole = [&](std::string_view text) {
        const Json record = Json::Parse(text).value_or(Json());
        if (!record["Inventory"].IsArray() || !record["Currencies"].IsObject()) return false;
        account = std::make_unique<HostedAccount>();
        AccountReading reading;
        Codec<HostedAccount>::Read(record, *account, reading);
        return reading.isWhole && account->Id == id;
    };
    return Files::Load(FileOf(id), takeWhole, takeWhatIsLeft) ? std::move(account) : nullptr;
}

std::vector<std::string>* HostedAccount::DeviceIds(LoginMethod method) {
    switch (method) {
        case LoginMethod::CustomId: return &CustomIds;
        case LoginMethod::AndroidDevice: return &AndroidDeviceIds;
        case LoginMethod::IosDevice: return &IosDeviceIds;
        default: return nullptr;
    }
}

HostedAccounts::HostedAccounts() {
    Files::ClearTheWay("Service/");
    for (std::string name : Files::List("Service")) {
        if (!name.ends_with('/')) continue;
        name.pop_back();
        if (auto account = ReadAccount(name)) accounts.push_back(std::move(account));
    }

    // Players whom the content brings, so that there is somebody to befriend. Nobody can log in as them.
    std::vector<HostedAccount> neighbours;
    if (auto text = Resources::LoadFile("Service/Players.json")) ReadRecord(*text, neighbours);
    for (auto& neighbour : neighbours)
        if (!Find(neighbour.Id)) accounts.push_back(std::make_unique<HostedAccount>(std::move(neighbour)));
}

template <class Test>
HostedAccount* HostedAccounts::FindIf(Test test) {
    auto found =
        std::find_if(accounts.begin(), accounts.end(), [&](auto& account) { return test(*account); });
    return found == accounts.end() ? nullptr : found->get();
}

HostedAccount* HostedAccounts::Find(std::string_view id) {
    return FindIf([&](auto& account) { return account.Id == id; });
}

HostedAccount* HostedAccounts::FindByName(std::string_view username) {
    return FindIf(
        [&](auto& account) { return !username.empty() && EqualsIgnoringCase(account.Username, username); });
}

HostedAccount* HostedAccounts::FindByEmail(std::string_view email) {
    return FindIf([&](auto& account) { return !email.empty() && EqualsIgnoringCase(account.Email, email); });
}

HostedAccount* HostedAccounts::FindByDevice(LoginMethod method, std::string_view id) {
    return FindIf([&](auto& account) {
        auto* ids = account.DeviceIds(method);
        return ids && std::find(ids->begin(), ids->end(), id) != ids->end();
    });
}

HostedAccount& HostedAccounts::Create() {
    auto account = std::make_unique<HostedAccount>();
    account->Id = ToUpper(Cryptography::RandomName(8));
    account->Created = DateTime::Now();
    return *accounts.emplace_back(std::move(account));
}

void HostedAccounts::Save(HostedAccount& account) {
    if (changed.empty()) Application::Later([this] { SaveChanged(); });
    if (!std::ranges::count(changed, account.Id)) changed.push_back(account.Id);
}

void HostedAccounts::SaveChanged() {
    if (changed.empty()) return;
    Files::Together([this] {
        for (auto& id : std::exchange(changed, {}))
            if (auto* account = Find(id)) Files::SaveInBackground(FileOf(id), WriteRecord(*account));
    });
}

void HostedAccounts::Delete(std::string id) {
    std::erase_if(accounts, [&](auto& account) { return account->Id == id; });
    Files::Delete(Folder(id));
}

void Refuse(ServiceErrorCode code, std::string message,
            std::map<std::string, std::vector<std::string>> details) {
    ServiceError error{code, std::move(message), std::move(details)};
    switch (code) {
        case ServiceErrorCode::ConnectionError: error.HttpCode = 0; break;
        case ServiceErrorCode::ServiceUnavailable: error.HttpCode = 503; break;
        case ServiceErrorCode::NotAuthenticated: error.HttpCode = 401; break;
        case ServiceErrorCode::ClientRequestRateLimitExceeded: error.HttpCode = 429; break;
        default: error.HttpCode = 400;
    }
    throw error;
}
