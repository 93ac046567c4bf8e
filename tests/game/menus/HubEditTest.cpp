/*
 * Checks the editing of the player's village: colouring things, choosing drawings for decoration
 * places, and the markers that remove objects. EditedVillage opens a level with coloured and
 * decorated objects, creates the editor after them and switches editing on. A colour is tried on
 * the objects at once but belongs to them only after the confirm button; cancelling or leaving the
 * editor takes it back. Drawings are saved as real pictures first, so that places and lists have
 * to read them again from storage.
 */
#include "engine/core/Template.h"
#include "engine/terrain/Cutout.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "game/backend/PlayerTitleData.h"
#include "game/drawing/ColorBuddyButton.h"
#include "game/foundation/PalloColors.h"
#include "game/menus/hub/ColorItemDrawer.h"
#include "game/menus/hub/DecorationSelection.h"
#include "game/menus/hub/HubEditController.h"
#include "game/menus/widgets/ShownByCondition.h"
#include "game/playerdata/DrawingData.h"
#include "game/playerdata/PlayerData.h"
#include "tests/support/HeroLevel.h"

struct EditedVillage : HeroLevel {
    // The editor comes after the things, which have to find it.
    void OpenEditor() {
        // Two things share the colour type Sky and start blue; they have to change together. Of
        // the three decoration places, two are later found to have a button.
        Open(
            R"({ "at": "Spawn", "Cutout": {}, "ColorItemObject": { "colorType": "Sky", "defaultPalloColor": "Blue" } },
                { "at": "Spawn", "Cutout": {}, "ColorItemObject": { "colorType": "Sky", "defaultPalloColor": "Blue" } },
                { "at": "Spawn", "Cutout": { "sprite": "Props/Hen" }, "DecorationObject": { "type": "Tree" } },
                { "at": "Spawn", "Cutout": { "sprite": "Props/Hen" }, "DecorationObject": { "type": "NPC" } },
                { "at": "Spawn", "Cutout": { "sprite": "Props/Hen" }, "DecorationObject": { "type": "None" } })");
        editor = Resources::Load<Template>("Village/Editor/Editor")
                     ->Instantiate()
                     ->GetComponent<HubEditController>();
        Run(2.5f);
        editor->ToggleEditMode();
        Run(0.5f);
    }
    void Click(Ref<Button> button) {
        button->Click();
        Run(0.5f);
    }
    // Leaves the colour tried but not confirmed; the caller decides with the confirm or cancel
    // button. The list is cleared first, so the thing is chosen afresh even if it was chosen
    // before.
    void Try(Color color) {
        editor->colorItemDrawer->Clear();
        Click(Find::First<ColorItemEntry>()->button);
        editor->SetColor(color);
        Run(0.5f);
    }
    // Looks at the colour that is drawn, not at what the item has stored. With no items at all it
    // would be true.
    static bool AllAre(Color color) {
        return std::ranges::all_of(Find::All<ColorItemObject>(), [&](Ref<ColorItemObject> item) {
            return item->GetComponent<Cutout>()->color == color;
        });
    }

    Ref<HubEditController> editor;
};

TEST_F(EditedVillage, OnlyAConfirmedColourStays) {
    OpenEditor();
    EXPECT_EQ(Find::All<ColorItemEntry>().size(), 2u);
    editor->SetColor(PalloColors::Pink);
    EXPECT_TRUE(AllAre(PalloColors::Blue)) << "nothing is chosen yet";

    Try(PalloColors::Green);
    Click(editor->hubEditConfirmPanel->confirmButton);
    Try(PalloColors::Pink);
    EXPECT_TRUE(AllAre(PalloColors::Pink));
    // Cancelling returns to green, the last confirmed colour, and not to the blue the level began
    // with.
    Click(editor->hubEditConfirmPanel->cancelButton);
    EXPECT_TRUE(AllAre(PalloColors::Green));

    Try(PalloColors::Yellow);
    EXPECT_FALSE(hero->AllowMovement());
    // Leaving the editor in the middle of a trial counts as cancelling, and the hero may walk
    // again.
    editor->ToggleEditMode();
    Run(1);
    EXPECT_EQ(editor->CurrentEditMode(), HubEditMode::None);
    EXPECT_TRUE(AllAre(PalloColors::Green));
    EXPECT_TRUE(hero->AllowMovement());
}

TEST_F(EditedVillage, OnlyTheShadesOfOnePaletteAreOffered) {
    OpenEditor();
    Try(PalloColors::Green);
    Click(editor->hubEditConfirmPanel->confirmButton);
    // The things are green by now, yet the shades offered still have to come from the palette of
    // type Blue.
    Try(PalloColors::Green);
    for (auto& shade : Find::All<ColorBuddyButton>())
        EXPECT_EQ(PalloColors::GetPaletteByColor(shade->palloColor), ColorPaletteType::Blue)
            << shade->object.name;
}

TEST_F(EditedVillage, TheButtonsReachOnlyWhoAskedLast) {
    OpenEditor();
    Try(PalloColors::Pink);
    // The drawer takes over the shared panel, which has to drop the editor's handlers for both
    // buttons.
    editor->colorItemDrawer->ShowCancelButton();
    Click(editor->hubEditConfirmPanel->confirmButton);
    Click(editor->hubEditConfirmPanel->cancelButton);
    EXPECT_TRUE(AllAre(PalloColors::Pink)) << "the editor has not heard the cancel button";
    editor->SetColorItem({}, ColorItemType::Sky);
    // Cancelling by a direct call gives blue. Had the editor heard the confirm click above, pink
    // would have been confirmed and would come back here.
    editor->OnCancelColorSelection();
    EXPECT_TRUE(AllAre(PalloColors::Blue)) << "nor the other one";
}

TEST_F(EditedVillage, APlaceCanBeTappedAgainOnceTheListHasLeftIt) {
    OpenEditor();
    auto places = Find::All<DecorationButton>(true);
    ASSERT_EQ(places.size(), 2u);
    for (auto& place : places) place->Show();
    Run(0.1f);
    Click(places[0]->button);
    // The place whose list is open cannot be tapped; opening the list elsewhere has to free it.
    EXPECT_FALSE(places[0]->button->IsEnabled());
    Click(places[1]->button);
    EXPECT_TRUE(places[0]->button->IsEnabled());
    // With no drawings saved, these are the two fixed cards, clear and none. A second pair would
    // mean that the first list was left behind.
    EXPECT_EQ(Find::All<DecorationEntry>().size(), 2u);

    // Cancelling closes the list but not the editing.
    Click(editor->hubEditConfirmPanel->cancelButton);
    EXPECT_TRUE(places[1]->button->IsEnabled());
    EXPECT_EQ(editor->CurrentEditMode(), HubEditMode::Edit);
    EXPECT_FALSE(hero->AllowMovement()) << "the editing goes on";
}

// Paints a block 10 wide and 30 high on an otherwise untouched page of 64 by 64. The drawing is
// registered only if its file could be written.
static bool SaveWithPicture(const std::shared_ptr<DrawingData>& drawing, Color32 paint) {
    Texture page(64, 64);
    for (int i = 0; i < 300; i++) page.SetPixel(20 + i % 10, 5 + i / 10, paint);
    // Drops the picture held in memory, so the saved file has to be read.
    drawing->sprite = nullptr;
    return drawing->SavePNGFile(page.EncodePng()) && PlayerData::Instance().SaveDrawing(drawing);
}

TEST_F(EditedVillage, TheListBeginsWithThePlacesOwnKindAndReadsOnePictureInAFrame) {
    OpenEditor();
    // The oak is saved first, so the duck can come before it in the list only because its type
    // fits the NPC place.
    for (auto [type, name] : {std::pair{DrawingType::Tree, "Oak"}, {DrawingType::NPC, "Duck"}}) {
        auto drawing = std::make_shared<DrawingData>();
        drawing->type = type;
        drawing->name = name;
        ASSERT_TRUE(SaveWithPicture(drawing, {255, 0, 0, 255}));
    }
    auto places = Find::All<DecorationButton>(true);
    // Relies on there being a button for the NPC place, as the result is used unchecked.
    auto friends = *std::ranges::find(places, DecorationType::NPC, &DecorationButton::Type);
    editor->OpenDecorationSelection(friends);
    std::vector<int> pictures;
    for (int frame = 0; frame < 4; frame++) {
        Step();
        int shown = 0;
        // Counts cards that have a drawing and already show it. One picture is read in each frame,
        // so two drawings give 1, then 2 from there on.
        for (auto& card : Find::All<DecorationEntry>()) shown += card->Drawing() && card->image->Shown();
        pictures.push_back(shown);
    }
    EXPECT_THAT(pictures, testing::ElementsAre(1, 2, 2, 2));
    std::string names;
    auto cards = friends->object.Parent()->GetComponentsInChildren<DecorationEntry>();
    for (auto& card : cards) names += card->object.name + " ";
    // An assertion, because the indices below depend on this order: 1 is the none card and 2 the
    // duck.
    ASSERT_EQ(names, "DecorationEntry_Clear DecorationEntry_None DecorationEntry_Duck DecorationEntry_Oak ");

    cards[2]->onClick.Raise();
    cards[1]->onClick.Raise();
    EXPECT_TRUE(cards[2]->Selected()) << "it stands there until the new one is drawn";
}

TEST_F(EditedVillage, AChosenDrawingStandsThereOnEveryVisit) {
    Ref<DecorationObject> place;
    std::shared_ptr<Sprite> hen;
    // Loads the level anew, so the place and the hen from the last visit must be replaced. The hen
    // is compared by pointer.
    auto visit = [&] {
        Open(
            R"({ "name": "Perch", "at": "Spawn", "Cutout": { "sprite": "Props/Hen" }, "DecorationObject": { "type": "NPC" } })");
        place = Find::First<DecorationObject>();
        hen = Resources::Load<Sprite>("Props/Hen");
    };
    // Lets one frame pass first, as the place may change its sprite only then.
    auto look = [&] {
        Step();
        return place->GetComponent<Cutout>()->sprite;
    };

    visit();
    auto oak = std::make_shared<DrawingData>();
    oak->type = DrawingType::Tree;
    oak->name = "Oak";
    ASSERT_TRUE(SaveWithPicture(oak, {255, 0, 0, 255}));
    EXPECT_EQ(look(), hen);
    // A drawing of a tree is accepted by an NPC place.
    place->Decorate(oak);
    auto first = look();
    ASSERT_NE(first, hen);
    // The new sprite is scaled to cover the same area as the one it replaces, whatever its shape.
    EXPECT_NEAR(first->Size().x * first->Size().y, hen->Size().x * hen->Size().y, 0.01f);
    // The painted block is three times as high as wide; the whole page would be square.
    EXPECT_GT(first->Size().y, 2 * first->Size().x) << "only what is painted counts";

    auto changed = DrawingData::Copy(*oak);
    // The shared reference makes the copy count as the same drawing, so the place has to pick up
    // the new picture without being decorated again.
    changed->instanceReference = oak->instanceReference;
    ASSERT_TRUE(SaveWithPicture(changed, {0, 0, 255, 255}));
    EXPECT_NE(look(), first) << "it was drawn anew";

    Run(0.1f);
    visit();
    EXPECT_NE(look(), hen) << "the game was closed meanwhile";
    // Taken from the place, since this visit has loaded the drawing from what was saved.
    auto drawing = place->Decoration();
    ASSERT_TRUE(drawing);
    place->Clear();
    EXPECT_EQ(look(), hen);
    place->Decorate(drawing);
    EXPECT_NE(look(), hen);
    PlayerData::Instance().RemoveDrawing(drawing);
    EXPECT_EQ(look(), hen) << "a drawing that is deleted stands nowhere";
}

TEST_F(EditedVillage, MarkersDecideWhetherTheirObjectsStay) {
    // The parent starts inactive, so the markers do not decide before the furthest stage is stored
    // below.
    Open(R"({ "name": "Marked", "active": false, "children": [
            { "name": "Until level 2", "DisableByFurthestStage": { "minLevel": 2 } },
            { "name": "Until level 1", "DisableByFurthestStage": { "minLevel": 1 } },
            { "name": "Until stage 2", "DisableByFurthestStage": { "minLevel": 3, "minStage": 2, "destroy": false } },
            { "name": "For makers", "NonFinal": {} },
            { "name": "For computers", "PlatformSpecific": { "platforms": ["Windows", "Linux", "Mac"] } },
            { "name": "For phones", "PlatformSpecific": { "platforms": ["Android", "IOS"], "destroy": true } }] })");
    PlayerTitleData::Instance().AddOrUpdatePlayerTitleData("FurthestStage", "Level_2x3");
    Find::First<NonFinal>(true)->object.Parent()->SetActive(true);
    Step();
    // Objects that were destroyed are missing from the map, while those merely switched off appear
    // as false. At Level_2x3 a minLevel of 2 is not yet passed but 1 is, and a minStage of 2
    // switches its object off although level 3 is not reached.
    std::map<std::string, bool> active;
    for (auto& marker : Find::All<DisableComponent>(true))
        active[marker->object.name] = marker->object.IsActive();
    EXPECT_EQ(active,
              (decltype(active){{"Until level 2", true}, {"Until stage 2", false}, {"For computers", true}}));
}
