/*
 * Fits the pause spread's words and buttons to the active scene. Refresh does this each time the
 * book opens here: PausedStage looks the scene up as a level and stage, and ButtonActive compares
 * its type with the list given for a button. The stage line and the restart button need a stage as
 * well as a fitting scene type. Words that depend on language or player name are handed over as
 * terms or functions, not as finished text.
 */
#include "game/sketchbook/spreads/SketchbookSpreadPause.h"

#include <algorithm>

#include "engine/data/Localization.h"
#include "engine/ui/Button.h"
#include "engine/ui/Text.h"
#include "game/foundation/Constants.h"
#include "game/gameplay_ui/DialogController.h"
#include "game/menus/widgets/TextController.h"
#include "game/playerdata/PlayerData.h"
#include "game/sketchbook/SketchbookMenu.h"
#include "game/sketchbook/SketchbookParts.h"

REFLECT(SketchbookSpreadPause) {
    BASE(SketchbookSpread);
    FIELD(playerTitleText);
    FIELD(playerTitleBottomText);
    FIELD(playerTitleBottomText2);
    FIELD(pauseWelcomeTitleText);
    FIELD(pauseBodyText);
    FIELD(restartButton);
    FIELD(settingsButton);
    FIELD(storybookButton);
    FIELD(quitButton);
    FIELD(restartButtonTextController);
}

static std::optional<LevelAndStage> PausedStage() {
    // Empty when the active scene belongs to no stage, which the callers have to check.
    return Constants::FindStage(Constants::GetActiveSceneName());
}

static std::string TitleOf(LevelAndStage here) {
    // If the pattern has no translation, a level titled "Forest" and a stage titled "Bridge" give
    // "Forest: Bridge".
    return Format(Localization::Find("LevelDetails/LevelDialog_LevelStage").value_or("{0}: {1}"),
                  Localization::Get(Format(Constants::Localization_Title_Level, here.level)),
                  Localization::Get(Format(Constants::Localization_Title_Stage, here.level, here.stage)));
}

bool SketchbookSpreadPause::ButtonActive(std::initializer_list<SceneType> types) {
    SceneType type = Constants::GetActiveSceneType();
    // A UI scene other than the bookshelf passes whatever the list says. The bookshelf itself
    // passes only if the list names UI.
    if (type == SceneType::UI && Constants::GetActiveSceneName() != Constants::Scene_Bookshelf_Menu)
        return true;
    return std::ranges::count(types, type) > 0;
}

void SketchbookSpreadPause::OnStart() {
    if (playerTitleText)
        PlayerData::Instance().playerName.Subscribe(
            this, [this] { playerTitleText->SetWords(PlayerData::GetPluralPlayerName); });
    if (playerTitleBottomText) playerTitleBottomText->term = "Pause/PlayerTitle_Bottom";
    if (pauseWelcomeTitleText) pauseWelcomeTitleText->term = "Pause/WelcomeTitle";
    if (pauseBodyText) pauseBodyText->term = "Pause/WelcomeBody";
}

void SketchbookSpreadPause::Refresh() {
    using enum SceneType;
    auto book = SketchbookMenu::Instance();
    SetLevelAndStageName();
    // SetRestartText comes second on purpose: it changes the texts, and is skipped in scenes where
    // the button is hidden anyway. Its result also hides the button when there is no stage to
    // restart.
    SetShown(restartButton, ButtonActive({Playable, PlayableBoss}) && SetRestartText());
    SetShown(settingsButton, book && book->HasSettings && ButtonActive({Playable, PlayableBoss, Hub, UI}));
    SetShown(storybookButton, ButtonActive({Playable, PlayableBoss, Hub}));
    SetShown(quitButton, ButtonActive({Playable, PlayableBoss, Hub, UI}));
}

void SketchbookSpreadPause::SetLevelAndStageName() {
    auto here = PausedStage();
    SetShown(playerTitleBottomText2, here && ButtonActive({SceneType::Playable, SceneType::PlayableBoss}));
    // The function holds its own copy of the stage, because the text may call it after this method
    // has returned.
    if (here && playerTitleBottomText2)
        playerTitleBottomText2->SetWords([here] {
            return Format(Localization::Get("Pause/Stage"), here->level, here->stage, TitleOf(*here));
        });
}

bool SketchbookSpreadPause::SetRestartText() {
    auto here = PausedStage();
    auto words = restartButtonTextController;
    // Both are needed: the controller to write on, and the stage to name in the description.
    if (!words || !here) return false;
    words->SetEnabled(false);  // it would put its own terms back
    if (words->text) words->text->term = "Pause/RestartButton";
    if (words->description)
        words->description->SetWords([here] {
            return Format(Localization::Find("Pause/RestartButton_Description").value_or("{0}"),
                          TitleOf(*here));
        });
    return true;
}

void SketchbookSpreadPause::ActivateButtons(bool active) {
    if (restartButton) restartButton->SetEnabled(SetRestartText());
    for (auto& button : {settingsButton, storybookButton, quitButton})
        if (button) button->SetEnabled(active);
}

void SketchbookSpreadPause::OnClickSettingsTab() {
    // Opens the dialog over the book, where the base class would turn to the settings spread.
    if (auto dialogs = DialogController::GetInstance()) dialogs->ShowSettingsDialog();
}
