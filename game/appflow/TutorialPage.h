#pragma once

#include "engine/core/SceneObject.h"

class Breadcrumb;
class Button;
class TutorialController;

// One page of a tutorial. One whose object is inactive is left out.
class TutorialPage : public Component {
public:
    Ref<SceneObject> pageElement;  // what is on it
    Ref<Breadcrumb> breadcrumb;

    virtual bool Show(bool show);  // both say whether the page counts
    virtual bool OnSelection() { return object.IsActiveSelf(); }
    void Select();
    void SetParent(Ref<TutorialController> owner) { tutorialController = owner; }

private:
    Ref<TutorialController> tutorialController;
};

// The dot that stands for a page, and leads to it.
class Breadcrumb : public Component {
public:
    Ref<SceneObject> activeDisplay;
    Ref<Button> button;
    Property<bool> active{false};

    void SetPage(Ref<TutorialPage> page);
    void OnStart() override;
};
