/*
 * Fits the letterbox bars, interface elements and the orthographic camera to the screen. Each part
 * looks at the screen every frame but recalculates only when it has changed, so a changed field
 * alone has no effect until then. Bars and camera compare the size in pixels; the caps compare
 * only width by height, as their anchors and scale depend on nothing else about the screen.
 */
#include "game/appflow/cutscenes/ScreenShape.h"

#include "engine/core/Template.h"
#include "engine/render/Camera.h"
#include "engine/terrain/Terrain.h"
#include "engine/terrain/Theme.h"
#include "engine/ui/AnimatedElement.h"
#include "engine/ui/Image.h"

REFLECT(LetterboxControl) {
    FIELD(letterboxMask);
    FIELD(rtTop);
    FIELD(rtBottom);
    FIELD(targetAspect);
    OPERATION(Show);
    OPERATION(Hide);
}
REFLECT(AspectRatioCap) {
    FIELD(enforceMin);
    FIELD(enforceMax);
    FIELD(aspectRatioMin);
    FIELD(aspectRatioMax);
}
REFLECT(AspectRatioCapAnchor) { BASE(AspectRatioCap); }
REFLECT(AspectRatioCapScale) {
    BASE(AspectRatioCap);
    FIELD(enforceScaleRatio);
    FIELD(useMinimumScale);
    FIELD(defaultScale);
    FIELD(minimumScale);
}
REFLECT(CameraScaleRatioLock) {
    FIELD(lockMaxRatio);
    FIELD(baseSize);
}

static float WidthByHeight() { return Graphics::ScreenSize().x / Graphics::ScreenSize().y; }

void LetterboxControl::SetupLetterboxControl() {
    if (Instance()) return;
    if (auto bars = Resources::Load<Template>("Prefabs/LetterboxControl")) bars->Instantiate();
}

// Half the height left free by a picture of targetAspect, plus 10, and at least 110. A 1000 by
// 1000 screen at 16:9 has a ratio of 0.5625, so 437 are free and each bar gets 218 + 10 = 228. At
// 16:9 or wider nothing is free and 110 holds.
float LetterboxControl::BarHeight(Vector2 screen) const {
    float ratio = screen.x / screen.y / targetAspect;
    int spare = int(screen.y - ratio * screen.y) / 2;
    return float(std::max(spare + 10, 110));
}

void LetterboxControl::Show() {
    if (!letterboxMask) return;
    if (auto level = Terrain::Active(); level && level->theme)
        for (auto& strip : letterboxMask->object.GetComponentsInChildren<Image>(true))
            strip->color = level->theme->Paint("page");
    letterboxMask->Show();
}

void LetterboxControl::Hide() {
    if (letterboxMask) letterboxMask->Hide();
}

void LetterboxControl::OnFrame() {
    if (sizedFor == Graphics::ScreenSize()) return;
    sizedFor = Graphics::ScreenSize();
    for (auto& bar : {rtTop, rtBottom})
        if (bar) bar->SetRelativeSize({bar->RelativeSize().x, BarHeight(sizedFor)});
}

void AspectRatioCap::OnFrame() {
    // The stored value starts at -1, which no screen has, so the first frame always sets the
    // element.
    if (processedAspectRatio == WidthByHeight()) return;
    processedAspectRatio = WidthByHeight();
    SetAspectRatio(processedAspectRatio);
}

void AspectRatioCapAnchor::SetAspectRatio(float aspect) {
    float wanted = IsTooNarrow(aspect) ? aspectRatioMin : IsTooWide(aspect) ? aspectRatioMax : aspect;
    // Negative on a narrow screen. At aspect 1 with a minimum of 4:3 it is -0.167, so the anchors
    // run from -0.167 to 1.167; at aspect 2 with a maximum of 16:9 they run from 0.056 to 0.944.
    float inset = (aspect - wanted) / 2 / aspect;
    if (auto area = GetComponent<Rectangle>()) area->SetAnchors({inset, 0}, {1 - inset, 1});
}

float AspectRatioCapScale::ScaleFor(float aspect) const {
    // With a minimum of 4:3, aspect 1 gives 0.75 and aspect 0.8 gives 0.6, which minimumScale
    // lifts to 0.7 when it is used.
    if (IsTooNarrow(aspect)) return std::max(aspect / aspectRatioMin, useMinimumScale ? minimumScale : 0);
    if (IsTooWide(aspect)) return enforceScaleRatio ? defaultScale : aspect / aspectRatioMax;
    return 1;
}

Vector3 AspectRatioCapScale::GetUpdateAspectRatioSize() const {
    return Vector3::One * ScaleFor(WidthByHeight());
}

// Scales at once instead of at the first frame. Repeating it does no harm, because the scale is
// set and not multiplied.
void AspectRatioCapScale::OnCreate() { SetAspectRatio(WidthByHeight()); }

void AspectRatioCapScale::SetAspectRatio(float aspect) {
    if (GetComponent<Rectangle>()) transform.SetLocalScale(Vector3::One * ScaleFor(aspect));
}

float CameraScaleRatioLock::SizeFor(float aspect) const {
    constexpr float WIDE = 16 / 9.0f;
    // Size times aspect stays constant, which keeps the visible width. From 7.6 at 16:9 the size
    // grows to about 10.1 at 4:3; at 2:1 it stays 7.6 when locked and falls to about 6.8 when not.
    return aspect > WIDE && lockMaxRatio ? baseSize : baseSize * WIDE / aspect;
}

void CameraScaleRatioLock::OnFrame() {
    if (sizedFor == Graphics::ScreenSize()) return;
    sizedFor = Graphics::ScreenSize();
    if (auto camera = GetComponent<Camera>()) camera->size = SizeFor(WidthByHeight());
}
