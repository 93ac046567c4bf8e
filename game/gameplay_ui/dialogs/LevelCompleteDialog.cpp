/*
 * Fills the dialog shown at the end of a stage. OnCreate greys the stars, then OnStart quiets the
 * music, names the level and stage, and builds one indicator for each kind of progress. The
 * indicators decide the number of stars, which are coloured and popped up in turn. A coroutine
 * records the result one frame later, reading the level and stage that SetLevelInfo stored, so the
 * names have to be looked up before the indicators are set up.
 */
#include "game/gameplay_ui/dialogs/LevelCompleteDialog.h"

#include <algorithm>

#include "engine/animation/Tween.h"
#include "engine/core/Scene.h"
#include "engine/core/Template.h"
#include "engine/data/Files.h"
#include "engine/data/Localization.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "game/audio/FMODController.h"
#include "game/audio/MusicController.h"
#include "game/backend/PlayerTitleData.h"
#include "game/foundation/ChannelLogger.h"
#include "game/foundation/Constants.h"
#include "game/menus/bookshelf/ProgressIndicator.h"
#include "game/playerdata/LevelProgress.h"
#include "game/progress/LevelDetails.h"
#include "game/progress/StatManager.h"

REFLECT(LevelCompleteDialog) {
    FIELD(progressTemplate);
    FIELD(levelHeader);
    FIELD(levelText);
    FIELD(stageHeader);
    FIELD(stageText);
    FIELD(layout);
    FIELD(starsToFill);
    FIELD(stars);
    FIELD(starColored);
    FIELD(starGrey);
}

// A missing translation is logged and replaced by the given words, so the dialog opens with
// readable text all the same.
static std::string TextOr(const std::string& term, const char* otherwise) {
    auto text = Localization::Find(term);
    if (!text)
        ChannelLogger::LogChannel("info", LogSeverity::Error, "LevelCompleteDialog {0} not found", term);
    return text.value_or(otherwise);
}

// One after the other they spring up, each with a chime and a few sparks.
static void PopStar(const Ref<SceneObject>& star, int place) {
    // With these numbers the first star starts at 0.55 seconds, the second at 0.95 and the third
    // at 1.35, which ends at 1.75. As APART equals SECONDS, a star starts just as the one before
    // it comes to rest.
    constexpr float FIRST = 0.55f, APART = 0.4f, SECONDS = 0.4f;
    // Flattened to nothing at once, or the star would stand there at full size during its delay.
    star->transform.SetLocalScale({0, 0, 1});
    Tween::Scale(star, Vector3::One, SECONDS)
        .Delay(FIRST + APART * float(place))
        .Ease(Ease::OutBack)
        .OfInterface()
        .OnStart([star] {
            // Sound and sparks hang on the start of the tween and not on this call, so they wait
            // out the delay along with the star.
            PlaySound(AudioReference::SingleSparkle);
            if (auto sparks = star->Parent()->GetComponentInChildren<ParticleSystem>()) sparks->Play();
        });
}

void LevelCompleteDialog::OnCreate() {
    // Grey is the resting state: SetStars later colours only the stars that were earned and leaves
    // the others alone.
    for (auto& star : stars)
        if (star) star->color = starGrey;
}

void LevelCompleteDialog::OnStart() {
    if (auto music = MusicController::Instance()) {
        music->StopRoutines();  // after a boss the level's tune waits to begin again
        music->StopFade();
    }
    PlaySoundAt(AudioReference::Victory, &object);
    SetLevelInfo();
    SetupProgressIndicators();
}

void LevelCompleteDialog::SetLevelInfo() {
    // Fills the members level and stage, which RecordStars needs as well as the texts below.
    if (!LevelDetails::GetLevelAndStage(Scenes::Active(), level, stage))
        return ChannelLogger::LogChannel("info", LogSeverity::Error,
                                         "SetLevelInfo level information not found");
    // The lookup key itself is built from the numbers, while the two headers below look up a fixed
    // key and put the number into the text found.
    levelText->text = TextOr(Format(Constants::Localization_Title_Level, level), "[Level Name]");
    stageText->text = TextOr(Format(Constants::Localization_Title_Stage, level, stage), "[Stage Name]");
    levelHeader->text = Format(TextOr("Dialogs/LevelComplete_LevelHeader", "Level {0}"), level);
    stageHeader->text = Format(TextOr("Dialogs/LevelComplete_StageHeader", "Stage {0}"), stage);
}

void LevelCompleteDialog::SetupProgressIndicators() {
    // Without a layout or a template nothing can be counted, and finishing the stage is still
    // worth one star.
    starsToFill = 1;
    if (layout && progressTemplate) {
        for (auto& progress : LevelDetails::GetCurrentStageProgress()) SetupProgressIndicator(progress);
        // Has to follow the loop, because StarsEarned judges by the indicators which the loop has
        // collected.
        starsToFill = StarsEarned();
    }
    SetStars();
    StartRoutine(RecordStars());
}

// They may complete achievements, and the frame in which the dialog opens has enough to do.
Routine LevelCompleteDialog::RecordStars() {
    co_await NextFrame();
    // The stage is named by its scene, formatted from level and stage, and starsToFill is final by
    // now because SetupProgressIndicators settled it before starting this routine.
    StatManager::Instance().OnStageCompleteWithStars(
        InteractablesID::Stagestar, Format(Constants::Scene_Level, level, stage), starsToFill);
    Files::Together([] { PlayerTitleData::Instance().ForceSavePlayerTitleData(); });
}

void LevelCompleteDialog::SetupProgressIndicator(const LevelProgress& progress) {
    // An entry without a type gets no indicator and so has no say in the number of stars.
    if (progress.type == ProgressType::None) return;
    auto made = progressTemplate->Instantiate(layout);
    auto indicator = made->GetComponent<ProgressIndicator>();
    if (!indicator) {
        ChannelLogger::LogChannel("info", LogSeverity::Error,
                                  "The progress template has no ProgressIndicator");
        // The copy already lies in the layout, so it is removed again and does not leave an empty
        // place there.
        return made->Destroy();
    }
    // The indicator gets a copy of its own, so it does not depend on the list the caller is
    // walking through.
    indicator->SetInfo(std::make_shared<LevelProgress>(progress));
    progressIndicators.push_back(indicator);
}

int LevelCompleteDialog::StarsEarned() const {
    int all = int(stars.size());
    // With three stars, everything completed gives 3, at least one thing found gives 2, and
    // nothing found gives 1. A stage without indicators counts as completed, since all_of holds
    // for an empty list.
    if (std::ranges::all_of(progressIndicators, [](auto& one) { return one->AllCompleted(); })) return all;
    if (std::ranges::any_of(progressIndicators, [](auto& one) { return one->numCompleted > 0; }))
        return all - 1;
    return 1;
}

void LevelCompleteDialog::SetStars() {
    // The smaller of the two counts is the limit, so a starsToFill larger than the list cannot
    // reach past its end.
    for (int i = 0; i < std::min(starsToFill, int(stars.size())); i++) {
        stars[i]->color = starColored;
        PopStar(&stars[i]->object, i);
    }
}
