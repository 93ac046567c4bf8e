#include "game/level/liquids/CorruptionNullificationVolume.h"

#include "engine/physics/Collider.h"
#include "game/foundation/ChannelLogger.h"
#include "game/hero/Player.h"

REFLECT(CorruptionNullificationVolume) {}

void CorruptionNullificationVolume::OnTriggerEnter(Collider& other) {
    auto hero = other.GetComponent<Player>();
    if (!hero) return;
    contacts++;
    hero->InCorruptionNegateVolume = true;
    ChannelLogger::LogChannel("info", LogSeverity::Message, "EnterTree");
}

void CorruptionNullificationVolume::OnTriggerExit(Collider& other) {
    auto hero = other.GetComponent<Player>();
    if (!hero || contacts == 0) return;
    contacts--;
    if (!hero->InCorruptionNegateVolume) return;
    hero->InCorruptionNegateVolume = contacts > 0;
    ChannelLogger::LogChannel("info", LogSeverity::Message, "ExitTree");
}
