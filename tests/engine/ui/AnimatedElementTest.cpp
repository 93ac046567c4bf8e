/*
 * Shows and hides a panel through its animation and compares the event log, visibility, alpha,
 * place and scale with what is expected. The fixture writes the four show and hide events into one
 * string, which Heard empties, so an expectation covers what happened since the last reading. Step
 * and Run let frames and time pass, and calls that act at once are checked without them. Later
 * tests put the element on a button or steer it by the pointer, where animation and input meet.
 */
#include "engine/ui/AnimatedElement.h"

#include "engine/ui/Button.h"
#include "tests/support/Screen.h"

struct AnimatedElementTest : Screen {
    Ref<AnimatedElement> panel = Make<AnimatedElement>("panel", {0, 0, 200, 200});
    std::string heard;

    void SetUp() override {
        auto hear = [this](Event<>& event, const char* name) {
            event.AddListener({}, [this, name](auto&) { heard += std::string(name) + " "; });
        };
        hear(panel->showStarted, "showing");
        hear(panel->showFinished, "shown");
        hear(panel->hideStarted, "hiding");
        hear(panel->hideFinished, "hidden");
        Step();
    }
    // Returns the log and clears it in one go, so events from an earlier part of a test cannot
    // leak into the next expectation.
    std::string Heard() { return std::exchange(heard, ""); }
    // Asks what the pointer would hit at the middle of the panel, so a test needs a button or an
    // image there before this can be true.
    bool IsSeen() { return !Pointer::Under({100, 100}).empty(); }
};

TEST_F(AnimatedElementTest, ShowsAndHidesWhileTheGameStandsStill) {
    auto button = Make<Button>("button", {50, 50, 100, 100}, &panel->object);
    Step();
    int clicks = 0;
    button->clicked.AddListener({}, [&](auto&) { clicks++; });
    // With game time stopped, the animation can finish below only if it runs on real time.
    Time::SetScale(0);
    panel->hiding.move = {0, -50};
    panel->Hide();
    // Visibility changes with the call, while the animation has yet to run. Clicks by pointer and
    // by code are refused from the same moment.
    EXPECT_FALSE(panel->IsVisible());
    Click({100, 100});
    button->Click();
    EXPECT_EQ(clicks, 0);
    // The hiding must still reach its end after this, or the panel would stay half faded.
    Tween::CancelAll();
    Run(0.2f);
    EXPECT_EQ(Heard(), "hiding ");
    EXPECT_LT(panel->GetComponent<GraphicGroup>()->alpha, 0.5f);
    Run(0.2f);
    EXPECT_EQ(Heard(), "hidden ");
    EXPECT_FALSE(IsSeen());

    panel->Show();
    EXPECT_TRUE(panel->IsVisible());
    Run(0.4f);
    EXPECT_EQ(Heard(), "showing shown ");
    EXPECT_EQ(panel->GetComponent<GraphicGroup>()->alpha, 1);
    // The hide moved the panel by 50, so showing has to bring it back exactly to its resting
    // place.
    EXPECT_EQ(panel->transform.Position(), (Vector3{100, 100, 0}));
    Click({100, 100});
    EXPECT_EQ(clicks, 1);
}

TEST_F(AnimatedElementTest, AtOnceAndInNoTime) {
    panel->Hide(true);
    // Hiding at once has told only its start by now, whereas hiding over zero seconds, further
    // down, tells start and end before the call returns.
    EXPECT_EQ(Heard(), "hiding ");
    panel->Show(true);
    panel->Show(true);
    EXPECT_EQ(Heard(), "showing shown ");
    panel->hiding.seconds = 0;
    panel->Hide();
    EXPECT_EQ(Heard(), "hiding hidden ");
    panel->Show();
    // Completes the running show instead of starting another, so one start and one end are heard.
    panel->Show(true);
    EXPECT_EQ(Heard(), "showing shown ");
    panel->hiding.seconds = 1;
    panel->Hide();
    // Cuts the hide short. Its end is not told, and running 2 seconds, longer than the hide's 1,
    // shows that nothing of it is left over.
    panel->Show(true);
    EXPECT_EQ(Heard(), "hiding showing shown ");
    Run(2);
    EXPECT_TRUE(panel->IsVisible());
    EXPECT_EQ(Heard(), "");
}

TEST_F(AnimatedElementTest, ByNameAlsoWhileItSleeps) {
    panel->category = "Vork";
    panel->elementName = "Book";
    panel->object.SetActive(false);
    EXPECT_FALSE(panel->IsVisible());
    // The category matches but the name does not, so the panel stays as it is.
    AnimatedElement::Show("Vork", "Sketchbook");
    EXPECT_FALSE(panel->IsVisible());
    AnimatedElement::Show("Vork", "Book", true);
    EXPECT_TRUE(panel->IsVisible() && panel->object.IsActive());
    // From here on, hiding also switches the object off, and showing by name has just proved that
    // it can be woken again.
    panel->sleepsHidden = true;
    AnimatedElement::Hide("Vork", "Book", true);
    EXPECT_FALSE(panel->object.IsActiveSelf());
}

TEST_F(AnimatedElementTest, HidesByItselfAndTellsListenersThatLeave) {
    panel->Hide(true);
    Heard();
    panel->hidesAfter = 0.5f;
    Subscription once;
    int calls = 0;
    // The listener removes itself while the event is being raised. The second round of showing and
    // hiding must therefore leave the count at 1.
    once = panel->hideFinished.AddListener({}, [&](auto&) { calls++, once.Dispose(); });
    panel->Show(true);
    Run(0.4f);
    EXPECT_TRUE(panel->IsVisible());
    Run(0.5f);
    EXPECT_EQ(Heard(), "showing shown hiding hidden ");
    panel->Show(true);
    Run(1);
    EXPECT_EQ(calls, 1);
}

TEST_F(AnimatedElementTest, MayStartHidden) {
    panel->object.AddComponent<Image>();
    auto late = Make<AnimatedElement>("late", {0, 0, 10, 10});
    late->startsHidden = true;
    int events = 0;
    late->hideFinished.AddListener({}, [&](auto&) { events++; });
    EXPECT_FALSE(late->IsVisible());
    Step();
    EXPECT_FALSE(late->IsVisible());
    late->Show(true);
    EXPECT_TRUE(late->IsVisible());
    EXPECT_EQ(events, 0);

    // Made in the middle of a frame, it is not seen for a moment either.
    panel->object.SetActive(false);
    panel->startsHidden = true;
    auto copy = SceneObject::Instantiate(panel->object, &canvas->object);
    copy->SetActive(true);
    EXPECT_FALSE(IsSeen());
    // The flag still counts until the copy's first frame, so clearing it now lets the copy appear
    // in the next step.
    copy->GetComponent<AnimatedElement>()->startsHidden = false;
    Step();
    EXPECT_TRUE(IsSeen());
}

TEST_F(AnimatedElementTest, AButtonThatComesAndGoesUnderThePointerKeepsItsSize) {
    auto button = Make<Button>("button", {300, 0, 100, 100});
    button->enterPunch = std::make_shared<Punch>();
    auto element = button->object.AddComponent<AnimatedElement>();
    element->showing.scale = {0.5f, 0.5f, 1};
    Step();
    Move({350, 50});
    Run(0.1f);
    // The punch is still enlarging the button when the hide begins. Both change the same scale, so
    // the enlarged size must not be taken for the resting one.
    element->Hide();
    Run(1);
    EXPECT_EQ(button->transform.LocalScale(), Vector3::One);
    element->Show();
    Run(1);
    EXPECT_EQ(button->transform.LocalScale(), Vector3::One);
}

// As the pencils and the tick do after a stroke.
TEST_F(AnimatedElementTest, AQuickTapHitsAButtonThatIsStillComingBack) {
    auto button = Make<Button>("button", {50, 50, 100, 100}, &panel->object);
    int clicks = 0;
    button->clicked.AddListener({}, [&](auto&) { clicks++; });
    panel->showing.move = panel->hiding.move = {0, -200};
    // Drawing means a pointer held down away from the interface. The panel leaves when that begins
    // and returns when it ends.
    auto draws = [] { return Input::PointerDown() && !Pointer::IsOverInterface(); };
    Subscription leaves =
        Watch(draws).Subscribe([this](bool drawing) { drawing ? panel->Hide() : panel->Show(); });
    auto feed = [](Input::Happening::Kind kind, Vector2 at) { Input::Feed({.kind = kind, .position = at}); };
    Vector2 drawn{600, 300}, tapped{100, 100};
    // With 0, the release and the whole tap arrive with no frame between them; with 1, the panel
    // has had a single frame to start back from 200 units away. The tap must hit in both cases.
    for (int framesBetween : {0, 1}) {
        Press(drawn);
        Run(1);
        feed(Input::Happening::TouchUp, drawn);
        Step(framesBetween);
        feed(Input::Happening::TouchDown, tapped);
        feed(Input::Happening::TouchUp, tapped);
        Run(1);
        EXPECT_EQ(std::exchange(clicks, 0), 1) << framesBetween;
    }
}
