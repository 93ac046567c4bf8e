/*
 * Checks that instantiating a scene object copies its whole tree of components, with references
 * into the tree redirected to the copy and references out of it left as they were. Lamp carries
 * plain values, references, an event and a property, so each way of copying is put to use.
 */
#include "engine/core/Event.h"
#include "engine/core/Reflection.h"
#include "tests/support/World.h"

using TemplateTest = World;

ENUM(Mood, Calm, Wild = 5)

struct Lamp : Component {
    float light = 1;
    Mood mood = Mood::Calm;
    Ref<Lamp> twin;
    std::vector<Ref<SceneObject>> watched;
    Event<> switched;
    Property<int> uses;

    void Add(int count) { uses = uses + count; }
};
REFLECT(Lamp) {
    FIELD(light);
    FIELD(mood);
    FIELD(twin);
    FIELD(watched);
    FIELD(switched);
    FIELD(uses);
    OPERATION(Add);
}

TEST_F(TemplateTest, ACopyPointsIntoItselfAndOutOfItself) {
    auto outside = SceneObject::Create("outside");
    auto root = SceneObject::Create("root");
    auto first = root->AddComponent<Lamp>(),
         second = SceneObject::Create("child", root)->AddComponent<Lamp>();
    first->twin = second;
    first->mood = Mood::Wild;
    first->watched = {outside, root};
    first->switched.bindings.push_back({second, "Add", 3, true});

    auto copy = SceneObject::Instantiate(*root)->GetComponent<Lamp>();
    EXPECT_EQ(copy->mood, Mood::Wild);
    EXPECT_EQ(copy->twin->object.Parent(), Ref<SceneObject>(&copy->object));
    EXPECT_EQ(copy->watched, (std::vector<Ref<SceneObject>>{outside, &copy->object}));
    // The copied binding must reach the copy's own twin: Raise takes that twin's uses from 0 to 3
    // and leaves second at 0.
    copy->switched.Raise();
    EXPECT_EQ(copy->twin->uses.Get(), 3);
    EXPECT_EQ(second->uses.Get(), 0);
}
