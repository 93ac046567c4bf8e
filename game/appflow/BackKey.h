#pragma once

#include "engine/core/Component.h"

// The back key of a phone arrives as Escape. Each scene has one of the two handlers.
class BackKeyHandler : public Component {
public:
    virtual void HandleBack() = 0;
    void OnFrame() override;

protected:
    explicit BackKeyHandler(const char* logName) : logName(logName) {}
    void Trace(std::string_view step) const;

private:
    const char* logName;
    float lastBackTime = -10;  // real seconds
};

// In play: what lies over the world answers, or else the pause menu opens.
class GameplayBackHandler : public BackKeyHandler {
public:
    GameplayBackHandler() : BackKeyHandler("Gameplay") {}
    void HandleBack() override;
};

// Asks whether the player wants to leave the game.
class IntroExitConfirm : public Component {
public:
    static inline Ref<IntroExitConfirm> Instance;

    void ShowExitConfirm();
    void ResetState() { showing = false; }
    bool IsShowing() const { return showing; }

    void OnCreate() override { Instance = this; }

private:
    bool showing = false;
};

// On the title: what lies on top answers, or else a question whether to quit.
class IntroBackHandler : public BackKeyHandler {
public:
    Ref<IntroExitConfirm> exitConfirm;

    IntroBackHandler() : BackKeyHandler("Intro") {}
    void HandleBack() override;
};

namespace DialogBackHelper {
bool TryCloseTopDialog();
}
