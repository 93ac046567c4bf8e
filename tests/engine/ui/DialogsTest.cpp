/*
 * Builds dialogs from requests, lets frames pass and checks which callbacks ran, in which order
 * and what is left open. Button actions, hide actions and the guest component append words to one
 * static string; reading it through Heard() empties it, so an expectation covers just what
 * happened since the last reading. Hiding mostly takes time: a dialog is first marked as hiding,
 * and after about half a second its hide action runs and the reference to it turns false.
 * Hide(true) and HideAll(true) skip that wait, which is why no frames pass between them and the
 * checks on their words.
 */
#include "engine/ui/Dialogs.h"

#include "engine/ui/AnimatedElement.h"
#include "engine/ui/Button.h"
#include "engine/ui/Text.h"
#include "tests/support/Complaints.h"
#include "tests/support/Screen.h"

static std::string heard;
// Returns the words and empties the string in one go, so a second call right after gives "".
static std::string Heard() { return std::exchange(heard, ""); }

// Lies on a dialog.
struct GuestOnDialog : Component, DialogListener {
    int written = 0;
    // Says "lost" if the guest is created before a Dialog stands on its object or above it, so the
    // order of assembly shows in the log.
    void OnCreate() override { heard += object.GetComponentInParent<Dialog>() ? "created " : "lost "; }
    void OnShowNotification(Dialog&) override { heard += "told "; }
    // Written out as a number, so the log shows which value the field had when OnStart ran.
    void OnStart() override { heard += "started with " + ToText(written) + " "; }
};
REFLECT(GuestOnDialog) { FIELD(written); }

struct DialogsTest : Screen {
    // The string outlives a single test, so words left by the one before are thrown away.
    void SetUp() override { Heard(); }
    static std::function<void()> Say(std::string what) {
        // Captures the text by value, since the function is called long after the argument is
        // gone.
        return [what] { heard += what + " "; };
    }
    static DialogRequest Queued(std::string name) {
        DialogRequest request;
        request.title = name;
        request.hideAction = Say(name + " gone");
        request.queued = true;
        return request;
    }
};

TEST_F(DialogsTest, SaysWhatWasAskedFor) {
    DialogRequest request;
    request.title = "Careful";
    request.message = "The ink is wet.";
    // The third button has an empty action, which must not hinder the dialog from being built.
    request.buttons = {{"Yes", "Go on", Say("yes")}, {"No", "Wait", Say("no")}, {"Later", "Later", {}}};
    request.hideAction = Say("gone");
    request.record = 7;
    auto dialog = Dialogs::Show(request);
    EXPECT_TRUE(Dialogs::AnyOpen());
    EXPECT_EQ(dialog->title->text.Get(), "Careful");
    EXPECT_EQ(dialog->message->text.Get(), "The ink is wet.");
    EXPECT_EQ(dialog->buttons[2]->Label(), "Later");
    EXPECT_EQ(*dialog->Record<int>(), 7);
    Run(0.5f);
    // Clicks by screen position, so the button must really lie under the pointer there. The direct
    // Click() that follows adds no second "no ".
    Click(dialog->buttons[1]->transform.Position().XY());
    dialog->buttons[1]->Click();  // dead already
    EXPECT_EQ(Heard(), "no ");
    // The click only starts the hiding: the dialog still exists, and "gone" is not heard until the
    // next half second has run.
    EXPECT_TRUE(dialog && dialog->IsHiding());
    Run(0.5f);
    EXPECT_EQ(Heard(), "gone ");
    EXPECT_FALSE(dialog);
    EXPECT_FALSE(Dialogs::AnyOpen());
}

TEST_F(DialogsTest, ATemplateMayLackEverything) {
    auto original = SceneObject::Create("plain");
    // The original stays inactive and its own guest stays silent; with no Dialog above it, that
    // one could only say "lost".
    original->SetActive(false);
    original->AddComponent<GuestOnDialog>();
    DialogRequest request;
    request.original = original;
    request.title = "nobody shows it";
    request.buttons = {{"OK", "OK", {}}};
    request.hideAction = Say("gone");
    auto dialog = Dialogs::Show(request);
    // The template has no Dialog of its own, yet the guest in the copy finds one in OnCreate and
    // is told of the showing before Show returns.
    EXPECT_EQ(Heard(), "created told ");
    // OnStart waits for the next frame, so a caller can still fill in fields after Show; the 3 set
    // here is what it reads.
    dialog->object.GetComponent<GuestOnDialog>()->written = 3;
    Step();
    EXPECT_EQ(Heard(), "started with 3 ");

    auto other = SceneObject::Create("Help", &dialog->object)->AddComponent<Button>();
    other->clicked.AddListener({}, [](auto&) { heard += "help "; });
    other->Click();
    EXPECT_EQ(Heard(), "help ");
    EXPECT_FALSE(dialog->IsHiding());  // only its ordered buttons hide it

    // An inactive dialog still counts as open. Hide then finishes within the call, as "gone" is
    // heard without a frame in between.
    dialog->object.SetActive(false);
    EXPECT_TRUE(Dialogs::AnyOpen());
    dialog->Hide();
    EXPECT_EQ(Heard(), "gone ");
}

TEST_F(DialogsTest, TheQueueShowsOneAfterTheOther) {
    // The second one exists from the start and merely waits, so its title can be changed before it
    // is seen.
    auto first = Dialogs::Show(Queued("first")), second = Dialogs::Show(Queued("second"));
    // A default request is not queued, so it shows at once beside the first.
    auto beside = Dialogs::Show({});
    EXPECT_FALSE(first->IsWaiting());
    EXPECT_TRUE(second && second->IsWaiting());
    EXPECT_FALSE(beside->IsWaiting());
    second->title->text = "changed";
    first->Hide();
    // Hide only begins the hiding; the place in the queue is free when the first has finished.
    EXPECT_TRUE(second->IsWaiting());
    Run(0.5f);
    EXPECT_FALSE(second->IsWaiting());
    EXPECT_EQ(second->title->text.Get(), "changed");
    Run(0.5f);

    // Destroyed without Hide, it must still give up its place, or the third would wait for good.
    second->object.Destroy();
    auto third = Dialogs::Show(Queued("third"));
    Step(2);
    EXPECT_FALSE(third->IsWaiting());
    Dialogs::Show(Queued("fourth"));
    Heard();
    Dialogs::HideAll(true);
    // The later one goes first, and the waiting one gets its hide action too.
    EXPECT_EQ(Heard(), "fourth gone third gone ");
    EXPECT_FALSE(Dialogs::AnyOpen());
}

TEST_F(DialogsTest, AHideActionMayDoAnything) {
    auto opener = SceneObject::Create("opener");
    DialogRequest request = Queued("first");
    // Runs while the first dialog is being hidden. It still holds the queue, so "next" waits; the
    // loop then hides "next" at once and calls Hide on the first again, which must not start this
    // action a second time. "last" is shown after the loop and has to outlive the scene change.
    request.hideAction = [] {
        heard += "action ";
        auto next = Dialogs::Show(Queued("next"));
        heard += next->IsWaiting() ? "waits " : "shows ";
        for (auto& dialog : Dialogs::All()) dialog->Hide(true);
        Dialogs::Show(Queued("last"));
        Scenes::Load("elsewhere");
    };
    Scenes::Define("elsewhere", [] {});
    auto dialog = Dialogs::Show(request);
    opener->DestroyNow();
    dialog->Hide(true);
    dialog->Hide(true);
    EXPECT_EQ(Heard(), "action waits next gone ");
    Step(3);
    EXPECT_FALSE(dialog);
    // Asserted and not just expected, because the next line reads element 0.
    ASSERT_EQ(Dialogs::All().size(), 1u);
    EXPECT_FALSE(Dialogs::All()[0]->IsWaiting());
}

TEST_F(DialogsTest, GoesAfterItsLifetimeOrWithTheBackKey) {
    DialogRequest request;
    request.lifetime = 0.5f;
    auto brief = Dialogs::Show(request);
    auto lasting = Dialogs::Show({});
    // With time stopped the lifetime must run on all the same: 0.4 seconds are too few for 0.5,
    // while 1.0 in total covers the lifetime and the hiding.
    Time::SetScale(0);
    Run(0.4f);
    EXPECT_FALSE(brief->IsHiding());
    Run(0.6f);
    EXPECT_FALSE(brief);
    // The key does nothing to a dialog until answersBackKey is set.
    Overlays::GoBack();
    EXPECT_FALSE(lasting->IsHiding());
    lasting->answersBackKey = true;
    Overlays::GoBack();
    EXPECT_TRUE(lasting->IsHiding());
}

TEST_F(DialogsTest, AllOfThemCanHideAfterADelay) {
    Dialogs::Show(Queued("open"));
    Dialogs::Show(Queued("waiting"));
    Dialogs::HideAllAfter(1);
    Run(0.5f);
    EXPECT_EQ(Heard().find("gone"), std::string::npos);
    Run(1.5f);
    // Both hide actions must have run, but their order is left open.
    EXPECT_THAT(Heard(), testing::AllOf(testing::HasSubstr("open gone"), testing::HasSubstr("waiting gone")));
    EXPECT_TRUE(Dialogs::All().empty());
}

// Whoever else moves its panel, and whatever its button does.
TEST_F(DialogsTest, NothingKeepsAHiddenDialogInTheQueue) {
    // Puts one dialog on show and another behind it, hides the first in the given way and expects
    // its hide action exactly once and the next one on show. HideAll(true) and Heard() clear up,
    // so that the cases don't disturb each other.
    auto hides = [&](const char* how, auto hide) {
        DialogRequest request = Queued("it");
        request.buttons = {{"OK", "OK", [] { throw Error("no ink left"); }}};
        auto dialog = Dialogs::Show(request), next = Dialogs::Show(Queued("next"));
        Run(0.5f);
        hide(*dialog);
        Run(0.5f);
        EXPECT_EQ(Heard(), "it gone ") << how;
        EXPECT_FALSE(next->IsWaiting()) << how;
        Dialogs::HideAll(true);
        Heard();
    };
    // The panel is already hidden when Hide is called, so the dialog can't count on a hiding that
    // is still to come.
    hides("gone before", [](Dialog& it) { it.element->Hide(true), it.Hide(); });
    hides("gone at once", [](Dialog& it) { it.Hide(), it.element->Hide(true); });
    // The panel is shown again in the middle of the hiding, and the dialog must go nevertheless.
    hides("called back", [](Dialog& it) { it.Hide(), it.element->Show(); });
    // Stands ready before the button throws. The error must end up here as one complaint and
    // neither leave Click nor stop the hiding.
    Complaints complaints;
    hides("a failing action", [](Dialog& it) { it.buttons[0]->Click(); });
    EXPECT_EQ(complaints.Take().size(), 1u);
}

TEST_F(DialogsTest, TheBackKeyConcernsTheTopmostDialog) {
    // Made as a component in the scene and not through Show, yet it answers the key as well.
    auto inScene = SceneObject::Create("in the scene", &canvas->object)->AddComponent<Dialog>();
    auto below = Dialogs::Show({}), shown = Dialogs::Show(Queued("shown"));
    // Opened last but still waiting, so the key must pass it by and reach the one on show.
    Dialogs::Show(Queued("waiting"));
    inScene->answersBackKey = below->answersBackKey = shown->answersBackKey = true;
    Overlays::GoBack();
    EXPECT_TRUE(shown->IsHiding());
    EXPECT_FALSE(below->IsHiding() || inScene->IsHiding());
    Dialogs::HideAll(true);
    Overlays::GoBack();
    EXPECT_TRUE(inScene->IsHiding());
}

TEST_F(DialogsTest, TheCloseButtonHidesItAndTheOverlayComesAndGoesWithIt) {
    auto original = SceneObject::Create("Original");
    original->SetActive(false);
    // Nothing here assigns these two children, yet the copy offers them as its overlay and
    // closeButton.
    SceneObject::Create("Overlay", original)->AddComponent<AnimatedElement>();
    SceneObject::Create("CloseButton", original)->AddComponent<Button>();
    auto dialog = Dialogs::Show({.original = original, .hideAction = Say("gone"), .hideOnClick = false});
    Run(1);
    auto overlay = dialog->overlay->GetComponent<AnimatedElement>();
    EXPECT_NE(overlay, dialog->element);
    int fades = 0;
    // Counts how often the overlay starts to hide; 1 means that it goes along with the dialog and
    // is not started twice.
    overlay->hideStarted.Subscribe([&] { fades++; });
    dialog->closeButton->Click();
    Run(1);
    EXPECT_EQ(Heard(), "gone ");
    EXPECT_EQ(fades, 1);
}
