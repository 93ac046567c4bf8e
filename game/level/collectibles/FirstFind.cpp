#include "game/level/collectibles/FirstFind.h"

#include "engine/data/Localization.h"
#include "game/hero/Player.h"
#include "game/level/Speaker.h"
#include "game/playerdata/PlayerData.h"

void FirstFind::Explain(std::string_view kind) {
    constexpr float SECONDS = 3.5f;
    auto hero = Player::instance;
    std::string term = Format("Finds/{0}", kind);
    if (!hero || !Localization::Find(term) || PlayerData::Instance().IsTutorialAlreadySeen(term)) return;
    auto speaker = Speaker::Of(hero->object);
    speaker->Hush();  // whatever it spoke of before
    speaker->Say(term, SECONDS);
}

void FirstFind::Mention(std::string_view kind) {
    if (!Speaker::SomebodyTalks()) Explain(kind);
}
