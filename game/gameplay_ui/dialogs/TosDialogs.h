#pragma once

#include <string>
#include <vector>

#include "engine/core/Component.h"

class Button;
class Rectangle;
class ScrollView;
class Text;

// In the browser, or else here.
void ShowTerms();

// Asks a new player to accept the terms of service, and stays until then.
class TosConfirmPanel : public Component {
public:
    Ref<Text> titleTM, messageTM;

    void OnStart() override;
    void OnAcceptToS();
    void OnReviewToS();
};

// The whole terms, to be accepted. It closes itself for a player who has done so.
class TosDialog : public Component {
public:
    Ref<Text> Title, TOS_FullText;
    Ref<Rectangle> ContentRect;
    Ref<ScrollView> scrollView;
    std::vector<Ref<Text>> Labels;                 // of accepting, and of the link
    std::vector<Ref<SceneObject>> HiddenControls;  // for a new player, and for the settings
    Ref<Button> acceptButton, tosURLButton;

    void OnStart() override;
    void SetDetails(const std::string& title, const std::string& fullText, bool fromSetting);
    void OnAcceptAndContinue();
    void OnToSLink();
};

// The whole terms, as a page of another dialog.
class TosSubDialog : public Component {
public:
    Ref<Text> TOS_FullText, TOS_URLText;
    Ref<ScrollView> TOSScrollView;
    Ref<Rectangle> ContentRect;

    void OnStart() override { RefreshTOS(); }
    void RefreshTOS();
    void OnToSLink();
};
