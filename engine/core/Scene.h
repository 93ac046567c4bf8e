#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/Object.h"
#include "engine/core/Routine.h"
#include "engine/core/Stream.h"

class SceneObject;

// A loaded scene: a name and its root objects.
class Scene {
public:
    explicit Scene(std::string name);
    ~Scene();

    const std::string name;
    std::vector<std::unique_ptr<SceneObject>> roots;
    bool awake = false;  // nothing in it runs before everything is there
    bool unloading = false;
};

// A load in the background. Progress rests at 0.9 until the scene may be activated.
class SceneLoad {
public:
    std::string name;
    bool additive = false;
    bool mayActivate = true;
    float progress = 0;
    bool done = false;
    std::string error;  // why it failed; the old scene then stays

    bool Failed() const { return !error.empty(); }
};

// Loads scene files "scenes/NAME" and says what is loaded. A scene change destroys the old scenes' objects
// at the end of the frame and then creates the new ones, so code that asks for it runs on to its end.
// Resources that nobody holds any more are freed then.
class Scenes {
public:
    // Raises an Error, and leaves everything as it was, when the scene cannot be read.
    static void Load(std::string_view name, bool additive = false);
    static std::shared_ptr<SceneLoad> LoadInBackground(std::string_view name, bool additive = false);
    static void Unload(std::string_view name);

    static Scene& Active();
    static void SetActive(std::string_view name);
    static bool Exists(std::string_view name);  // it is in the build
    static bool IsLoaded(std::string_view name);
    static std::vector<Scene*> Loaded();  // the one of the objects that outlive scenes comes last

    static Stream<std::string> WhenLoaded();  // after every OnCreate of the scene, before its first frame

    // Scenes made by code: tests and tools. Takes the place of the file of that name.
    static void Define(std::string name, std::function<void()> build);
};

inline Wait Finished(std::shared_ptr<SceneLoad> load) {
    return Until([load] { return load->done || load->Failed(); });
}
