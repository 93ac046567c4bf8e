#include "game/level/collectibles/Jubilation.h"

#include "engine/animation/Animator.h"
#include "engine/physics/Body.h"
#include "game/audio/FMODController.h"
#include "game/hero/Player.h"
#include "game/level/collectibles/Collectible.h"

REFLECT(Jubilation) { FIELD(confetti); }

void Jubilation::OnStart() {
    GetComponent<Animator>()->Entered().Is(Collectible::pickedUpTrigger).Once(this, [this] { Begin(); });
}

void Jubilation::Begin() {
    constexpr float ABOVE_THE_HERO = 4.5f, LEAP_SECONDS = 0.4f;
    if (auto flying = object.GetComponentInParent<Body>()) flying->SetKinematic(true);  // caught in the air
    if (auto hero = Player::instance) {
        Vector3 overhead = hero->transform.Position() + Vector3::Up * ABOVE_THE_HERO;
        Tween::Move(&object, overhead, LEAP_SECONDS).Ease(Ease::OutBack);
    }
    PlaySoundAt(AudioReference::ShortSparkle, &object);
    if (confetti) confetti->SetActive(true);
}
