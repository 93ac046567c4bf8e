#pragma once

#include "engine/core/Component.h"
#include "game/appflow/IBlackout.h"

class IntroScreenController;
class SplashLoader;

// Shows the title, and then decides where this run of the game begins.
class StartupControl : public Component, public IBlackout {
public:
    Ref<SplashLoader> loader;  // may be missing
    Ref<IntroScreenController> introScreenController;

    static void CheckForRararadi();
    static void IntroScene();  // for a player without a hero
    static void NextScene();

    Property<bool>& IsReady() override { return staying; }
    void OnCreate() override;
    void OnStart() override;

private:
    Routine ShowTitle();

    Property<bool> staying{true};
};
