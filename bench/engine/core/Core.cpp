/*
 * Compares five engine operations with bare counterparts: the hooks of a frame, the test of a Ref,
 * publishing to subscribers, instantiating a template and loading a scene. Each engine side makes
 * a Loop before any scene objects. The bare sides do comparable work with standard containers and
 * plain structs, apart from scene loading, where the bare side is the parsing of the JSON alone.
 */
#include "bench/Ratio.h"
#include "engine/core/Loop.h"
#include "engine/core/Reflection.h"
#include "engine/core/Scene.h"
#include "engine/core/SceneFile.h"
#include "engine/core/Template.h"

// The two names must be those of the benchmark functions, since the times are looked up by them. A
// name that matches none leaves its limit unchecked.
static const Ratio HOOKS("A frame of 10,000 components", "FrameHooks", "FrameHooksBare", 2);
static const Ratio REFS("Testing a Ref", "TestRefs", "TestRefsBare", 2);
static const Ratio PUBLISHING("Telling 10 subscribers", "Publish", "PublishBare", 3);
static const Ratio COPYING("Instantiating 20 objects with 40 components", "Instantiate", "InstantiateBare",
                           4);
static const Ratio LOADING("Loading a scene of 5,000 objects", "LoadScene", "LoadSceneBare", 3);

// Two classes each, or the compiler guesses the call and leaves it out.
template <class Base>
struct Counter : Base {
    int count = 0;
    void OnFrame() override { count++; }
};
template <class Base>
struct SlowCounter : Base {
    int count = 0;
    // The count starts at 0, and 0 & 1 is 0, so it stays there. The body only has to differ from
    // the one in Counter.
    void OnFrame() override { count += count & 1; }
};

static void FrameHooks(benchmark::State& state) {
    Loop loop;
    for (int i = 0; i < 5000; i++) {
        SceneObject::Create()->AddComponent<Counter<Component>>();
        SceneObject::Create()->AddComponent<SlowCounter<Component>>();
    }
    // One step goes ahead of the timing, so that work done only in a component's first frame would
    // not count.
    loop.Step(0.01f);
    for (auto _ : state) loop.Step(0.001f);
}
BENCHMARK(FrameHooks);

// As large as a component, and each beside an object of its own. Against tiny counters packed tightly, the
// ratio would mostly tell how large the processor's cache is.
struct Plain {
    virtual ~Plain() = default;
    virtual void OnFrame() = 0;
    // The pointer to the virtual table takes the first sizeof(void*) bytes, and this fills up the
    // rest to the size of a Component.
    char fields[sizeof(Component) - sizeof(void*)] = {};
};

static void FrameHooksBare(benchmark::State& state) {
    std::vector<std::unique_ptr<Plain>> counters;
    std::vector<std::unique_ptr<char[]>> objects;
    for (int i = 0; i < 5000; i++) {
        // Nothing reads these blocks. They take the room on the heap that a SceneObject would take
        // beside each component.
        objects.push_back(std::make_unique<char[]>(sizeof(SceneObject)));
        counters.push_back(std::make_unique<Counter<Plain>>());
        objects.push_back(std::make_unique<char[]>(sizeof(SceneObject)));
        counters.push_back(std::make_unique<SlowCounter<Plain>>());
    }
    for (auto _ : state)
        for (auto& counter : counters) counter->OnFrame();
}
BENCHMARK(FrameHooksBare);

static void TestRefs(benchmark::State& state) {
    Loop loop;
    std::vector<Ref<SceneObject>> refs;
    for (int i = 0; i < 1000; i++) refs.push_back(SceneObject::Create());
    for (auto _ : state) {
        int alive = 0;
        // Passing the count to DoNotOptimize at each live Ref keeps the compiler from folding the
        // whole loop into one sum.
        for (auto& ref : refs)
            if (ref) benchmark::DoNotOptimize(++alive);
    }
}
BENCHMARK(TestRefs);

static void TestRefsBare(benchmark::State& state) {
    std::vector<std::unique_ptr<SceneObject>> objects;
    std::vector<SceneObject*> places;
    for (int i = 0; i < 1000; i++)
        objects.push_back(std::make_unique<SceneObject>("")), places.push_back(objects[i].get());
    // The addresses are taken only now that "places" is full, because a vector that grows moves
    // its elements. Each test below then reads one pointer through another.
    std::vector<SceneObject**> pointers;
    for (auto& place : places) pointers.push_back(&place);
    for (auto _ : state) {
        int alive = 0;
        for (auto* pointer : pointers)
            if (*pointer) benchmark::DoNotOptimize(++alive);
    }
}
BENCHMARK(TestRefsBare);

static void Publish(benchmark::State& state) {
    Loop loop;
    auto owner = SceneObject::Create();
    Subject<int> subject;
    int sum = 0;
    for (int i = 0; i < 10; i++) subject.Subscribe(owner, [&sum](int value) { sum += value; });
    for (auto _ : state) subject.Publish(1);
    benchmark::DoNotOptimize(sum);
}
BENCHMARK(Publish);

static void PublishBare(benchmark::State& state) {
    std::vector<std::function<void(const int&)>> listeners;
    int sum = 0;
    for (int i = 0; i < 10; i++) listeners.push_back([&sum](int value) { sum += value; });
    for (auto _ : state)
        for (auto& listener : listeners) listener(1);
    benchmark::DoNotOptimize(sum);
}
BENCHMARK(PublishBare);

struct Piece : Component {
    float weight = 1;
    int count = 2;
    std::string text = "some text that is a little longer";
    Ref<SceneObject> neighbour;
};
REFLECT(Piece) {
    FIELD(weight);
    FIELD(count);
    FIELD(text);
    FIELD(neighbour);
}
// A second type with the same fields, taken over through BASE, so that each object carries two
// different components.
struct OtherPiece : Piece {};
REFLECT(OtherPiece) { BASE(Piece); }

static void Instantiate(benchmark::State& state) {
    Loop loop;
    auto root = SceneObject::Create("root");
    for (int i = 0; i < 20; i++) {
        // The first round uses the root itself and the other 19 make children of it. Every
        // neighbour is the root, so the template holds references within its own tree.
        auto object = i ? SceneObject::Create("child", root) : root;
        object->AddComponent<Piece>()->neighbour = root;
        object->AddComponent<OtherPiece>();
    }
    auto original = Template::Of(root);
    for (auto _ : state) {
        std::vector<Ref<SceneObject>> made;
        // One iteration makes 100 copies, which is 2,000 objects with 4,000 components.
        for (int i = 0; i < 100; i++) made.push_back(original->Instantiate());
        // Only the making is timed. Without the removal, each iteration would leave 2,000 more
        // objects behind for the next.
        state.PauseTiming();
        for (auto& one : made) one->Destroy();
        loop.Step(0.001f);
        state.ResumeTiming();
    }
}
BENCHMARK(Instantiate);

// The same things in memory, made by hand: objects with a name and a place, each with two components.
struct PlainPiece {
    virtual ~PlainPiece() = default;
    float weight = 1;
    int count = 2;
    std::string text = "some text that is a little longer";
    void* neighbour = nullptr;
    char rest[sizeof(Piece) - 64] = {};
};
struct PlainObject {
    std::string name, tag;
    Transform* nothing = nullptr;
    char place[sizeof(Transform)] = {};
    std::vector<std::unique_ptr<PlainObject>> children;
    std::vector<std::unique_ptr<PlainPiece>> pieces;
};

static void InstantiateBare(benchmark::State& state) {
    for (auto _ : state) {
        std::vector<std::unique_ptr<PlainObject>> made;
        for (int i = 0; i < 100; i++) {
            // The reference to the root holds only until the next emplace_back on "made", which
            // comes after its last use.
            auto& root = made.emplace_back(std::make_unique<PlainObject>());
            for (int k = 0; k < 20; k++) {
                // As in the template, k = 0 stands for the root and the others become its
                // children.
                auto& object = k ? *root->children.emplace_back(std::make_unique<PlainObject>()) : *root;
                object.name = k ? "child" : "root";
                for (int c = 0; c < 2; c++)
                    object.pieces.emplace_back(std::make_unique<PlainPiece>())->neighbour = root.get();
            }
        }
        // The copies are freed with the timer stopped, as on the engine's side.
        state.PauseTiming();
        made.clear();
        state.ResumeTiming();
    }
}
BENCHMARK(InstantiateBare);

// Builds the text once and keeps it for both benchmarks. The neighbours are spread over the whole
// scene: piece 1 names piece 7, which comes later in the text, and piece 1,000 names piece 2,000.
// As 7 and 5,000 share no factor, each piece is named exactly once.
static const std::string& SceneText() {
    static const std::string text = [] {
        std::string made = R"({ "objects": [)";
        for (int i = 0; i < 5000; i++)
            made += Format(
                R"({0}{ "name": "Piece {1}", "position": [{1}, 2.5, -3], "turn": [0, 90, 0], "layer": 9,
                "Piece": { "weight": 1.5, "count": 3, "text": "between others", "neighbour": "Piece {2}" } })",
                i ? "," : "", i, (i * 7) % 5000);
        return made + "] }";
    }();
    return text;
}

static void LoadScene(benchmark::State& state) {
    Loop loop;
    // The parsing happens inside the scene's function and so counts in each load, which makes the
    // bare time a part of this one.
    Scenes::Define("Pieces", [] { SceneFile::Build(*Json::Parse(SceneText()), "Pieces"); });
    Scenes::Define("Nothing", [] {});
    for (auto _ : state) {
        Scenes::Load("Pieces");
        state.PauseTiming();
        // With the timer stopped, an empty scene is loaded in between, so that a timed load
        // follows that one and not another full scene.
        Scenes::Load("Nothing");
        state.ResumeTiming();
    }
}
BENCHMARK(LoadScene)->Unit(benchmark::kMillisecond);

static void LoadSceneBare(benchmark::State& state) {
    for (auto _ : state) benchmark::DoNotOptimize(Json::Parse(SceneText()));
}
BENCHMARK(LoadSceneBare)->Unit(benchmark::kMillisecond);
