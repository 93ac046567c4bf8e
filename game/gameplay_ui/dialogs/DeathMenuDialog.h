#pragma once

#include <functional>
#include <string>

#include "engine/core/Component.h"
#include "engine/core/Enumeration.h"

class Animator;
class Button;
class Dialog;
class Image;
class SubDialog;
class Text;

ENUM(ReviveMode, None, Free, Spend)

// What the death menu offers, and how far the player has come in it.
struct ContinueState {
    int contiuneCount = 0;  // taken in this scene before
    int healCount = 0;      // bought in this menu
    ReviveMode reviveMode = ReviveMode::None;
    bool useInk = false, useAd = false;
    bool revived = false;
    bool reviveFullHeal = false;
    bool blockRestartLevel = false, blockExitToHub = false;
};

// Lets the player revive the hero and top up its health, restart, or leave. It only fills the hero's
// RespawnHealth: whoever opened it brings the hero back once it has gone.
class DeathMenuDialog : public Component {
public:
    using Choice = std::function<bool()>;  // false: refused, the menu stays
    static constexpr float HIDE_DELAY_SECS = 0.2f;

    Ref<Animator> animator;
    std::string animationTrigger = "trigger";  // once the menu has come in
    Ref<Text> titleText;
    Ref<SceneObject> avatarGroup, erasorGroup;  // the hero, being rubbed out
    Ref<SceneObject> avatarGroup2;              // and drawn again
    Ref<Button> returnButton, restartButton, exitButton, reviveHealButton;
    Ref<Image> healthFillImage;
    float healthFillAnimTime = 10;  // real seconds for the whole bar
    Ref<Text> reviveHealText, inkValue;
    Ref<SceneObject> reviveHealGroup, freeIconGroup, adIconGroup, inkIconGroup;
    Ref<SceneObject> healthGroup, needGroup;  // the bar that an offer fills; else what is amiss
    Ref<SubDialog> subDialog;

    void Setup(const ContinueState& continueState, Choice onContinue, Choice onRestart, Choice onExit,
               std::function<void()> onDialogShow, bool FTUEFlag);
    void RefreshButtons();
    void OnReviveHealButtonClick();
    void Respawn();
    void Restart();

    bool CanPlayAds() const;
    Routine PlayRewardCor();
    Routine PlayInterCor();
    void OnAdComplete();
    void ShowErrorDialog(int errorCode);
    void DialogTest();

    void SetButtonsInteractive(bool enable);
    void SetFTUEStates(bool ftueFlag);

    void OnFrame() override;

private:
    void RefreshOffer();
    int InkPrice() const;
    void PayWithInk();
    void TopUp(float share);  // of full health
    void AskForAd();
    void ChargeInk();
    void SetOfferGrey();
    void GoOn();
    void LeaveIf(const Choice& choice);

    Ref<Dialog> notification;
    Choice onContinue, onRestartFunc;
    ContinueState state;
    bool offerGrey = false;  // for good
};
