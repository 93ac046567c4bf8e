/*
 * Sends pointer moves, presses, releases and keys into the interface and compares the log of who
 * heard them. Hearer and Dragged write the object's name with each event into one static string,
 * and PointerLog() returns and empties it. The order of the words is thus part of each check, as
 * are events that must not occur.
 */
#include "engine/ui/Pointer.h"

#include "engine/ui/Button.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Selection.h"
#include "tests/support/Screen.h"

static std::string pointerLog;
static std::string PointerLog() { return std::exchange(pointerLog, ""); }

struct Hearer : Component, PointerHover, PointerPress, PointerClick, SelectionListener {
    void Say(const std::string& what) { pointerLog += object.name + what + " "; }
    void OnPointerEnter(const PointerEvent&) override { Say("+"); }
    void OnPointerExit(const PointerEvent&) override { Say("-"); }
    void OnPointerDown(const PointerEvent&) override { Say(" down"); }
    void OnPointerUp(const PointerEvent&) override { Say(" up"); }
    void OnPointerClick(const PointerEvent&) override { Say(" click"); }
    void OnSelect(bool byMove) override { Say(byMove ? " selected by keys" : " selected"); }
    void OnDeselect() override { Say(" deselected"); }
    // Marks where a frame's own work comes, so the log shows that pointer events are delivered
    // before it.
    void OnFrame() override {
        if (speaks) Say(" frame");
    }
    bool speaks = false;
};
struct Dragged : Component, PointerDrag {
    bool passesOn = false;
    void Say(const std::string& what) { pointerLog += object.name + what + " "; }
    void OnBeginDrag(const PointerEvent& event) override {
        Say(" begin");
        // Hands the drag over while it is beginning; from then on this object hears neither its
        // moves nor its end.
        if (passesOn) Pointer::PassDragOn(event, object);
    }
    void OnDrag(const PointerEvent& event) override { Say(" " + ToText(int(event.delta.x))); }
    void OnEndDrag(const PointerEvent&) override { Say(" end"); }
};

struct PointerTest : Screen {
    // The first spans 0 to 200 across and the second 100 to 300. They share 100 to 200, where the
    // second, made later, lies on top.
    Ref<SceneObject> a = &Make<Image>("a", {0, 0, 200, 100})->object;
    Ref<SceneObject> b = &Make<Image>("b", {100, 0, 200, 100})->object;
    void SetUp() override { PointerLog(); }
};

TEST_F(PointerTest, TheTopmostOneHearsIt) {
    a->AddComponent<Hearer>();
    b->AddComponent<Hearer>()->speaks = true;
    Move({150, 50});
    EXPECT_EQ(PointerLog(), "b+ b frame ");
    Press({150, 50});
    EXPECT_EQ(PointerLog(), "b down b frame ");
    // Hovering follows the pointer even while pressed: the second is left and the first entered,
    // though the release still goes to the second.
    Move({50, 50});
    Release({50, 50});  // what got the press gets the release, but nobody a click
    EXPECT_EQ(PointerLog(), "b- a+ b frame b up b frame ");
    Click({50, 50});
    EXPECT_EQ(PointerLog(), "a down b frame a up a click b frame ");

    EXPECT_EQ(Pointer::Under({150, 50}), (std::vector<Ref<SceneObject>>{b, a}));
    // The first sibling is drawn first, so it now lies beneath.
    b->SetSiblingIndex(0);
    EXPECT_EQ(Pointer::Under({150, 50}), (std::vector<Ref<SceneObject>>{a, b}));
    auto front = MakeCanvas();
    // The higher order puts this whole canvas in front of the other.
    front->order = 1;
    auto cover = Make<Image>("cover", {0, 0, 10, 10}, &front->object);
    // Only the cover and the first picture are found, as the second begins at 100.
    EXPECT_EQ(Pointer::Under({5, 5}), (std::vector<Ref<SceneObject>>{&cover->object, a}));
    cover->catchesPointer = false;
    EXPECT_EQ(Pointer::Under({5, 5}), (std::vector<Ref<SceneObject>>{a}));
    a->AddComponent<GraphicGroup>()->catchesPointer = false;
    EXPECT_TRUE(Pointer::Under({5, 5}).empty());
}

TEST_F(PointerTest, EveryFingerIsAPointerOfItsOwn) {
    EXPECT_FALSE(Pointer::IsOverInterface());
    a->AddComponent<Hearer>();
    b->AddComponent<Hearer>();
    // Both fingers stay down together, and each has its own press and hover.
    Press({50, 50}, 0);
    Press({250, 50}, 1);
    EXPECT_TRUE(Pointer::IsOverInterface(0) && Pointer::IsOverInterface(1));
    // Leaves the picture, which is 100 high, with the finger still down: an exit, but no release.
    Move({50, 500}, 0);
    EXPECT_FALSE(Pointer::IsOverInterface(0));
    EXPECT_FALSE(Pointer::IsOverInterface(2));
    // A lifted finger also leaves what it touched, hence "b-" after the click.
    Release({250, 50}, 1);
    Step();
    EXPECT_EQ(PointerLog(), "a+ a down b+ b down a- b up b click b- ");
}

TEST_F(PointerTest, ADragGoesToTheNearestOneAboveThatHandlesIt) {
    a->AddComponent<Dragged>();
    // The second becomes a child of the first. It hears the press, but handles no drag, so the
    // drag climbs to its parent.
    b->SetParent(a);
    b->AddComponent<Hearer>();
    Press({250, 50});
    // Three pixels are not yet a drag.
    Move({253, 50});  // a trembling finger
    EXPECT_EQ(PointerLog(), "b+ b down ");
    // The step is counted from the last position: 270 - 253 = 17, then 10, and 10 more on release.
    // There is no click after a drag.
    Move({270, 50});
    Move({280, 50});
    Release({290, 50});
    EXPECT_EQ(PointerLog(), "a begin a 17 a 10 a 10 b up a end ");

    // The child now begins the drag and passes it on, so the parent gets "begin", the 20 pixels
    // and the end.
    b->AddComponent<Dragged>()->passesOn = true;
    Press({250, 50});
    Move({270, 50});
    Release({270, 50});
    EXPECT_EQ(PointerLog(), "b down b begin a begin a 20 b up a end ");
}

TEST_F(PointerTest, OneControlIsSelectedAtATime) {
    a->AddComponent<Hearer>();
    b->AddComponent<Hearer>();
    auto first = Make<Button>("first", {400, 400, 100, 100}),
         second = Make<Button>("second", {600, 410, 100, 100});
    first->object.AddComponent<Hearer>();
    second->object.AddComponent<Hearer>();
    Make<Button>("far", {800, 400, 100, 100});
    Step();
    Selection::Select(a);
    Selection::Select(b);
    // Selecting what is already selected is not reported again.
    Selection::Select(b);
    EXPECT_EQ(PointerLog(), "a selected a deselected b selected ");
    first->Select();
    Key("Right");
    EXPECT_TRUE(second->IsSelected());
    EXPECT_EQ(PointerLog(), "b deselected first selected first deselected second selected by keys ");
    second->interactable = false;
    // Nothing lies there, so the click takes the selection away.
    Click({1000, 600});
    EXPECT_EQ(Selection::Current(), nullptr);
    first->Select();
    // A control that is switched off loses the selection at once, without a frame in between.
    first->object.SetActive(false);
    EXPECT_EQ(Selection::Current(), nullptr);
}

TEST_F(PointerTest, KeysReachNoControlThatIsCovered) {
    auto near = Make<Button>("near", {400, 400, 100, 100}), far = Make<Button>("far", {800, 400, 100, 100});
    Make<Button>("behind", {600, 400, 100, 100});
    // Spans 550 to 750 and so hides the button behind it; the key to the right skips that one and
    // lands on the far button.
    Make<Image>("cover", {550, 350, 200, 200});
    int clicks = 0;
    far->clicked.AddListener({}, [&](Nothing) { clicks++; });
    Step();
    near->Select();
    Key("Right");
    Key("Return");
    EXPECT_EQ(clicks, 1);
    // Covers the far button at 800 to 900. Return no longer clicks it, so the count stays at 1.
    Make<Image>("dialog", {750, 350, 200, 200});
    Key("Return");
    EXPECT_EQ(clicks, 1);
}
