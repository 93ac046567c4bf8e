/*
 * Small motions for scenery and menus, each a component that works alone. Some move their object
 * or a material a little every frame, scaled by the frame's time or computed from the clock;
 * others pick a random pace once or start a tween. What they start from is read when they start,
 * so a later change of it may need a new start.
 */
#include "game/menus/motion/Motions.h"

#include "engine/animation/Tween.h"
#include "engine/core/Loop.h"
#include "engine/core/Random.h"
#include "engine/core/Reflection.h"
#include "engine/core/SceneObject.h"
#include "engine/core/Time.h"
#include "engine/render/Graphics.h"
#include "engine/render/Material.h"
#include "engine/render/Renderer.h"
#include "engine/ui/Rectangle.h"

REFLECT(UpDownLoop) {
    FIELD(speed);
    FIELD(height);
    FIELD(startToPlay);
    OPERATION(Play);
}

REFLECT(ScrollTex) {
    FIELD(scollableMaterial);
    FIELD(direction);
    FIELD(speed);
    FIELD(isSine);
}

REFLECT(RandomizeSwayMaterial) {}

REFLECT(IntroCloudControl) {
    FIELD(wrapBufferX);
    FIELD(wrapBufferY);
    FIELD(minScrollSpeed);
    FIELD(maxScrollSpeed);
}

REFLECT(BlinkingBackground) {}

void UpDownLoop::InitPosition() { position = transform.LocalPosition(); }

void UpDownLoop::Play() {
    // While it bobs, the current place includes the swing, so taking it again as the middle would
    // shift the motion.
    if (startToPlay) return;
    InitPosition();
    startToPlay = true;
}

void UpDownLoop::OnFrame() {
    if (!startToPlay) return;
    // The swing is added to the resting place, not to the last frame's, so it cannot pile up. With
    // speed 3 and height 3 it goes 3 units up and down, once in about 2.1 seconds.
    transform.SetLocalPosition(position);  // it goes along when its book slides away
    transform.SetPosition(transform.Position() + Vector3::Up * (height * std::sin(Time::Now() * speed)));
}

void ScrollTex::OnStart() {
    if (scollableMaterial) currentOffset = scollableMaterial->textureOffset;
    // A speed of 0 would divide by zero below.
    if (!isSine || speed <= 0) return;
    // A quarter turn of the direction: {1, 0} gives {0, 1}, so the sway runs across the slide.
    Vector2 across = Vector2{-direction.y, direction.x}.Normalized();
    Tween::Value(this, -across, across, 1 / speed, [this](Vector2 sway) { sineOffset = sway; })
        .Ease(Ease::InOutSine)
        .Yoyo();
}

void ScrollTex::OnFrame() {
    // The sway is a velocity too. It is added after the speed is applied, so speed sets only how
    // fast it swings, not how strong it is.
    currentOffset += (direction * speed + sineOffset) * Time::Delta();
    if (scollableMaterial) scollableMaterial->textureOffset = currentOffset;
}

void ScrollTex::OnDestroy() {
    // Others share the material, so the shift must not stay in it.
    if (scollableMaterial) scollableMaterial->textureOffset = {};
}

void RandomizeSwayMaterial::OnStart() {
    auto renderer = GetComponent<MeshRenderer>();
    if (auto material = renderer ? renderer->OwnMaterial() : nullptr)
        material->Set("_Speed", Random::Range(20.0f, 50.0f));
}

void IntroCloudControl::OnStart() { scrollSpeed = Random::Range(minScrollSpeed, maxScrollSpeed); }

void IntroCloudControl::OnFrame() {
    auto area = object.GetOrAddComponent<Rectangle>();
    transform.Translate(transform.DirectionToWorld({-1, -0.67f, 0}) * (scrollSpeed * Time::Delta()));
    Vector2 half = Graphics::ScreenSize() / 2, place = area->AnchoredPosition();
    // On a 1920 by 1080 screen with buffers of -200 and -100, the cloud goes on until x is below
    // -1160 or y below -640. It then returns at an x between 100 and 960, with y at 540 plus half
    // its height.
    if (place.x >= float(wrapBufferX) - half.x && place.y >= float(wrapBufferY) - half.y) return;
    area->SetAnchoredPosition(
        {Random::Range(-0.5f * float(wrapBufferX), half.x), area->Height() / 2 + half.y});
}

void BlinkingBackground::OnStart() {
    Interval(10).Subscribe(this, [this] {
        // The flag is read only at each tenth second, so switching it on may take that long to
        // show.
        if (isBlinking.Get()) Tween::Shake(&object, {6, 0, 0}, 1);
    });
}
