#include "game/backend/PossessionsExchange.h"

#include <algorithm>
#include <set>

#include "engine/core/Log.h"
#include "engine/core/Loop.h"
#include "engine/core/Text.h"
#include "engine/data/Files.h"
#include "engine/data/Unsaved.h"
#include "engine/services/Application.h"
#include "engine/services/HostedBackend.h"
#include "engine/services/Http.h"
#include "game/backend/PlayFabWrapper.h"
#include "game/foundation/Constants.h"
#include "game/foundation/GameJson.h"
#include "game/playerdata/CatalogData.h"
#include "game/playerdata/CatalogInfo.h"
#include "game/playerdata/CurrencyManager.h"
#include "game/playerdata/DrawingData.h"
#include "game/playerdata/DrawingItemInstance.h"
#include "game/playerdata/NewInstanceId.h"
#include "game/playerdata/PlayerData.h"
#include "game/playerdata/PlayerDataLoader.h"

static constexpr float SECONDS_TO_GATHER_CHANGES = 1, SECONDS_AFTER_FAILED_ROUND = 60;

// The entries of the last exchange: items under their instance ids, balances under "$IK", and under "$IK
// sent" what a balance was to become by a call that has no answer yet.
static constexpr char BALANCE_MARK = '$';
static std::string BalanceKey(CurrencyType currency) { return BALANCE_MARK + ToText(currency); }

static std::string SentKey(CurrencyType currency) { return BalanceKey(currency) + " sent"; }

// What both sides had when they last agreed. Whether a change without an answer has arrived shows in the
// account's balance; if another device has changed that too, the doubt goes to the player.
static int AgreedBalance(const LastExchange& last, CurrencyType currency, int theirs) {
    int before = int(ParseInteger(last.Find(BalanceKey(currency)).value_or("")).value_or(0));
    int sent = int(ParseInteger(last.Find(SentKey(currency)).value_or("")).value_or(before));
    return theirs == before || theirs == sent ? theirs : std::min(before, sent);
}

static bool IsDrawnByPlayer(const ItemInstance& item) {
    return item.ItemClass == CatalogInfo::Catalog_Item_Drawing &&
           !CatalogData::Instance().Find(item.ItemId, CatalogInfo::Catalog_Item_PremiumDrawing);
}

// In content storage; empty while the picture has not arrived there.
static std::string PictureKeyOf(const ItemInstance& item) {
    return DrawingData::GetDrawingCustomData(item.CustomData, Constants::CustomData_Key_DrawingData_CDNFile);
}

// The instance id of what makes a drawing stronger; empty: nothing does.
static std::string EnhancementOf(const ItemInstance& item) {
    return DrawingData::GetDrawingCustomData(item.CustomData, Constants::CustomData_Key_Enhancement);
}

// The same text for as long as the item has not changed.
static std::string SummaryOf(const ItemInstance& item) {
    std::string summary = item.ItemId;
    if (item.RemainingUses) summary += Format(" x{0}", *item.RemainingUses);
    if (!IsDrawnByPlayer(item)) {
        for (auto& [key, value] : item.CustomData.value_or(TextMap()))
            summary += Format(" {0}={1}", key, value);
        return summary;
    }
    for (const char* key :
         {Constants::CustomData_Key_DrawingData_Name, Constants::CustomData_Key_DrawingData_LastModified,
          Constants::CustomData_Key_Enhancement})
        summary += " " + DrawingData::GetDrawingCustomData(item.CustomData, key);
    return summary;
}

static void SetItemAside(const std::shared_ptr<ItemInstance>& item,
                         const std::optional<std::string>& picture) {
    std::string name = DrawingData::GetValidFilename(item->ItemInstanceId);
    LastExchange::SetAside(name + ".json", GameJson::SerializeObject(ItemInstances{item}));
    if (picture) LastExchange::SetAside(name + ".png", *picture);
}

// Drawings can be deleted, blueprints and whatever has uses can be used up. All else is the player's for
// good.
static bool CanGo(const ItemInstance& item) {
    return item.RemainingUses || item.ItemClass == CatalogInfo::Catalog_Item_Drawing ||
           item.ItemClass == CatalogInfo::Catalog_Item_PremiumDrawing ||
           item.ItemClass == CatalogInfo::Catalog_Item_Blueprint;
}

PossessionsExchange::PossessionsExchange(PlayerData& player) : player(player) {
    // The service has what is bought while logged in. Noted as changed, it is completed there, or revoked.
    purchases = PlayFabWrapper::EventStream<PurchaseEvent>().Subscribe([this](auto& event) {
        if (!PlayFabWrapper::Instance().LoggedInToPlayFab()) return;
        last.Open();
        for (auto& item : event->result) last.entries.try_emplace(item->ItemInstanceId);
        ExchangeSoon();
    });
}

PossessionsExchange::~PossessionsExchange() {
    purchases.Dispose();
    nextRound.Dispose();
}

// What a stage holds has no id before its first exchange. The account may have the same find already, from
// another device or from before an older copy of the files came back here.
bool PossessionsExchange::GiveIds() {
    bool given = false;
    std::set<std::string> ids;
    for (auto& item : player.GetInventoryItems("")) ids.insert(item->ItemInstanceId);
    for (auto& item : player.GetInventoryItems("")) {
        if (!item->ItemInstanceId.empty()) continue;
        auto same = std::ranges::find_if(account.Inventory, [&](auto& theirs) {
            bool isNew = !ids.contains(theirs->ItemInstanceId) && !last.Find(theirs->ItemInstanceId);
            return isNew && SummaryOf(*theirs) == SummaryOf(*item);
        });
        bool isThere = same != account.Inventory.end();
        item->ItemInstanceId = isThere ? (*same)->ItemInstanceId : NewInstanceId(item->ItemId);
        ids.insert(item->ItemInstanceId);
        given = true;
    }
    return given;
}

// Without the drawings whose files are lost.
PossessionsExchange::Possessions PossessionsExchange::Here() const {
    std::map<std::string, std::shared_ptr<DrawingData>> drawings;
    for (auto type : EnumValues<SketchbookDrawingType>())
        for (auto& drawing : player.GetSketchbookDrawings(type))
            if (drawing->instanceReference) drawings[drawing->instanceReference->ItemInstanceId] = drawing;
    Possessions here;
    for (auto& item : player.GetInventoryItems("")) {
        Possession ours{item, item, drawings[item->ItemInstanceId]};
        if (IsDrawnByPlayer(*item)) {
            if (!ours.drawing) continue;
            ours.described = std::make_shared<ItemInstance>(*item);
            ours.described->CustomData = ours.drawing->ToCustomData();
        } else if (ours.drawing && !ours.drawing->enhancementInstanceId.empty()) {
            ours.described = std::make_shared<ItemInstance>(*item);
            TextMap& data = ours.described->CustomData.emplace(item->CustomData.value_or(TextMap()));
            data[Constants::CustomData_Key_Enhancement] = ours.drawing->enhancementInstanceId;
        }
        here[item->ItemInstanceId] = ours;
    }
    return here;
}

// A round.

void PossessionsExchange::Exchange(std::function<void()> taken) {
    if (!PlayFabWrapper::Instance().LoggedInToPlayFab()) return;
    if (taken) waiting.push_back(std::move(taken));
    nextRound.Dispose();
    again = running;
    if (running) return;
    running = true;
    failed = false;
    FetchAccount();
}

void PossessionsExchange::ExchangeSoon() {
    if (nextRound || !PlayFabWrapper::Instance().LoggedInToPlayFab()) return;
    nextRound = After(SECONDS_TO_GATHER_CHANGES, ClockKind::Real).Subscribe([this](int) { Exchange(); });
}

void PossessionsExchange::Stop() {
    last.Close();
    round++;
    awaited = 0;
    running = again = false;
    waiting.clear();
    nextRound.Dispose();
}

void PossessionsExchange::StartOver() { last.Forget(); }

std::function<void(bool)> PossessionsExchange::Await() {
    awaited++;
    return [this, begun = round](bool succeeded) {
        if (begun != round) return;
        failed |= !succeeded;
        awaited--;
        if (awaited == 0) (this->*next)();
    };
}

// In another frame: each step looks at every item.
void PossessionsExchange::Then(Step step) {
    next = step;
    if (awaited == 0) Application::Later([answered = Await()] { answered(true); });
}

void PossessionsExchange::FetchAccount() {
    HostedBackend::Get().GetInventory(
        [this, answered = Await()](const InventoryResult& result, const ServiceError* error) {
            account = result;
            answered(!error);
        });
    Then(&PossessionsExchange::FetchPictures);
}

void PossessionsExchange::FetchPictures() {
    if (failed) return Finish();
    last.Open();
    inventoryChanged = GiveIds();
    Possessions here = Here();
    for (auto& item : player.GetInventoryItems(""))
        if (!here.contains(item->ItemInstanceId))
            last.entries.erase(item->ItemInstanceId);  // lost, not deleted
    for (auto& theirs : account.Inventory) {
        std::string id = theirs->ItemInstanceId, summary = SummaryOf(*theirs);
        bool known =
            last.Find(id) == summary || (here.contains(id) && SummaryOf(*here[id].described) == summary);
        if (known || !IsDrawnByPlayer(*theirs) || PictureKeyOf(*theirs).empty()) continue;
        auto keep = [this, id, answered = Await()](const HttpAnswer& answer) {
            if (answer.Succeeded()) pictures[id] = answer.body;
            answered(answer.Succeeded());
        };
        HostedBackend::Get().GetContentDownloadUrl(
            PictureKeyOf(*theirs), [keep](const std::string& address, const ServiceError* error) {
                if (error) return keep({});
                Http::Send({"GET", address}, keep);
            });
    }
    Then(&PossessionsExchange::Take);
}

void PossessionsExchange::Take() {
    // In one: with the new balances and the old record, the same change would be taken again.
    Files::Together([this] {
        if (last.Open() && HasAccountLostItems()) {
            LOG_WARNING("The account has lost items, which come back from this device");
            last.Forget();
        }
        bool met = last.Open();
        TakeBalances(met);
        if (met) PayBackEnhancements();
        TakeItems();
        if (inventoryChanged) player.GetDataLoader().SavePlayer();
        last.Save();
    });
    Then(&PossessionsExchange::Send);
}

void PossessionsExchange::Finish() {
    running = false;
    account = {};
    pictures.clear();
    for (auto& taken : std::exchange(waiting, {})) taken();
    if (again) return Exchange();
    if (failed && !nextRound)
        nextRound = After(SECONDS_AFTER_FAILED_ROUND, ClockKind::Real).Subscribe([this](int) { Exchange(); });
}

// From the account.

// What was earned and spent on both sides adds up. Of two that meet for the first time the higher counts.
void PossessionsExchange::TakeBalances(bool met) {
    for (auto& [code, theirs] : account.VirtualCurrency) {
        auto currency = ParseEnum<CurrencyType>(code);
        if (!currency) continue;
        int ours = player.currencyManager->Balance(*currency);
        int before = met ? AgreedBalance(last, *currency, theirs) : std::min(ours, theirs);
        int change = std::max(theirs - before, -ours);
        if (change != 0) player.currencyManager->LocalAddCurrency(change, *currency);
        last.entries[BalanceKey(*currency)] = ToText(theirs);
        last.entries.erase(SentKey(*currency));
    }
}

// A drawing that was given the same here and on another device meanwhile keeps one of the two.
void PossessionsExchange::PayBackEnhancements() {
    Possessions here = Here();
    std::map<std::string, std::shared_ptr<ItemInstance>> there;
    for (auto& item : account.Inventory) there[item->ItemInstanceId] = item;
    auto isNew = [this](const std::string& id) { return last.Find(id).value_or("").empty(); };
    for (auto& [id, possession] : here) {
        if (!there.contains(id)) continue;
        std::string ours = EnhancementOf(*possession.described), theirs = EnhancementOf(*there[id]);
        if (ours == theirs || !isNew(ours) || !isNew(theirs)) continue;
        auto kept = here.find(ours);
        auto spare = there.find(theirs);
        if (kept == here.end() || spare == there.end()) continue;
        const ItemInstance& bought = *spare->second;
        auto currency = ParseEnum<CurrencyType>(bought.UnitCurrency);
        if (currency && bought.ItemId == kept->second.item->ItemId)
            player.currencyManager->LocalAddCurrency(int(bought.UnitPrice), *currency);
    }
}

// What nobody can have deleted is missing there.
bool PossessionsExchange::HasAccountLostItems() const {
    std::set<std::string> there;
    for (auto& theirs : account.Inventory) there.insert(theirs->ItemInstanceId);
    return std::ranges::any_of(player.GetInventoryItems(""), [&](auto& item) {
        bool wasThere = !last.Find(item->ItemInstanceId).value_or("").empty();
        return wasThere && !there.contains(item->ItemInstanceId) && !CanGo(*item);
    });
}

void PossessionsExchange::TakeItems() {
    Possessions here = Here();
    std::set<std::string> there;
    for (auto& theirs : account.Inventory) {
        const std::string& id = theirs->ItemInstanceId;
        there.insert(id);
        if (TakeItem(theirs, here.contains(id) ? &here[id] : nullptr)) last.entries[id] = SummaryOf(*theirs);
    }
    for (auto& [id, before] : TextMap(last.entries)) {
        if (id.starts_with(BALANCE_MARK) || there.contains(id)) continue;
        bool unchanged = here.contains(id) && SummaryOf(*here[id].described) == before;
        if (unchanged) GiveUp(here[id]);
        last.entries.erase(id);
    }
    for (auto pencil : EnumValues<PencilType>()) {
        bool owned = player.GetInventoryCount(ToText(pencil) + CatalogInfo::Catalog_Item_Pencil) > 0;
        if (owned && player.HasPencil(pencil) == LoadoutState::None)
            player.HasPencil(pencil, LoadoutState::Has);
    }
}

// True when this device has dealt with it: taken it, or chosen to keep its own.
bool PossessionsExchange::TakeItem(const std::shared_ptr<ItemInstance>& theirs, const Possession* ours) {
    const std::string& id = theirs->ItemInstanceId;
    auto before = last.Find(id);
    auto now = ours ? std::optional(SummaryOf(*ours->described)) : std::nullopt;
    std::string summary = SummaryOf(*theirs);
    if (summary == before || summary == now) return true;

    bool drawn = IsDrawnByPlayer(*theirs);
    if (drawn && !pictures.contains(id))
        return ours && PictureKeyOf(*theirs).empty();  // then ours fills the gap
    if (now != before) {
        bool justBought = before == "";
        if (!justBought) SetItemAside(theirs, drawn ? std::optional(pictures[id]) : std::nullopt);
        return true;
    }
    inventoryChanged = true;
    if (drawn) return TakeDrawing(theirs, ours);
    if (ours) {
        SetItemAside(ours->described, {});
        *ours->item = *theirs;
    } else if (!player.GetDataLoader().AddItemOfAccount(std::make_shared<ItemInstance>(*theirs))) {
        return false;
    }
    return TakeEnhancement(*theirs);
}

// All that a player can change of a drawing from the catalog.
bool PossessionsExchange::TakeEnhancement(const ItemInstance& theirs) {
    std::string enhancement = EnhancementOf(theirs);
    auto drawing = enhancement.empty() ? nullptr : Here()[theirs.ItemInstanceId].drawing;
    if (!drawing) return true;
    drawing->enhancementInstanceId = enhancement;
    return DrawingItemInstance(drawing).SaveCustomDataLocal();
}

// Here the record lives in the drawing's own file, so the item does not keep it.
bool PossessionsExchange::TakeDrawing(const std::shared_ptr<ItemInstance>& theirs, const Possession* ours) {
    auto item = std::make_shared<ItemInstance>(*theirs);
    auto drawing = DrawingData::FromCustomData(PlayerDataLoader::DrawingTypeOf(item->ItemId), item);
    if (ours) SetItemAside(ours->described, ours->drawing->GetPNGByte());
    drawing->pngFileName = ours ? ours->drawing->pngFileName : drawing->GetCDNPathAndFileName();
    if (!drawing->SavePNGFile(pictures[item->ItemInstanceId])) return false;
    if (ours) {
        if (!DrawingItemInstance(drawing).SaveCustomDataLocal()) return false;
        player.UpdateDrawingWithInstanceRef(drawing, ours->item);
        return true;
    }
    (*item->CustomData)[Constants::CustomData_Key_DrawingData_CDNFile] = drawing->pngFileName;
    if (!player.GetDataLoader().AddItemOfAccount(item)) return false;
    item->CustomData->clear();
    return true;
}

// It was deleted or used up on another device.
void PossessionsExchange::GiveUp(const Possession& ours) {
    inventoryChanged = true;
    SetItemAside(ours.described, ours.drawing ? ours.drawing->GetPNGByte() : std::nullopt);
    if (ours.drawing) {
        DrawingItemInstance(ours.drawing).DeleteCustomDataLocal();
        player.RemoveDrawing(ours.drawing);
    }
    player.RemovePurchasedItemFromInventory(ours.item);
}

// To the account.

void PossessionsExchange::Send() {
    // After a kill, what is sent now would be taken for a gain of another device.
    if (Unsaved::Get().Refusal()) {
        failed = true;
        return Finish();
    }
    SendBalances();
    Possessions here = Here();
    ItemInstances changed;
    for (auto& [id, ours] : here) {
        if (last.Find(id) == SummaryOf(*ours.described)) continue;
        if (IsDrawnByPlayer(*ours.item))
            SendDrawing(ours);
        else
            changed.push_back(std::make_shared<ItemInstance>(*ours.described));
    }
    if (!changed.empty()) SendItems(std::move(changed), Await());

    std::vector<std::string> deleted;
    for (auto& [id, before] : last.entries)
        if (!id.starts_with(BALANCE_MARK) && !here.contains(id)) deleted.push_back(id);
    if (!deleted.empty()) Revoke(deleted);

    for (auto& taken : std::exchange(waiting, {})) taken();
    Then(&PossessionsExchange::Finish);
}

// Not through the client, whose Retry would send a second time what the next round sends.
void PossessionsExchange::SendBalances() {
    for (auto& [code, theirs] : account.VirtualCurrency) {
        auto currency = ParseEnum<CurrencyType>(code);
        int change = currency ? player.currencyManager->Balance(*currency) - theirs : 0;
        if (change == 0) continue;
        std::string sent = ToText(theirs + change);
        last.entries[SentKey(*currency)] = sent;
        last.Save();
        auto note = [=, this, answered = Await()](const CurrencyResult& result, const ServiceError* error) {
            bool mayHaveArrived = error && error->Error == ServiceErrorCode::ConnectionError;
            if (!mayHaveArrived) last.entries.erase(SentKey(*currency));
            if (!error) last.entries[BalanceKey(*currency)] = sent;
            last.Save();
            if (!error) PlayFabWrapper::AddToEventStream(std::make_shared<const CurrencyEvent>(result));
            answered(!error);
        };
        if (change > 0)
            HostedBackend::Get().AddVirtualCurrency(change, code, note);
        else
            HostedBackend::Get().SubtractVirtualCurrency(-change, code, note);
    }
}

void PossessionsExchange::SendItems(ItemInstances items, std::function<void(bool)> answered) {
    HostedBackend::Get().PutItems(items, [=, this](const Done&, const ServiceError* error) {
        if (error) return answered(false);
        for (auto& item : items) {
            last.entries[item->ItemInstanceId] = SummaryOf(*item);
            DeleteStoredPicture(item->ItemInstanceId, PictureKeyOf(*item));
        }
        last.Save();
        answered(true);
    });
}

// The picture first: an item that names one can always be fetched.
void PossessionsExchange::SendDrawing(const Possession& ours) {
    auto picture = ours.drawing->GetPNGByte();
    if (!picture) return;
    auto answered = Await();
    auto uploaded = [=, this, begun = round] {
        if (begun == round) SendItems({ours.described}, answered);
    };
    PlayFabWrapper::Instance().UploadFileToCDN(PictureKeyOf(*ours.described), *picture, "binary/octet-stream",
                                               uploaded, [answered] { answered(false); });
}

void PossessionsExchange::Revoke(const std::vector<std::string>& ids) {
    Json items = Json::Array();
    for (auto& id : ids) items.Add(Json::Object({{"ItemInstanceId", id}}));
    HostedBackend::Get().ExecuteCloudScript(
        {Constants::CloudScript_Function_RevokeInventoryItems, Json::Object({{"itemsToRevoke", items}})},
        [this, ids, answered = Await()](const CloudScriptResult& result, const ServiceError* error) {
            if (error || result.Error) return answered(false);
            for (auto& id : ids) {
                last.entries.erase(id);
                DeleteStoredPicture(id, "");
            }
            last.Save();
            answered(true);
        });
}

// The one that the account's item named when the round began.
void PossessionsExchange::DeleteStoredPicture(const std::string& id, const std::string& unless) {
    auto theirs = std::ranges::find(account.Inventory, id, &ItemInstance::ItemInstanceId);
    if (theirs == account.Inventory.end() || !IsDrawnByPlayer(**theirs)) return;
    std::string key = PictureKeyOf(**theirs);
    if (!key.empty() && key != unless) PlayFabWrapper::Instance().DeleteFileFromCDN(key);
}
