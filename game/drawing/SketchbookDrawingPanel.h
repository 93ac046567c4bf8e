#pragma once

#include <memory>
#include <vector>

#include "engine/core/Component.h"
#include "engine/core/Template.h"

class Button;

// A button for every blueprint that the player owns: each begins a drawing of its kind.
class SketchbookDrawingPanel : public Component {
public:
    std::shared_ptr<Template> sketchbookButtonPrefab;
    Ref<SceneObject> buttonContainer;
    Ref<SceneObject> note;  // around them, hidden while there are none

    void Show() { buttonContainer->SetActive(true); }
    void Hide() { buttonContainer->SetActive(false); }
    void SetupButtons();
    bool ValidateComponents() const;  // true when something is missing

    void OnCreate() override;
    void OnEnable() override;

private:
    std::vector<Ref<Button>> buttons;
};
