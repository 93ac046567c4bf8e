/*
 * Makes a checkpoint the active one when the hero touches it. The trigger calls Activate, which
 * reports to the RespawnController and plays the animation and sound; Deactivate readies it for
 * another touch.
 */
#include "game/level/Checkpoint.h"

#include "engine/animation/Animator.h"
#include "game/audio/FMODController.h"
#include "game/hero/Player.h"
#include "game/hero/PlayerTrigger.h"
#include "game/level/RespawnController.h"

REFLECT(Checkpoint) {
    FIELD(orderedIndex);
    FIELD(initialPlayerSpawn);
    FIELD(activated);
    OPERATION(Activate);
    OPERATION(Deactivate);
}

static bool IsHeroInPlay(const Ref<Collider>& other) {
    auto hero = other->GetComponent<Player>();
    return hero && hero->Ready && hero->playerSpawned;
}

void Checkpoint::OnStart() {
    animator = object.GetComponentInChildren<Animator>();
    firstTimeAccessingSpawnPoint = HasSpawnParent();
    // Stays count as well as entries, because a hero who appears inside the trigger may not be in
    // play yet when he enters.
    if (auto trigger = object.GetComponentInChildren<PlayerTrigger>())
        trigger->TriggerEntered().Merge(trigger->TriggerStays()).Where(IsHeroInPlay).Subscribe(this, [this] {
            Activate();
        });
}

bool Checkpoint::HasSpawnParent() const { return object.Parent() && object.Parent()->tag == "PlayerSpawn"; }

bool Checkpoint::IsSpawnPoint() const { return initialPlayerSpawn || HasSpawnParent(); }

void Checkpoint::Activate() {
    // Stays call this over and over; only the first gets through.
    if (activated) return;
    activated = true;
    if (auto respawn = RespawnController::Instance()) respawn->SetActiveCheckpoint(this);
    if (animator) animator->SetTrigger("Activate");
    if (!firstTimeAccessingSpawnPoint) PlaySoundAt(AudioReference::Checkpoint, &object);
    // Under a spawn parent the first activation is silent; any later one is heard.
    firstTimeAccessingSpawnPoint = false;
}

void Checkpoint::Deactivate() {
    if (!activated) return;
    activated = false;
    if (animator) animator->SetTrigger("Deactivate");
}
