/*
 * Switches an object off when its check at creation fails, and logs the name of each field that
 * IsSet finds empty.
 */
#include "game/foundation/ValidatedBehaviour.h"

#include "engine/core/SceneObject.h"
#include "game/foundation/ChannelLogger.h"

void ValidatedBehaviour::ValidateOnCreate() {
    if (!ValidateComponents(true)) object.SetActive(false);
}

void ValidatedBehaviour::ReportMissing(const char* name) const {
    ChannelLogger::LogChannel("info", LogSeverity::Warning, "  {0} field is not set: {1}", name, object.name);
}
