/*
 * Turns a catalog item into an enhancement and carries out its purchase. Create checks the item,
 * copies its price and custom data, then either loads a default picture at once or asks the loader
 * for the address of its own file. In that second case ReceivedCDNPath starts the download and
 * DownloadComplete sets the sprite later, so the sprite can be null for a while. Purchase wraps
 * the enhancement in a short-lived EnhancementDataInstance that catches the bought item, then
 * stores the item and takes the gems in one SaveTogether.
 */
#include "game/playerdata/EnhancementData.h"

#include <algorithm>

#include "engine/data/Localization.h"
#include "engine/render/Texture.h"
#include "game/backend/PlayFabWrapper.h"
#include "game/foundation/ChannelLogger.h"
#include "game/foundation/Constants.h"
#include "game/foundation/PalloColors.h"
#include "game/playerdata/CatalogDataLoader.h"
#include "game/playerdata/CatalogInfo.h"
#include "game/playerdata/CurrencyManager.h"
#include "game/playerdata/IPlayerDataLoader.h"
#include "game/playerdata/NewInstanceId.h"
#include "game/playerdata/PlayerData.h"

// The enhancement while it is being bought.
class EnhancementDataInstance : public IInventoryItem {
public:
    // Keeps only a reference, so the enhancement has to outlive this object; Purchase makes it on
    // the stack and drops it when it returns.
    EnhancementDataInstance(const EnhancementData& enhancement, int price)
        : enhancement(enhancement), price(price) {}
    std::shared_ptr<ItemInstance> item;

    std::string GetItemId() const override { return enhancement.catalogItem->ItemId; }
    void GiveItemToPlayer(CurrencyType) override {}
    bool CanPlayerPurchase() const override { return true; }
    bool DoesPlayerHave() const override { return false; }
    TextMap GetLevelFoundCustomData() const override { return {}; }

    // Keeps the first bought item and fills in class, currency and price from the enhancement.
    // After a failure or an empty result item stays null, which is how Purchase knows to stop.
    void PurchaseFinished(const PurchaseEvent& event) override {
        if (!event.Success() || event.result.empty()) return;
        item = event.result.front();
        item->ItemClass = enhancement.catalogItem->ItemClass;
        item->UnitCurrency = ToText(CurrencyType::GM);
        item->UnitPrice = price;
        // An id that came with the result is kept; a new one is made only for an item without one.
        if (item->ItemInstanceId.empty()) item->ItemInstanceId = NewInstanceId(item->ItemId);
    }

private:
    const EnhancementData& enhancement;
    const int price;
};

template <class T>
static T CustomValue(const CatalogItem& item, const char* key) {
    return CatalogDataLoader::GetCustomDataValueFromCatalogItem<T>(&item, key);
}

// Falls back to the catalog's text both when the term is missing and when its translation is
// empty.
static std::string TermOr(const std::string& term, const std::string& otherwise) {
    std::string text = Localization::Find(term).value_or("");
    return text.empty() ? otherwise : text;
}

std::string EnhancementData::Name() const {
    return TermOr(Constants::Localization_Enhancements + catalogItem->ItemId, catalogItem->DisplayName);
}

std::string EnhancementData::Description() const {
    return TermOr(
        Constants::Localization_Enhancements + catalogItem->ItemId + Constants::Localization_Description,
        catalogItem->Description);
}

// Starts from every drawing type for None, else from the blueprint's, and drops those not in
// names. The order is that of the starting list: from A, B, C the names C, A, X leave A, C. Empty
// names leave nothing.
static std::vector<SketchbookDrawingType> ReadTypes(BlueprintType blueprint,
                                                    const std::vector<std::string>& names) {
    auto types = blueprint == BlueprintType::None ? EnumValues<SketchbookDrawingType>()
                                                  : Constants::GetSketchbookDrawingTypes(blueprint);
    std::erase_if(types, [&](auto type) { return std::ranges::find(names, ToText(type)) == names.end(); });
    return types;
}

std::shared_ptr<EnhancementData> EnhancementData::Create(BlueprintType type,
                                                         std::shared_ptr<CatalogItem> item) {
    auto data = std::make_shared<EnhancementData>();
    auto& itemClass = CatalogInfo::Catalog_Item_Enhancement;
    // The class has to match exactly and the id has to contain the class name; otherwise the
    // caller gets an object whose catalogItem is null, not a null pointer.
    if (!item || item->ItemClass != itemClass || item->ItemId.find(itemClass) == std::string::npos)
        return data;
    using Texts = std::vector<std::string>;
    data->catalogItem = item;
    data->currencyValues = item->VirtualCurrencyPrices;
    if (auto price = item->VirtualCurrencyPrices.find(ToText(CurrencyType::GM));
        price != item->VirtualCurrencyPrices.end())
        data->defaultCost = int(price->second);
    data->types = ReadTypes(type, CustomValue<Texts>(*item, Constants::CustomData_Key_SketchbookDrawingType));
    data->attributes =
        DrawingAttributes::GetAttributes(CustomValue<Texts>(*item, Constants::CustomData_Key_Attributes));
    data->fileName = CustomValue<std::string>(*item, Constants::CustomData_Key_FileLocation);
    data->color = PalloColors::GetColor(CustomValue<std::string>(*item, Constants::CustomData_Key_Color));
    // The result is stored here because GetSpriteFromResources sets sprite itself only for a file
    // of its own.
    if (data->fileName.empty())
        data->sprite = data->GetSpriteFromResources();
    else if (auto* loader = PlayerData::Loader())
        loader->GetCDNFileURLFromPlayFab(data->fileName, data);
    return data;
}

// A blank fileName counts as none and selects the default picture for the item id. A path that
// finds nothing is logged and gives null.
std::shared_ptr<Sprite> EnhancementData::GetSpriteFromResources() {
    bool own = !Trim(fileName).empty();
    if (!own && !catalogItem) return nullptr;
    std::string path =
        own ? fileName : Format(Constants::FileLocation_EnhancementImageDefault, catalogItem->ItemId);
    auto found = Resources::Load<Sprite>(path);
    if (!found)
        ChannelLogger::LogChannel("enhancement", LogSeverity::Error,
                                  "EnhancementData.GetSprite for {0} not found", path);
    if (own) sprite = found;
    return found;
}

void EnhancementData::Purchase(PurchaseCompleteDelegate completeAction) {
    auto& player = PlayerData::Instance();
    if (!catalogItem || !player.currencyManager->ConvertGems(defaultCost)) return;
    EnhancementDataInstance bought(*this, defaultCost);
    PlayFabWrapper::Instance().PurchaseItem(bought, PlayFabWrapper::CurrentCatalog(), catalogItem->ItemId,
                                            defaultCost, ToText(CurrencyType::GM));
    // PurchaseItem calls PurchaseFinished before it returns, so the item can be checked right
    // here.
    if (!bought.item) return;
    // The lambda holds references to locals, so it has to run before SaveTogether returns.
    player.SaveTogether([&] {
        player.AddPurchasedItemsToInventory({bought.item});
        player.SavePlayerData();
        if (completeAction) completeAction(bought.item);  // writes the drawing that gets it
        if (defaultCost > 0) player.currencyManager->SubstractVirtualCurrency(defaultCost, CurrencyType::GM);
    });
}

void EnhancementData::ReceivedCDNPath(const DownloadEvent& event, const std::string& address) {
    if (event.Success() && !address.empty()) PlayFabWrapper::Instance().DownloadSpriteFromCDN(event);
}

void EnhancementData::DownloadComplete(const DownloadEvent& event, const Downloaded& downloaded) {
    if (!downloaded.picture) return;
    sprite = event.Success() ? Sprite::Create(downloaded.picture, {0, 0, 900, 900}, {0, 0}, 1)
                             : GetSpriteFromResources();
}

void EnhancementData::LogError() {
    ChannelLogger::LogChannel("Notify Error", LogSeverity::Error, " Error Downloading Enhancement: {0}, {1}",
                              Name(), fileName);
}
