/*
 * Checks the stored form of a drawing's data: what is written, what comes back, and which defaults
 * stand in for values that are missing or unreadable. None of the damaged texts here makes reading
 * fail.
 */
#include "engine/core/Text.h"
#include "game/foundation/GameJson.h"
#include "game/foundation/PalloColors.h"
#include "game/playerdata/DrawingData.h"
#include "tests/support/World.h"

using GameJsonDrawingsTest = World;

TEST_F(GameJsonDrawingsTest, ADrawingComesBackFromItsText) {
    DrawingData drawing;
    drawing.type = DrawingType::Pickaxe;
    drawing.lastLineColor = PalloColor::DarkRed;
    drawing.lastLineThickness = 0.55f;
    drawing.hasChanges = true;
    drawing.lastModified = DateTime({2024, 3, 1, 10, 20, 30, 123});
    // The thickness is written as text with one decimal, so 0.55 becomes 0.6 and returns as 0.6.
    // The date keeps its milliseconds.
    std::string text = GameJson::SerializeObject(drawing);
    EXPECT_EQ(
        text,
        R"({"type":"Pickaxe","name":null,"lastColor":"DarkRed","lastThickness":"0.6",)"
        R"("lastModified":"2024-03-01T10:20:30.123Z","UseCatalogData":false,"pngFile":null,"hasChanges":true})");

    auto back = GameJson::DeserializeDrawingData(text);
    EXPECT_EQ(back->type, DrawingType::Pickaxe);
    EXPECT_EQ(back->lastLineColor, PalloColor::DarkRed);
    EXPECT_EQ(back->lastLineThickness, 0.6f);
    EXPECT_EQ(back->lastModified, drawing.lastModified);
    EXPECT_TRUE(back->hasChanges);
}

TEST_F(GameJsonDrawingsTest, UnknownNamesAndMissingMembersHaveTheirDefaults) {
    // An unknown name or a thickness that is no number counts as missing, so both texts give the
    // same drawing.
    for (const char* text : {"{}", R"({"type":"Broom","lastColor":"Darkish","lastThickness":"thin"})"}) {
        auto drawing = GameJson::DeserializeDrawingData(text);
        EXPECT_EQ(drawing->type, DrawingType::None) << text;
        EXPECT_EQ(drawing->lastLineColor, PalloColor::RararadiGray) << text;
        EXPECT_EQ(drawing->lastLineThickness, 0.2f) << text;
        EXPECT_LT(drawing->lastModified, DateTime({1970, 2, 1})) << text;
    }
    // A decimal comma is understood as well as a point.
    EXPECT_EQ(GameJson::DeserializeDrawingData(R"({"lastThickness":"0,7"})")->lastLineThickness, 0.7f);
    EXPECT_EQ(GameJson::DeserializeDrawingData("no JSON")->type, DrawingType::None);
    // The value under the key is itself a JSON text and is parsed a second time.
    EXPECT_EQ(GameJson::DeserializeCatalogCustomDataDrawings("d", R"({"d":"{\"type\":\"Sword\"}"})")->type,
              DrawingType::Sword);
}
