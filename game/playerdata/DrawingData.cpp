/*
 * Describes one drawing of the sketchbook and converts it to and from the custom data of the item
 * that owns it. ToCustomData writes the text map that FromCustomData reads back, so their keys and
 * formats must stay in step. The owning item's instance id serves as identity where there is one,
 * with type and name standing in otherwise. Copies are made without an owning item, and changes of
 * name or enhancement are carried on to the local files.
 */
#include "game/playerdata/DrawingData.h"

#include <algorithm>

#include "engine/core/Unicode.h"
#include "engine/data/Files.h"
#include "engine/data/Localization.h"
#include "engine/render/Texture.h"
#include "game/foundation/ChannelLogger.h"
#include "game/foundation/Constants.h"
#include "game/foundation/PalloColors.h"
#include "game/playerdata/DrawingItemInstance.h"
#include "game/playerdata/EnhancementData.h"
#include "game/playerdata/IPlayerDataLoader.h"
#include "game/playerdata/PlayerData.h"

static constexpr const char* DATE_FORMAT = Constants::CustomData_Key_DrawingData_DateFormat;

DrawingData::DrawingData() : lastModified(DateTime::Now()) {}

// The thickness is clamped here, so values read from custom data end up within the limits whatever
// the text said.
DrawingData::DrawingData(std::string creator, DrawingType type, DateTime lastModified, std::string name,
                         PalloColor lastLineColor, std::shared_ptr<CatalogItem> catalogReference,
                         std::shared_ptr<ItemInstance> instanceReference, float lastLineThickness,
                         std::string enhancementInstanceId, std::string pngFileName,
                         std::shared_ptr<Sprite> sprite, bool useCatalogData, bool hasChanges)
    : type(type),
      name(std::move(name)),
      lastModified(lastModified),
      creator(std::move(creator)),
      lastLineColor(lastLineColor),
      lastLineThickness(
          std::clamp(lastLineThickness, Constants::LineThickness_Min, Constants::LineThickness_Max)),
      catalogReference(std::move(catalogReference)),
      instanceReference(std::move(instanceReference)),
      enhancementInstanceId(std::move(enhancementInstanceId)),
      pngFileName(std::move(pngFileName)),
      sprite(std::move(sprite)),
      useCatalogData(useCatalogData),
      hasChanges(hasChanges) {}

DrawingData::~DrawingData() = default;

void DrawingData::SetDefaultDrawingData(SketchbookDrawingType drawingType) {
    creator.clear();
    SetSketchbookDrawingType(drawingType);
    lastModified = DateTime::Now();
    lastLineColor = PalloColor::None;
    // Set directly, so the constructor's limits do not apply to this 0.
    lastLineThickness = 0;
    catalogReference = nullptr;
    instanceReference = nullptr;
    enhancementInstanceId.clear();
    useCatalogData = false;
    // The picture comes from the game's resources, which fromResource below records. It also makes
    // ShownName treat the name as a given one.
    pngFileName = Constants::FileLocation_PortalKey_Texture;
    sprite = nullptr;
    fromResource = true;
    name = "portalkey";
}

std::string DrawingData::TranslateGivenName(const std::string& name) {
    // A name without an entry under "GivenNames/" is shown as it is.
    return Localization::Find("GivenNames/" + name).value_or(name);
}

std::string DrawingData::ShownName() const {
    // Names typed by the player are not translated, even if one happens to match a given name.
    bool given = useCatalogData || fromResource || type == DrawingType::RararadiPro;
    return given ? TranslateGivenName(name) : name;
}

void DrawingData::ChangeName(const std::string& newName) {
    if (newName == name) return;
    // The new name is in place before the file is moved, because MoveLocalFile is handed just the
    // old one. Assigning name directly, as other methods do, moves no file.
    std::string oldName = std::exchange(name, newName);
    MoveLocalFile(oldName);
}

SketchbookDrawingType DrawingData::GetSketchbookDrawingType() const {
    return Constants::GetSketchbookDrawingType(type);
}
void DrawingData::SetSketchbookDrawingType(SketchbookDrawingType drawingType) {
    type = Constants::GetDrawingType(drawingType);
}

// What the item that owns a drawing says about it.

std::string DrawingData::GetDrawingCustomData(const std::optional<TextMap>& customData,
                                              std::string_view key) {
    // Missing data, a missing key and a stored empty text all give the same empty result.
    if (!customData) return "";
    auto entry = customData->find(std::string(key));
    return entry == customData->end() ? "" : entry->second;
}

DateTime DrawingData::GetLastModified(const std::optional<TextMap>& customData) {
    auto text = GetDrawingCustomData(customData, Constants::CustomData_Key_DrawingData_LastModified);
    // A missing or unreadable date becomes the earliest one, so such a drawing counts as older
    // than any with a real date. The format is the one ToCustomData writes; changing it makes
    // dates already stored unreadable.
    return DateTime::Read(text, DATE_FORMAT).value_or(DateTime::Min);
}

float DrawingData::GetThickness(std::string_view text) {
    // Accepts a decimal comma as well: "2,5" becomes "2.5" and gives 2.5. Text that is no number
    // gives 0, which the constructor then brings within its limits.
    return float(ParseNumber(Replace(std::string(text), ",", ".")).value_or(0));
}

std::string DrawingData::GetCurrentLastModifiedAsString() { return DateTime::Now().Write(DATE_FORMAT); }

TextMap DrawingData::ToCustomData() const {
    // The file entry is worked out by GetCDNPathAndFileName and is not simply pngFileName,
    // although FromCustomData puts it there when reading.
    return {{Constants::CustomData_Key_DrawingData_Name, name},
            {Constants::CustomData_Key_DrawingData_LastModified, lastModified.Write(DATE_FORMAT)},
            {Constants::CustomData_Key_DrawingData_lastColor, ToText(lastLineColor)},
            {Constants::CustomData_Key_DrawingData_lastThickness, ToText(lastLineThickness)},
            {Constants::CustomData_Key_Enhancement, enhancementInstanceId},
            {Constants::CustomData_Key_DrawingData_CDNFile, GetCDNPathAndFileName()}};
}

std::shared_ptr<DrawingData> DrawingData::FromCustomData(SketchbookDrawingType type,
                                                         const std::shared_ptr<ItemInstance>& item) {
    // The item must not be null, but its custom data may be missing. Each text is then empty and
    // the drawing gets fallback values.
    auto text = [&](const char* key) { return GetDrawingCustomData(item->CustomData, key); };
    auto color = ParseEnum<PalloColor>(text(Constants::CustomData_Key_DrawingData_lastColor));
    // The current player becomes the creator, as the map has no entry for one. There is no catalog
    // reference, so GetAttributesFromCatalog gives an empty map until one is set.
    return std::make_shared<DrawingData>(
        PlayerData::Exists() ? PlayerData::Instance().id : "", Constants::GetDrawingType(type),
        GetLastModified(item->CustomData), text(Constants::CustomData_Key_DrawingData_Name),
        color.value_or(PalloColor::None), nullptr, item,
        GetThickness(text(Constants::CustomData_Key_DrawingData_lastThickness)),
        text(Constants::CustomData_Key_Enhancement), text(Constants::CustomData_Key_DrawingData_CDNFile),
        nullptr, false, false);
}

// Identity and order.

const std::string& DrawingData::InstanceId() const {
    // The method returns a reference, so the empty id has to outlive the call; a temporary would
    // leave it dangling.
    static const std::string NONE;
    return instanceReference ? instanceReference->ItemInstanceId : NONE;
}

std::string DrawingData::GetKey() const {
    // Built from values that change: after a rename or a later modification the drawing has
    // another key, and entries stored under the old one are no longer found. Times are exact to
    // the second, so two changes within one second give the same time part.
    return ToText(type) + creator + name + lastModified.Write("MM/dd/yyyy HH:mm:ss");
}

bool DrawingData::Equals(const DrawingData* other) const {
    if (!other) return false;
    if (other == this) return true;
    const std::string &id = InstanceId(), &otherId = other->InstanceId();
    // Ids decide only when both drawings have one. Take A with id 1, B without an id and C with id
    // 2, all of the same type and name: A equals B and B equals C, yet A does not equal C.
    if (!id.empty() && !otherId.empty()) return id == otherId;
    return type == other->type && name == other->name;
}

int DrawingData::CompareTo(const DrawingData* other) const {
    if (!other) return 1;
    // Brings the int of CompareNames and the results of <=> to -1, 0 or 1. Type comes first, then
    // name; the item's class and instance id settle the order among drawings of the same type and
    // name that both have an item.
    auto sign = [](auto order) { return order < 0 ? -1 : order > 0 ? 1 : 0; };
    if (type != other->type) return sign(type <=> other->type);
    if (int order = CompareNames(name, other->name)) return sign(order);
    if (!instanceReference || !other->instanceReference) return 1;
    auto &item = *instanceReference, &otherItem = *other->instanceReference;
    if (item.ItemClass != otherItem.ItemClass) return sign(item.ItemClass <=> otherItem.ItemClass);
    return sign(item.ItemInstanceId <=> otherItem.ItemInstanceId);
}

// Enhancements and copies.

std::string DrawingData::AddEnhancement(const std::string& enhancementId) {
    enhancementInstanceId = enhancementId;
    if (enhancementId.empty()) {
        ChannelLogger::LogChannel("drawing", LogSeverity::Error,
                                  "Tried to add enhancement to drawing, but no instance reference {0}", name);
        return "";
    }
    lastModified = DateTime::Now();  // a tool that was built from it is built anew
    // Without an owning item the enhancement lives in this object alone, and the id is still
    // returned.
    if (instanceReference) {
        bool hasRecord = false;
        // shared_from_this needs a drawing that a shared_ptr already owns; otherwise it throws.
        Files::Together([&] { hasRecord = DrawingItemInstance(shared_from_this()).SaveCustomDataLocal(); });
        if (!hasRecord) LogError();
        // Sent on even when the local record could not be saved, and limited to the one key that
        // changed. Without a loader the local record is all there is.
        if (auto* loader = PlayerData::Loader())
            loader->UpdateCustomData(instanceReference, CustomDataType::Drawing,
                                     {{Constants::CustomData_Key_Enhancement, enhancementId}});
    }
    return enhancementId;
}

std::shared_ptr<EnhancementData> DrawingData::GetEnhancement(BlueprintType blueprint) const {
    // The drawing keeps just the instance id, so the enhancement is looked up at each call.
    return PlayerData::Instance().GetEnhancement(blueprint, enhancementInstanceId);
}

DrawingAttributes::Map DrawingData::GetAttributesFromCatalog() const {
    // The attributes come from the tags of the catalog item; a drawing without one has none.
    return catalogReference ? DrawingAttributes::GetAttributes(catalogReference->Tags)
                            : DrawingAttributes::Map();
}

std::shared_ptr<DrawingData> DrawingData::Copy(const DrawingData& drawing) {
    std::shared_ptr<Sprite> sprite = drawing.sprite;
    // The pixels are copied too, so painting on the copy leaves the original's texture alone.
    if (sprite) sprite = Sprite::Create(sprite->texture->Copy());
    // The copy belongs to the current player and starts without item and enhancement, since both
    // are tied to the original. Having no instance id, it equals the original by type and name
    // until one of them is renamed.
    auto copy = std::make_shared<DrawingData>(
        PlayerData::Exists() ? PlayerData::Instance().id : "", drawing.type, DateTime::Now(), drawing.name,
        drawing.lastLineColor, drawing.catalogReference, nullptr, drawing.lastLineThickness, "",
        drawing.pngFileName, sprite, drawing.useCatalogData, drawing.hasChanges);
    ChannelLogger::LogChannel("DrawingData", LogSeverity::Message, "Copy: {0}: {1}: {2}", copy->name,
                              copy->pngFileName, "null");
    return copy;
}

std::shared_ptr<DrawingData> DrawingData::CopyCatalogDrawing(const DrawingData& drawing) {
    auto copy = Copy(drawing);
    // Drawings with a picture of the player's keep their name and get no file here.
    if (!drawing.useCatalogData) return copy;
    // The name is made unique before the file is copied and set directly, as there is no local
    // file under the old name to move.
    if (PlayerData::Exists()) copy->name = PlayerData::Instance().GetUniqueSketchbookDrawingName(drawing);
    // A failed file copy is logged, and the drawing is handed out all the same, so a result does
    // not prove that its local file exists.
    if (!copy->CopyCatalogFileToLocal()) copy->LogError();
    return copy;
}
