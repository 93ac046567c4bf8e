/*
 * Checks how names, enumerations and colours are translated into one another. Scene names are read
 * for their kind, level and stage, the enumerations of drawings, pencils, tools and blueprints
 * lead to each other, and colours are found by name, number or value. Much of it concerns input
 * without a counterpart, where the answer may be None, zero, a given fallback or an exception
 * depending on the function.
 */
#include "game/foundation/Constants.h"

#include "game/foundation/PalloColors.h"
#include "game/hero/ToolDrawing.h"
#include "tests/support/World.h"

using ConstantsTest = World;

TEST_F(ConstantsTest, ANameTellsTheKindOfScene) {
    std::map<std::string, SceneType> kinds = {
        {"Level_2x3", SceneType::PlayableBoss}, {"Level_2x13", SceneType::PlayableBoss},
        {"Level_2x2", SceneType::Playable},     {"PlayerHub", SceneType::Hub},
        {"Dungeon_7", SceneType::Dungeon},      {"BookshelfMenu", SceneType::UI}};
    for (auto& [name, kind] : kinds) EXPECT_EQ(Constants::GetSceneType(name), kind) << name;

    Scenes::Define("Dungeon_7", [] {});
    Scenes::Load("Dungeon_7");
    Step();
    // The name alone gives Dungeon, but as the active scene it counts as Playable.
    EXPECT_EQ(Constants::GetActiveSceneType(), SceneType::Playable);
}

TEST_F(ConstantsTest, StagesAreReadAndOrdered) {
    struct Case {
        const char* name;
        // valid means that the text has the form of a level, readable that its numbers fit as
        // well. The last case has the form, but its stage is too large for an int.
        bool valid, readable;
        int level, stage;
    };
    // The pattern may stand anywhere and in small letters, and a first Level_ without numbers is
    // passed over.
    for (auto& c : std::vector<Case>{{"Level_2x10", true, true, 2, 10},
                                     {"old level_2x3b", true, true, 2, 3},
                                     {"Level_ Level_1x2", true, true, 1, 2},
                                     {"Level_x2", false, false, 0, 0},
                                     {"Level_1x", false, false, 0, 0},
                                     {"Level_1", false, false, 0, 0},
                                     {"", false, false, 0, 0},
                                     {"Level_1x99999999999", true, false, 0, 0}}) {
        // Starting from 7 shows that a failed reading sets both to zero instead of leaving them
        // alone.
        int level = 7, stage = 7;
        EXPECT_EQ(Constants::IsValidLevel(c.name), c.valid) << c.name;
        EXPECT_EQ(Constants::TryGetLevelAndStage(c.name, level, stage), c.readable) << c.name;
        EXPECT_EQ(level, c.level) << c.name;
        EXPECT_EQ(stage, c.stage) << c.name;
    }
    EXPECT_EQ(Constants::CompareStages("Level_1x3", "Level_2x1"), -1);
    // Stages compare as numbers; as text, 10 would come before 9.
    EXPECT_EQ(Constants::CompareStages("Level_1x10", "Level_1x9"), 1);
    EXPECT_EQ(Constants::CompareStages("Level_1x3", "Level_1x3"), 0);
    // An unreadable name also gives 0, so 0 alone does not prove that two stages are equal.
    EXPECT_EQ(Constants::CompareStages("Level_1x3", "Hub"), 0);
}

TEST_F(ConstantsTest, OneEnumerationLeadsToAnother) {
    using namespace Constants;
    // Some partners have different names: the Cloud pencil draws Rain. Whatever has no partner
    // becomes None.
    EXPECT_EQ(GetDrawingType(PencilType::Cloud), DrawingType::Rain);
    EXPECT_EQ(GetPencilType(DrawingType::Rain), PencilType::Cloud);
    EXPECT_EQ(GetPencilType(DrawingType::Pickaxe), PencilType::None);
    EXPECT_EQ(GetDrawingType(SketchbookDrawingType::Portal_Key), DrawingType::Portal_Key);
    EXPECT_EQ(GetToolType(DrawingType::Torch), ToolType::Torch);
    EXPECT_EQ(GetToolType(SketchbookDrawingType::NPC), ToolType::None);
    EXPECT_EQ(GetSketchbookDrawingType(ToolType::Axe), SketchbookDrawingType::Axe);
    EXPECT_EQ(GetSketchbookDrawingType(DrawingType::Storm), SketchbookDrawingType::None);
    EXPECT_EQ(GetBlueprintType(SketchbookDrawingType::NPC), BlueprintType::Decoration);
    EXPECT_EQ(GetBlueprintType(SketchbookDrawingType::Friend), BlueprintType::None);

    auto axe = GetToolDrawingFromType(SketchbookDrawingType::Axe);
    ASSERT_TRUE(axe);
    EXPECT_EQ(axe->GetToolType(), ToolType::Axe);
    // A type that is no tool yields nothing, so the result has to be tested before use.
    EXPECT_FALSE(GetToolDrawingFromType(SketchbookDrawingType::Tree));
}

TEST_F(ConstantsTest, Base64OfAnAccountId) {
    // The text is turned into ASCII first: é becomes a single question mark, and PzE= is the
    // encoding of ?1.
    std::map<std::string, std::string> cases = {
        {"", ""}, {"a", "YQ=="}, {"ab", "YWI="}, {"abc", "YWJj"}, {"é1", "PzE="}};
    for (auto& [plain, encoded] : cases) EXPECT_EQ(Constants::EncodeTo64(plain), encoded);
}

TEST(PalloColorsTest, NamesAndValuesLeadToColours) {
    using namespace PalloColors;
    EXPECT_EQ(GetPalloColor(" RararadiGray "), PalloColor::RararadiGray);
    // Spaces around a name are dropped and the number of a colour works too, but small and capital
    // letters must match.
    EXPECT_EQ(GetPalloColor("158"), PalloColor::Xiketic);
    // None and the empty text give the fallback, while the unknown names and numbers below throw.
    EXPECT_EQ(GetPalloColor("None", PalloColor::Gray), PalloColor::Gray);
    EXPECT_EQ(GetPalloColor("", PalloColor::Gray), PalloColor::Gray);
    EXPECT_THROW(GetPalloColor("rararadigray"), Error);
    EXPECT_THROW(GetPalloColor("159"), Error);

    EXPECT_EQ(GetColorFromEnum(PalloColor::None), Color::White);
    EXPECT_EQ(GetColorFromEnum(PalloColor::Xiketic), Color(Color32(0x1C, 0x0F, 0x13)));
    // Where two entries share a value, this one is found, so going from a colour to its entry and
    // back need not return the same entry.
    EXPECT_EQ(GetEnumFromColor(Color32(0xFF, 0xE9, 0x72)), PalloColor::Yellow);  // StormLine looks the same
    EXPECT_EQ(GetEnumFromColor(Color32(1, 2, 3), PalloColor::Pink), PalloColor::Pink);
    EXPECT_EQ(GetPaletteByColor(PalloColor::Cardboard), ColorPaletteType::Yellow);
    EXPECT_EQ(GetPaletteByColor(PalloColor::RainLine), ColorPaletteType::None);
}
