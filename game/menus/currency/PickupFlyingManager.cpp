/*
 * Makes an icon for a currency that was picked up and moves it over the screen to that currency's
 * counter. AddObject builds the icon and queues a flight, OnFrame advances the flights, and Fly
 * makes the counter bounce and destroys the icon on arrival. A type without an entry in
 * Identifications gets no icon.
 */
#include "game/menus/currency/PickupFlyingManager.h"

#include <algorithm>

#include "engine/animation/Animator.h"
#include "engine/core/Reflection.h"
#include "engine/core/SceneObject.h"
#include "engine/core/Time.h"
#include "engine/ui/Image.h"

REFLECT(PickupFlyingManager::FlyingObjectDefinition) {
    FIELD(Type);
    FIELD(Pos);
    FIELD(PickupSprite);
    FIELD(Animator);
}

REFLECT(PickupFlyingManager) {
    FIELD(FlyingStartInSeconds);
    FIELD(FlyingTimeInSeconds);
    FIELD(FlyingIconSize);
    FIELD(IconShrinkBegin);
    FIELD(Identifications);
    FIELD(AnimatorController);
}

void PickupFlyingManager::OnCreate() {
    // A second manager leaves the first one in place.
    if (!instance) instance = this;
}

void PickupFlyingManager::AddObject(CurrencyType type, Vector3 screenPoint) {
    auto definition = std::ranges::find(Identifications, type, &FlyingObjectDefinition::Type);
    if (definition == Identifications.end()) return;
    auto made = SceneObject::Create("FlyingPickup_" + ToText(type), &object);
    made->SetActive(false);  // an animator reads its data when it wakes
    auto icon = made->AddComponent<Rectangle>();
    icon->SetPivot({0.5f, 0});
    icon->SetSize({FlyingIconSize, FlyingIconSize});
    auto image = made->AddComponent<Image>();
    image->sprite = definition->PickupSprite;
    image->keepsAspect = true;
    image->catchesPointer = false;
    image->takesRoom = false;  // it would chase words away
    auto animator = AnimatorController ? made->AddComponent<Animator>() : nullptr;
    if (animator) animator->data = AnimatorController;
    made->SetActive(true);
    if (animator) animator->SetTrigger(Bounce);
    made->transform.SetPosition(screenPoint.XY());
    flights.push_back({icon, *definition, screenPoint.XY()});
}

void PickupFlyingManager::OnFrame() {
    for (Flight& flight : flights) Fly(flight);
    // Finished flights go after the loop, as erasing inside it would upset the iteration. Icons
    // that something else destroyed are swept out too.
    std::erase_if(flights,
                  [](const Flight& flight) { return !flight.icon || flight.icon->object.IsDestroyed(); });
}

void PickupFlyingManager::Fly(Flight& flight) const {
    if (!flight.icon) return;
    flight.seconds += Time::Delta();
    // Clamped to 0 before the start time, so the icon waits where it was picked up. The easing
    // starts fast and ends slowly: half of the time gives 0.5 * 1.5 = 0.75 of the way.
    float share = Clamp01((flight.seconds - FlyingStartInSeconds) / FlyingTimeInSeconds);
    float eased = share * (2 - share);
    // The counter's position is read every frame, so the icon still meets it if it moves
    // meanwhile.
    if (flight.to.Pos)
        flight.icon->transform.SetPosition(Lerp(flight.from, flight.to.Pos->transform.Position(), eased));
    // Shrinks from full size at IconShrinkBegin to nothing at the counter. With 96 and 0.9, an
    // eased share of 0.95 gives 0.05 * 96 / 0.1 = 48.
    if (eased > IconShrinkBegin)
        flight.icon->SetSize(Vector2::One * ((1 - eased) * FlyingIconSize / (1 - IconShrinkBegin)));
    if (flight.seconds <= FlyingStartInSeconds + FlyingTimeInSeconds) return;
    if (flight.to.Animator) flight.to.Animator->SetTrigger(Bounce);
    flight.icon->object.Destroy();
}
