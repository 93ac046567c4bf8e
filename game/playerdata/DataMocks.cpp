/*
 * Hands out the JSON texts that come with the game, the title data by name and the catalog as one
 * text. Files are read on first request and kept, so later calls return references to the same
 * stored texts.
 */
#include "game/playerdata/DataMocks.h"

#include "engine/core/Log.h"
#include "engine/core/Loop.h"
#include "engine/data/Resource.h"

// Each name is both the key in the map and the file's name: "GameConfig" is read from
// Json/GameConfig.json.
static constexpr const char* TITLE_DATA[] = {"Achievements",  "Achievements_full_obsolete",
                                             "AdConfig",      "DropData",
                                             "DungeonConfig", "GameConfig",
                                             "NPCDialog",     "NPCQuest",
                                             "NPCRebuild",    "RewardDropData",
                                             "Tree_Data",     "VSChallenge"};

// The first letter of the file's name is the Cyrillic one.
static constexpr const char* CATALOG = "Json/\u0441atalog_items";

static std::string LoadText(const std::string& path) {
    auto text = Resources::LoadFile(path + ".json");
    if (!text) LOG_ERROR("There is no {0}", path);
    return text ? *text : "";
}

DataMocks& DataMocks::Instance() { return Loop::Get().Part<DataMocks>(); }

const std::map<std::string, std::string>& DataMocks::GetTitleData() {
    for (const char* name : TITLE_DATA) GetJsonFromResource(name, std::string("Json/") + name);
    return titleData;
}

void DataMocks::GetJsonFromResource(const std::string& title, const std::string& path) {
    // A file that could not be read is stored as an empty text, so it is neither tried nor logged
    // again.
    if (!titleData.contains(title)) titleData[title] = LoadText(path);
}

const std::string& DataMocks::GetCatalogData() {
    // The optional tells "not read yet" from "read but empty", so a failed read is not repeated
    // either.
    if (!catalog) catalog = LoadText(CATALOG);
    return *catalog;
}
