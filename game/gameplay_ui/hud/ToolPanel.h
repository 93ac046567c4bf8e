#pragma once

#include <memory>
#include <vector>

#include "game/foundation/DrawingTypes.h"
#include "game/gameplay_ui/hud/HideableUI.h"

class ControlStack;
class LayoutGroup;
class Template;
class ToolButton;
class ToolPanelButton;

// The drawer of hand tools.
class ToolPanel : public HideableUI {
public:
    Ref<ToolPanelButton> toolPanelButton;
    Ref<LayoutGroup> layout;
    std::shared_ptr<Template> toolButtonTemplate;
    Ref<ControlStack> controlStack;  // held while the hero is out of control
    Property<bool> toolPanelActive{true};

    void ShowUI(bool playSound);
    void HideUI() { Hide(); }
    void Show() override;  // only when the display may show
    void ToolPanelButtonOnClick() { Toggle(); }

    void SetTool(ToolType type);
    void SetTool(Ref<ToolButton> button);  // by a press: with a sound
    using HideableUI::Refresh;
    void Refresh() override;

    void OnCreate() override;
    void OnStart() override;

private:
    void SetupButtons();
    void SetupButton(ToolType type);
    Ref<ToolButton> ButtonOf(ToolType type) const;
    void SetCurrentTool(Ref<ToolButton> button);
    void PlaySound() const;
    void ToolPanelActive(bool active);
    void PlayerInControl(bool inControl);

    std::vector<Ref<ToolButton>> buttons;
    Ref<ToolButton> currentTool;
};
