/*
 * Plays the splash pictures in order and then sets ready, which LauncherControl awaits before it
 * lets the next scene in. ShowPictures prepares each picture and runs two fades on it, in and out;
 * each fade takes the next duration from a list through an index that both share. The music starts
 * alongside, if there is a controller for it.
 */
#include "game/appflow/start/SplashLoader.h"

#include "engine/core/Time.h"
#include "engine/ui/Image.h"
#include "game/audio/MusicController.h"
#include "game/services/AnalyticsManager.h"

REFLECT(SplashLoader) {
    FIELD(splashImage);
    FIELD(backing);
    FIELD(loadingAnimation);
    FIELD(splashSprites);
    FIELD(fadeSeconds);
    FIELD(defaultFade);
    FIELD(waitTime);
    FIELD(firstSplashBackingColor);
}

void SplashLoader::OnCreate() {
    splashImage->object.SetActive(false);
    if (loadingAnimation) loadingAnimation->SetActive(false);
}

void SplashLoader::OnStart() {
    StartRoutine(ShowPictures());
    if (auto music = MusicController::Instance()) music->Play();
}

Routine SplashLoader::ShowPictures() {
    // Stops at the first empty slot, so pictures after a gap are not shown. With no pictures at
    // all, ready is set straight away.
    for (size_t i = 0; i < splashSprites.size() && splashSprites[i]; i++) {
        backing->color = i == 0 ? firstSplashBackingColor : Color::White;
        if (loadingAnimation) loadingAnimation->SetActive(i > 0);
        splashImage->sprite = splashSprites[i];
        splashImage->object.SetActive(true);
        co_await Fade(0, 1);
        co_await Fade(1, 0);
    }
    ready = true;
    AnalyticsManager::StaticSubFtueEvent(Constants::Analytics_FTUE_Startup_Step::splash_end,
                                         AnalyticsManager::Funnel::splash);
}

Routine SplashLoader::Fade(float from, float to) {
    // The index runs on across pictures. With the durations 1 and 2, the first picture comes in
    // for 1 second and goes out for 2, and the second uses defaultFade both ways.
    float seconds = currentFadeId < fadeSeconds.size() ? fadeSeconds[currentFadeId++] : defaultFade;
    // A duration of zero skips the loop, and with it the division by seconds.
    for (float elapsed = 0; elapsed < seconds; elapsed += Time::Delta()) {
        splashImage->color = Color{1, 1, 1, from + (to - from) * elapsed / seconds};
        co_await NextFrame();
    }
    // The last step of the loop stops short of the end, so the exact final opacity is set here.
    splashImage->color = Color{1, 1, 1, to};
    // Follows both fades: with the defaults a picture takes about 3 + 1 + 3 + 1 = 8 seconds.
    co_await RealSeconds(waitTime);
}
