/*
 * Ends whatever enters a trigger volume. OnCreate makes the collider a trigger and ensures a
 * ContactStreams, to which OnStart then subscribes, and Entered sorts each visitor by its
 * components. KillVolumeLoader builds such a volume when the scene starts, wide enough to lie
 * under the whole terrain.
 */
#include "game/level/KillTrigger.h"

#include <cmath>

#include "engine/physics/ContactStreams.h"
#include "engine/terrain/Terrain.h"
#include "game/creatures/Creature.h"
#include "game/foundation/Constants.h"
#include "game/hero/Player.h"
#include "game/hero/WalkTarget.h"

REFLECT(KillTrigger) {
    OPERATION(Enable);
    OPERATION(Disable);
    OPERATION(DisableKillTrigger);
}

REFLECT(KillVolumeLoader) { FIELD(killVolumeYPos); }

REFLECT(FallingNegateVolume) {}

void KillTrigger::OnCreate() {
    if (auto volume = GetComponent<Collider>()) volume->SetTrigger(true);
    object.GetOrAddComponent<ContactStreams>();
}

void KillTrigger::OnStart() {
    GetComponent<ContactStreams>()->TriggerEntered().Subscribe(this,
                                                               [this](auto& other) { Entered(*other); });
}

void KillTrigger::Entered(Collider& other) {
    // These tests are not exclusive: a collider that carries several of the components gets each
    // treatment in turn.
    if (auto hero = other.GetComponent<Player>()) KillPlayer(*hero);
    if (auto creature = other.GetComponent<Creature>()) KillCreature(*creature);
    if (other.GetComponent<WalkTarget>()) {
        if (Player::instance) Player::instance->CancelAction();
        GetComponent<ContactStreams>()->OnTriggerExit(other);
    }
}

void KillTrigger::KillPlayer(Player& player) {
    if (!killsHero || !player.playerSpawned) return;
    // Invincibility is lifted for this one hit and then put back as it was, so the volume takes an
    // invincible hero too.
    bool wasInvincible = std::exchange(player.DebugInvincible, false);
    player.EndGraceAfterHit();
    player.Hurt(player.maxHealth, DamageSource::Generic,
                Format(Constants::DeathSource_Obstacle, "KillVolume"));
    player.DebugInvincible = wasInvincible;
}

void KillTrigger::KillCreature(Creature& creature) { creature.Die(); }

void KillTrigger::DisableKillTrigger() {
    for (auto& trigger : Find::All<KillTrigger>()) trigger->Disable();
}

void KillVolumeLoader::OnStart() {
    Vector3 size{512, 1, 512};
    if (auto terrain = Terrain::Active()) {  // about the origin, and beyond the map on every side
        Bounds map = terrain->GetBounds();
        // The box is centred on x = 0 while the map may not be. With a centre of 100 and extents
        // of 300 the map ends at 400, and the size of 512 + 2 * 400 = 1312 reaches to 656.
        size.x += 2 * (std::abs(map.center.x) + map.extents.x);
        size.z += 2 * (std::abs(map.center.z) + map.extents.z);
    }
    auto volume = SceneObject::Create("KillVolume", &object);
    volume->transform.SetPosition({0, killVolumeYPos, 0});
    volume->AddComponent<BoxCollider>()->SetSize(size);
    volume->AddComponent<KillTrigger>();
}
