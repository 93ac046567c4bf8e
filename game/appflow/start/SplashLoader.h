#pragma once

#include <memory>
#include <vector>

#include "engine/core/SceneObject.h"

class Image;
class Sprite;

// Fades the splash pictures in and out, one after another.
class SplashLoader : public Component {
public:
    Ref<Image> splashImage, backing;
    Ref<SceneObject> loadingAnimation;  // behind every picture but the first
    std::vector<std::shared_ptr<Sprite>> splashSprites;
    std::vector<float> fadeSeconds;  // in, out, in, out …
    float defaultFade = 3;           // once those are used up
    float waitTime = 1;              // after each fade
    Color firstSplashBackingColor = Color::White;
    Value<bool> ready{false};  // the last picture has gone

    void OnCreate() override;
    void OnStart() override;

private:
    Routine ShowPictures();
    Routine Fade(float from, float to);

    size_t currentFadeId = 0;
};
