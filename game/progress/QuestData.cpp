/*
 * Picks a quest's text for the language in use, with no other language as fallback.
 */
#include "game/progress/QuestData.h"

#include "engine/data/Localization.h"

std::string QuestData::Translate(const Texts& texts) {
    auto found = texts.find(Localization::Current().code);
    return found == texts.end() ? std::string() : found->second;
}
