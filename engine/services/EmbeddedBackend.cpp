#include "engine/services/EmbeddedBackend.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "engine/core/Log.h"
#include "engine/core/Loop.h"
#include "engine/core/Reflection.h"
#include "engine/data/Cryptography.h"
#include "engine/data/Files.h"
#include "engine/services/Application.h"

using Code = ServiceErrorCode;

// The first letter of the catalog's name is a Cyrillic one.
static constexpr std::string_view CATALOG = "сatalog_items.json";
static constexpr size_t MOST_KEYS = 10, MOST_NEWS = 10;

HostedBackend& HostedBackend::Get() { return Loop::Get().Part<EmbeddedBackend>(); }

static Json ReadContent(const std::string& path) {
    auto text = Resources::LoadFile(path);
    std::string problem;
    auto json = text ? Json::Parse(*text, &problem) : Json();
    if (!json) LOG_ERROR("{0} cannot be read: {1}", path, problem);
    return json.value_or(Json());
}

static CatalogItems ReadCatalog() {
    CatalogItems items;
    Reading reading;
    Codec<CatalogItems>::Read(ReadContent("Json/" + std::string(CATALOG))["Catalog"], items, reading);
    return items;
}

EmbeddedBackend::EmbeddedBackend() {
    Json described = ReadContent("Service/Currencies.json");
    for (auto& [code, currency] : described.AsMembers())
        currencies[code] = {int(currency["Initial"].AsInteger()), int(currency["Most"].AsInteger()),
                            int(currency["SecondsToRecharge"].AsInteger())};
}

// ---- how a call is answered ----

template <class T, class Work>
void EmbeddedBackend::Call(std::string name, Answer<T> answer, Work work) {
    Application::Later(
        [this, name = std::move(name), answer = std::move(answer), work = std::move(work)]() mutable {
            T result{};
            std::optional<ServiceError> failure;
            try {
                FailOnRequest(name);
                result = work();
            } catch (const ServiceError& error) {
                failure = error;
            } catch (const std::exception& error) {
                failure = ServiceError{Code::UnknownError, error.what(), {}, 500};
            }
            if (failure) {
                result = {};
                failure->ApiEndpoint = name;
            }
            if (answer) answer(result, failure ? &*failure : nullptr);
        });
}

template <class T, class Work>
void EmbeddedBackend::CallForPlayer(std::string name, Answer<T> answer, Work work) {
    Call<T>(std::move(name), std::move(answer),
            [this, id = player, work = std::move(work)]() mutable { return work(Require(id)); });
}

HostedAccount& EmbeddedBackend::Require(const std::string& id) {
    if (id.empty()) Refuse(Code::NotAuthenticated, "Nobody is logged in");
    auto* account = accounts.Find(id);
    if (!account) Refuse(Code::AccountDeleted, "This account was deleted");
    return *account;
}

void EmbeddedBackend::MakeFail(std::string_view call, Code code, int times) {
    if (code == Code::Success)
        failures.erase(std::string(call));
    else
        failures[std::string(call)] = {code, times};
}

void EmbeddedBackend::FailOnRequest(const std::string& call) {
    auto failure = failures.find(call);
    if (failure == failures.end()) failure = failures.find("");
    if (failure == failures.end()) return;
    Code code = failure->second.code;
    if (failure->second.times > 0 && --failure->second.times == 0) failures.erase(failure);
    Refuse(code, code == Code::ConnectionError ? "The service cannot be reached"
                                               : "The service failed: " + ToText(code));
}

// ---- accounts ----

static AccountInfo Describe(const HostedAccount& account) {
    auto latest = [](auto& ids) { return ids.empty() ? std::string() : ids.back(); };
    AccountInfo info;
    info.PlayFabId = account.Id;
    info.Username = account.Username;
    info.Email = account.Email;
    info.CustomId = latest(account.CustomIds);
    info.AndroidDeviceId = latest(account.AndroidDeviceIds);
    info.IosDeviceId = latest(account.IosDeviceIds);
    return info;
}

static PlayerProfile Profile(const HostedAccount& account) {
    PlayerProfile profile;
    profile.PlayerId = account.Id;
    profile.DisplayName = account.Username;
    profile.Created = account.Created;
    profile.LastLogin = account.LastLogin;
    if (!account.ContactEmail.empty()) profile.ContactEmailAddresses.push_back({"", account.ContactEmail});
    return profile;
}

static bool LooksLikeEmail(std::string_view address) {
    size_t at = address.find('@');
    return at != 0 && at != address.npos && at + 1 < address.size() &&
           address.find('@', at + 1) == address.npos && address.find_first_of(" \t\r\n") == address.npos;
}

HostedAccount& EmbeddedBackend::FindAccount(const LoginRequest& request, bool& created) {
    if (request.Method == LoginMethod::Username || request.Method == LoginMethod::Email) {
        bool byName = request.Method == LoginMethod::Username;
        auto* account = byName ? accounts.FindByName(request.Id) : accounts.FindByEmail(request.Id);
        if (account &&
            Cryptography::AreEqual(Cryptography::HashPassword(request.Secret, account->PasswordSalt),
                                   account->PasswordHash))
            return *account;
        Refuse(Code::InvalidUsernameOrPassword, "The name or the password is wrong");
    }
    HostedAccount nobody;
    if (!nobody.DeviceIds(request.Method))
        Refuse(request.Method == LoginMethod::Facebook ? Code::FacebookApiError : Code::InvalidRequest,
               "Signing in with " + ToText(request.Method) + " is not possible on this device");
    if (request.Id.empty())
        Refuse(Code::InvalidParams, "The device has no id", {{ToText(request.Method), {"is empty"}}});
    if (auto* account = accounts.FindByDevice(request.Method, request.Id)) return *account;
    if (!request.CreateAccount) Refuse(Code::AccountNotFound, "Nobody has played on this device yet");

    HostedAccount& account = accounts.Create();
    account.DeviceIds(request.Method)->push_back(request.Id);
    for (auto& [code, currency] : currencies) account.Currencies[code] = {currency.initial, account.Created};
    created = true;
    return account;
}

LoginResult EmbeddedBackend::Enter(const LoginRequest& request) {
    LoginResult result;
    HostedAccount& account = FindAccount(request, result.NewlyCreated);
    result.PlayFabId = account.Id;
    result.CustomData = request.CustomData;
    result.LastLoginTime = account.LastLogin;
    account.LastLogin = DateTime::Now();
    // The device that asks is told its own id, whatever others the account has.
    if (auto* ids = account.DeviceIds(request.Method))
        std::rotate(std::find(ids->begin(), ids->end(), request.Id),
                    std::find(ids->begin(), ids->end(), request.Id) + 1, ids->end());
    InventoryResult inventory = Inventory(account);
    accounts.Save(account);
    result.InfoResultPayload = {Describe(account), Profile(account), inventory.Inventory,
                                inventory.VirtualCurrency};
    player = account.Id;
    return result;
}

void EmbeddedBackend::Login(LoginRequest request, Answer<LoginResult> answer) {
    Call<LoginResult>("Login", std::move(answer),
                      [this, request = std::move(request)] { return Enter(request); });
}

void EmbeddedBackend::GetAccountInfo(Answer<AccountInfo> answer) {
    CallForPlayer<AccountInfo>("GetAccountInfo", std::move(answer), Describe);
}

void EmbeddedBackend::LinkDevice(LoginMethod method, std::string id, bool force, Answer<Done> answer) {
    CallForPlayer<Done>("LinkDevice", std::move(answer), [=, this](HostedAccount& account) {
        auto* ids = account.DeviceIds(method);
        if (!ids || id.empty()) Refuse(Code::InvalidParams, "This is no device id");
        HostedAccount* holder = accounts.FindByDevice(method, id);
        if (holder == &account) return Done();
        if (holder && !force)
            Refuse(Code::LinkedDeviceAlreadyClaimed, "This device belongs to another account");
        // Linked here first: after a kill in between both accounts have it, and none has lost it.
        std::erase(*ids, id);
        ids->push_back(id);
        accounts.Save(account);
        if (holder) {
            std::erase(*holder->DeviceIds(method), id);
            accounts.Save(*holder);
        }
        return Done();
    });
}

void EmbeddedBackend::UnlinkDevice(LoginMethod method, std::string id, Answer<Done> answer) {
    CallForPlayer<Done>("UnlinkDevice", std::move(answer), [=, this](HostedAccount& account) {
        auto* ids = account.DeviceIds(method);
        if (!ids || !std::erase(*ids, id))
            Refuse(Code::InvalidParams, "The account does not have this device");
        accounts.Save(account);
        return Done();
    });
}

void EmbeddedBackend::LinkSocial(LoginMethod method, std::string, bool, Answer<Done> answer) {
    CallForPlayer<Done>("LinkSocial", std::move(answer), [method](HostedAccount&) -> Done {
        Refuse(Code::FacebookApiError,
               "Signing in with " + ToText(method) + " is not possible on this device");
    });
}

void EmbeddedBackend::UnlinkSocial(LoginMethod method, Answer<Done> answer) {
    CallForPlayer<Done>("UnlinkSocial", std::move(answer), [method](HostedAccount&) -> Done {
        Refuse(Code::InvalidRequest, "The account is not linked with " + ToText(method));
    });
}

void EmbeddedBackend::AddUsernamePassword(std::string username, std::string email, std::string password,
                                          Answer<Done> answer) {
    CallForPlayer<Done>("AddUsernamePassword", std::move(answer), [=, this](HostedAccount& account) {
        std::map<std::string, std::vector<std::string>> problems;
        if (!account.Username.empty()) problems["Username"].push_back("The account has a user name already");
        if (CountCharacters(username) < 3 || CountCharacters(username) > 20 || !Files::IsPlainName(username))
            problems["Username"].push_back("A user name has 3 to 20 characters");
        if (CountCharacters(password) < 6 || CountCharacters(password) > 100)
            problems["Password"].push_back("A password has 6 to 100 characters");
        if (!LooksLikeEmail(email)) problems["Email"].push_back("This is no e-mail address");
        if (!problems.empty()) Refuse(Code::InvalidParams, "The account cannot get these", problems);
        if (accounts.FindByName(username)) Refuse(Code::UsernameNotAvailable, "Somebody has this user name");
        if (accounts.FindByEmail(email))
            Refuse(Code::EmailAddressNotAvailable, "Somebody has this e-mail address");
        account.Username = username;
        account.Email = email;
        account.PasswordSalt = Cryptography::RandomName(16);
        account.PasswordHash = Cryptography::HashPassword(password, account.PasswordSalt);
        accounts.Save(account);
        return Done();
    });
}

void EmbeddedBackend::AddOrUpdateContactEmail(std::string address, Answer<Done> answer) {
    CallForPlayer<Done>("AddOrUpdateContactEmail", std::move(answer), [=, this](HostedAccount& account) {
        if (!LooksLikeEmail(address))
            Refuse(Code::InvalidParams, "This is no e-mail address",
                   {{"EmailAddress", {"is no e-mail address"}}});
        account.ContactEmail = address;
        accounts.Save(account);
        return Done();
    });
}

// ---- data ----

void EmbeddedBackend::GetUserData(Answer<UserDataRecords> answer) {
    CallForPlayer<UserDataRecords>("GetUserData", std::move(answer),
                                   [](HostedAccount& account) { return account.Data; });
}

void EmbeddedBackend::UpdateUserData(std::map<std::string, std::optional<std::string>> values,
                                     Answer<Done> answer) {
    CallForPlayer<Done>("UpdateUserData", std::move(answer),
                        [this, values = std::move(values)](HostedAccount& account) {
                            if (values.size() > MOST_KEYS)
                                Refuse(Code::InvalidParams, "An update has at most ten keys");
                            for (auto& [key, value] : values) {
                                if (value)
                                    account.Data[key] = {value, DateTime::Now(), UserDataPermission::Private};
                                else
                                    account.Data.erase(key);
                            }
                            accounts.Save(account);
                            return Done();
                        });
}

void EmbeddedBackend::GetTitleData(Answer<TextMap> answer) {
    CallForPlayer<TextMap>("GetTitleData", std::move(answer), [](HostedAccount&) {
        TextMap data;
        for (auto& name : Resources::List("Json"))
            if (name != CATALOG && name.ends_with(".json"))
                data[name.substr(0, name.size() - 5)] = *Resources::LoadFile("Json/" + name);
        return data;
    });
}

void EmbeddedBackend::GetTitleNews(Answer<std::vector<NewsItem>> answer) {
    CallForPlayer<std::vector<NewsItem>>("GetTitleNews", std::move(answer), [](HostedAccount&) {
        std::vector<NewsItem> news;
        Reading reading;
        Json described = ReadContent("Service/News.json");
        for (auto& item : described.AsItems()) {
            auto& read = news.emplace_back(
                NewsItem{item["NewsId"].AsText(), item["Title"].AsText(), item["Body"].Write()});
            Codec<DateTime>::Read(item["Timestamp"], read.Timestamp, reading);
        }
        std::stable_sort(news.begin(), news.end(),
                         [](auto& a, auto& b) { return a.Timestamp > b.Timestamp; });
        if (news.size() > MOST_NEWS) news.resize(MOST_NEWS);
        return news;
    });
}

// ---- items and currencies ----

// What the game gets is its own: it changes what it holds.
static ItemInstances Copy(const ItemInstances& items) {
    ItemInstances copies;
    for (auto& item : items) copies.push_back(std::make_shared<ItemInstance>(*item));
    return copies;
}

static ItemInstances::iterator FindItem(HostedAccount& account, std::string_view instanceId) {
    return std::find_if(account.Inventory.begin(), account.Inventory.end(),
                        [&](auto& item) { return item->ItemInstanceId == instanceId; });
}

void EmbeddedBackend::GetCatalogItems(std::string version, Answer<CatalogItems> answer) {
    CallForPlayer<CatalogItems>("GetCatalogItems", std::move(answer), [version](HostedAccount&) {
        CatalogItems items = ReadCatalog();
        for (auto& item : items)
            if (!version.empty()) item->CatalogVersion = version;
        return items;
    });
}

// The balance as of now, after what has filled up since it was counted last.
int EmbeddedBackend::Count(HostedAccount& account, const std::string& code,
                           InventoryResult::RechargeTime* recharge) {
    auto& balance = account.Currencies[code];
    auto& currency = currencies[code];
    if (currency.seconds <= 0) return balance.Amount;
    DateTime now = DateTime::Now();
    double steps = std::floor(now.SecondsSince(balance.CountedAt) / currency.seconds);
    if (balance.Amount >= currency.most || steps < 0) {
        balance.CountedAt = now;  // full, or the clock was set back: from now on
    } else if (steps >= currency.most - balance.Amount) {
        balance = {currency.most, now};
    } else {
        balance.Amount += int(steps);
        balance.CountedAt = balance.CountedAt.PlusSeconds(steps * currency.seconds);
    }
    if (recharge) {
        DateTime next = balance.CountedAt.PlusSeconds(currency.seconds);
        *recharge = {currency.most, int(std::ceil(next.SecondsSince(now))), next};
        if (balance.Amount >= currency.most) recharge->SecondsToRecharge = 0;
    }
    return balance.Amount;
}

InventoryResult EmbeddedBackend::Inventory(HostedAccount& account) {
    InventoryResult result;
    result.Inventory = Copy(account.Inventory);
    for (auto& [code, currency] : currencies) {
        InventoryResult::RechargeTime recharge;
        result.VirtualCurrency[code] = Count(account, code, &recharge);
        if (currency.seconds > 0) result.VirtualCurrencyRechargeTimes[code] = recharge;
    }
    return result;
}

void EmbeddedBackend::GetInventory(Answer<InventoryResult> answer) {
    CallForPlayer<InventoryResult>("GetInventory", std::move(answer),
                                   [this](HostedAccount& account) { return Inventory(account); });
}

std::shared_ptr<ItemInstance> EmbeddedBackend::PurchaseItem(std::string itemId, std::string catalogVersion,
                                                            int price, std::string currency,
                                                            std::string instanceId) {
    if (catalog.empty()) catalog = ReadCatalog();
    auto item = std::make_shared<ItemInstance>();
    item->ItemId = itemId;
    item->CatalogVersion = catalogVersion;
    item->ItemInstanceId = instanceId.empty() ? ToUpper(Cryptography::RandomName(8)) : instanceId;
    item->PurchaseDate = DateTime::Now();
    item->UnitCurrency = currency;
    item->UnitPrice = uint32_t(std::max(price, 0));
    auto known =
        std::find_if(catalog.begin(), catalog.end(), [&](auto& one) { return one->ItemId == itemId; });
    if (known != catalog.end()) {
        item->ItemClass = (*known)->ItemClass;
        item->DisplayName = (*known)->DisplayName;
        if ((*known)->Consumable.UsageCount > 0) item->RemainingUses = int((*known)->Consumable.UsageCount);
    }
    auto* account = accounts.Find(player);
    if (!account) return item;
    try {
        auto held = FindItem(*account, item->ItemInstanceId);
        if (held == account->Inventory.end())
            account->Inventory.push_back(std::make_shared<ItemInstance>(*item));
        accounts.Save(*account);
    } catch (const ServiceError& error) {
        LOG_ERROR("An item was not added to the account: {0}", error.ErrorMessage);
    }
    return item;
}

void EmbeddedBackend::ConsumeItem(std::string instanceId, int count, Answer<ConsumeResult> answer) {
    CallForPlayer<ConsumeResult>("ConsumeItem", std::move(answer), [=, this](HostedAccount& account) {
        if (count < 1) Refuse(Code::InvalidParams, "Nothing can be used less than once");
        auto found = FindItem(account, instanceId);
        if (found == account.Inventory.end() || !(*found)->RemainingUses)
            Refuse(Code::InvalidItemProperties, "This item cannot be used up");
        int left = *(*found)->RemainingUses;
        if (left < count) Refuse(Code::NoRemainingUses, "The item has no uses left");
        (*found)->RemainingUses = left - count;
        if (left == count) account.Inventory.erase(found);
        accounts.Save(account);
        return ConsumeResult{instanceId, left - count};
    });
}

CurrencyResult EmbeddedBackend::ChangeBalance(HostedAccount& account, const std::string& code,
                                              int64_t change) {
    if (!currencies.contains(code)) Refuse(Code::InvalidParams, "There is no currency " + code);
    if (change == 0) Refuse(Code::InvalidParams, "The amount must be at least 1");
    int before = Count(account, code);
    auto& amount = account.Currencies[code].Amount;
    amount = int(std::clamp<int64_t>(before + change, std::numeric_limits<int>::min(),
                                     std::numeric_limits<int>::max()));
    CurrencyResult result{account.Id, code, amount, int(change)};
    accounts.Save(account);
    return result;
}

void EmbeddedBackend::AddVirtualCurrency(int amount, std::string code, Answer<CurrencyResult> answer) {
    CallForPlayer<CurrencyResult>("AddVirtualCurrency", std::move(answer), [=, this](HostedAccount& account) {
        return ChangeBalance(account, code, std::max(amount, 0));
    });
}

void EmbeddedBackend::SubtractVirtualCurrency(int amount, std::string code, Answer<CurrencyResult> answer) {
    CallForPlayer<CurrencyResult>("SubtractVirtualCurrency", std::move(answer),
                                  [=, this](HostedAccount& account) {
                                      return ChangeBalance(account, code, -int64_t(std::max(amount, 0)));
                                  });
}

// ---- friends ----

void EmbeddedBackend::GetFriends(Answer<FriendInfos> answer) {
    CallForPlayer<FriendInfos>("GetFriends", std::move(answer), [this](HostedAccount& account) {
        FriendInfos friends;
        for (auto& id : account.Friends) {
            auto* found = accounts.Find(id);
            if (!found) continue;  // deleted meanwhile
            auto info = std::make_shared<FriendInfo>();
            info->FriendPlayFabId = found->Id;
            info->Username = info->TitleDisplayName = found->Username;
            info->Profile = Profile(*found);
            info->Profile->ContactEmailAddresses.clear();
            friends.push_back(info);
        }
        return friends;
    });
}

void EmbeddedBackend::AddFriend(FriendKey key, std::string value, Answer<Done> answer) {
    CallForPlayer<Done>("AddFriend", std::move(answer), [=, this](HostedAccount& account) {
        HostedAccount* found = key == FriendKey::Email       ? accounts.FindByEmail(value)
                               : key == FriendKey::AccountId ? accounts.Find(value)
                                                             : accounts.FindByName(value);
        if (!found) Refuse(Code::AccountNotFound, "There is no such player");
        if (found == &account) Refuse(Code::InvalidParams, "Nobody is a friend of their own");
        if (std::count(account.Friends.begin(), account.Friends.end(), found->Id)) return Done();
        account.Friends.push_back(found->Id);
        accounts.Save(account);
        return Done();
    });
}

void EmbeddedBackend::RemoveFriend(std::string accountId, Answer<Done> answer) {
    CallForPlayer<Done>("RemoveFriend", std::move(answer), [=, this](HostedAccount& account) {
        if (std::erase(account.Friends, accountId)) accounts.Save(account);
        return Done();
    });
}

// ---- events, functions, content ----

void EmbeddedBackend::WritePlayerEvent(std::string name, Json body, Answer<Done> answer) {
    CallForPlayer<Done>("WritePlayerEvent", std::move(answer), [=](HostedAccount& account) {
        if (name.empty()) Refuse(Code::InvalidParams, "An event needs a name");
        Json line =
            Json::Object({{"Time", Codec<DateTime>::Write(DateTime::Now())}, {"Name", name}, {"Body", body}});
        if (!Files::Append(HostedAccounts::Folder(account.Id) + "Events.log", line.Write()))
            Refuse(Code::ServiceUnavailable, "The event cannot be written");
        return Done();
    });
}

ContentStorage& EmbeddedBackend::Content() {
    if (!content) {
        content = std::make_unique<ContentStorage>([this](const std::string& account) {
            if (player == account) player.clear();
            accounts.Delete(account);
        });
    }
    return *content;
}

Json EmbeddedBackend::RunFunction(HostedAccount& account, const std::string& name, const Json& arguments) {
    auto revoke = [&](const Json& instanceId) {
        std::erase_if(account.Inventory,
                      [&](auto& item) { return item->ItemInstanceId == instanceId.AsText(); });
    };
    if (name == "requestCdnOp") {
        auto permission = Content().Permit(account.Id, arguments["contentKey"].AsText());
        return Json::Object({{"url", permission.address}, {"secret", permission.secret}});
    }
    if (name == "revokeInventoryItems") {
        for (auto& item : arguments["itemsToRevoke"].AsItems()) revoke(item["ItemInstanceId"]);
    } else if (name == "revokeInventoryItem") {
        revoke(arguments["itemInstanceId"]);
    } else if (name == "updateUserInventoryItemAllCustomData") {
        auto found = FindItem(account, arguments["itemInstanceId"].AsText());
        if (found == account.Inventory.end()) Refuse(Code::InvalidParams, "The player has no such item");
        auto& data = (*found)->CustomData;
        if (!data) data.emplace();
        for (auto& [key, value] : arguments["data"].AsMembers()) (*data)[key] = value.AsText();
    } else if (name == "resetGame") {
        account.Data.clear();
        account.Inventory.clear();
        for (auto& [code, currency] : currencies)
            account.Currencies[code] = {currency.initial, DateTime::Now()};
    } else if (name == "enterDungeon") {
        account.InternalData["LastDungeon"] = Codec<DateTime>::Write(DateTime::Now()).AsText();
    } else if (name == "getUserInternalData") {
        return Codec<TextMap>::Write(account.InternalData);
    } else if (name == "getTitleInternalData") {
        return Json::Object();
    } else {
        Refuse(Code::InvalidParams, "There is no function " + name);
    }
    accounts.Save(account);
    return Json::Object();
}

void EmbeddedBackend::ExecuteCloudScript(CloudScriptRequest request, Answer<CloudScriptResult> answer) {
    CallForPlayer<CloudScriptResult>(
        "ExecuteCloudScript", std::move(answer), [=, this](HostedAccount& account) {
            FailOnRequest("ExecuteCloudScript/" + request.FunctionName);
            CloudScriptResult result;
            try {
                result.FunctionResult = RunFunction(account, request.FunctionName, request.FunctionParameter);
            } catch (const ServiceError& error) {
                result.Error = error.ErrorMessage;
                result.Logs.push_back({"Error", request.FunctionName + ": " + error.ErrorMessage});
            }
            return result;
        });
}

void EmbeddedBackend::GetContentDownloadUrl(std::string key, Answer<std::string> answer) {
    CallForPlayer<std::string>("GetContentDownloadUrl", std::move(answer), [=, this](HostedAccount& account) {
        return Content().DownloadAddress(account.Id, key);
    });
}
