#pragma once

#include <memory>

#include "engine/core/Event.h"
#include "game/appflow/IBlackout.h"

class Rararadi;
class Template;

// For the prologue's state machine: has the hero drawn, stands it on the desk, and leaves for the village.
class BookshelfCutsceneStickFigureCheck : public Component, public IBlackout {
public:
    std::shared_ptr<Template> stickFigureTemplate;  // the hero's body
    Ref<SceneObject> stickFigureSpawnSpot;
    Event<> onFinished;  // the hero is drawn

    static bool IsLoadingPageGone();
    static bool HasStickFigure();  // one who watches the story again need not draw another
    void CheckStickFigure();
    Ref<SceneObject> CreateStickFigure();  // its body
    void AnimateStickFigure(std::string animation);
    void ShowBlackout() { ready = false; }
    void HideBlackout();
    static void GoToHub();
    static void HubScene();

    Property<bool>& IsReady() override { return ready; }

private:
    Ref<Rararadi> hero;
    Property<bool> ready{false};
};
