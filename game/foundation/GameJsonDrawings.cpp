/*
 * Turns the record of a drawing into compact JSON and back again. Writer and reader share the same
 * keys, and thickness, date and enumerations travel as texts, so a change of key or form on one
 * side needs the same change on the other. The reader hands back a drawing even when the text is
 * unusable. In catalog data the drawing is a JSON text inside another JSON object, so it is
 * unpacked once more before it takes the same path.
 */
#include <cmath>

#include "engine/core/Text.h"
#include "game/foundation/ChannelLogger.h"
#include "game/foundation/Constants.h"
#include "game/foundation/Enumerations.h"
#include "game/foundation/GameJson.h"
#include "game/foundation/GameJsonValues.h"
#include "game/foundation/PalloColors.h"
#include "game/playerdata/DrawingData.h"
#include "game/playerdata/PlayerData.h"

// The record of a drawing, in a file of its own beside the picture.
namespace GameJson {

// One decimal place, halves upwards.
static std::string WriteThickness(float thickness) {
    // 0.25 makes 3 tenths and is written "0.3"; 12.5 makes 125 tenths and is written "12.5".
    long tenths = std::lround(thickness * 10);
    return Format("{0}.{1}", tenths / 10, tenths % 10);
}

std::string SerializeObject(const DrawingData& drawing) {
    Json json = Json::Object({
        {Constants::CustomData_Key_DrawingData_Type, ToText(drawing.type)},
        {Constants::CustomData_Key_DrawingData_Name, TextOrNull(drawing.name)},
        {Constants::CustomData_Key_DrawingData_lastColor, ToText(drawing.lastLineColor)},
        {Constants::CustomData_Key_DrawingData_lastThickness, WriteThickness(drawing.lastLineThickness)},
        {Constants::CustomData_Key_DrawingData_LastModified, WriteDate(drawing.lastModified)},
        {Constants::CustomData_Key_UseCatalogData, drawing.useCatalogData},
        {Constants::CustomData_Key_DrawingData_PngFile, TextOrNull(drawing.pngFileName)},
        {Constants::CustomData_Key_DrawingData_HasChanges, drawing.hasChanges},
    });
    // Left out when empty: the reader takes a missing member for an empty id, so nothing is lost.
    if (!drawing.enhancementInstanceId.empty())
        json.Append(Constants::CustomData_Key_Enhancement, drawing.enhancementInstanceId);
    return WriteText(json);
}

std::shared_ptr<DrawingData> DeserializeDrawingData(std::string_view text) {
    auto json = Json::Parse(text);
    // Text that is no JSON object gives a default drawing, so callers get no null pointer here.
    if (!json || !json->IsObject()) return std::make_shared<DrawingData>();

    // Refers to the text inside json, which has to live until the log call below has used it.
    const std::string& type = SafeGetString(*json, Constants::CustomData_Key_DrawingData_Type);
    // A missing colour, an unknown name and None itself all end as RararadiGray below.
    auto color = Enumerations::TryParse<PalloColor>(
                     SafeGetString(*json, Constants::CustomData_Key_DrawingData_lastColor))
                     .value_or(PalloColor::None);
    auto drawing = std::make_shared<DrawingData>(
        PlayerData::Exists() ? PlayerData::Instance().id : "",
        Enumerations::TryParse<DrawingType>(type).value_or(DrawingType::None),
        SafeGetDate(*json, Constants::CustomData_Key_DrawingData_LastModified),
        SafeGetString(*json, Constants::CustomData_Key_DrawingData_Name),
        color == PalloColor::None ? PalloColor::RararadiGray : color, nullptr, nullptr,
        DrawingData::GetThickness(SafeGetString(*json, Constants::CustomData_Key_DrawingData_lastThickness)),
        SafeGetString(*json, Constants::CustomData_Key_Enhancement),
        SafeGetString(*json, Constants::CustomData_Key_DrawingData_PngFile), nullptr,
        SafeGetBool(*json, Constants::CustomData_Key_UseCatalogData),
        SafeGetBool(*json, Constants::CustomData_Key_DrawingData_HasChanges));
    // An unknown type is only logged, with the name as it was read; the drawing still goes to the
    // caller with type None.
    if (drawing->type == DrawingType::None)
        ChannelLogger::LogChannel("json", LogSeverity::Error,
                                  "DrawingType not found ensure new drawing types are in Enum {0}", type);
    return drawing;
}

std::shared_ptr<DrawingData> DeserializeCatalogCustomDataDrawings(std::string_view key,
                                                                  std::string_view text) {
    // The parsed outer object lives until this whole expression is done, so the reference into it
    // holds while the inner text is read. Kept in a reference of its own, it would dangle on the
    // next line.
    return DeserializeDrawingData(SafeGetString(ParseObject(text), key));
}

}  // namespace GameJson
