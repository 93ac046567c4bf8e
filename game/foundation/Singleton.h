#pragma once

#include <functional>

#include "engine/core/Loop.h"
#include "engine/core/Reflection.h"
#include "engine/core/SceneObject.h"
#include "game/foundation/PointerEnterSettable.h"

// Four bases for managers of which one lives at most; each says what sets it apart.
//
// Work at creation goes into ClaimInstance (call the base first); what needs the registered instance goes
// into the hook, which only the one that registered gets. A second copy destroys its whole object.

// Placed in a scene, and gone with it unless it keeps itself. Whoever asks earlier or later gets none.
template <class T>
class Singleton : public PointerEnterSettable {
public:
    static Ref<T> Instance() { return instance; }  // never makes one

    void OnCreate() final { ClaimInstance(); }
    void OnDestroy() final { ReleaseInstance(); }

protected:
    virtual void ClaimInstance() {
        if (instance.Id() == Id()) return;
        if (instance) return object.Destroy();
        instance = dynamic_cast<T*>(this);
        if (instance) OnSingletonAwake();
    }
    virtual void ReleaseInstance() {
        if (instance.Id() == Id()) instance = nullptr;
    }
    virtual void OnSingletonAwake() {}

private:
    static inline Ref<T> instance;
};

// The same for one that others need as the scene begins: they can wait until it is there.
template <class T>
class WaitForSingleton : public Singleton<T> {
public:
    // At once when the instance lives, else once it does, in whichever scene that may be.
    static void WaitFor(std::function<void()> action) {
        if (Singleton<T>::Instance()) return action();
        EveryLateFrame()
            .First([](float) { return bool(Singleton<T>::Instance()); })
            .Subscribe([action = std::move(action)](float) { action(); });
    }
};

// Not to be confused with the Singleton above: this one's Instance() makes what is missing.
namespace Quenlo {

// In no scene: the first who asks makes it, so it is always there, and it outlives scenes.
template <class T>
class Singleton : public Component {
public:
    // Makes it when there is none. Its own OnCreate comes before it is registered and must not ask for it.
    static T& Instance() {
        if (instance) return *instance;
        std::string name = ReadableTypeName(typeid(T).name());
        auto holder = SceneObject::Create(name.substr(name.rfind(':') + 1));
        holder->KeepAcrossScenes();
        instance = holder->template AddComponent<T>();
        static_cast<Singleton&>(*instance).OnSingletonCreate();
        return *instance;
    }
    static bool Exists() { return bool(instance); }

protected:
    virtual void OnSingletonCreate() {}

private:
    static inline Ref<T> instance;
};

// Placed in a scene, whose end it outlives. The copies of later scenes give way to it.
template <class T>
class ManualSingleton : public Component {
public:
    bool DestroyOnSceneChange = false;  // set in the scene

    static Ref<T> Instance() { return instance; }
    static bool Exists() { return bool(instance); }

    void OnCreate() final { ClaimInstance(); }

protected:
    virtual void ClaimInstance() {
        if (instance) return object.Destroy();
        instance = dynamic_cast<T*>(this);
        if (!DestroyOnSceneChange) object.KeepAcrossScenes();
        OnSingletonCreate();
    }
    virtual void OnSingletonCreate() {}

private:
    static inline Ref<T> instance;
};

}  // namespace Quenlo
