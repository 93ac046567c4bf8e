/*
 * Plays short scripts against the buttons and sliders of a test screen and compares the outcome as
 * text. An empty string means that a script ran to its end; otherwise the string is the message of
 * the Error that stopped it. Play numbers the script's lines, runs them in a new Walkthrough and
 * finishes it, while the controls and the click count belong to the fixture and keep their state
 * from one script to the next within a test.
 */
#include "engine/walkthrough/Walkthrough.h"

#include "engine/data/Files.h"
#include "engine/render/Window.h"
#include "engine/ui/Button.h"
#include "engine/ui/Slider.h"
#include "tests/support/Screen.h"

// Two buttons: "Open" brings "Second" after a second, and "Second" does what the test says.
struct WalkthroughTest : Screen {
    Ref<Button> open = Make<Button>("Open", {100, 100, 200, 80});
    Ref<Button> second = Make<Button>("Second", {500, 100, 200, 80});
    int clicks = 0;

    WalkthroughTest() {
        Window::Open({"test"});
        second->object.SetActive(false);
        // The label differs from the object's name, so a script can look for this button by
        // either.
        second->SetLabel("Go on");
        second->clicked.AddListener({}, [this](Nothing) { clicks++; });
        open->clicked.AddListener(
            {}, [this](Nothing) { After(1).Subscribe([this](int) { second->object.SetActive(true); }); });
    }

    // Why it failed.
    static std::string Play(const std::string& text) {
        std::vector<ScriptLine> lines;
        for (auto& line : Split(text, '\n')) lines.emplace_back(line, "line " + ToText(lines.size() + 1));
        try {
            Walkthrough walkthrough({Files::Folder()});
            walkthrough.Play(lines);
            // Finish stands inside the try, so an Error that comes up only at the end is returned
            // like that of a step.
            walkthrough.Finish();
            return "";
        } catch (const Error& error) {
            return error.what();
        }
    }
};

TEST_F(WalkthroughTest, WaitsForAControlAndFindsItByItsWords) {
    EXPECT_EQ(Play("expect Second is gone\nclick Open  # and wait\nclick \"Go on\"\npicture both buttons"),
              "");
    EXPECT_EQ(clicks, 1);
    EXPECT_TRUE(Files::Exists("both buttons.png"));
}

TEST_F(WalkthroughTest, ReachesNothingThatAFingerCannot) {
    second->object.SetActive(true);
    Make<Image>("Cover", {450, 50, 300, 200});
    EXPECT_THAT(Play("wait 1\nclick Second"),
                testing::HasSubstr("line 2: click Second: it is hidden, covered"));
    EXPECT_EQ(clicks, 0);
    EXPECT_TRUE(Files::Exists("failed.png"));
}

TEST_F(WalkthroughTest, FailsForWhatIsNotSoOrNotUnderstood) {
    const std::pair<const char*, const char*> CASES[] = {
        {"until Second shows within 2", "there is no Second"},
        {"expect Open is gone", "it is so"},
        {"expect Open.interactable is false", "it is true"},
        {"expect Open.colour is red", "has no colour"},
        {"expect error never", "never logged"},
        {"dismiss Open", "does not go away"},
        {"jump", "no such step"},
        {"click Open twice", "means nothing"},
        {"repeat wait 1 until text Nowhere within 3", "no text says so"},
    };
    for (auto [script, failure] : CASES) EXPECT_THAT(Play(script), testing::HasSubstr(failure)) << script;
}

TEST_F(WalkthroughTest, ComparesNumbersHoweverTheyAreWritten) {
    auto volume = Make<Slider>("Volume", {100, 400, 200, 80});
    volume->SetRange(0, 10);
    volume->SetValue(4);
    // "4.0" would fail if texts were compared, and "not 40" would fail if a common beginning were
    // enough.
    EXPECT_EQ(Play("expect Volume.value is 4\nexpect Volume.value is 4.0\nexpect Volume.value is not 40"),
              "");
    EXPECT_THAT(Play("expect Volume.value is not 4"), testing::HasSubstr("it is 4.0"));
    // As a float this is about 0.1000000015, so comparing it exactly with the script's 0.1 would
    // fail.
    volume->SetValue(0.1f);
    EXPECT_EQ(Play("expect Volume.value is 0.1"), "");
}

TEST_F(WalkthroughTest, FailsOnALoggedErrorUnlessItIsExpected) {
    open->clicked.AddListener({}, [](Nothing) { throw Error("out of ink"); });
    EXPECT_THAT(Play("click Open"), testing::HasSubstr("out of ink"));
    // A missing control is forgiven after "try", so the script gets to its second line; the logged
    // error is not forgiven.
    EXPECT_THAT(Play("try click Nothing\ntry click Open"), testing::HasSubstr("out of ink"));
    EXPECT_EQ(Play("expect error out of ink\nclick Open"), "");
}

TEST_F(WalkthroughTest, FumblesAtEveryControlButThoseThatAreSpared) {
    EXPECT_EQ(Play("fumble 20 sparing Second Return"), "");
    // Second appears only through a click on Open, so this shows that the fumbling did press
    // something.
    EXPECT_TRUE(second->object.IsActive());
    EXPECT_EQ(clicks, 0);
    EXPECT_EQ(Play("fumble 20"), "");
    EXPECT_GT(clicks, 0);
    second->clicked.AddListener({}, [](Nothing) { throw Error("out of ink"); });
    EXPECT_THAT(Play("fumble 20"), testing::HasSubstr("out of ink"));
}
