#pragma once

#include <map>
#include <string>
#include <unordered_map>
#include <vector>

#include "engine/core/Loop.h"
#include "engine/core/Scene.h"
#include "engine/core/SceneObject.h"

// The inside of the loop, shared by the files that make up objects, scenes, routines and frames.

class Copies;

// A started routine with the routines that it waits for.
struct RunningRoutine {
    RunningRoutine(Component& owner, Routine routine) : owner(&owner), routine(std::move(routine)) {}

    Ref<Component> owner;
    Routine routine;
    std::vector<Routine::Handle> stack;  // the innermost last
    Wait wait{Wait::Frame};
    double until = 0;  // for waits that end at a time
    int sinceFrame = 0;
    unsigned sincePass = 0;
    bool waiting = false, inside = false, ended = false;

    void Start();
    void Continue();
    void WaitFor(Wait newWait);
    bool IsDue(Wait::Moment pass) const;
};

// Frame lengths do not add up exactly: a time this near counts as reached.
inline bool Reached(double now, double time) { return now > time - 1e-4; }

struct Loop::State {
    // Components with one of the frame hooks, sorted by their class's order. Who joins during a walk is
    // called from the next one on; who leaves is skipped, and taken out before its memory goes.
    struct HookList {
        std::vector<Component*> calls, joining;
        void Merge();
    };
    HookList hooks[int(Hook::Count)];
    std::vector<Ref<Component>> toStart;

    std::vector<Ref<SceneObject>> markedObjects;
    std::vector<Ref<Component>> markedComponents;
    struct LaterDestruction {
        double time;
        Ref<SceneObject> object;
    };
    std::vector<LaterDestruction> laterDestructions;
    // Destroyed, but code may still be running in them: their memory goes at the end of the frame.
    std::vector<std::unique_ptr<SceneObject>> goneObjects;
    std::vector<std::unique_ptr<Component>> goneComponents;

    std::vector<std::shared_ptr<RunningRoutine>> routines;  // in the order in which they were started
    void ForgetEndedRoutines();
    unsigned pass = 0;

    struct Timer;
    std::vector<std::shared_ptr<Timer>> timers;

    std::vector<std::unique_ptr<Scene>> scenes;
    std::unique_ptr<Scene> lasting;  // holds what outlives scene changes
    Scene* activeScene = nullptr;
    struct SceneChange {
        std::shared_ptr<SceneLoad> load;
        std::function<void()> build;
        int readInFrame = -1;  // the routines see its progress in the next one, before the old scene goes
    };
    std::vector<SceneChange> changes;
    std::vector<std::string> unloading;
    // How much of a scene is prepared: a load in the background waits until it gives 1.
    std::function<float(const std::string& scene)> preparation;
    Subject<std::string> sceneLoaded;
    std::unordered_map<std::string, std::function<void()>> definedScenes;

    std::vector<std::function<void()>> work[int(Phase::Count)];
    std::vector<std::pair<const void*, std::shared_ptr<void>>> parts;

    Subject<float> frame, lateFrame, frameEnd, physicsStep;
    double now = 0, realNow = 0, physicsTime = 0;
    float delta = 0, realDelta = 0, scale = 1;
    bool halted = false;  // whatever the scale
    int frameNumber = 0;
    float physicsStepSeconds = 0.02f;
    int physicsStepNumber = 0;
    bool inPhysicsStep = false;
    bool stepping = false, quitting = false, toldOfQuitting = false;
};

// The order in which hooks are called when things come to life, sleep and go.
struct Lifecycle {
    static inline SceneObject* constructing = nullptr;  // whose component is being made
    static inline unsigned contactListeners = 0;        // made so far: tells the physics to look for new ones

    static void Attach(std::unique_ptr<SceneObject> object, SceneObject* parent, Scene* scene);
    // The same, but wakes nothing yet.
    static void Link(std::unique_ptr<SceneObject> object, SceneObject* parent, Scene* scene);
    static std::unique_ptr<SceneObject> Detach(SceneObject& object);
    static void SetScene(SceneObject& object, Scene* scene);

    static void Refresh(SceneObject& object);  // after anything that may wake it or put it to sleep
    static void Refresh(const std::vector<SceneObject*>& objects);
    static void Wake(Scene& scene);
    static void Enable(Component& component);  // OnCreate and OnEnable, as far as due
    static void Disable(Component& component);
    static void Start(Component& component);
    static void StepHooks(Hook hook);

    static void Kill(const std::vector<SceneObject*>& objects);  // logically: the memory waits for Bury
    static void Kill(Component& component);
    static void DisableBelow(SceneObject& object, std::vector<Ref<Component>>& disabled);
    static void TellOfEnd(SceneObject& object, std::vector<SceneObject*>& told);  // and what stays below it
    static void TellOfEnd(Component& component);
    static void EndLife(SceneObject& object);
    static void Clear(Scene& scene);
    static void DestroyMarked();
    static void Bury();
    static void ChangeScenes();              // those that are due
    static void ChangeScenesOutsideFrame();  // at once, when no frame is being stepped
    static void StopRoutines(const Component& owner);

    template <class F>
    static void Guard(const Component& component, const char* hook, const F& call) {
        try {
            call();
        } catch (...) {
            Report(component, hook);
        }
    }
    static void Report(const Component& component, const char* hook);
    static std::string PathOf(const SceneObject& object);  // "Canvas/Panel/Button"

    // Parents first, until the function gives false.
    template <class F>
    static void ForEachObject(bool alsoInactive, const F& visit) {
        for (SceneObject* root : Find::Roots())
            if (!root->ForEachBelow(alsoInactive, [&](const SceneObject& one) {
                    return visit(const_cast<SceneObject&>(one));
                }))
                return;
    }

    static std::unique_ptr<SceneObject> Copy(const SceneObject& original, Copies& copies);
    template <class F>
    static void CollectBelow(SceneObject& object, const F& visit) {
        visit(object);
        for (size_t i = 0; i < object.children.size(); i++) CollectBelow(*object.children[i], visit);
    }
};

// Raises an Error when there is no such scene or its file cannot be read; else the result creates its
// objects.
std::function<void()> PrepareScene(std::string_view name);
