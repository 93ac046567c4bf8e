#pragma once

#include <string>

#include "game/foundation/ValidatedBehaviour.h"

class Button;
class Image;
class MenuPanel;

// A button that opens a menu's panel, with a badge while something waits there.
class MenuButton : public ValidatedBehaviour {
public:
    Ref<Button> button;  // else the one on this object, and so the image
    Ref<Image> image, background;
    std::string menuPrefab;  // the path of the panel's template
    Ref<SceneObject> messageAlert;

    virtual void OnClick();  // nothing while its last panel is still there

    void OnStart() override { RefreshAlert(); }

protected:
    bool ValidateComponents(bool valid) override;
    virtual bool OpensPanel() const { return true; }

private:
    void RefreshAlert();

    Ref<MenuPanel> menuPanel;
};

// The button of the news.
class MessageButton : public MenuButton {};

// Its badge shows while a quest or an achievement can be claimed. The row of buttons opens the menu.
class MissionButton : public MenuButton {
public:
    void OnFrame() override;

private:
    bool OpensPanel() const override { return false; }
};
