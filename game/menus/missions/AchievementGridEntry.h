#pragma once

#include <string>

#include "engine/core/Component.h"

class AchievementSketchbookGridPage;
class Button;
class ButtonWithText;
class Dialog;
class GraphicGroup;
class Image;
class LightRays;
class Text;

// The buttons that a tapped badge offers.
class AchievementGridActionDialog : public Component {
public:
    bool isShown() const;
    void Show(bool instantShow);
    void Hide(bool instantHide);
};

// An achievement's badge in the sketchbook.
class AchievementGridEntry : public Component {
public:
    Ref<Button> gridButton;
    Ref<Text> TitleText;
    Ref<Image> icon, BackgroundImage1;
    Ref<LightRays> BackgroundImage2;
    Ref<GraphicGroup> medal;  // pale until it is earned
    Ref<SceneObject> waitingMark, collectedMark;
    Ref<AchievementGridActionDialog> actionDialog;
    Ref<ButtonWithText> GameServiceButton;
    std::string achPanelPrefab;  // the path of the template

    void SetQuest(const std::string& achID, Ref<AchievementSketchbookGridPage> page);
    void OnClick();
    void OnOpenPanel();
    void OnOpenSocialAchievement();

private:
    void Refresh();
    void UpdateGameServiceButton(bool loggedIn);

    std::string questID;
    Ref<AchievementSketchbookGridPage> gridPage;
    Ref<Dialog> popup;
};
