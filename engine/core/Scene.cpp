/*
 * Changes scenes through two queues in the loop's state, one of names to unload and one of loads.
 * Load, LoadInBackground and Unload only add to them; ChangeScenes works them off, unloading
 * first, and is run at once when no step is under way. PrepareScene turns a name into a function
 * that builds the objects, and Enter removes the old scenes, runs that function and wakes the
 * result.
 */
#include "engine/core/Scene.h"

#include <algorithm>

#include "engine/core/Lifecycle.h"
#include "engine/core/Log.h"
#include "engine/core/SceneFile.h"
#include "engine/data/Resource.h"

Scene::Scene(std::string name) : name(std::move(name)) {}
Scene::~Scene() = default;

static Loop::State& State() { return Loop::Get().Inside(); }

static Scene* FindScene(std::string_view name) {
    for (auto& scene : State().scenes)
        if (scene->name == name) return scene.get();
    return nullptr;
}

// The active pointer is cleared before the scene is erased, so that it cannot dangle; Active then
// picks another one.
static void Remove(Scene& scene) {
    Lifecycle::Clear(scene);
    Lifecycle::DestroyMarked();
    auto& state = State();
    if (state.activeScene == &scene) state.activeScene = nullptr;
    std::erase_if(state.scenes, [&](auto& one) { return one.get() == &scene; });
}

static void Enter(Loop::State::SceneChange change) {
    auto& state = State();
    if (!change.load->additive)
        while (!state.scenes.empty()) Remove(*state.scenes.front());
    // Asked only if there is a scene, because Active would otherwise create an "Empty" one beside
    // the new scene.
    Scene* staysActive = state.scenes.empty() ? nullptr : &Scenes::Active();
    Scene& scene = *state.scenes.emplace_back(std::make_unique<Scene>(change.load->name));
    state.activeScene = &scene;  // its objects are built in the active one
    try {
        change.build();
    } catch (const std::exception& error) {
        LOG_ERROR("Scene {0} is incomplete: {1}", scene.name, error.what());
        change.load->error = error.what();
    }
    // An additive scene is active just while it is built; then the former one is active again.
    if (staysActive) state.activeScene = staysActive;
    Lifecycle::Wake(scene);
    if (!change.load->additive) Resources::Forget();  // only now: what both scenes use is not read again
    change.load->progress = 1;
    change.load->done = true;
    state.sceneLoaded.Publish(change.load->name);
}

static std::shared_ptr<SceneLoad> Begin(std::string_view name, bool additive) {
    auto load = std::make_shared<SceneLoad>();
    load->name = name;
    load->additive = additive;
    return load;
}

void Scenes::Load(std::string_view name, bool additive) {
    // PrepareScene reads and parses here and throws to the caller before anything is queued.
    State().changes.push_back({Begin(name, additive), PrepareScene(name)});
    Lifecycle::ChangeScenesOutsideFrame();
}

std::shared_ptr<SceneLoad> Scenes::LoadInBackground(std::string_view name, bool additive) {
    // Queued without a build function, which is what makes ChangeScenes call Read for it.
    return State().changes.emplace_back(Begin(name, additive)).load;
}

void Scenes::Unload(std::string_view name) {
    State().unloading.emplace_back(name);
    Lifecycle::ChangeScenesOutsideFrame();
}

static void Read(Loop::State::SceneChange& change) {
    float prepared = State().preparation ? State().preparation(change.load->name) : 1;
    if (prepared < 1) {
        // Reading makes up the first 0.9 of the progress: half prepared shows as 0.45. The last
        // tenth comes when Enter is through.
        change.load->progress = 0.9f * prepared;
        return;
    }
    try {
        change.build = PrepareScene(change.load->name);
        change.load->progress = 0.9f;
        change.readInFrame = State().frameNumber;
    } catch (const std::exception& error) {
        change.load->error = error.what();
    }
}

void Lifecycle::ChangeScenes() {
    auto& state = State();
    // The list is taken out first, so that a name added while a scene is being removed goes into a
    // fresh list and does not disturb this loop.
    for (auto& name : std::exchange(state.unloading, {})) {
        if (Scene* scene = FindScene(name)) Remove(*scene);
        Resources::Forget();
    }
    for (size_t i = 0; i < state.changes.size();) {
        auto& change = state.changes[i];
        if (!change.build) Read(change);
        // A scene read in this frame is entered in a later one at the earliest, which keeps both
        // costs out of the same frame.
        bool waits = !change.build || !change.load->mayActivate || change.readInFrame == state.frameNumber;
        if (waits && !change.load->Failed()) {
            i++;
            continue;
        }
        // Moved out and erased before Enter, since building and waking may queue further changes
        // and move the vector's elements. The index stays, as the next change has slid into its
        // place.
        auto due = std::move(change);
        state.changes.erase(state.changes.begin() + i);
        if (!due.load->Failed()) Enter(std::move(due));
    }
}

void Lifecycle::ChangeScenesOutsideFrame() {
    auto& state = State();
    // During a step the request just stays in its queue.
    if (state.stepping) return;
    state.stepping = true;  // what the scenes' own hooks ask for waits until they have run
    ChangeScenes();
    state.stepping = false;
}

// There is always an answer: the chosen scene, else the one loaded last, else a new empty one,
// which is marked awake here because it does not pass through Enter.
Scene& Scenes::Active() {
    auto& state = State();
    if (state.activeScene) return *state.activeScene;
    if (state.scenes.empty()) {
        state.scenes.push_back(std::make_unique<Scene>("Empty"));
        state.scenes.back()->awake = true;
    }
    state.activeScene = state.scenes.back().get();
    return *state.activeScene;
}

void Scenes::SetActive(std::string_view name) {
    if (Scene* scene = FindScene(name)) State().activeScene = scene;
}

static std::string SceneFileName(std::string_view name) { return "scenes/" + std::string(name) + ".json"; }

bool Scenes::Exists(std::string_view name) {
    return State().definedScenes.contains(std::string(name)) || Resources::Exists(SceneFileName(name));
}

bool Scenes::IsLoaded(std::string_view name) { return FindScene(name); }

std::vector<Scene*> Scenes::Loaded() {
    std::vector<Scene*> loaded;
    for (auto& scene : State().scenes) loaded.push_back(scene.get());
    loaded.push_back(State().lasting.get());
    return loaded;
}

Stream<std::string> Scenes::WhenLoaded() { return State().sceneLoaded; }

void Scenes::Define(std::string name, std::function<void()> build) {
    State().definedScenes[std::move(name)] = std::move(build);
}

std::function<void()> PrepareScene(std::string_view name) {
    auto& defined = State().definedScenes;
    auto made = defined.find(std::string(name));
    if (made != defined.end()) return made->second;
    std::string file = SceneFileName(name), error;
    auto bytes = Resources::LoadFile(file);
    if (!bytes) throw Error("there is no scene " + std::string(name));
    auto content = Json::Parse(*bytes, &error);
    if (!content) throw Error(file + ": " + error);
    // Shared, so that copies of the returned function use one parsed document and keep it alive
    // until the build.
    auto shared = std::make_shared<Json>(std::move(*content));
    return [=] { SceneFile::Build(*shared, file); };
}
