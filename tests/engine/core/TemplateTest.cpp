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
    copy->switched.Raise();
    EXPECT_EQ(copy->twin->uses.Get(), 3);
    EXPECT_EQ(second->uses.Get(), 0);
}

struct Record {
    int count = 1;
    std::string name;
    std::vector<Mood> moods;
    std::map<std::string, float> shares;
};
REFLECT(Record) {
    FIELD(count);
    FIELD(name);
    FIELD(moods);
    FIELD(shares);
}

TEST(RecordTest, ComesBackAsItWasWritten) {
    Record record{3, "ink", {Mood::Wild}, {{"a", 0.1f}}};
    std::string text = WriteRecord(record);
    EXPECT_EQ(text, R"({"count":3,"name":"ink","moods":[5],"shares":{"a":0.1}})");
    Record read;
    EXPECT_TRUE(ReadRecord(text, read));
    EXPECT_EQ(WriteRecord(read), text);
    EXPECT_FALSE(ReadRecord("{", read));
    EXPECT_EQ(read.count, 3);
}

static Routine Count(std::vector<std::string>& log, std::string name, float seconds) {
    log.push_back(name);
    co_await Seconds(seconds);
    log.push_back(name);
}
static Routine Both(std::vector<std::string>& log) {
    co_await Count(log, "first", 0.1f);
    co_await Count(log, "second", 0.1f);
    throw Error("over");
}

TEST_F(TemplateTest, RoutinesWaitForEachOther) {
    std::vector<std::string> log;
    auto handle = SceneObject::Create()->AddComponent<Lamp>()->StartRoutine(Both(log));
    Run(0.15f);
    EXPECT_EQ(log, (std::vector<std::string>{"first", "first", "second"}));
    EXPECT_TRUE(handle.Running());
    Run(0.2f);
    EXPECT_FALSE(handle.Running());

    int ticks = 0;
    auto ticking = Interval(0.1f).Skip(1).Take(2).Subscribe([&](int) { ticks++; });
    Run(1);
    EXPECT_EQ(ticks, 2);
    EXPECT_FALSE(ticking);
}
