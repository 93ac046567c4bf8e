/*
 * Lists, for reflection, the fields of records that hold data and do nothing themselves. WallData
 * and VineTopTint are components, while the rest are plain structs for others to hold. A field
 * added to one of them needs its own FIELD line here before reflection can know it.
 */
#include "game/level/SceneRecords.h"

#include "engine/core/Reflection.h"
#include "engine/core/SceneObject.h"

REFLECT(WallData::Polygon) {
    FIELD(outline);
    FIELD(holes);
}
REFLECT(WallData) {
    FIELD(polygon);
    FIELD(points);
}
REFLECT(VineTopTint) { FIELD(vineTopPieces); }
REFLECT(KnockBack) {
    FIELD(active);
    FIELD(force);
    FIELD(useVectorToTarget);
    FIELD(direction);
    FIELD(supressY);
}
REFLECT(SimpleCutscene) {
    FIELD(enabled);
    FIELD(targetOffset);
    FIELD(zoomLevel);
}
REFLECT(RararadiInstructionWalkInfo) {
    FIELD(walkTarget);
    FIELD(walkPosition);
    FIELD(walkSpeed);
    FIELD(teleport);
}
REFLECT(RararadiInstructionActionInfo) { FIELD(action); }
REFLECT(RararadiInstructionSpeechInfo) {
    FIELD(show);
    FIELD(text);
    FIELD(bubbleSize);
    FIELD(fontSize);
    FIELD(showSpecial);
    FIELD(specialIndex);
    FIELD(specialState);
    FIELD(hideSpecial);
    FIELD(textEffect);
}
REFLECT(MessengerInfo) {
    FIELD(key);
    FIELD(message);
}
