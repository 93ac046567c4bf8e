/*
 * Sends mouse, finger, key and pad input to controls on a test screen and checks which one is
 * selected, how it is tinted or scaled and how often it answers. Listeners add to one shared
 * counter, which the tests read and clear between inputs. Tints and scales change over time, so
 * the tests let some time run before they compare them. The last test covers panels that check
 * their own parts when they are added.
 */
#include "engine/core/Template.h"
#include "engine/ui/Button.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Toggle.h"
#include "game/foundation/Constants.h"
#include "game/foundation/OnSelectViewHandler.h"
#include "game/foundation/PointerEnterSettable.h"
#include "game/foundation/ValidatedBehaviour.h"
#include "tests/support/Screen.h"

struct PointerEnterTest : Screen {
    int answers = 0;

    void Count(Event<>& event) {
        event.AddListener({}, [this](auto&) { answers++; });
    }
    // Reading also resets the count, so each expectation covers only what has happened since the
    // one before.
    int Answers() { return std::exchange(answers, 0); }
};

TEST_F(PointerEnterTest, AButtonAnswersOnceHoweverItIsReached) {
    auto panel = Make<PointerEnterSettable>("panel", {0, 0, 400, 200});
    auto first = Make<Button>("first", {0, 0, 100, 100}, &panel->object);
    auto second = Make<Button>("second", {200, 0, 100, 100}, &panel->object);
    auto own = second->enterPunch = std::make_shared<Punch>();
    first->object.AddComponent<OnSelectViewHandler>();
    panel->SetupPointerEnterVisual(false);
    // The second call must not add a second set of listeners, or a single entry would be answered
    // twice; it must also leave a punch that the button already has.
    panel->SetupPointerEnterVisual(false);
    EXPECT_EQ(second->enterPunch, own);
    EXPECT_EQ(first->colors.Get().selected, TovanConsts::HighlightedColor);
    Count(first->entered), Count(second->entered);
    Step();

    Move({50, 50});
    EXPECT_TRUE(first->IsSelected());
    EXPECT_EQ(Answers(), 1);
    Run(0.2f);
    EXPECT_EQ(first->graphic->Tint(), TovanConsts::HighlightedColor);
    Move({150, 50});
    Run(0.2f);
    EXPECT_EQ(first->graphic->Tint(), first->colors.Get().normal) << "the pointer has only passed";
    Press({50, 50}, 1), Release({50, 50}, 1);
    Run(0.2f);
    EXPECT_EQ(first->graphic->Tint(), first->colors.Get().normal) << "the finger has tapped it";
    EXPECT_EQ(Answers(), 1);
    // The pointer is not on the second button, so this answer comes from the selection alone.
    Selection::Select(&second->object, true);
    EXPECT_EQ(Answers(), 1);

    Run(0.1f);
    EXPECT_GT(second->transform.LocalScale().x, 1.01f);
    // Losing the selection in the middle of the punch has to put the scale back to exactly one, or
    // the button would stay enlarged.
    Selection::Select(nullptr);
    Step();
    EXPECT_EQ(second->transform.LocalScale(), Vector3::One);

    auto name = Make<InputField>("name", {0, 300, 100, 100});
    // A field that is being typed in keeps the selection, although the same move selected the
    // first button above.
    name->Activate();
    Move({50, 50});
    EXPECT_TRUE(name->IsSelected()) << "the mouse may pass a button while a name is typed";
}

TEST_F(PointerEnterTest, ReturnMeansTheButtonThatKeysLedToNotTheOneUnderTheMouse) {
    auto panel = Make<PointerEnterSettable>("panel", {0, 0, 400, 200});
    auto first = Make<Button>("first", {0, 0, 100, 100}, &panel->object);
    auto second = Make<Button>("second", {200, 0, 100, 100}, &panel->object);
    panel->SetupPointerEnterVisual(false);
    Count(first->clicked), Count(second->clicked);
    Step();
    Move({50, 50});
    // The mouse has selected the button, yet Return does not click it and clears the selection
    // instead.
    Key("Return");
    EXPECT_EQ(Answers(), 0);
    EXPECT_EQ(Selection::Current(), nullptr) << "so that the key is free for others";
    Click({50, 50});
    Key("Return");
    // The one answer is the click's own; the Return that follows adds nothing, since the mouse led
    // there too.
    EXPECT_EQ(Answers(), 1);
    Move({250, 50});
    Key("Pad A");
    EXPECT_EQ(Answers(), 1) << "a pad has no other key for it";
    // Left moves the selection from the second button to the first, and now that a key has chosen
    // it, Return clicks.
    Key("Left");
    Key("Return");
    EXPECT_EQ(Answers(), 1);
}

TEST_F(PointerEnterTest, AToggleGrowsWhileTheGameStandsStill) {
    auto toggle = Make<Toggle>("toggle", {0, 0, 100, 100});
    toggle->object.AddComponent<OnSelectViewHandler>();
    Step();
    // With the scale at 0 game time does not advance, so the growth has to run on unscaled time.
    Time::SetScale(0);
    Selection::Select(&toggle->object);
    Run(0.1f);
    EXPECT_NEAR(toggle->transform.LocalScale().x, 1.1f, 0.02f);
    // The scale is restored at once on switching off, with no step in between; otherwise the
    // toggle would come back enlarged.
    toggle->object.SetActive(false);
    EXPECT_EQ(toggle->transform.LocalScale(), Vector3::One);

    toggle->object.SetActive(true);
    Move({50, 50});
    EXPECT_TRUE(toggle->IsSelected());
    Key("Return");
    EXPECT_FALSE(toggle->IsOn()) << "the mouse only rests on it";
    // The mouse leaves first, so that the next move is a fresh entry onto a control that no longer
    // takes input.
    Move({500, 500});
    toggle->interactable = false;
    Move({50, 50});
    EXPECT_FALSE(toggle->IsSelected()) << "a slider that only shows progress is none to be pointed at";
}

TEST_F(PointerEnterTest, WhateverKeysMoveToShowsIt) {
    for (std::string name : {"Kit/Button", "Kit/IconButton", "Kit/Slider", "Kit/Toggle", "Settings/Choice",
                             "Sketchbook/GuideButton", "Loadout/FilterItem"}) {
        // The copies stay on the canvas while the loop goes on; selecting the next one directly
        // keeps the result independent of where they lie.
        auto shared = Resources::Load<Template>("Interface/" + name)->Instantiate(&canvas->object);
        auto control = shared->GetComponentInChildren<Control>();
        Step();
        Selection::Select(&control->object, true);
        Run(0.2f);
        EXPECT_EQ(control->graphic->Tint(), TovanConsts::HighlightedColor) << name;
    }
}

struct Page : ValidatedBehaviour {
    // Static, because validation already runs inside AddComponent, before a test could fill in
    // members of the new page.
    static inline Ref<SceneObject> title, icon;
    bool ValidateComponents(bool valid) override {
        // The &= evaluates both checks even when the first fails, so that one missing part does
        // not hide the other.
        valid &= IsSet(title, "title");
        valid &= IsSet(icon, "icon");
        return ValidatedBehaviour::ValidateComponents(valid);
    }
};

TEST_F(PointerEnterTest, APanelThatLacksSomethingSwitchesItselfOff) {
    Page::title = SceneObject::Create();
    EXPECT_FALSE(SceneObject::Create()->AddComponent<Page>()->object.IsActive());
    Page::icon = SceneObject::Create();
    EXPECT_TRUE(SceneObject::Create()->AddComponent<Page>()->object.IsActive());
}
