/*
 * Runs the base class's loading, then ReadValues, then SavePlayer, with a log message before and
 * after.
 */
#include "game/playerdata/LoadPlayerFromPlayFab.h"

#include "game/foundation/ChannelLogger.h"

void LoadPlayerFromPlayFab::LoadPlayerData() {
    ChannelLogger::LogChannel("playfab", LogSeverity::Message, "LoadFromPlayfab: LoadPlayerData");
    PlayerDataLoader::LoadPlayerData();
    ReadValues();
    SavePlayer();
    ChannelLogger::LogChannel("playfab", LogSeverity::Message, "LoadFromPlayfab: Done");
}
