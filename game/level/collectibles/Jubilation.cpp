/*
 * Waits for the animator to enter the picked-up state, then once moves the object over the hero's
 * head, plays a sparkle and shows the confetti.
 */
#include "game/level/collectibles/Jubilation.h"

#include "engine/animation/Animator.h"
#include "engine/physics/Body.h"
#include "engine/terrain/TerrainMap.h"
#include "game/audio/FMODController.h"
#include "game/hero/Player.h"
#include "game/level/collectibles/Collectible.h"

REFLECT(Jubilation) { FIELD(confetti); }

void Jubilation::OnStart() {
    GetComponent<Animator>()->Entered().Is(Collectible::pickedUpTrigger).Once(this, [this] { Begin(); });
}

void Jubilation::Begin() {
    constexpr Vector3 ABOVE_AND_BEHIND{0, 5.2f, 4};  // as the camera sees it: its rays must not veil the hero
    constexpr float LEAP_SECONDS = 0.4f;
    // Physics would otherwise go on moving the body and disturb the leap.
    if (auto flying = object.GetComponentInParent<Body>()) flying->SetKinematic(true);  // caught in the air
    if (auto hero = Player::instance) {
        // The goal is worked out once, so the leap does not follow a hero who walks on meanwhile.
        Vector3 overhead = hero->transform.Position() + TerrainMap::Facing() * ABOVE_AND_BEHIND;
        Tween::Move(&object, overhead, LEAP_SECONDS).Ease(Ease::OutBack);
    }
    PlaySoundAt(AudioReference::ShortSparkle, &object);
    if (confetti) confetti->SetActive(true);
}
