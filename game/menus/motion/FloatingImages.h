#pragma once

#include <memory>
#include <vector>

#include "engine/animation/Tween.h"
#include "engine/core/Component.h"

class AnimatedElement;
class Image;
class Sprite;
class Template;

// A picture that fades in, drifts and spins for a few seconds of real time.
class FloatingImage : public Component {
public:
    Ref<Image> image;
    float maxAlpha = 1, alphaRange = 0;
    float currentAlpha = 1;                // that it fades to
    float speed = 20, rotationSpeed = 10;  // seconds for the drift, and for a turn

    void Go();  // from somewhere on its parent
    void Stop();

    void OnStart() override;
    void OnFrame() override;

private:
    Vector2 ParentSize() const;
    void FadeTo(float alpha, float seconds);

    Tween drift, spin, fade;
    float secondsLeft = 0;
};

// Keeps some pictures drifting over a panel while that is visible.
class FloatingImages : public Component {
public:
    std::vector<std::shared_ptr<Sprite>> sprites;
    std::shared_ptr<Template> imagePrefab;
    int maxNumberAtOnce = 0;
    Ref<AnimatedElement> parent;  // else that of its object's parent

    void TurnOff();

    void OnCreate() override;
    void OnStart() override;
    void OnFrame() override;

private:
    void Spawn();

    std::vector<Ref<FloatingImage>> images;
    bool parentVisible = false;
};
