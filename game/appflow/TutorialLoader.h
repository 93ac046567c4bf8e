#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/core/Event.h"
#include "engine/ui/Pointer.h"

class Template;
class TutorialController;

// Shows a tutorial in a level, when it becomes active or when its sign is tapped; never during a cutscene.
class TutorialLoader : public Component, public PointerClick {
public:
    std::shared_ptr<Template> tutorialTemplate;
    bool showOnStart = true;
    bool showOnce = false;  // for each player, by the template's name
    Event<> onCancelEvent, onConfirmEvent, onCloseEvent;

    void Show();
    void OnTutorialSignClicked();
    virtual void SetupTutorialAndShow(Ref<TutorialController> tutorial);

    void OnStart() override;
    void OnPointerClick(const PointerEvent&) override;
};

// Switches its object off for a player who has seen that tutorial.
class DestroyIfTutorialSeen : public Component {
public:
    std::string TutorialKey;

    void OnStart() override;
};

// For developers: plays the tutorials among its children, one after another.
class DebugTutorialCanvas : public Component {
public:
    void StartTutorialsPlayback();
    void OnNextTutorial();

    void OnCreate() override;
    void OnStart() override;

private:
    std::vector<Ref<TutorialController>> tutorials;
    int activeTutorialIdx = -1;
};
