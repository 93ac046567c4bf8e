/*
 * Drives the screen on which a player packs pencils and tools for a level. The fixture gives the
 * player pencils and drawings, builds the screen from its template and refreshes it. The tests
 * then press choices and slots by object name and read the outcome from the choices or from
 * PlayerData. There, InLoadout means packed and Has means owned but left at home.
 */
#include "engine/core/Template.h"
#include "engine/render/Texture.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Toggle.h"
#include "game/gameplay_ui/loadout/ChoicePanel.h"
#include "game/gameplay_ui/loadout/Loadout.h"
#include "game/gameplay_ui/loadout/LoadoutController.h"
#include "game/hero/Playground.h"
#include "tests/support/PlayersDevice.h"

// The player owns two pencils, two swords, an axe and a pickaxe.
class LoadoutScreen : public PlayersDevice {
public:
    LoadoutScreen() {
        player.HasPencil(PencilType::Fire, LoadoutState::InLoadout);
        player.HasPencil(PencilType::Ice, LoadoutState::Has);
        // One picture serves all four drawings, since the tests tell them apart by type. The two
        // swords make a choice of drawing within one kind.
        auto picture = Resources::Load<Texture>("Levels/Playground/Sword");
        Playground::Lend({DrawingType::Sword, "Long", picture});
        Playground::Lend({DrawingType::Sword, "Short", picture});
        Playground::Lend({DrawingType::Axe, "Sharp", picture});
        Playground::Lend({DrawingType::Pickaxe, "Heavy", picture});
        auto canvas = SceneObject::Create()->AddComponent<Canvas>();
        Resources::Load<Template>("Interface/Loadout/Screen")->Instantiate(&canvas->object);
        // The instance is read after the template is instantiated, because the controller comes
        // with it.
        screen = LoadoutController::instance;
        screen->Refresh();
        Run(0.1f);
    }

    static void Press(const char* name) { Find::ByName(name)->GetComponent<Button>()->Click(); }
    static Ref<Choice> ChoiceNamed(const char* name) { return Find::ByName(name)->GetComponent<Choice>(); }

    // Start() runs in this initializer, before the constructor's body, which already needs the
    // player.
    PlayerData& player = Start();
    Ref<LoadoutController> screen;
};

TEST_F(LoadoutScreen, OffersWhatThePlayerOwnsOnce) {
    // The constructor has refreshed once already, so this second time would show choices added
    // twice. Two pencils are expected, and four tools: two swords, an axe and a pickaxe.
    screen->Refresh();
    EXPECT_TRUE(screen->setupCompleted.Get());
    EXPECT_EQ(screen->choices[0]->Count(), 2);
    EXPECT_EQ(screen->choices[1]->Count(), 4);

    screen->SetRecommended(LevelRecommendedDetail{"Sword", LoadoutSlotType::Tool});
    EXPECT_TRUE(ChoiceNamed("ToolChoice_Sword")->recommended.Get());
    EXPECT_FALSE(ChoiceNamed("ToolChoice_Axe")->recommended.Get());
}

TEST_F(LoadoutScreen, AChoiceGoesIntoAnOpenSlotAndOutAgain) {
    auto ice = ChoiceNamed("PencilChoice_Ice");
    Press("PencilChoice_Ice");
    // This slot does not take the pencil. Ice stays selected, so the press on the open slot below
    // is enough to equip it.
    Press("LoadoutSlot_Pencil_Story");
    EXPECT_FALSE(ice->equipped.Get() || screen->confirmButton->object.IsActive());

    Press("LoadoutSlot_Pencil_None");
    EXPECT_TRUE(ice->equipped.Get() && screen->confirmButton->object.IsActive());
    EXPECT_FALSE(ice->selected.Get() || ice->loadoutSlot->selected.Get());

    // Pressing an equipped choice takes it out of its slot, and the confirm button goes with it.
    Press("PencilChoice_Ice");
    EXPECT_FALSE(ice->equipped.Get() || screen->confirmButton->object.IsActive());
}

TEST_F(LoadoutScreen, CancellingKeepsWhatIsInTheSlots) {
    // The pencil is packed slot first and the sword choice first, so both orders are tried before
    // cancelling.
    for (auto* name : {"LoadoutSlot_Pencil_None", "PencilChoice_Ice", "ToolChoice_Sword",
                       "LoadoutSlot_Tool_None", "Cancel"})
        Press(name);
    EXPECT_FALSE(screen->object.IsActive());
    EXPECT_EQ(player.HasPencil(PencilType::Ice), LoadoutState::InLoadout);
    // Fire was packed before the screen opened but sits in no slot now, so it falls back to Has.
    EXPECT_EQ(player.HasPencil(PencilType::Fire), LoadoutState::Has);
    EXPECT_EQ(player.HasTool(ToolType::Sword), LoadoutState::InLoadout)
        << "though the other sword stays at home";
    EXPECT_EQ(player.HasTool(ToolType::Axe), LoadoutState::Has);
}

TEST_F(LoadoutScreen, CompletingPacksEverythingAfterItsAction) {
    LoadoutState during{};
    // The action notes the state at the moment it is called. Ice is still Has there and InLoadout
    // after Show returns, so packing comes second. Show completes here without any press.
    screen->onCompleteAction = [&] { during = player.HasPencil(PencilType::Ice); };
    screen->Show();
    EXPECT_EQ(during, LoadoutState::Has);
    EXPECT_EQ(player.HasPencil(PencilType::Ice), LoadoutState::InLoadout);
    EXPECT_EQ(player.HasTool(ToolType::Axe), LoadoutState::InLoadout);
    EXPECT_EQ(player.HasPencil(PencilType::Egg), LoadoutState::None);
}

TEST_F(LoadoutScreen, TheFilterHidesAllDrawingsOfAKind) {
    auto flip = [](const char* name) { Find::ByName(name)->GetComponent<Toggle>()->Flip(); };
    ASSERT_TRUE(Find::ByName("Sword filter")) << "the row shows as soon as the drawings are known";
    flip("Sword filter");
    EXPECT_FALSE(Find::ByName("ToolChoice_Sword"));
    EXPECT_TRUE(Find::ByName("ToolChoice_Axe"));
    flip("Sword filter");
    EXPECT_TRUE(Find::ByName("ToolChoice_Sword"));

    // Flipping a kind the player has no drawing of must leave the set of included types unchanged.
    flip("Wrench filter");
    EXPECT_EQ(Find::First<FilterPanel>()->includedTypes.size(), 4u) << "there is no wrench to hide";

    for (auto* name : {"Sword filter", "Pickaxe filter", "Axe filter"}) flip(name);
    EXPECT_TRUE(Find::ByName("Sword filter")) << "the row stays while nothing is shown";
    // Hiding the three kinds left the row in place; this call makes the panel work out again which
    // kinds remain.
    Find::First<FilterPanel>()->UpdateFilterItems(SketchbookDrawingType::Wrench, true);
    EXPECT_FALSE(Find::ByName("Sword filter")) << "and goes when one kind is left";
    Press("Cancel");
    // Opening the screen again brings back the row and the hidden drawings.
    screen->object.SetActive(true);
    EXPECT_TRUE(Find::ByName("Sword filter") && Find::ByName("ToolChoice_Sword"));
}
