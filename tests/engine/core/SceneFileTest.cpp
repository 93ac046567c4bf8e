/*
 * Checks how scenes and templates written as JSON become objects, components and references. The
 * tests write files into a content folder, load a scene by name and inspect what stands in it,
 * together with the complaints. References are written as names or paths and may point to objects
 * further down in the file, so they are resolved against the finished objects. A mistake in one
 * part is reported and left out, while a file that is not valid JSON stops the load.
 */
#include "engine/core/SceneFile.h"

#include "engine/core/Curve.h"
#include "engine/core/Event.h"
#include "engine/core/Layers.h"
#include "engine/core/Template.h"
#include "tests/support/Complaints.h"
#include "tests/support/ContentFolder.h"
#include "tests/support/World.h"

struct SceneFileTest : World {
    ContentFolder content;
    Complaints complaints;
};

struct Bell : Component {
    int rings = 0;
    // Adds instead of storing, so a test can tell from the sum which listeners rang and with which
    // value.
    void Ring(int times) { rings += times; }
};
REFLECT(Bell) { OPERATION(Ring); }

struct Rope : Component {
    float length = 1;
    Ref<Bell> bell;
    // References to whole objects, whereas bell above wants the component on the object that the
    // path names.
    std::vector<Ref<SceneObject>> hooks;
    Event<int> pulled;
};
REFLECT(Rope) {
    FIELD(length);
    FIELD(bell);
    FIELD(hooks);
    FIELD(pulled);
}

TEST_F(SceneFileTest, ObjectsComeWithTheirPlaceTheirComponentsAndWhatTheyPointTo) {
    // The first "Top" has no children, so "Top/Bell" has to look past it to the second. In hooks,
    // "." is the object itself, "./Knot" its own child and a plain name is looked for in the whole
    // scene.
    content.Write("scenes/Tower.json", R"({ "objects": [
        { "name": "Top" },
        { "name": "Rope", "tag": "Pull", "layer": 3, "position": [1, 2, 3], "turn": [0, 90, 0],
          "Rope": { "length": 2.5, "bell": "Top/Bell", "hooks": [".", "./Knot", "Bell"],
                    "pulled": [ { "target": "Bell", "operation": "Ring", "argument": 5 },
                                { "target": "Top/Bell", "operation": "Ring" } ] },
          "children": [ { "name": "Knot", "active": false } ] },
        { "name": "Top", "children": [ { "name": "Bell", "scale": [2, 2, 2], "Bell": { "enabled": false } } ] }
    ] })");
    Scenes::Load("Tower");
    auto object = Find::ByTag("Pull");
    auto rope = object->GetComponent<Rope>();
    EXPECT_EQ(object->layer, 3);
    // A turn of 90 degrees around y brings forward to the right.
    EXPECT_EQ(object->transform.Forward(), Vector3::Right);
    EXPECT_EQ(rope->length, 2.5f);
    EXPECT_EQ(rope->hooks, (std::vector<Ref<SceneObject>>{object, object->Child(0), Find::ByName("Bell")}));
    EXPECT_FALSE(object->Child(0)->IsActive());
    EXPECT_FALSE(rope->bell->IsEnabled());
    EXPECT_EQ(rope->bell->transform.Scale().y, 2);
    // The listener with an argument rings its fixed 5 and the other passes on the raised 2,
    // together 7. The bell is disabled and rings all the same.
    rope->pulled.Raise(2);
    EXPECT_EQ(rope->bell->rings, 7);
    EXPECT_EQ(complaints.Take(), std::vector<std::string>{});
}

TEST_F(SceneFileTest, TemplatesComeWithChanges) {
    // The bell path is the template's own name. It has to mean the root of each instance, even
    // when that instance is called something else in the scene.
    content.Write("Things/Bell.json",
                  R"({ "name": "Bell", "Bell": {}, "Rope": { "bell": "Bell", "length": 4 },
                                           "children": [ { "name": "Wheel", "Rope": {} } ] })");
    content.Write("Things/BigBell.json", R"({ "template": "Things/Bell", "scale": [3, 3, 3] })");
    // Left is built on BigBell, which is built on Bell, and each layer replaces just what it
    // mentions. Entries in "changes" go by the names of children inside the template, while
    // "children" adds new ones.
    content.Write("scenes/Hall.json", R"({ "objects": [
        { "template": "Things/BigBell", "name": "Left", "Rope": { "length": 5 },
          "changes": { "Wheel": { "active": false, "Rope": { "bell": "Right" } } } },
        { "template": "Things/Bell", "name": "Right", "children": [ { "name": "Ribbon" } ] }
    ] })");
    Scenes::Load("Hall");
    auto left = Find::ByName("Left"), right = Find::ByName("Right");
    EXPECT_EQ(left->transform.Scale().x, 3);
    EXPECT_EQ(left->GetComponent<Rope>()->length, 5);
    // Left no longer has the name "Bell", yet its reference leads to its own component and not to
    // the one of Right.
    EXPECT_EQ(left->GetComponent<Rope>()->bell, left->GetComponent<Bell>());
    // Fields given for a component that the template already has change that component instead of
    // adding a second.
    EXPECT_EQ(left->GetComponents<Bell>().size(), 1u);
    EXPECT_FALSE(left->Child(0)->IsActive());
    // This path was written in the scene, so it is looked up there and finds Right outside the
    // instance.
    EXPECT_EQ(left->Child(0)->GetComponent<Rope>()->bell, right->GetComponent<Bell>());
    EXPECT_EQ(right->GetComponent<Rope>()->length, 4);
    EXPECT_TRUE(right->FindChild("Ribbon"));
    EXPECT_EQ(complaints.Take(), std::vector<std::string>{});

    // Left is three times its size and stands at the origin, so a local position would end at x =
    // 3; the result of 1 shows that the place is meant in the world.
    auto made = Resources::Load<Template>("Things/Bell")->Instantiate({1, 0, 0}, {}, left);
    EXPECT_EQ(made->transform.Position(), (Vector3{1, 0, 0}));
    EXPECT_EQ(made->GetComponent<Rope>()->bell, made->GetComponent<Bell>());
}

TEST_F(SceneFileTest, WhatCannotBeUnderstoodIsNamedAndLeftOut) {
    static int times = 0;  // templates that hold each other are never forgotten
    // The counter gives each repeated run within one process a name of its own, such as
    // Things/Self1 and then Things/Self2, so no template kept from an earlier round is found.
    std::string self = Format("Things/Self{0}", ++times);
    struct Case {
        // The text of one object in the list of a scene, and the first complaint it has to bring.
        std::string object, complaint;
    } cases[] = {
        {R"(5)", "scenes/Odd.json: expected an object, found 5"},
        {R"({ "name": "A", "colour": 1 })", "scenes/Odd.json: A: colour: unknown member of an object"},
        {R"({ "name": "A", "position": [1, 2] })",
         "scenes/Odd.json: A: position: expected a list of 3 numbers, found [1,2]"},
        {R"({ "name": "A", "Ghost": {} })", "scenes/Odd.json: A: there is no component Ghost"},
        {R"({ "name": "A", "Rope": [ 3 ] })", "scenes/Odd.json: A: Rope: expected its fields, found 3"},
        {R"({ "name": "A", "Rope": { "length": "long" } })",
         "scenes/Odd.json: A: Rope.length: expected a number, found \"long\""},
        {R"({ "name": "A", "children": [ { "name": "B", "Rope": { "hooks": [ ".", "C" ] } } ] })",
         "scenes/Odd.json: A/B: Rope.hooks[1]: no SceneObject is called \"C\""},
        {R"({ "name": "A", "Rope": { "pulled": [ { "target": "A", "operation": "Sing" } ] } })",
         "scenes/Odd.json: A: Rope.pulled[0]: A has no operation 'Sing'"},
        {R"({ "template": ")" + self + R"(" })", self + ": the template contains itself"},
        {R"({ "name": "A", "changes": { "B": {} } })",
         "scenes/Odd.json: A: changes: there is no 'B' to change"},
    };
    content.Write(self + ".json", R"({ "children": [ { "template": ")" + self + R"(" } ] })");
    for (auto& one : cases) {
        // "Last" stands behind the faulty object, so finding it shows that the load went on after
        // the mistake.
        content.Write("scenes/Odd.json", R"({ "objects": [ )" + one.object + R"(, { "name": "Last" } ] })");
        Scenes::Load("Odd");
        EXPECT_TRUE(Find::ByName("Last"));
        auto lines = complaints.Take();
        // Just the first complaint is compared, and an empty list gives an empty text instead of
        // reading past its end.
        EXPECT_EQ(lines.empty() ? "" : lines.front(), one.complaint);
    }

    content.Write("scenes/Odd.json", "{ \"objects\": [\n { \"name\": } ] }");
    try {
        Scenes::Load("Odd");
        // Reached only if the load did not throw.
        ADD_FAILURE();
    } catch (const Error& error) {
        EXPECT_THAT(error.what(), testing::HasSubstr("scenes/Odd.json: "));
        EXPECT_THAT(error.what(), testing::HasSubstr("line 2"));
    }
    // This is the object of the scene before: a load that fails on its text leaves the old scene
    // standing.
    EXPECT_TRUE(Find::ByName("Last"));
    // A scene name may not lead out of the folder of scenes.
    EXPECT_THROW(Scenes::Load("../Odd"), Error);
}

struct Swing : Component {
    LayerMask hits;
    Curve easing;
    std::shared_ptr<Template> seat;
};
REFLECT(Swing) {
    FIELD(hits);
    FIELD(easing);
    FIELD(seat);
}

TEST_F(SceneFileTest, LayersGoByName) {
    // The name must be known before the scene is loaded, since it is turned into a number while
    // reading.
    Layers::SetName(9, "Terrain");
    content.Write("scenes/Park.json", R"({ "objects": [ { "name": "Lost", "layer": "Terrane" },
        { "name": "Swing", "layer": "Terrain", "Swing": { "hits": ["Terrain", 2], "easing": [[0, 0], [2, 4]] } } ] })");
    Scenes::Load("Park");
    auto swing = Find::First<Swing>();
    EXPECT_EQ(swing->object.layer, 9);
    // The mask takes names and numbers side by side: bits 9 and 2 make 512 + 4 = 516.
    EXPECT_EQ(swing->hits.bits, 1u << 9 | 1u << 2);
    // The keys are pairs of time and value. From (0, 0) to (2, 4) the straight line gives 1 at
    // 0.5.
    EXPECT_FLOAT_EQ(swing->easing.Evaluate(0.5f), 1);
    EXPECT_THAT(complaints.Take(), testing::ElementsAre(testing::HasSubstr("no layer \"Terrane\"")));
}

TEST_F(SceneFileTest, ANameThatFitsTwoObjectsIsReported) {
    // "South/Hook" is unique through its path. "Rope" fits North/Rope as well as the object itself
    // and brings no complaint; the bare "Hook" is the one that does.
    content.Write("scenes/Towers.json", R"({ "objects": [
        { "name": "North", "children": [ { "name": "Hook" }, { "name": "Rope" } ] },
        { "name": "South", "children": [ { "name": "Hook" } ] },
        { "name": "Rope", "Rope": { "hooks": ["South/Hook", "Rope", "Hook"] } } ] })");
    Scenes::Load("Towers");
    EXPECT_THAT(complaints.Take(), testing::ElementsAre(testing::HasSubstr("'North/Hook' or 'South/Hook'")));
}

TEST_F(SceneFileTest, ASceneChangeFreesWhatOnlyTheOldSceneUsed) {
    content.Write("Inner.json", "{}");
    // Inner is held by the seat of Outer, so it can go only after Outer has gone.
    content.Write("Outer.json", R"({ "Swing": { "seat": "Inner" } })");
    content.Write("Both.json", "{}");
    // A list under a component's name adds one component for each entry, here two Swings.
    content.Write("scenes/Old.json",
                  R"({ "objects": [ { "Swing": [ { "seat": "Outer" }, { "seat": "Both" } ] } ] })");
    content.Write("scenes/New.json", R"({ "objects": [ { "Swing": { "seat": "Both" } } ] })");
    // Exists answers from the files, before the scene has been loaded.
    EXPECT_TRUE(Scenes::Exists("New"));
    EXPECT_FALSE(Scenes::Exists("Newer"));
    Scenes::Load("Old");
    // Load returns shared pointers that end with this statement. With weak ones the test keeps
    // nothing alive itself and sees whether anyone else does.
    std::weak_ptr inner = Resources::Load<Template>("Inner"), both = Resources::Load<Template>("Both");
    Scenes::Load("New");
    EXPECT_TRUE(inner.expired());
    EXPECT_FALSE(both.expired());
}
