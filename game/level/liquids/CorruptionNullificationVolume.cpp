/*
 * Raises the hero's InCorruptionNegateVolume flag while he is in the trigger. Contacts are counted
 * because more than one of his colliders may enter, and the flag is lowered only when the last has
 * left.
 */
#include "game/level/liquids/CorruptionNullificationVolume.h"

#include "engine/physics/Collider.h"
#include "game/foundation/ChannelLogger.h"
#include "game/hero/Player.h"

REFLECT(CorruptionNullificationVolume) {}

CorruptionNullificationVolume::CorruptionNullificationVolume() : flag(&Player::InCorruptionNegateVolume) {}

void CorruptionNullificationVolume::OnTriggerEnter(Collider& other) {
    auto hero = other.GetComponent<Player>();
    if (!hero) return;
    contacts++;
    flag.Raise(hero);
    ChannelLogger::LogChannel("info", LogSeverity::Message, "EnterTree");
}

void CorruptionNullificationVolume::OnTriggerExit(Collider& other) {
    // An exit may come after OnDisable has reset the count; it must not push the count below zero.
    if (contacts == 0 || !other.GetComponent<Player>()) return;
    if (--contacts == 0) flag.Lower();
    ChannelLogger::LogChannel("info", LogSeverity::Message, "ExitTree");
}

void CorruptionNullificationVolume::OnDisable() {
    contacts = 0;
    flag.Lower();
}
