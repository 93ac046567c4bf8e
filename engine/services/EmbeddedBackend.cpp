/*
 * Plays the game's online service inside the program, from account records and the files that ship
 * with the game. Most calls hand their work to CallForPlayer together with an answer; PurchaseItem
 * returns its item directly. Work given to Ask is gathered and run as one batch from the frame
 * loop: first all the work, then the saving of changed accounts, then the answers. Work refuses a
 * request by throwing through Refuse, and work that changes an account passes it to accounts.Save.
 */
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

// Its first letter is a Cyrillic one.
static constexpr std::string_view CATALOG = "\u0441atalog_items.json";
static constexpr size_t MOST_KEYS = 10, MOST_NEWS = 10;

HostedBackend& HostedBackend::Get() { return Loop::Get().Part<EmbeddedBackend>(); }

static Json ReadContent(const std::string& path) {
    auto text = Resources::LoadFile(path);
    std::string problem;
    auto json = text ? Json::Parse(*text, &problem) : Json();
    if (!json) LOG_ERROR("{0} cannot be read: {1}", path, problem);
    // A missing or broken file gives an empty value, so callers read on as if it had no members.
    return json.value_or(Json());
}

static CatalogItems ReadCatalog() {
    CatalogItems items;
    Reading reading;
    // The catalog may hold more members than CatalogItem knows; they are passed over.
    reading.ignoresUnknownMembers = true;
    Codec<CatalogItems>::Read(ReadContent("Json/" + std::string(CATALOG))["Catalog"], items, reading);
    return items;
}

EmbeddedBackend::EmbeddedBackend() {
    Json described = ReadContent("Service/Currencies.json");
    for (auto& [code, currency] : described.AsMembers())
        currencies[code] = {int(currency["Initial"].AsInteger()), int(currency["Most"].AsInteger()),
                            int(currency["SecondsToRecharge"].AsInteger())};
}

void EmbeddedBackend::Ask(std::function<std::function<void()>()> work) {
    // Only the first request of a batch asks for a turn: three calls in one frame give one
    // AnswerAll with three pieces of work.
    if (asked.empty()) Application::Later([this] { AnswerAll(); });
    asked.push_back(std::move(work));
}

void EmbeddedBackend::AnswerAll() {
    std::vector<std::function<void()>> answers;
    // Taking the list out leaves it empty, so a request made during the work or by an answer
    // starts a new batch.
    for (auto& work : std::exchange(asked, {})) answers.push_back(work());
    // Comes before the answers, so the game hears of a change only after it was handed over for
    // saving.
    accounts.SaveChanged();
    for (auto& answer : answers) {
        try {
            answer();
        } catch (...) {
            ReportListenerError();
        }
    }
}

// Tells two cases apart: an empty id means nobody is logged in, an id without an account means it
// was deleted. Callers get the account itself, not a copy, and change it in place.
HostedAccount& EmbeddedBackend::Require(const std::string& id) {
    if (id.empty()) Refuse(Code::NotAuthenticated, "Nobody is logged in");
    auto* account = accounts.Find(id);
    if (!account) Refuse(Code::AccountDeleted, "This account was deleted");
    return *account;
}

// Makes later requests of this name fail. With 2 times, two requests fail and the third passes;
// with 0 or less they fail until Success is set for the same name. A second call replaces the
// first.
void EmbeddedBackend::MakeFail(std::string_view call, Code code, int times) {
    if (code == Code::Success)
        failures.erase(std::string(call));
    else
        failures[std::string(call)] = {code, times};
}

void EmbeddedBackend::FailOnRequest(const std::string& call) {
    auto failure = failures.find(call);
    // The entry with the empty name stands for every call that has none of its own.
    if (failure == failures.end()) failure = failures.find("");
    if (failure == failures.end()) return;
    // Copied first, because the last failure erases its entry.
    Code code = failure->second.code;
    if (failure->second.times > 0 && --failure->second.times == 0) failures.erase(failure);
    Refuse(code, code == Code::ConnectionError ? "The service cannot be reached"
                                               : "The service failed: " + ToText(code));
}

void EmbeddedBackend::GetUserData(Answer<UserDataRecords> answer) {
    CallForPlayer<UserDataRecords>("GetUserData", std::move(answer),
                                   [](HostedAccount& account) { return account.Data; });
}

void EmbeddedBackend::UpdateUserData(std::map<std::string, std::optional<std::string>> values,
                                     Answer<Done> answer) {
    CallForPlayer<Done>("UpdateUserData", std::move(answer),
                        [this, values = std::move(values)](HostedAccount& account) {
                            // Checked before the loop, so that a refused update changes nothing:
                            // ten keys pass, eleven are refused. A key without a value is removed.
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
                if (auto text = Resources::LoadFile("Json/" + name))
                    data[name.substr(0, name.size() - 5)] = *text;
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
        // Newest first, and items of the same time keep their order in the file. The sorting has
        // to come before the cut, or the newest could be lost.
        std::stable_sort(news.begin(), news.end(),
                         [](auto& a, auto& b) { return a.Timestamp > b.Timestamp; });
        if (news.size() > MOST_NEWS) news.resize(MOST_NEWS);
        return news;
    });
}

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
        // Read afresh for each call, so the version written into the items does not reach the
        // catalog that PurchaseItem keeps.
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
    // A currency without a recharge time does not fill up; recharge is then left as it was.
    if (currency.seconds <= 0) return balance.Amount;
    DateTime now = DateTime::Now();
    // Only whole steps count. With 300 seconds a step and 750 gone by, that is 2.
    double steps = std::floor(now.SecondsSince(balance.CountedAt) / currency.seconds);
    // A balance above the most is not cut down. While it is full no time is saved up, so the first
    // step after a spending takes its whole length.
    if (balance.Amount >= currency.most || steps < 0) {
        balance.CountedAt = now;  // full, or the clock was set back: from now on
    } else if (steps >= currency.most - balance.Amount) {
        balance = {currency.most, now};
    } else {
        balance.Amount += int(steps);
        // Moves on by the counted steps and not to now, so the rest is kept: of 750 seconds 600
        // are used up, and 150 already count towards the next step, which is then 150 seconds
        // away.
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
        // Counting also brings the balance in the account up to date.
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
    // Kept after the first reading, as purchases need only the class, the name and the uses.
    if (catalog.empty()) catalog = ReadCatalog();
    auto item = std::make_shared<ItemInstance>();
    item->ItemId = itemId;
    item->CatalogVersion = catalogVersion;
    item->ItemInstanceId = instanceId.empty() ? ToUpper(Cryptography::RandomName(8)) : instanceId;
    item->PurchaseDate = DateTime::Now();
    item->UnitCurrency = currency;
    // Cut at 0 before the conversion, as -1 would become 4294967295.
    item->UnitPrice = uint32_t(std::max(price, 0));
    auto known =
        std::find_if(catalog.begin(), catalog.end(), [&](auto& one) { return one->ItemId == itemId; });
    // An item the catalog does not know is still made, only without class, name and uses.
    // ConsumeItem refuses items that have no RemainingUses.
    if (known != catalog.end()) {
        item->ItemClass = (*known)->ItemClass;
        item->DisplayName = (*known)->DisplayName;
        if ((*known)->Consumable.UsageCount > 0) item->RemainingUses = int((*known)->Consumable.UsageCount);
    }
    auto* account = accounts.Find(player);
    // Without an account the caller still gets the item, but nothing is stored.
    if (!account) return item;
    // An instance id that is already held is not added twice. The inventory gets a copy, since the
    // caller keeps the returned item and may change it. The price is only noted on the item; no
    // balance is touched here.
    if (FindItem(*account, item->ItemInstanceId) == account->Inventory.end())
        account->Inventory.push_back(std::make_shared<ItemInstance>(*item));
    accounts.Save(*account);
    return item;
}

void EmbeddedBackend::PutItems(ItemInstances items, Answer<Done> answer) {
    // Copied when the call is made, so what the game does to its items before the work runs has no
    // effect.
    CallForPlayer<Done>("PutItems", std::move(answer), [this, items = Copy(items)](HostedAccount& account) {
        for (auto& item : items) {
            auto held = FindItem(account, item->ItemInstanceId);
            if (held == account.Inventory.end()) {
                account.Inventory.push_back(item);
                continue;
            }
            if (!item->CustomData) item->CustomData.emplace();
            // merge adds only keys that are not there yet, so the new values win and old ones fill
            // the gaps: {a: 2} put over {a: 1, b: 1} gives {a: 2, b: 1}. The other fields are
            // replaced.
            item->CustomData->merge((*held)->CustomData.value_or(TextMap()));
            *held = item;
        }
        accounts.Save(account);
        return Done();
    });
}

void EmbeddedBackend::ConsumeItem(std::string instanceId, int count, Answer<ConsumeResult> answer) {
    CallForPlayer<ConsumeResult>("ConsumeItem", std::move(answer), [=, this](HostedAccount& account) {
        if (count < 1) Refuse(Code::InvalidParams, "Nothing can be used less than once");
        auto found = FindItem(account, instanceId);
        if (found == account.Inventory.end() || !(*found)->RemainingUses)
            Refuse(Code::InvalidItemProperties, "This item cannot be used up");
        // With 3 uses left, taking 2 leaves 1, taking 3 removes the item and answers 0, and taking
        // 4 is refused without a change.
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
    // What has filled up is counted before the change, which also moves CountedAt. Otherwise a
    // player who spends from a full balance after an hour would get that hour's steps on top of
    // the new, lower amount.
    int before = Count(account, code);
    auto& amount = account.Currencies[code].Amount;
    // Added in 64 bits and then held within int, so 2147483647 plus 1 stays 2147483647 and does
    // not wrap round. The result below reports the change as it was asked for.
    amount = int(std::clamp<int64_t>(before + change, std::numeric_limits<int>::min(),
                                     std::numeric_limits<int>::max()));
    CurrencyResult result{account.Id, code, amount, int(change)};
    accounts.Save(account);
    return result;
}

void EmbeddedBackend::AddVirtualCurrency(int amount, std::string code, Answer<CurrencyResult> answer) {
    CallForPlayer<CurrencyResult>("AddVirtualCurrency", std::move(answer), [=, this](HostedAccount& account) {
        // A negative amount becomes 0, which ChangeBalance refuses, so adding cannot take anything
        // away. SubtractVirtualCurrency does the same before it turns the sign.
        return ChangeBalance(account, code, std::max(amount, 0));
    });
}

void EmbeddedBackend::SubtractVirtualCurrency(int amount, std::string code, Answer<CurrencyResult> answer) {
    CallForPlayer<CurrencyResult>("SubtractVirtualCurrency", std::move(answer),
                                  [=, this](HostedAccount& account) {
                                      return ChangeBalance(account, code, -int64_t(std::max(amount, 0)));
                                  });
}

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
    // Made at the first request for an address, so a game that never asks has no local server.
    if (!content) {
        content = std::make_unique<ContentStorage>([this](const std::string& account) {
            // An empty player means that nobody is logged in, so the deleted account does not stay
            // the current one.
            if (player == account) player.clear();
            accounts.Delete(account);
        });
    }
    return *content;
}

// Runs a cloud function by its name. Branches that change the account go on to the common Save at
// the end and answer with an empty object; those that only read or give a permission return early.
Json EmbeddedBackend::RunFunction(HostedAccount& account, const std::string& name, const Json& arguments) {
    auto revoke = [&](const Json& instanceId) {
        // An id that is not in the inventory is no error here, unlike in the update of custom data
        // below.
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
        // Keys that are not named keep their values.
        for (auto& [key, value] : arguments["data"].AsMembers()) (*data)[key] = value.AsText();
    } else if (name == "resetGame") {
        account.Data.clear();
        account.Inventory.clear();
        // Each balance starts again at its first amount, counted from now. InternalData is not
        // cleared, so the time of the last dungeon outlives a reset.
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
            // Thrown outside the try, this fails the whole call. The check for "Script/" below is
            // inside, so the call succeeds and carries the error in its result, just as when
            // RunFunction refuses something.
            FailOnRequest("ExecuteCloudScript/" + request.FunctionName);
            CloudScriptResult result;
            try {
                FailOnRequest("Script/" + request.FunctionName);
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
        // Only the form of the key is checked. An address is given even when no file lies behind
        // it, and a download then answers 404.
        return Content().DownloadAddress(account.Id, key);
    });
}
