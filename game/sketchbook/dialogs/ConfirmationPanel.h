#pragma once

#include <functional>
#include <string>

#include "game/foundation/Singleton.h"

class AnimatedElement;
class Text;

// A question with a yes and a no that lies in a scene, where there are no dialogs.
class ConfirmationPanel : public Singleton<ConfirmationPanel> {
public:
    using Action = std::function<void()>;

    Ref<AnimatedElement> uiElement;
    Ref<Text> panelNameTM, panelContentTM;

    void ShowPanel(const std::string& panelName, Action clickYes, Action clickNo = {});
    void ShowPanel(const std::string& panelName, const std::string& panelContent, Action clickYes,
                   Action clickNo);
    void ToggleActive(bool active);  // with the words that it has
    void OnClick_Yes() { Answer(callbackOnClickYes); }
    void OnClick_No() { Answer(callbackOnClickNo); }
    bool isConfirmPanelActive() const;
    bool isConfirmPanelClosing() const { return confirmPanelClosing; }  // from its opening until it is closed

private:
    void Answer(Action action);

    Action callbackOnClickYes, callbackOnClickNo;
    bool confirmPanelClosing = false;
};
