#pragma once

#include "game/foundation/Singleton.h"

class AnimatedElement;
class Rectangle;

// What fits views and panels to the shape of the screen, again whenever that changes.

// The bare paper above and below a cutscene, in the colour of the level's page.
class LetterboxControl : public Singleton<LetterboxControl> {
public:
    Ref<AnimatedElement> letterboxMask;
    Ref<Rectangle> rtTop, rtBottom;
    float targetAspect = 16 / 9.0f;  // narrower screens get higher bars

    static void SetupLetterboxControl();  // makes one unless there is one
    float BarHeight(Vector2 screen) const;
    void Show();
    void Hide();

    void OnFrame() override;

private:
    Vector2 sizedFor;
};

// Keeps an element between two shapes.
class AspectRatioCap : public Component {
public:
    bool enforceMin = false, enforceMax = false;
    float aspectRatioMin = 4 / 3.0f, aspectRatioMax = 16 / 9.0f;

    void OnFrame() override;

protected:
    virtual void SetAspectRatio(float aspect) = 0;
    bool IsTooNarrow(float aspect) const { return enforceMin && aspect < aspectRatioMin; }
    bool IsTooWide(float aspect) const { return enforceMax && aspect > aspectRatioMax; }

private:
    float processedAspectRatio = -1;
};

// By its anchors: it overhangs a narrow screen and keeps to the middle of a wide one.
class AspectRatioCapAnchor : public AspectRatioCap {
protected:
    void SetAspectRatio(float aspect) override;
};

// By its scale.
class AspectRatioCapScale : public AspectRatioCap {
public:
    bool enforceScaleRatio = false;  // on a wide screen it has defaultScale
    bool useMinimumScale = false;
    float defaultScale = 1, minimumScale = 0.7f;

    float ScaleFor(float aspect) const;
    Vector3 GetUpdateAspectRatioSize() const;  // the scale for the screen as it is now

    void OnCreate() override;
    void OnStart() override { OnCreate(); }

protected:
    void SetAspectRatio(float aspect) override;
};

// An orthographic camera sees equally wide on every screen up to 16:9.
class CameraScaleRatioLock : public Component {
public:
    bool lockMaxRatio = true;  // beyond that it sees equally high
    float baseSize = 7.6f;

    float SizeFor(float aspect) const;
    void OnFrame() override;

private:
    Vector2 sizedFor;
};
