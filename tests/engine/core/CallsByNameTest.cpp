/*
 * Calls C++ methods by the names given in JSON, through events in scene files and through
 * CallOperation. Shepherd is the component that is called: REFLECT makes its fields and operations
 * known by name, and each operation leaves a mark in a member that the tests read. Make turns JSON
 * text into a live object, and Raise sets off the calls listed in an event. The last test turns to
 * templates that refer to one another.
 */
#include "engine/core/Event.h"
#include "engine/core/SceneFile.h"
#include "engine/core/Template.h"
#include "tests/support/Complaints.h"
#include "tests/support/ContentFolder.h"
#include "tests/support/World.h"

struct Shepherd : Component {
    static inline int whistles = 0;
    Event<> woke;
    Event<Ref<SceneObject>> saw;
    std::shared_ptr<Template> offspring;
    Ref<Shepherd> followed;
    Vector3 goal;
    float pace = 0;
    std::string said;

    static void Whistle(int times) { whistles += times; }
    void Follow(Shepherd& other) { followed = &other; }
    void WalkTo(Vector3 place) { goal = place; }
    void RunTo(Vector3 place, float speed) {
        goal = place;
        pace = speed;
    }
    // The routine keeps the reference, not a copy of the text, so the caller's string has to live
    // until the second is over.
    Routine SayLater(const std::string& words) {
        co_await Seconds(1);
        said = words;
    }
};
// goal, followed and said are left out: the tests see them change through operations, not through
// loaded data.
REFLECT(Shepherd) {
    FIELD(woke);
    FIELD(saw);
    FIELD(offspring);
    FIELD(pace);
    OPERATION(Whistle);
    OPERATION(Follow);
    OPERATION(WalkTo);
    OPERATION(RunTo);
    OPERATION(SayLater);
}

struct CallsByNameTest : World {
    Complaints complaints;
    ContentFolder content;

    // Holds for each test here: a complaint about a name, target or argument fails it even if its
    // own checks pass.
    ~CallsByNameTest() override { EXPECT_EQ(complaints.Take(), std::vector<std::string>{}); }

    // The text must be valid and its root must carry a Shepherd, as the results are used
    // unchecked.
    static Ref<Shepherd> Make(const char* text) {
        return SceneObject::Instantiate(*SceneFile::Read(*Json::Parse(text), "test"))
            ->GetComponent<Shepherd>();
    }
};

TEST_F(CallsByNameTest, ObjectsArePassedAsConstantsAndAsAnEventsValue) {
    auto shepherd = Make(R"({
        "Shepherd": { "woke": [ { "target": ".", "operation": "Follow", "argument": "./Boy" } ],
                      "saw": [ { "target": ".", "operation": "Follow" } ] },
        "children": [ { "name": "Boy", "Shepherd": {} } ] })");
    shepherd->woke.Raise();
    ASSERT_TRUE(shepherd->followed);
    EXPECT_EQ(shepherd->followed, shepherd->object.Child(0)->GetComponent<Shepherd>());

    auto stranger = SceneObject::Create()->AddComponent<Shepherd>();
    shepherd->saw.Raise(&stranger->object);
    EXPECT_EQ(shepherd->followed, stranger);
}

TEST_F(CallsByNameTest, RoutinesStaticOperationsAndTransformsAreReached) {
    Shepherd::whistles = 0;
    // Three kinds of target: a routine on the component, a static operation reached through the
    // type's name, and Translate, which belongs to the object's transform. The long text needs
    // memory of its own, so a string freed too early would show.
    auto shepherd = Make(R"({ "Shepherd": { "woke": [
        { "target": ".", "operation": "SayLater", "argument": "words that need memory of their own" },
        { "target": "Shepherd", "operation": "Whistle", "argument": 2 },
        { "target": ".", "operation": "Translate", "argument": [1, 2, 3] } ] } })");
    shepherd->woke.Raise();
    EXPECT_EQ(Shepherd::whistles, 2);
    EXPECT_EQ(shepherd->transform.Position(), (Vector3{1, 2, 3}));
    // Still empty, as Raise does not wait for the routine; the other two calls have already taken
    // effect.
    EXPECT_EQ(shepherd->said, "");
    Run(1.1f);
    EXPECT_EQ(shepherd->said, "words that need memory of their own");
}

TEST_F(CallsByNameTest, ALoneVectorIsOneArgument) {
    // [1, 2, 3] could be read as three arguments or as one vector, and must count as one vector.
    // RunTo then gets no speed and pace ends at 0. With [[1, 2, 3], 4] the outer list holds the
    // arguments.
    struct Case {
        const char *operation, *arguments;
        float pace;
    } cases[] = {{"WalkTo", "[1, 2, 3]", 0},
                 {"WalkTo", "[[1, 2, 3]]", 0},
                 {"RunTo", "[1, 2, 3]", 0},
                 {"RunTo", "[[1, 2, 3], 4]", 4}};
    for (auto& one : cases) {
        auto shepherd = SceneObject::Create()->AddComponent<Shepherd>();
        EXPECT_TRUE(CallOperation(*shepherd, one.operation, *Json::Parse(one.arguments)));
        EXPECT_EQ(shepherd->goal, (Vector3{1, 2, 3})) << one.arguments;
        EXPECT_EQ(shepherd->pace, one.pace) << one.arguments;
    }
}

TEST_F(CallsByNameTest, AnUndescribedSubclassHasWhatItsBaseHas) {
    struct Singer {
        virtual ~Singer() = default;
    };
    // With Singer as the first base, the Shepherd part does not begin at the address of the whole
    // object, so a call by name must convert the pointer properly.
    struct OldShepherd : Singer, Shepherd {};
    auto old = SceneObject::Create()->AddComponent<OldShepherd>();
    EXPECT_TRUE(CallOperation(*old, "RunTo", *Json::Parse("[[0, 0, 0], 4]")));
    // The copy keeps both its own type and the pace described by its base.
    EXPECT_EQ(SceneObject::Instantiate(old->object)->GetComponent<OldShepherd>()->pace, 4);
}

TEST_F(CallsByNameTest, TemplatesMayNameThemselvesAndEachOther) {
    content.Write("Twin.json", R"({ "Shepherd": { "offspring": "Twin", "pace": 2 } })");
    auto twin = Resources::Load<Template>("Twin");
    EXPECT_EQ(twin->Instantiate()->GetComponent<Shepherd>()->offspring, twin);

    // Father names Son before that file exists, and Son is built on Father, so loading must cope
    // with the circle. The son inherits pace 5 and also the offspring, which is its own template.
    content.Write("Father.json", R"({ "Shepherd": { "offspring": "Son", "pace": 5 } })");
    content.Write("Son.json", R"({ "template": "Father", "name": "Son" })");
    auto father = Resources::Load<Template>("Father")->Instantiate()->GetComponent<Shepherd>();
    auto son = father->offspring->Instantiate()->GetComponent<Shepherd>();
    EXPECT_EQ(son->object.name, "Son");
    EXPECT_EQ(son->pace, 5);
    EXPECT_EQ(son->offspring, father->offspring);
}
