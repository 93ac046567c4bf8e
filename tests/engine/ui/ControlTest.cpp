/*
 * Drives buttons, toggles, sliders, dropdowns, input fields, scroll views and texts through
 * pointer, keys and code, and compares the events they raise. Hear appends an event's name, and
 * its value where it has a text form, to one log that Heard returns and empties. The order and
 * number of entries therefore matter as much as their content: setting an unchanged value or
 * setting one silently must leave no trace. Input fed directly, without frames in between, stands
 * for a slow frame in which much arrives together.
 */
#include "engine/ui/Button.h"
#include "engine/ui/Dropdown.h"
#include "engine/ui/InputField.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Slider.h"
#include "engine/ui/Text.h"
#include "engine/ui/Toggle.h"
#include "tests/support/Screen.h"

struct ControlTest : Screen {
    std::string heard;
    // Everything that an event says from now on.
    template <class T>
    void Hear(Event<T>& event, const std::string& name) {
        // The name is captured by value because callers may pass a temporary string, and the
        // listener outlives the call.
        event.AddListener({}, [this, name](const T& value) {
            heard += name;
            // Decided at compile time: an event whose value has no text form adds just its name.
            // An empty text still leaves the colon, as in \"selected: \".
            if constexpr (requires { ToText(value); }) heard += ":" + ToText(value);
            heard += " ";
        });
    }
    std::string Heard() { return std::exchange(heard, ""); }
};

TEST_F(ControlTest, AButtonAnswersPlayersAndCodeAlike) {
    auto button = Make<Button>("button", {0, 0, 100, 100});
    auto other = Make<Toggle>("other", {200, 0, 100, 100});
    button->SetLabel("Play");
    // This binding calls SetOn by name on the toggle with true, unlike the listener below, which
    // is added in code.
    button->clicked.bindings.push_back({other, "SetOn", true, true});
    Hear(button->clicked, "click");
    Step();
    Click({50, 50});
    button->Click();
    EXPECT_EQ(Heard(), "click click ");
    // This takes the listener of the log away too, which is why Hear is called again further down.
    button->clicked.RemoveListeners();
    EXPECT_TRUE(other->IsOn());
    other->SetOn(false);
    button->Click();
    EXPECT_TRUE(other->IsOn());  // content's own listeners stay
    EXPECT_EQ(Heard(), "");

    Hear(button->clicked, "click");
    auto group = canvas->object.AddComponent<GraphicGroup>();
    // Tries both ways of clicking, so no state may block the pointer and still let code through.
    auto refuses = [&](const char* why) {
        Click({50, 50});
        button->Click();
        EXPECT_EQ(Heard(), "") << why;
    };
    button->interactable = false;
    refuses("not interactable");
    button->interactable = true;
    button->SetEnabled(false);
    refuses("disabled");
    button->SetEnabled(true);
    // The group sits on the canvas, above the button, and its setting reaches down to it.
    group->interactable = false;
    refuses("its group is off");
    group->interactable = true;
    Click({50, 50});
    EXPECT_EQ(Heard(), "click ");
}

TEST_F(ControlTest, ColoursShowTheState) {
    auto button = Make<Button>("button", {0, 0, 100, 100});
    button->colors = {Color::White, Color::Yellow, Color::Red, Color::Blue, Color::Gray, 0.1f};
    Step();
    // Waits 0.2 seconds, twice the fade of 0.1, so the colour read has settled.
    auto shown = [&] { return Run(0.2f), button->graphic->Tint(); };
    EXPECT_EQ(shown(), Color::White);
    // Fades have to go on while the game's time stands still.
    Time::SetScale(0);
    Move({50, 50});
    EXPECT_EQ(shown(), Color::Yellow);
    Press({50, 50});
    // Less than half of the fade, so green is still on its way from yellow down to red's 0.
    Run(0.04f);
    Color between = button->graphic->Tint();
    EXPECT_TRUE(between.g > 0.1f && between.g < 0.9f);
    EXPECT_EQ(shown(), Color::Red);
    Release({50, 50});
    // The pointer is still over the button, yet being selected outranks being pointed at.
    EXPECT_EQ(shown(), Color::Blue);
    Selection::Select(nullptr);
    Move({500, 500});
    EXPECT_EQ(shown(), Color::White);
    button->interactable = false;
    EXPECT_EQ(shown(), Color::Gray);
}

TEST_F(ControlTest, ButtonsPunchWhenThePointerEnters) {
    auto button = Make<Button>("button", {0, 0, 100, 100});
    button->enterPunch = std::make_shared<Punch>();
    Hear(button->entered, "entered");
    Step();
    Time::SetScale(0);
    Move({50, 50});
    // The punch must survive this: it still grows afterwards and then returns to exactly its old
    // size.
    Tween::CancelAll();
    Run(0.14f);
    EXPECT_GT(button->transform.LocalScale().x, 1.05f);
    Run(0.3f);
    EXPECT_EQ(button->transform.LocalScale(), Vector3::One);
    EXPECT_EQ(Heard(), "entered ");
}

TEST_F(ControlTest, AToggleTellsOnAndOffApart) {
    auto toggle = Make<Toggle>("toggle", {0, 0, 100, 100});
    Hear(toggle->turnedOn, "on");
    Hear(toggle->turnedOff, "off");
    Hear(toggle->changed, "changed");
    Step();
    Click({20, 50});
    toggle->SetOn(true);
    // Tells nothing but still updates the mark. The next SetOn(true) is then a real change and is
    // heard.
    toggle->SetOnSilently(false);
    EXPECT_FALSE(toggle->mark->IsEnabled());
    toggle->SetOn(true);
    toggle->Flip();
    EXPECT_EQ(Heard(), "on changed:True on changed:True off changed:False ");
}

TEST_F(ControlTest, ASliderFollowsThePointerAndTellsChanges) {
    auto slider = Make<Slider>("slider", {0, 0, 252, 100});  // 200 between the ends of the knob's way
    Hear(slider->changed, "changed");
    Hear(slider->released, "released");
    Step();
    slider->SetValue(0.5f);
    slider->SetValue(0.5f);
    slider->SetValueSilently(0.25f);
    // Clamped to the upper end, 1. The repeated 0.5 and the silent 0.25 before it add nothing to
    // the log.
    slider->SetValue(7);
    EXPECT_EQ(Heard(), "changed:0.5 changed:1 ");
    slider->SetRange(0, 10);
    slider->wholeNumbers = true;
    EXPECT_EQ(Heard(), "");
    // The knob's way begins at (252 - 200) / 2 = 26, so this press means 0. Two units further is
    // 0.1, which rounds to 0 again and is not told.
    Press({26, 50});
    Move({28, 50});
    // (88 - 26) / 200 * 10 = 3.1, rounded to 3.
    Move({88, 50});
    // Far outside the slider, the drag still holds and the value stops at 10.
    Move({500, 400});
    Release({500, 400});
    EXPECT_EQ(Heard(), "changed:0 changed:3 changed:10 released:10 ");
    slider->Select();
    Key("Left");
    EXPECT_EQ(Heard(), "changed:9 ");
}

TEST_F(ControlTest, ADropdownOffersItsOptions) {
    auto dropdown = Make<Dropdown>("dropdown", {0, 600, 300, 80});
    Hear(dropdown->changed, "changed");
    dropdown->SetOptions({"Ink", "Paper", "Water"});
    Step();
    EXPECT_EQ(dropdown->caption->text.Get(), "Ink");
    dropdown->SetValue(2);
    dropdown->SetValue(2);
    // An index of -1 stands for no choice and leaves the caption empty.
    dropdown->SetValueSilently(-1);
    EXPECT_EQ(dropdown->caption->text.Get(), "");
    dropdown->SetValue(0);
    EXPECT_EQ(Heard(), "changed:2 changed:0 ");

    Click({150, 640});
    EXPECT_TRUE(dropdown->IsOpen());
    Step();
    // Below the box come a gap of 14 and one line of 60, and 30 more reaches the middle of the
    // second line, so index 1 is chosen.
    Click({150, 600 - 14 - 60 - 30});  // the second line below it
    EXPECT_FALSE(dropdown->IsOpen());
    EXPECT_EQ(Heard(), "changed:1 ");
    dropdown->Select();
    dropdown->Open();
    Step();
    Key("Down");
    auto first = Selection::Current();
    EXPECT_EQ(first->name, "Ink");
    Key("Right");
    EXPECT_EQ(Selection::Current(), first) << "beside the list there is nothing to see";
    // A click elsewhere closes the list without choosing, so nothing is told.
    Click({900, 100});
    EXPECT_FALSE(dropdown->IsOpen());
    EXPECT_EQ(Heard(), "");

    // The chosen index 1 does not exist among the new options, and the caption goes to the one
    // that is left.
    dropdown->SetOptions({"Fire"});
    EXPECT_EQ(dropdown->caption->text.Get(), "Fire");
}

TEST_F(ControlTest, AnInputFieldTakesOneLine) {
    auto field = Make<InputField>("field", {0, 0, 300, 80});
    Hear(field->changed, "changed");
    Hear(field->ended, "ended");
    Hear(field->selected, "selected");
    field->limit = 5;
    Step();
    // Nobody has activated the field yet, so these letters must go nowhere.
    Write("lost");
    Click({50, 40});
    // The line break is dropped and the rest makes five letters in six bytes. The limit counts
    // letters, so all of them fit, and the x after them is refused without an event.
    Write("\xC3\xA4pf\nel");
    Write("x");
    EXPECT_EQ(Heard(), "selected: changed:\xC3\xA4pfel ");
    Key("Backspace");
    // Moves the caret before the last letter, so the E goes in there and not at the end.
    Key("Left");
    Write("E");
    Key("Return");
    Write("lost");
    EXPECT_EQ(Heard(), "changed:\xC3\xA4pfe changed:\xC3\xA4pfEe ended:\xC3\xA4pfEe ");

    // All of this arrives in one slow frame.
    using Input::Happening;
    field->Activate();
    for (std::string key :
         {"Backspace", "Backspace", "Backspace", "Backspace", "Z", "o", "p", "Backspace", "e", "Left", "y"}) {
        Input::Feed({Happening::KeyDown, 0, {}, key});
        // A letter arrives as a key and as text, whereas named keys such as Left bring no text.
        if (key.size() == 1) Input::Feed({Happening::Text, 0, {}, key});
        Input::Feed({Happening::KeyUp, 0, {}, key});
    }
    Step(30);
    // Four backspaces leave the first letter, then Z, o and p follow, p is deleted, e is added,
    // and y goes in before it. Another order would give another word.
    EXPECT_EQ(field->Value(), "\xC3\xA4Zoye");
    field->Deactivate();
    Heard();

    field->SetValue("Ink");
    field->SetValue("Ink");
    field->SetValueSilently("Paper");
    EXPECT_EQ(Heard(), "changed:Ink ");
    field->Activate();
    EXPECT_TRUE(field->IsEditing());
    // Clicking outside ends the editing just as Return does, with the silently set value.
    Click({700, 700});
    EXPECT_EQ(Heard(), "selected:Paper ended:Paper ");

    field->kind = InputKind::Masked;
    field->SetValue("key");
    EXPECT_EQ(field->shownText->text.Get(), "•••");
    field->kind = InputKind::Email;
    // Zero lifts the limit of 5, or the seven letters expected below would not fit.
    field->limit = 0;
    field->SetValue("a b@c@d.e");
    // The space and the second @ are dropped, while the first @ stays.
    EXPECT_EQ(field->Value(), "ab@cd.e");
}

TEST_F(ControlTest, AFieldThatIsCheckedWhileTypingKeepsItsCaret) {
    auto field = Make<InputField>("field", {0, 0, 300, 80});
    field->changed.AddListener(field, [field](std::string text) {
        std::erase(text, '!');
        // Setting the value raises the event again from within itself. That ends after one round,
        // because the text without the mark no longer changes.
        field->SetValue(text);
    });
    field->SetValue("wood");
    field->Activate();
    Key("Home");
    // The mark is removed in the middle of typing, and the k must still land after \"In\" and not
    // at the end of \"wood\".
    for (const char* letter : {"I", "n", "!", "k"}) Write(letter);
    EXPECT_EQ(field->Value(), "Inkwood");
}

TEST_F(ControlTest, TabLeadsFromFieldToField) {
    auto name = Make<InputField>("name", {0, 200, 300, 80}), key = Make<InputField>("key", {0, 0, 300, 80});
    Step();
    name->Activate();
    using Input::Happening;
    Input::Feed({Happening::Text, 0, {}, "Mia"});  // all in one slow frame
    Input::Feed({Happening::KeyDown, 0, {}, "Tab"});
    Input::Feed({Happening::KeyUp, 0, {}, "Tab"});
    Input::Feed({Happening::Text, 0, {}, "secret"});
    // The text after Tab has to reach the second field, so the waiting input must be handled in
    // its order across the change of focus.
    Step(5);
    EXPECT_EQ(name->Value(), "Mia");
    EXPECT_EQ(key->Value(), "secret");
    // Shift is not released before Tab, which turns the direction around.
    Input::Feed({Happening::KeyDown, 0, {}, "Left Shift"});
    Key("Tab");
    EXPECT_TRUE(name->IsEditing());
}

TEST_F(ControlTest, AFieldThatAsksAgainTakesEveryLetterOnce) {
    auto field = Make<InputField>("field", {0, 0, 300, 80});
    // Return ends the editing, and this starts it again at once, while the frame's input may still
    // be at hand. The text must not be entered a second time.
    field->ended.AddListener(field, [field](auto&) { field->Activate(); });
    Step();
    Click({50, 40});
    Input::Feed({Input::Happening::Text, 0, {}, "Ink"});
    Key("Return");
    EXPECT_EQ(field->Value(), "Ink");
    EXPECT_TRUE(field->IsEditing());
}

TEST_F(ControlTest, AScrollViewMovesItsContent) {
    auto view = Make<ScrollView>("view", {0, 0, 300, 228});  // 200 without its margins
    std::vector<Ref<Button>> items;
    for (int i = 0; i < 8; i++) {
        items.push_back(SceneObject::Create("item", &view->Content().object)->AddComponent<Button>());
        items.back()->object.GetComponent<Rectangle>()->SetSize({100, 90});
        Hear(items.back()->clicked, "click" + ToText(i));
    }
    Hear(view->dragEnded, "ended");
    int changes = 0;
    view->changed.AddListener({}, [&](auto&) { changes++; });
    Step();
    EXPECT_EQ(view->Position(), (Vector2{0, 1}));
    // Eight items of 90 with seven gaps of 10 make 790, of which 200 are visible. The content fits
    // across, so that share is 1.
    EXPECT_EQ(view->HandleShare(), (Vector2{1, 200 / 790.0f}));
    EXPECT_EQ(changes, 0);

    Press({100, 50});
    Move({100, 100});
    Move({100, 168});
    Step();
    Release({100, 168});
    // Dragging up by 168 - 50 = 118 uses that much of the 790 - 200 = 590 there is to scroll, and
    // 1 is the top.
    EXPECT_EQ(view->Position(), (Vector2{0, 1 - 118 / 590.0f}));
    EXPECT_EQ(heard.substr(0, 5), "ended");  // and no click
    EXPECT_GT(changes, 0);

    view->SetPosition({0, 0});
    Heard();
    Click({100, 20});  // the last one, cut at the edge of the window
    Click({100, 5});   // below the window
    EXPECT_EQ(Heard(), "click7 ");
    items[7]->object.DestroyNow();
    items[6]->object.DestroyNow();
    Step();
    // Six items leave 590, and the view must stay at the bottom although its content became
    // shorter.
    EXPECT_EQ(view->Position(), (Vector2{0, 0}));

    Input::Feed({.kind = Input::Happening::Wheel, .amount = 1});
    Step();
    // One notch of the wheel moves 60, out of the 590 - 200 = 390 that can now be scrolled.
    EXPECT_EQ(view->Position(), (Vector2{0, 60 / 390.0f}));
    view->SetPosition({0, 0});

    view->SetEnabled(false);
    Press({100, 50});
    Move({100, 10});
    Release({100, 10});
    EXPECT_EQ(view->Position(), (Vector2{0, 0}));
}

TEST_F(ControlTest, TextsMeasureAndFindTheirLinks) {
    auto text = Make<Text>("text", {0, 0, 300, 200});
    text->text = "read <link=rules>the rules</link> first";
    text->alignment = TextAlignment::Left;
    text->verticalAlignment = VerticalAlignment::Top;
    float line = text->RenderedHeight();
    // The caret's place is given in the text's own space, while LinkAt is asked with points of the
    // world.
    Vector2 link = text->transform.PointToWorld(text->Caret(7)).XY();
    EXPECT_EQ(text->LinkAt(link + Vector2{3, line / 2}), "rules");
    // The first letter of the top line lies before the link, so no link is found there.
    EXPECT_EQ(text->LinkAt({3, 200 - line / 2}), std::nullopt);
    // Too narrow for the whole sentence, so it wraps into further lines.
    text->Area().SetSize({90, 200});
    EXPECT_GT(text->RenderedHeight(), 1.5f * line);
    text->ownsHeight = true;
    EXPECT_EQ(text->Area().Height(), text->RenderedHeight());
}

// Whatever the order of the members in the file is.
TEST_F(ControlTest, ContentSetsValuesWithoutTelling) {
    auto teller = Make<Toggle>("teller", {0, 0, 100, 100});
    auto read = [&](auto& control, const char* text) {
        // Bound before reading, so a change told while the content is read would flip the toggle.
        control.changed.bindings.push_back({teller, "Flip", {}, false});
        Reading reading;
        // The control's type comes with a reference, which has to be stripped before its type
        // description can be looked up.
        TypeInfo::Of<std::decay_t<decltype(control)>>().Read(&control, *Json::Parse(text), reading);
    };
    auto slider = Make<Slider>("slider", {0, 0, 252, 100});
    auto dropdown = Make<Dropdown>("dropdown", {0, 600, 300, 80});
    // The value comes before its range. Clamped to the range of 0 to 1 that the slider starts
    // with, 7 would be lost before the new limits are known.
    read(*slider, R"({"value": 7, "minimum": 5, "maximum": 10})");
    // Here too the choice comes before the options it points into, and must be kept until they are
    // there.
    read(*dropdown, R"({"value": 1, "options": ["Ink", "Paper"]})");
    Step();
    EXPECT_EQ(slider->Value(), 7);
    EXPECT_EQ(dropdown->Value(), 1);
    EXPECT_EQ(dropdown->caption->text.Get(), "Paper");
    EXPECT_FALSE(teller->IsOn());
}
