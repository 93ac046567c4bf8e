/*
 * Links the steps of the first hour to the game: a machine's action reports one and finishes at
 * once, and a hint asks each frame whether its step has passed.
 */
#include "game/services/FtueSteps.h"

#include "game/services/AnalyticsManager.h"

REFLECT(FtueEventCaster) { FIELD(ftue_Step); }

void FtueEventCaster::OnEnter() {
    AnalyticsManager::StaticMainFtueEvent(ftue_Step);
    Finish();
}

REFLECT(FTUEObjectActivator) { FIELD(ftueStep); }

void FTUEObjectActivator::OnFrame() {
    if (AnalyticsManager::StaticHasPassedMainFtueEvent(ftueStep)) object.Destroy();
}
