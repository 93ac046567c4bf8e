/*
 * Has the hero speak about a kind of find, in the text stored under "Finds/" and the kind. Explain
 * picks the full line or the short one, Mention does the same but gives way to anyone who is
 * talking, and both end in HeroSays, which stays silent without a hero or a localized text.
 */
#include "game/level/collectibles/FirstFind.h"

#include <algorithm>

#include "engine/core/Loop.h"
#include "engine/core/Scene.h"
#include "engine/data/Localization.h"
#include "game/hero/Player.h"
#include "game/level/Speaker.h"
#include "game/playerdata/LevelProgress.h"
#include "game/playerdata/PlayerData.h"
#include "game/progress/LevelDetails.h"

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
    // The long term has been looked up by now, so a kind with only an "_Again" text is never
    // spoken of.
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

void FirstFind::Withdraw(std::string_view kind) {
    if (Player::instance) Speaker::Of(Player::instance->object)->Withdraw(TermOf(kind));
}

static bool AreAllFound() {
    int level, stage;
    if (!LevelDetails::GetLevelAndStage(Scenes::Active(), level, stage)) return false;
    auto goals = LevelDetails::GetCurrentStageProgress(level, stage);
    // The test for empty is needed because all_of is true of an empty list: a stage without goals
    // would count as complete.
    return !goals.empty() && std::ranges::all_of(goals, [](const LevelProgress& goal) {
        return PlayerData::Instance().GetPlayerLevelProgress(&goal) >= goal.numberToFind;
    });
}

void FirstFind::TellIfAllAreFound() {
    constexpr float AFTER_ITS_OWN_WORDS = 4, SECONDS = 4;
    if (!Player::instance) return;
    // The goals are counted when the delay ends, not at the call, so what is credited in between
    // still counts.
    After(AFTER_ITS_OWN_WORDS).Subscribe(Player::instance, [] {
        if (AreAllFound()) HeroSays("Finds/All", SECONDS);
    });
}
