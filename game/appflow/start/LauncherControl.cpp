/*
 * Takes the program from the splash to the intro scene. OnStart reports the launch and starts a
 * routine that keeps the screen on, enables the splash loader and loads the scene in the
 * background. The scene may take over after both its loading has come far enough and the loader's
 * ready flag is true; a failed load ends the routine first. DeviceInit works apart from this: it
 * sets the engine's time steps and passes changes of focus to Hardware.
 */
#include "game/appflow/start/LauncherControl.h"

#include "engine/core/Scene.h"
#include "engine/core/Time.h"
#include "engine/loading/Preload.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/render/Window.h"
#include "engine/services/Hardware.h"
#include "engine/ui/AnimatedElement.h"
#include "game/appflow/start/SplashLoader.h"
#include "game/services/AnalyticsManager.h"

REFLECT(LauncherControl) { FIELD(loader); }
REFLECT(DeviceInit) {}

void DeviceInit::OnCreate() {
    constexpr int TARGET_FRAME_RATE = 30;  // a limit only where no graphics chip sets the pace
    Window::SetFrameLimit(TARGET_FRAME_RATE);
    Time::SetPhysicsStep(0.033f);
    ParticleSystem::SetLongestStep(0.044f);
}

void DeviceInit::OnApplicationFocus(bool focused) { Hardware::Get().inFront = focused; }

void LauncherControl::OnCreate() {
    LOG_INFO("*** SystemInfo.systemMemorySize = {0}", Hardware::Get().MemorySize());
}

void LauncherControl::OnStart() {
    AnalyticsManager::StaticMainFtueEvent(Constants::Analytics_FTUE_Step::launch);
    StartRoutine(SetLauncher());
}

Routine LauncherControl::SetLauncher() {
    Hardware::Get().KeepScreenOn();
    // Subscribed before the loader is enabled, so that the change to ready cannot be missed; it
    // serves the log alone, as LoadScene watches the flag itself.
    loader->ready.OnceTrue(this, [] { LOG_INFO("Loader transition finished"); });
    co_await Seconds(0.02f);
    loader->SetEnabled(true);
    if (auto panel = GetComponent<AnimatedElement>()) panel->Show(true);
    co_await LoadScene();
}

Routine LauncherControl::LoadScene() {
    using enum Constants::Analytics_FTUE_Startup_Step;
    AnalyticsManager::StaticSubFtueEvent(startscene_loadasync, AnalyticsManager::Funnel::splash);
    Preload::Begin(Constants::Scene_Intro);
    auto load = Scenes::LoadInBackground(Constants::Scene_Intro);
    // Must be set before the first wait. Otherwise the scene could replace the splash while its
    // pictures are still fading.
    load->mayActivate = false;
    while (load->progress < 0.9f && !load->Failed()) co_await NextFrame();
    // The loop above also ends on failure, so the two outcomes are told apart here, before the
    // progress is taken as success.
    if (load->Failed()) {
        LOG_ERROR("Tried to load a scene that didn't exist: {0}", load->error);
        co_return;
    }
    LOG_INFO("LoadLog: Load scene async progress {0} BREAK!", load->progress);
    while (!loader->ready) co_await NextFrame();
    // Lifts the hold set above, now that the splash has finished too.
    load->mayActivate = true;
    LOG_INFO("LoadLog: Load scene async progress activated");
    AnalyticsManager::StaticSubFtueEvent(startscene_showstart, AnalyticsManager::Funnel::splash);
}
