/*
 * Asks the player to rate the game once enough stages have been completed, and keeps the answer as
 * an AppRating record in the player's title data. WithRatingPrompt counts the stages; when it is
 * time to ask, it puts the hide action of the level-complete dialog aside and gives back the first
 * question instead. From there the boxes lead on to one another and end in LeaveRating, which runs
 * the action held back.
 */
#include "engine/core/Reflection.h"
#include "engine/render/Texture.h"
#include "engine/services/Application.h"
#include "game/backend/PlayerTitleData.h"
#include "game/foundation/PalloColors.h"
#include "game/gameplay_ui/DialogController.h"
#include "game/gameplay_ui/dialogs/BoxParts.h"
#include "game/services/AnalyticsManager.h"
#include "game/services/VersionManager.h"

REFLECT(DialogController::AppRating) {
    FIELD(rated);
    FIELD(denied);
    FIELD(levelCompleted);
}

namespace {
constexpr const char* RATING_KEY = PlayerTitleData::PlayerTitleData_Key_RatingApp;

// For analytics only; what is stored is decided by the method that follows the answer.
enum class RatingAnswer { Rated, Denied, NotEnjoyed, Later };

// Reports the answer, and then goes on.
DialogController::Action Answering(RatingAnswer answer, DialogController* dialogs,
                                   void (DialogController::*next)()) {
    // Once the controller is gone, neither the report nor the next step happens.
    return WhileAlive(dialogs, [=] {
        using enum RatingAnswer;
        // Exactly one of the four flags is true: Denied gives false, true, false, false.
        AnalyticsManager::UserRatingAppEvent(answer == Rated, answer == Denied, answer == NotEnjoyed,
                                             answer == Later);
        (dialogs->*next)();
    });
}

// Read anew on each call; a value below 1 turns both counting and asking off.
int LevelsBeforeAsking() { return VersionManager::Instance().RemoteSettingsRateAppLevelCompletion; }
}  // namespace

DialogController::AppRating DialogController::GetAppRating() {
    // Without a stored record, or with an empty one, these defaults stand: no answer yet and a
    // count of 0.
    AppRating rating;
    auto stored = PlayerTitleData::Instance().TryGetPlayerTitleData(RATING_KEY);
    if (stored && !stored->empty()) ReadRecord(*stored, rating);
    return rating;
}

// Replaces the whole record, so a caller must also pass the values it wants to keep.
void DialogController::SetAppRating(bool rated, bool denied, int levelCompleted) {
    PlayerTitleData::Instance().AddOrUpdatePlayerTitleData(
        RATING_KEY, WriteRecord(AppRating{rated, denied, levelCompleted}));
}

void DialogController::ResetAppRating() { SetAppRating(false, false, 0); }

// Puts the count at the limit itself: with a limit of 3 the next check sees 3 + 1, which is not
// below 3.
void DialogController::SetRatingAvailable() { SetAppRating(false, false, LevelsBeforeAsking()); }

// Counts a completed stage, and gives what is to follow its dialog.
DialogController::Action DialogController::WithRatingPrompt(int level, int stage, Action onHide) {
    if (LevelsBeforeAsking() < 1) return onHide;
    AppRating rating = GetAppRating();
    if (rating.rated || rating.denied) return onHide;
    // Level 1 may ask only after its stage 3; its earlier stages are counted all the same.
    bool farEnough = level >= 2 || stage == 3;
    // The stage just completed is not in the stored count yet, hence the + 1. With a limit of 3, a
    // stored 1 becomes 2 and nothing is asked; a stored 2 gives 3, and the question comes.
    if (!farEnough || rating.levelCompleted + 1 < LevelsBeforeAsking()) {
        SetAppRating(false, false, rating.levelCompleted + 1);
        return onHide;
    }
    // The count is not written here. If the boxes go unanswered the record stays as it was, and
    // the next stage that may ask does so again.
    onHideLevelComplete = std::move(onHide);
    return WhileAlive(this, [this] { ShowRatingDialogStep1(); });
}

// One that goes without an answer, by the back key, lets the game go on.
void DialogController::ShowRatingBox(const char* title, const char* message,
                                     std::vector<DialogButtonGroup> buttons) {
    // Given as hide action and as failure action, so the game also goes on when the box cannot be
    // shown.
    auto unanswered = UnlessAnswered(buttons, WhileAlive(this, [this] { LeaveRating(); }));
    ShowDialogBox(Localization::Get(title), Localization::Get(message), nullptr, buttons, unanswered,
                  unanswered);
}

void DialogController::ShowRatingDialogStep1() {
    auto no = Answering(RatingAnswer::NotEnjoyed, this, &DialogController::OpenContactDialog);
    // A yes is not reported, since the second box will bring the real answer.
    auto yes = WhileAlive(this, [this] { ShowRatingDialogStep2(); });
    ShowRatingBox("Dialogs/Rate_My_Game_1", "Dialogs/Rate_My_Game_2",
                  {BoxButton("No", "Dialogs/Rate_My_Game_4", no, PalloColors::PaletteRed),
                   BoxButton("Yes", "Dialogs/Rate_My_Game_3", yes, PalloColors::LightGreen)});
}

void DialogController::ShowRatingDialogStep2() {
    auto never = Answering(RatingAnswer::Denied, this, &DialogController::DisableRatingGame);
    auto later = Answering(RatingAnswer::Later, this, &DialogController::Later);
    auto now = Answering(RatingAnswer::Rated, this, &DialogController::RateGame);
    ShowRatingBox("Dialogs/Rate_My_Game_5", "Dialogs/Rate_My_Game_6",
                  {BoxButton("NoThanks", "Dialogs/Rate_My_Game_7", never, PalloColors::PaletteRed),
                   BoxButton("Later", "Dialogs/Rate_My_Game_8", later, PalloColors::PaletteRed),
                   BoxButton("RateNow", "Dialogs/Rate_My_Game_9", now, PalloColors::LightGreen)});
}

void DialogController::OpenContactDialog() {
    // The button has no action: the hide action below does the work, so it runs once however the
    // box goes.
    DialogButtonGroup ok{"Ok", {}, {}, Resources::Load<Sprite>(okSprite), PalloColors::LightGreen};
    auto message =
        Localization::Get("Dialogs/Rate_My_Game_11") + "\n\n" + Localization::Get("Dialogs/Rate_My_Game_12");
    ShowDialogBox(Localization::Get("Dialogs/Rate_My_Game_10"), message, nullptr, {ok},
                  WhileAlive(this, [this] { DisableRatingGame(); }));
}

void DialogController::RateGame() {
    // Stored before the link opens, since the player may leave the game there.
    SetAppRating(true, false, 0);
    Application::OpenLink(VersionManager::Instance().RemoteSettingsUrl);
    LeaveRating();
}

void DialogController::Later() {
    // The count starts again from 0, so the full number of stages must pass before the next
    // question.
    ResetAppRating();
    LeaveRating();
}

void DialogController::DisableRatingGame() {
    SetAppRating(false, true, 0);
    LeaveRating();
}

void DialogController::LeaveRating() {
    // The member is emptied before the call, so a second call does nothing, and an action which
    // holds back a new one does not have it wiped afterwards.
    if (auto goOn = std::exchange(onHideLevelComplete, nullptr)) goOn();
}
