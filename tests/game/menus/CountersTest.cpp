/*
 * Checks the small displays that count things: currency panels, the glow, flying pickups, and the
 * goals of stages and levels. Each test puts bare components on a canvas, wires the fields that a
 * scene would fill, changes the data and reads what is shown. Some displays follow time and need a
 * Run, while others have to react within the call that changes the data.
 */
#include "engine/core/Template.h"
#include "engine/render/Texture.h"
#include "engine/ui/AnimatedElement.h"
#include "engine/ui/Button.h"
#include "engine/ui/LayoutGroup.h"
#include "engine/ui/Text.h"
#include "game/menus/bookshelf/LevelProgressPanel.h"
#include "game/menus/bookshelf/ProgressIndicator.h"
#include "game/menus/bookshelf/SlotItem.h"
#include "game/menus/bookshelf/StageNode.h"
#include "game/menus/bookshelf/StoryBookPage.h"
#include "game/menus/currency/CurrencyPanel.h"
#include "game/menus/currency/PickupFlyingManager.h"
#include "game/menus/widgets/LayoutSizeController.h"
#include "game/playerdata/CurrencyManager.h"
#include "game/playerdata/LevelProgress.h"
#include "game/playerdata/PageInfo.h"
#include "tests/support/PlayersDevice.h"
#include "tests/support/Screen.h"

class Counters : public PlayersDevice {
public:
    // Adds the component to a new object of its own under the canvas.
    template <class T>
    Ref<T> Make() {
        return SceneObject::Create({}, &canvas->object)->AddComponent<T>();
    }
    // The count is passed twice, and the sprite is left out, so a sprite found later was supplied
    // elsewhere.
    static std::shared_ptr<LevelProgress> Goal(ProgressType type, int count) {
        return std::make_shared<LevelProgress>(LevelProgress{1, count, type, nullptr, count});
    }
    // Builds a live sample first, with image and text on one object, and makes a template from it.
    // The sample is active when it is taken.
    std::shared_ptr<Template> IndicatorLook() {
        auto sample = Make<Image>();
        auto indicator = sample->object.AddComponent<ProgressIndicator>();
        indicator->image = sample;
        indicator->titleText = sample->object.AddComponent<Text>();
        sample->object.SetActive(true);
        return Template::Of(&sample->object);
    }

    // Declared before the canvas, so Start has run when the canvas is made.
    PlayerData& player = Start();
    Ref<Canvas> canvas = Screen::MakeCanvas();
};

TEST_F(Counters, ABalanceShowsUntilFiveSecondsAfterItsLastChange) {
    auto counter = Resources::Load<Template>("Interface/Hud/Counter")
                       ->Instantiate(&canvas->object)
                       ->GetComponent<CurrencyPanel>();
    counter->type = CurrencyType::IK;
    player.currencyManager->SetCurrency({{"IK", 1234560}});
    Run(4);
    player.currencyManager->LocalAddCurrency(7, CurrencyType::IK);
    // Now 8 seconds after the first change but 4 after the second, so the panel shows only if the
    // second restarted the wait. At 9.2 it is 5.2 seconds past and has to be gone.
    Run(4);
    EXPECT_EQ(counter->currencyTotal->text.Get(), "1,234,567");
    EXPECT_TRUE(counter->uiElement->IsVisible());
    Run(1.2f);
    EXPECT_FALSE(counter->uiElement->IsVisible());
}

TEST_F(Counters, TheGlowTakesTheHighestStepThatIsReached) {
    auto glow = Make<CurrencyGlowColourization>();
    glow->TargetGlow = Make<Image>();
    // Out of order on purpose of the check: 99 reaches only the step at 1 and is red, 5000 takes
    // the one at 1000, and 0 lies below them all and stays white.
    glow->Colors = {{100, Color::Green}, {1000, Color::Blue}, {1, Color::Red}};
    for (auto [amount, color] :
         {std::pair{0, Color::White}, {99, Color::Red}, {100, Color::Green}, {5000, Color::Blue}}) {
        glow->SetColor(amount);
        EXPECT_EQ(glow->TargetGlow->color.Get(), color) << amount;
    }
}

TEST_F(Counters, APickupFliesToItsCounter) {
    auto counter = Make<Rectangle>();
    counter->transform.SetPosition({100, 600});
    auto flights = canvas->object.AddComponent<PickupFlyingManager>();
    // GM has no counter here, so its pickup must not produce an icon.
    flights->Identifications = {{CurrencyType::IK, counter, nullptr, nullptr}};
    flights->AddObject(CurrencyType::GM, {500, 200, 70});
    flights->AddObject(CurrencyType::IK, {500, 200, 70});
    EXPECT_FALSE(Find::ByName("FlyingPickup_GM"));
    auto icon = Find::ByName("FlyingPickup_IK");
    Run(0.49f);
    // From (500, 200) to (100, 600), three quarters of the way is (500 - 300, 200 + 300). The z of
    // the start has to be gone by then.
    EXPECT_LT(Distance(icon->transform.Position(), {200, 500, 0}), 10)
        << "three quarters of the way in half the time";
    EXPECT_THAT(Canvas::SeenBeforeWorld(), testing::IsEmpty()) << "words in the world need not make room";
    Run(0.6f);
    EXPECT_FALSE(icon);
}

TEST_F(Counters, GoalsOfOneKindAddUp) {
    auto sum = Goal(ProgressType::Treasure, 2) + Goal(ProgressType::Treasure, 3);
    EXPECT_EQ(sum->numberToFind, 5);
    // Each goal brings a 1, and these are added like the numbers to find.
    EXPECT_EQ(sum->stage, 2);
    EXPECT_TRUE(sum->sprite);
    // Different kinds have no sum; the result is a null pointer.
    EXPECT_FALSE(sum + Goal(ProgressType::HeartCrystal, 1));
}

TEST_F(Counters, AStageShowsEachOfItsGoalsOnce) {
    auto panel = Make<LevelProgressPanel>();
    panel->layout = Make<HorizontalLayout>();
    panel->progressPrefab = IndicatorLook();
    auto first = Make<StageNode>(), second = Make<StageNode>();
    second->levelProgress.Set({{ProgressType::None, Goal(ProgressType::None, 1)},
                               {ProgressType::Treasure, Goal(ProgressType::Treasure, 3)}});
    // The repeated stage must not add its goals a second time.
    for (auto& stage : {first, second, second}) panel->SetStage(stage);
    // The panel has moved on to the second stage, so a change in the first must no longer reach
    // it. The goal of type None gets no indicator either, which leaves one.
    first->levelProgress.Set({{ProgressType::ColorBuddy, Goal(ProgressType::ColorBuddy, 1)}});
    Run(0.1f);
    ASSERT_EQ(panel->layout->object.ChildCount(), 1u);
    EXPECT_EQ(panel->progressIndicators[0]->titleText->text.Get(), "0 / 3");
}

TEST_F(Counters, ALevelsSlotTurnsToItsPageAndShowsItsGoalsWhenTheyAreKnown) {
    // Counts the calls to Select in place of turning a real book.
    struct CountingPage : StoryBookPage {
        void Select() override { selected++; }
        int selected = 0;
    };
    auto page = Make<CountingPage>();
    page->info = std::make_shared<PageInfo>();
    page->info->title = "The mine";
    page->levelProgress[ProgressType::Treasure] = Goal(ProgressType::Treasure, 3);
    auto slot = Make<LevelSlotItem>();
    // One image serves all three fields, as their looks are not checked.
    slot->background = slot->outline = slot->avatar = Make<Image>();
    slot->titleText = Make<Text>();
    slot->button = Make<Button>();
    slot->layout = Make<LayoutSizeController>();
    slot->progressPrefab = IndicatorLook();

    slot->SetInfo(page);
    slot->button->Click();
    EXPECT_EQ(page->selected, 1);
    EXPECT_EQ(slot->titleText->text.Get(), "The mine");
    // The goal is already in the page's list, but it may be shown only once the page is
    // initialized. Setting that flag fills the slot at once, with no frame in between.
    EXPECT_EQ(slot->layout->object.ChildCount(), 0u);
    page->initialized = true;
    EXPECT_EQ(slot->layout->object.ChildCount(), 1u);
}
