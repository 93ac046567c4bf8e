#pragma once

#include <functional>
#include <vector>

#include "engine/core/Event.h"
#include "game/foundation/Singleton.h"

class AnimatedElement;

// Begins a playable scene once the hero, the game screen, the in-level controller and the respawn controller
// are ready. Until then, and during a change of scene, its blackout covers the world.
class LevelLoader : public WaitForSingleton<LevelLoader> {
public:
    Ref<AnimatedElement> uiElementCanvas;  // the blackout
    Ref<SceneObject> blackout;             // its object
    Event<> onLevelLoaded;
    Value<bool> ready{false};

    void AddElement(Stream<bool> isReady, int finalCount);
    void WhenReadyDoThis(std::function<void()> action);

    // The completion runs when the scene's opening flythrough is over; at once when it has none.
    void UncoverBehindTitle();
    void StartOpeningCutsceneWhenReady(bool setCameraToSpawn, std::function<void()> completion);
    void StartOpeningCutscene(bool setCameraToSpawn, std::function<void()> completion);
    void CutscenesCompleted();

    static void BlackoutShow();
    void BlackoutShowThis();
    void BlackoutHideThis() { BlackoutHideThis(nullptr); }
    void BlackoutHideThis(std::function<void()> action);  // the action runs when it has faded out
    void HideBlackoutWhenCameraLockedOn(std::function<void()> action);
    void BlackOutFadeOutCompleted_WithCallback();
    void BlackoutFadeOutComplete() { onLevelLoaded.Raise(); }

    static void FixBrokenTutorial();

    void OnStart() override;

protected:
    void OnSingletonAwake() override;

private:
    template <class Element>
    void Await(const char* name, float progress);
    void AllElementsReady();

    std::vector<Stream<bool>> readyElements;
    bool hasOpened = false;
    std::function<void()> callback;  // for when the blackout has faded out
};
