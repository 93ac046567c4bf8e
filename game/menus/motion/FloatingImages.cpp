/*
 * Keeps a number of pictures drifting over a panel while it is visible. The spawner checks the
 * panel every frame and adds at most one picture per frame until the maximum is reached. Each
 * picture runs its own tweens and destroys itself when its time is up or it leaves the parent's
 * area, which makes room for the next. When the panel hides, the pictures are stopped and fade
 * out.
 */
#include "game/menus/motion/FloatingImages.h"

#include "engine/core/Random.h"
#include "engine/core/Template.h"
#include "engine/core/Time.h"
#include "engine/ui/AnimatedElement.h"
#include "engine/ui/Image.h"

REFLECT(FloatingImage) {
    FIELD(image);
    FIELD(maxAlpha);
    FIELD(alphaRange);
    FIELD(currentAlpha);
    FIELD(speed);
    FIELD(rotationSpeed);
}

REFLECT(FloatingImages) {
    FIELD(sprites);
    FIELD(imagePrefab);
    FIELD(maxNumberAtOnce);
    FIELD(parent);
    OPERATION(TurnOff);
}

static Vector2 AnywhereWithin(Vector2 reach) {
    return {Random::Range(-reach.x, reach.x), Random::Range(-reach.y, reach.y)};
}

void FloatingImage::OnStart() {
    secondsLeft = Random::Range(5.0f, 10.0f);
    currentAlpha = maxAlpha - (alphaRange > maxAlpha ? Random::Range(0.0f, alphaRange) : 0);
}

void FloatingImage::OnFrame() {
    secondsLeft -= Time::RealDelta();
    // Positions count from the middle, so half the parent's size reaches its edges.
    Vector2 place = object.GetOrAddComponent<Rectangle>()->AnchoredPosition(), reach = ParentSize() / 2;
    if (secondsLeft < 0 || std::abs(place.x) > reach.x || std::abs(place.y) > reach.y) object.Destroy();
}

void FloatingImage::Go() {
    Stop();
    auto area = object.GetOrAddComponent<Rectangle>();
    // It starts inside the parent but may aim up to twice as far out. With a parent 800 wide, x
    // starts between -400 and 400 and ends between -800 and 800; past 400 OnFrame removes it.
    Vector2 start = AnywhereWithin(ParentSize() / 2);
    area->SetAnchoredPosition(start);
    FadeTo(currentAlpha, 3);
    auto place = [area](Vector2 position) { area->SetAnchoredPosition(position); };
    drift = Tween::Value(this, start, AnywhereWithin(ParentSize()), speed, place).OfInterface();
    spin = Tween::TurnBy(&object, Vector3::Forward, 360, rotationSpeed).Yoyo().OfInterface();
}

// The object is not destroyed here. It fades where it is, and OnFrame removes it when its seconds
// have run out.
void FloatingImage::Stop() {
    FadeTo(0, 1);
    drift.Cancel();
    spin.Cancel();
}

void FloatingImage::FadeTo(float alpha, float seconds) {
    // Only one fade may write the color. The new one begins at the present color, so Go can follow
    // Stop without a jump.
    fade.Cancel();
    if (!image) return;
    auto paint = [this](Color color) { image->color = color; };
    fade = Tween::Value(this, image->color, WithAlpha(image->color, alpha), seconds, paint).OfInterface();
}

Vector2 FloatingImage::ParentSize() const { return object.Parent()->GetOrAddComponent<Rectangle>()->Size(); }

void FloatingImages::OnCreate() {
    if (!parent && object.Parent()) parent = object.Parent()->GetComponent<AnimatedElement>();
}

// Empty entries go, so that Spawn can pick any index.
void FloatingImages::OnStart() { std::erase(sprites, nullptr); }

void FloatingImages::OnFrame() {
    // Pictures that destroyed themselves must leave the list, or they would count against the
    // maximum.
    std::erase(images, nullptr);
    if (!parent || !parent->IsActiveAndEnabled() || !parent->IsVisible()) return TurnOff();
    parentVisible = true;
    if (std::ssize(images) < maxNumberAtOnce) Spawn();
}

void FloatingImages::TurnOff() {
    // The flag lets the pictures be stopped once for each time the panel hides, not on every
    // hidden frame.
    if (!parentVisible) return;
    parentVisible = false;
    for (auto& image : images)
        if (image) image->Stop();
}

void FloatingImages::Spawn() {
    // Without a prefab it can never show anything, so it switches its own object off.
    if (!imagePrefab) return object.SetActive(false);
    if (sprites.empty()) return;
    auto made = imagePrefab->Instantiate(&object);
    auto floating = made->GetComponent<FloatingImage>();
    if (!floating || !floating->image) return made->Destroy();
    floating->image->sprite = sprites[Random::Range(0, int(sprites.size()))];
    // It must be transparent before Go, whose fade starts from the color it finds.
    floating->image->color = WithAlpha(floating->image->color, 0);
    floating->Go();
    images.push_back(floating);
}
