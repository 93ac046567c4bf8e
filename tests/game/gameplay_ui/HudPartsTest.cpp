/*
 * Checks single pieces of the display that are built bare in code, without a level or a hero.
 * HudParts makes an animated panel and puts the component under test on the panel's own object.
 * HeldControl listens to a control stack and writes its events into one string, so a comparison
 * covers both their number and their order. Movements need frames, so results that take time are
 * read after Run or Step.
 */
#include "engine/core/Template.h"
#include "engine/ui/AnimatedElement.h"
#include "engine/ui/LayoutGroup.h"
#include "game/gameplay_ui/hud/ControlStack.h"
#include "game/gameplay_ui/hud/HealthBar.h"
#include "game/gameplay_ui/hud/HeartBar.h"
#include "tests/support/Screen.h"

using testing::ElementsAre;

class HudParts : public Screen {
public:
    template <class T>
    Ref<T> MakePanel() {
        return Make<AnimatedElement>("Panel", {0, 0, 100, 100})->object.AddComponent<T>();
    }
};

class HeldControl : public World {
public:
    HeldControl() {
        stack->onDisableControl.Subscribe([this] { told += "taken "; });
        stack->onEnableControl.Subscribe([this] { told += "given "; });
    }

    Ref<ControlStack> stack = SceneObject::Create()->AddComponent<ControlStack>();
    Ref<SceneObject> menu = SceneObject::Create("Menu"), cutscene = SceneObject::Create("Cutscene");
    std::string told;
};

TEST_F(HeldControl, ComesBackWhenTheLastHolderLetsGoOnce) {
    stack->EnableControl(menu);
    stack->DisableControl(menu);
    // A holder counts once however often it asks: the second request tells nothing, and a single
    // EnableControl from the menu is enough later.
    stack->DisableControl(menu);
    stack->DisableControl(cutscene);
    // The menu still holds control here, so nothing is told yet.
    stack->EnableControl(cutscene);
    EXPECT_EQ(told, "taken ");
    stack->EnableControl(menu);
    EXPECT_EQ(told, "taken given ");
    // Forcing raises the event even though no holder is left.
    stack->ForceEnableControl();
    EXPECT_EQ(told, "taken given given ");
}

TEST_F(HeldControl, IsNotKeptByWhatIsDestroyed) {
    stack->DisableControl(cutscene);
    // The destroyed holder can no longer call EnableControl, so the stack has to notice its end
    // within these three steps.
    cutscene->Destroy();
    Step(3);
    EXPECT_EQ(told, "taken given ");
}

TEST_F(HudParts, APanelMovesUnlessItIsToldNotTo) {
    auto panel = MakePanel<HideableUI>();
    int hidden = 0;
    panel->onHide().Subscribe([&] { hidden++; });
    panel->Toggle();
    EXPECT_TRUE(panel->Hiding());
    // Hiding() turns true at once, but onHide waits for the movement to end.
    EXPECT_EQ(hidden, 0);
    Run(1);
    EXPECT_EQ(hidden, 1);

    panel->ShowInstant();
    EXPECT_FALSE(panel->Hiding() || panel->uiElement->IsMoving() || panel->instantTransition);
}

TEST_F(HudParts, ATabsArrowPointsAsItsDrawerStands) {
    auto drawer = MakePanel<TabbedHideableUI>();
    drawer->tabIconRT = Make<Rectangle>("Arrow", {0, 0, 10, 10});
    auto arrowAfterAWhile = [&] {
        Run(1);
        return drawer->tabIconRT->transform.LocalScale().x;
    };
    drawer->Close();
    EXPECT_EQ(arrowAfterAWhile(), -1);
    drawer->Close();
    drawer->Open();
    EXPECT_EQ(arrowAfterAWhile(), 1);

    drawer->Close();
    Step(2);
    // Open comes while the arrow is still turning towards -1, so the later call must win over the
    // turn under way.
    drawer->Open();
    EXPECT_EQ(arrowAfterAWhile(), 1) << "it turned back on its way";
}

TEST_F(HudParts, AHeartIsTenPoints) {
    auto bar = MakePanel<HeartBar>();
    bar->layout = bar->object.AddComponent<HorizontalLayout>();
    bar->heartTemplate = Resources::Load<Template>("Interface/Hud/Heart");
    auto fillsAt = [&](int health) {
        bar->SetHealth(health);
        std::vector<float> fills;
        for (auto& heart : bar->object.GetComponentsInChildren<Heart>())
            fills.push_back(heart->heartFill->fill);
        return fills;
    };
    // 39 points make three hearts, as the nine left over fill none. At 25 health the third heart
    // has 5 of its 10 points, hence 0.5.
    bar->SetMaxHealth(39);
    EXPECT_THAT(fillsAt(30), ElementsAre(1, 1, 1));
    EXPECT_THAT(fillsAt(25), ElementsAre(1, 1, 0.5f));
    EXPECT_THAT(fillsAt(-5), ElementsAre(0, 0, 0));
    // Lowering the maximum again keeps the fourth heart, so 20 health reads as two full and two
    // empty.
    bar->SetMaxHealth(40);
    bar->SetMaxHealth(30);
    EXPECT_THAT(fillsAt(20), ElementsAre(1, 1, 0, 0));

    Step();
    EXPECT_TRUE(bar->Hiding()) << "there is no hero";
}

TEST_F(HudParts, ABarWithoutAMaximumIsEmpty) {
    auto bar = Make<HealthBar>("Bar", {0, 0, 100, 10});
    bar->scaleBar = &bar->object;
    bar->UpdateScale(3, 4);
    EXPECT_EQ(bar->transform.LocalScale(), Vector3(0.75f, 1, 1));
    // A maximum of 0 gives an empty bar instead of the result of a division by zero.
    bar->UpdateScale(3, 0);
    EXPECT_EQ(bar->transform.LocalScale(), Vector3(0, 1, 1));
}
