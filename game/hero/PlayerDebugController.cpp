/*
 * Applies the switches that are set to the hero once per frame, then clears them all.
 */
#include "game/hero/PlayerDebugController.h"

#include "game/hero/Player.h"
#include "game/hero/PlayerController.h"

REFLECT(PlayerDebugController) {
    FIELD(player);
    FIELD(damageTrigger);
    FIELD(healTrigger);
    FIELD(walkTrigger);
    FIELD(walkLocation);
}

void PlayerDebugController::OnStart() {
    if (!player) player = GetComponent<Player>();
    // Without a hero the whole object goes, not just this component.
    if (!player) object.Destroy();
}

void PlayerDebugController::OnFrame() {
    if (!player) return;
    if (damageTrigger) player->Hurt(1, DamageSource::Generic, "");
    if (healTrigger) player->GainHealth(1);
    // A zero location counts as unset; walking is set only when the hero accepts the target.
    if (walkTrigger && walkLocation != Vector3::Zero && player->SetWalkTarget(walkLocation, nullptr, true) &&
        player->pc)
        player->pc->walking = true;
    damageTrigger = healTrigger = walkTrigger = false;
}
