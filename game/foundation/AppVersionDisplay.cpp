/*
 * Writes the running game's full version, followed by ".live", into a text field at the start.
 */
#include "game/foundation/AppVersionDisplay.h"

#include "engine/core/Reflection.h"
#include "engine/ui/Text.h"
#include "game/foundation/AppVersion.h"

REFLECT(AppVersionDisplay) { FIELD(buildVersion); }

void AppVersionDisplay::OnStart() {
    if (buildVersion) buildVersion->text = AppVersion::CurrentVersion().Full() + ".live";
}
