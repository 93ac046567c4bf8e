/*
 * Ties a drawing to the inventory item that owns it, and keeps the local record, the picture and
 * the service's data in step. A purchase or change goes through UpdateCustomData, which writes to
 * the disk first, then informs the service and last the player's data. DrawingData makes
 * short-lived wrappers of this kind to write its record or upload its picture, so the two classes
 * call each other. Without an item there is no record file, and saving fails.
 */
#include "game/playerdata/DrawingItemInstance.h"

#include "engine/data/Files.h"
#include "game/backend/PlayFabWrapper.h"
#include "game/foundation/ChannelLogger.h"
#include "game/foundation/Constants.h"
#include "game/foundation/GameJson.h"
#include "game/playerdata/CatalogInfo.h"
#include "game/playerdata/DrawingData.h"
#include "game/playerdata/FileService.h"
#include "game/playerdata/IPlayerDataLoader.h"
#include "game/playerdata/PlayerData.h"

DrawingItemInstance::DrawingItemInstance(std::shared_ptr<DrawingData> data)
    : ItemInstanceWrapper(data ? data->instanceReference : nullptr), drawing(std::move(data)) {
    if (ParseItemId(drawingType, CatalogInfo::Catalog_Item_Drawing)) {
        sketchbookDrawingType = Constants::GetSketchbookDrawingType(drawingType);
    } else if (drawing) {
        drawingType = drawing->type;
        sketchbookDrawingType = drawing->GetSketchbookDrawingType();
    }
}

std::string DrawingItemInstance::GetItemId() const {
    return itemInstance ? itemInstance->ItemId
                        : ToText(sketchbookDrawingType) + CatalogInfo::Catalog_Item_Drawing;
}

std::string DrawingItemInstance::RecordFile(const ItemInstance& item) {
    return Files::IsPlainName(item.ItemInstanceId) ? item.ItemInstanceId + ".json" : "";
}

bool DrawingItemInstance::OnPurchaseFinished() {
    // The drawing must point to its new item before the update, since the record's file and the
    // picture's folder are derived from it. After a failure it gets its former item back.
    auto before = std::exchange(drawing->instanceReference, itemInstance);
    if (!UpdateCustomData()) {
        drawing->instanceReference = before;
        return false;
    }
    PlayerData::Instance().AddSketchbookDrawing(drawing, true);  // this very one, not a copy out of its file
    return true;
}

bool DrawingItemInstance::UpdateCustomData() {
    if (!itemInstance) {
        ChannelLogger::LogChannel("info", LogSeverity::Warning,
                                  "DrawingItemInstance UpdateCustomData item instance is not set, will try "
                                  "and locate in player inventory");
        return false;
    }
    if (!itemInstance->CustomData) itemInstance->CustomData.emplace();
    // The disk comes first: if this fails, neither the service nor the player's data hears of the
    // change.
    if (!drawing->SaveWithPicture()) return false;
    if (auto* loader = PlayerData::Loader())
        loader->UpdateCustomData(itemInstance, CustomDataType::Drawing,
                                 {{Constants::CustomData_Key_DrawingData_Name, drawing->name},
                                  {Constants::CustomData_Key_DrawingData_LastModified,
                                   DateTime::Min.Write(Constants::CustomData_Key_DrawingData_DateFormat)},
                                  {Constants::CustomData_Key_DrawingData_CDNFile, ""}});
    // The player's data may answer with another object for the same item, so that one is kept and
    // published.
    drawing = PlayerData::Instance().UpdateDrawingWithInstanceRef(drawing, itemInstance);
    PlayerData::Instance().drawingUpdated.Publish(drawing);
    return true;
}

bool DrawingItemInstance::SaveCustomDataLocal() {
    std::string file = itemInstance && drawing ? RecordFile(*itemInstance) : "";
    if (file.empty()) return false;
    // A catalog drawing may not have its path yet; it is filled in here so that the record names
    // it.
    if (drawing->useCatalogData && drawing->pngFileName.empty()) drawing->SetFileName();
    return Files::Write(file, GameJson::SerializeObject(*drawing));
}

void DrawingItemInstance::DeleteCustomDataLocal() {
    std::string file = itemInstance && drawing ? RecordFile(*itemInstance) : "";
    if (file.empty()) return;
    FileService::Instance().Delete(file);
    drawing->DeletePicture();
}

void DrawingItemInstance::DeleteCDNFile() {
    if (drawing) drawing->DeleteCDNFile();
}

std::string DrawingItemInstance::SavePNGToCDN(const std::shared_ptr<DrawingData>& drawing,
                                              std::function<void(const std::string&)> onComplete) {
    if (!drawing) return "";
    std::string path = drawing->GetCDNPathAndFileName();
    if (!drawing->instanceReference) return path;
    auto bytes = drawing->GetPNGByte();
    if (!bytes) return "";
    // While an upload runs, a second call gives the path but sends nothing, and its onComplete is
    // not called.
    if (drawing->uploadInProgress) return path;
    drawing->uploadInProgress = true;
    PlayFabWrapper::Instance().UploadFileToCDN(path, *bytes, "binary/octet-stream",
                                               [drawing, path, onComplete] {
                                                   // Cleared before the callback, so that the callback
                                                   // can start another upload.
                                                   drawing->uploadInProgress = false;
                                                   if (onComplete) onComplete(path);
                                               });
    return path;
}

void DrawingItemInstance::RemoveItemFromPlayer() {
    ItemInstanceWrapper::RemoveItemFromPlayer();
    if (auto* loader = PlayerData::Loader()) loader->RemoveSketchbookDrawing(drawing, itemInstance);
}
