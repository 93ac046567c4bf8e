#pragma once

#include <memory>

#include "engine/core/Component.h"
#include "engine/core/Maths.h"

class Material;

// Bobs up and down, as the arrow over the next stage does.
class UpDownLoop : public Component {
public:
    float speed = 3, height = 3;
    bool startToPlay = false;

    void InitPosition();  // it bobs around where it is now
    void Play();

    void OnStart() override { InitPosition(); }
    void OnFrame() override;

private:
    Vector3 position;
};

// Slides the picture of a material, for all who share it.
class ScrollTex : public Component {
public:
    std::shared_ptr<Material> scollableMaterial;
    Vector2 direction{1, 0};
    float speed = 1;
    bool isSine = false;  // it also sways from side to side

    void OnStart() override;
    void OnFrame() override;
    void OnDestroy() override;

private:
    Vector2 currentOffset, sineOffset;
};

// Lets a thing sway at a pace of its own.
class RandomizeSwayMaterial : public Component {
public:
    void OnStart() override;
};

// A cloud that drifts down across the title, and comes in again at the top.
class IntroCloudControl : public Component {
public:
    int wrapBufferX = 0, wrapBufferY = 0;
    float minScrollSpeed = 25, maxScrollSpeed = 50;

    void OnStart() override;
    void OnFrame() override;

private:
    float scrollSpeed = 1;
};

// Shakes now and then, to be noticed.
class BlinkingBackground : public Component {
public:
    Property<bool> isBlinking;

    void OnStart() override;
};
