#include "game/level/collectibles/FirstFind.h"

#include "engine/data/Localization.h"
#include "game/hero/Player.h"
#include "game/level/Speaker.h"
#include "game/playerdata/PlayerData.h"

// While somebody talks, it waits for the next of its kind.
void FirstFind::Explain(std::string_view kind) {
    constexpr float SECONDS = 3.5f;
    auto hero = Player::instance;
    std::string term = Format("Finds/{0}", kind);
    if (!hero || Speaker::SomebodyTalks() || !Localization::Find(term)) return;
    if (PlayerData::Instance().IsTutorialAlreadySeen(term)) return;
    Speaker::Of(hero->object)->Say(term, SECONDS);
}
