#pragma once

#include "engine/core/Component.h"

class SplashLoader;

// Loads the title behind the splash, and goes there when both are done.
class LauncherControl : public Component {
public:
    Ref<SplashLoader> loader;

    void OnCreate() override;
    void OnStart() override;

private:
    Routine SetLauncher();
    Routine LoadScene();
};

// Sets the engine's steps as the game wants them, and notes whether the game is in front.
class DeviceInit : public Component {
public:
    void OnCreate() override;
    void OnApplicationFocus(bool focused) override;
};
