/*
 * Answers questions about the player's progress from saved data and the running scene, without
 * fields of its own. The chapter answers rest on FurthestStage, with 1-1 assumed if there is none.
 * For the thanks, ask AreThanksDue, say the terms of GiveThanks, then call NoteThanks, which ends
 * them for that chapter.
 */
#include "game/menus/hub/Story.h"

#include "engine/core/Reflection.h"
#include "engine/core/Scene.h"
#include "game/appflow/GameScreen.h"
#include "game/backend/PlayerTitleData.h"
#include "game/foundation/Constants.h"
#include "game/hero/Player.h"
#include "game/playerdata/PlayerData.h"
#include "game/progress/LevelDetails.h"

REFLECT(Story) {
    OPERATION(HeroHasArrived);
    OPERATION(IsVisit);
    OPERATION(HasBegun);
    OPERATION(VillageIsBlotted);
    OPERATION(BookIsMended);
    OPERATION(NextStage);
    OPERATION(OwnsPencil);
    OPERATION(Welcome);
    OPERATION(AreThanksDue);
    OPERATION(GiveThanks);
    OPERATION(NoteThanks);
}

static constexpr const char* THANKED_CHAPTER = "ThankedChapter";  // a key of the player's title data

// 0 in the middle of one.
static int ChapterJustEnded() {
    // Being at stage 1 means the chapter before has ended: 3-1 gives 2, 3-2 gives 0, and 1-1 gives
    // 0 as well.
    auto [level, stage] = PlayerData::FurthestStage().value_or(LevelAndStage{1, 1});
    return stage == 1 ? level - 1 : 0;
}

bool Story::HeroHasArrived() {
    auto hero = Player::instance;
    return hero && hero->playerSpawned.Get() && hero->AllowMovement();
}

bool Story::IsVisit() { return !GameScreen::Visit.empty(); }

bool Story::HasBegun() {
    auto seen = PlayerTitleData::Instance().TryGetPlayerTitleData(Constants::TitleDataKey_SeenPrologue);
    return seen == Constants::True || PlayerData::Instance().IsPlayerPassedLevel(Constants::Scene_Level_1x1);
}

bool Story::VillageIsBlotted() { return PlayerData::Instance().IsRararadiCorrupt(); }

bool Story::BookIsMended() {
    auto book = LevelDetails::instance;
    // Takes the last entry as the final chapter. With 5 there, stage 6-1 gives 5 >= 5, while 5-3
    // gives 0.
    return book && !book->levelsIncluded.empty() && ChapterJustEnded() >= book->levelsIncluded.back();
}

std::string Story::NextStage() {
    auto [level, stage] = PlayerData::FurthestStage().value_or(LevelAndStage{1, 1});
    auto book = LevelDetails::instance;
    if (!book || !book->Includes(level)) return {};
    std::string scene = Format(Constants::Scene_Level, level, stage);
    // A chapter may be in the book before its scene exists; then the result is empty too.
    return Scenes::Exists(scene) ? scene : std::string();
}

bool Story::OwnsPencil(PencilType pencil) {
    return PlayerData::Instance().HasPencil(pencil) > LoadoutState::None;
}

std::vector<std::string> Story::Welcome() {
    if (PlayerData::Instance().IsTutorialAlreadySeen("Village/Mimi_Welcome")) return {"Village/Mimi_Go"};
    return {"Village/Mimi_Welcome", "Village/Mimi_Lost", "Village/Mimi_Go"};
}

bool Story::AreThanksDue() {
    int chapter = ChapterJustEnded();
    auto thanked = PlayerTitleData::Instance().TryGetPlayerTitleData(THANKED_CHAPTER);
    // Only the latest thanked chapter is stored, so with 1 noted and chapter 2 just ended, thanks
    // are due.
    return chapter > 0 && thanked != std::to_string(chapter);
}

std::vector<std::string> Story::GiveThanks() {
    int chapter = ChapterJustEnded();
    std::vector<std::string> terms{Format("Village/Mimi_Thanks_{0}", chapter)};
    bool goesOn = BookIsMended() || !NextStage().empty();
    // Just after chapter 1, with a next stage, the terms are Mimi_Thanks_1, Mimi_Onward_1 and
    // Mimi_Rebuild.
    terms.push_back(goesOn ? Format("Village/Mimi_Onward_{0}", chapter) : "Village/Mimi_Blank");
    if (chapter == 1) terms.push_back("Village/Mimi_Rebuild");
    return terms;
}

void Story::NoteThanks() {
    // Without this a call in mid-chapter would store 0.
    if (!AreThanksDue()) return;
    PlayerTitleData::Instance().AddOrUpdatePlayerTitleData(THANKED_CHAPTER,
                                                           std::to_string(ChapterJustEnded()));
}
