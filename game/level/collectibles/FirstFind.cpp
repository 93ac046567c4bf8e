#include "game/level/collectibles/FirstFind.h"

#include "engine/data/Localization.h"
#include "game/hero/Player.h"
#include "game/level/Speaker.h"
#include "game/playerdata/PlayerData.h"

static std::string TermOf(std::string_view kind) { return Format("Finds/{0}", kind); }

static void HeroSays(const std::string& term, float seconds) {
    if (!Player::instance || !Localization::Find(term)) return;
    auto speaker = Speaker::Of(Player::instance->object);
    speaker->Hush();  // whatever it spoke of before
    speaker->Say(term, seconds);
}

void FirstFind::Explain(std::string_view kind) {
    constexpr float A_GLANCE = 2;
    std::string term = TermOf(kind);
    if (!Player::instance || !Localization::Find(term)) return;
    if (PlayerData::Instance().IsTutorialAlreadySeen(term))
        HeroSays(term + "_Again", A_GLANCE);
    else
        Repeat(kind);
}

void FirstFind::Repeat(std::string_view kind) {
    constexpr float SECONDS = 5;
    HeroSays(TermOf(kind), SECONDS);
}

void FirstFind::Mention(std::string_view kind) {
    if (!Speaker::SomebodyTalks()) Explain(kind);
}
