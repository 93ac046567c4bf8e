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

static void Remove(Scene& scene) {
    Lifecycle::Clear(scene);
    Lifecycle::DestroyMarked();
    std::string name = scene.name;
    auto& state = State();
    if (state.activeScene == &scene) state.activeScene = nullptr;
    std::erase_if(state.scenes, [&](auto& one) { return one.get() == &scene; });
    state.sceneUnloaded.Publish(name);
}

static void Enter(Loop::State::SceneChange change) {
    auto& state = State();
    if (!change.load->additive)
        while (!state.scenes.empty()) Remove(*state.scenes.front());
    Scene& scene = *state.scenes.emplace_back(std::make_unique<Scene>(change.load->name));
    Scene* before = std::exchange(state.activeScene, &scene);
    try {
        change.build();
    } catch (const std::exception& error) {
        LOG_ERROR("Scene {0} is incomplete: {1}", scene.name, error.what());
        change.load->error = error.what();
    }
    Lifecycle::Wake(scene);
    if (change.load->additive && before) state.activeScene = before;
    change.load->progress = 1;
    change.load->done = true;
    state.sceneLoaded.Publish(change.load->name);
}

void Scenes::Load(std::string_view name, bool additive) {
    auto load = std::make_shared<SceneLoad>();
    load->name = name;
    load->additive = additive;
    load->progress = 0.9f;
    auto build = PrepareScene(name);
    Loop::State::SceneChange change{load, build, true};
    if (State().stepping)
        State().changes.push_back(std::move(change));
    else
        Enter(std::move(change));
}

std::shared_ptr<SceneLoad> Scenes::LoadInBackground(std::string_view name, bool additive) {
    auto load = std::make_shared<SceneLoad>();
    load->name = name;
    load->additive = additive;
    State().changes.push_back({load, nullptr, false});
    return load;
}

void Lifecycle::ChangeScenes() {
    auto& state = State();
    for (auto& name : std::exchange(state.unloading, {}))
        if (Scene* scene = FindScene(name)) Remove(*scene);
    for (size_t i = 0; i < state.changes.size();) {
        auto& change = state.changes[i];
        if (!change.build) {
            try {
                change.build = PrepareScene(change.load->name);
                change.load->progress =
                    0.9f;  // the routines see it in the next frame, while the old scene lives
            } catch (const std::exception& error) {
                change.load->error = error.what();
                state.changes.erase(state.changes.begin() + i);
                continue;
            }
        } else if (!change.seen) {
            change.seen = true;
        }
        if (!change.seen || !change.load->mayActivate) {
            i++;
            continue;
        }
        auto due = std::move(change);
        state.changes.erase(state.changes.begin() + i);
        Enter(std::move(due));
    }
}

void Scenes::Unload(std::string_view name) {
    State().unloading.emplace_back(name);
    if (!State().stepping) Lifecycle::ChangeScenes();
}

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

bool Scenes::IsLoaded(std::string_view name) { return FindScene(name); }

std::vector<Scene*> Scenes::Loaded() {
    std::vector<Scene*> loaded;
    for (auto& scene : State().scenes) loaded.push_back(scene.get());
    loaded.push_back(State().lasting.get());
    return loaded;
}

Stream<std::string> Scenes::WhenLoaded() { return State().sceneLoaded; }
Stream<std::string> Scenes::WhenUnloaded() { return State().sceneUnloaded; }

void Scenes::Define(std::string name, std::function<void()> build) {
    State().definedScenes[std::move(name)] = std::move(build);
}

std::function<void()> PrepareScene(std::string_view name) {
    auto& defined = State().definedScenes;
    auto made = defined.find(std::string(name));
    if (made != defined.end()) return made->second;
    std::string file = "scenes/" + std::string(name) + ".json", error;
    auto bytes = Resources::LoadFile(file);
    if (!bytes) throw Error("there is no scene " + std::string(name));
    auto content = Json::Parse(*bytes, &error);
    if (!content) throw Error(file + ": " + error);
    auto shared = std::make_shared<Json>(std::move(*content));
    return [=] { SceneFile::Build(*shared, file); };
}
