/*
 * Fills the play panel for the stage chosen on a story book page and hands its button press back
 * to that page. The page calls SetStage, which stores page and node and draws them through
 * Refresh; a press goes to the page's Play, which tests for itself whether the stage can be
 * started.
 */
#include "game/menus/bookshelf/LevelUnlockButton.h"

#include "engine/core/Log.h"
#include "engine/core/Reflection.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "game/foundation/Constants.h"
#include "game/menus/bookshelf/StageNode.h"
#include "game/menus/bookshelf/StoryBookPage.h"

REFLECT(LevelUnlockButton) {
    FIELD(playButton);
    FIELD(playButtonBackground);
    FIELD(playButtonIcon);
    FIELD(stagePicture);
    FIELD(playButtonText);
    FIELD(stageName);
    FIELD(stageGoal);
    FIELD(playImage);
}

void LevelUnlockButton::OnCreate() {
    playButton->clicked.Subscribe(this, [this] {
        if (storyBookPage) storyBookPage->Play();
    });
}

void LevelUnlockButton::SetStage(Ref<StoryBookPage> page, Ref<StageNode> node) {
    storyBookPage = page;
    stage = node;
    Refresh();
}

void LevelUnlockButton::Refresh() {
    static const Color GREEN{0x56 / 255.0f, 0xCA / 255.0f, 0x33 / 255.0f, 1};
    if (!stage) return;
    LOG_INFO("[BS] SetStage() {0}x{1} stage.stageStatus= {2}", stage->Level(), stage->stage,
             stage->stageStatus.Get());
    bool playable = stage->IsPlayable();
    playButtonIcon->sprite = playImage;
    playButtonText->term = "BookshelfMenu/StoryBook_Button";
    // Colour and interactable follow the same flag, so the button is never green and dead at once.
    playButtonBackground->color = playable ? GREEN : Constants::DisabledButton_Color;
    playButton->object.SetActive(true);
    playButton->interactable = playable;

    stagePicture->sprite = stage->Picture();
    stageName->text = stage->Name();
    // A playable 1x3 puts 1 and 3 into the goal pattern; a stage out of reach gets one fixed term.
    stageGoal->term = playable ? Format(Constants::Localization_Goal_Stage, stage->Level(), stage->stage)
                               : std::string("BookshelfMenu/Stage_NotReached");
}
