/*
 * Gives every spread its way of opening and its exits to other scenes, and fades the blank cover.
 * Both exits go through LeaveBookFor, though going home asks first. The cover keeps one share from
 * 0 to 1, which Show applies to its images.
 */
#include "game/sketchbook/spreads/SketchbookSpread.h"

#include "engine/ui/Image.h"
#include "game/appflow/GameScreen.h"
#include "game/foundation/Constants.h"
#include "game/sketchbook/PauseMenu.h"
#include "game/sketchbook/SketchbookMenu.h"

REFLECT(SketchbookSpread) {
    FIELD(tabType);
    OPERATION(OnClickSettingsTab);
    OPERATION(OnClick_ExitMenu);
    OPERATION(OnClick_Restart);
}

REFLECT(SketchbookSpreadCover) { OPERATION(Fade); }

void SketchbookSpread::Select() {
    // Refreshed while still hidden, so the spread appears with its content up to date.
    Refresh();
    object.SetActive(true);
}

void SketchbookSpread::OnClickSettingsTab() {
    SketchbookMenu::Instance()->TabToPage(SketchbookTabType::Settings);
}

// The book is part of the game screen, which may outlive the scene.
static void LeaveBookFor(const std::string& scene, bool showLoadout) {
    auto screen = GameScreen::Instance();
    if (!screen) return;
    screen->HidePauseMenu();
    screen->LoadLevel(scene, showLoadout);
}

void SketchbookSpread::OnClick_ExitMenu() {
    PauseMenu::AskToGoHome([] { LeaveBookFor(Constants::Scene_PlayerHub, false); });
}
void SketchbookSpread::OnClick_Restart() { LeaveBookFor(Constants::GetActiveSceneName(), true); }

void SketchbookSpreadCover::OnCreate() {
    // The alphas must be read before Show(0) overwrites them.
    for (auto& image : object.GetComponentsInChildren<Image>(true))
        imageAlphaDict[image] = image->color.Get().a;
    Show(0);
}

void SketchbookSpreadCover::Fade(bool fadeIn, float time) {
    fade.Cancel();
    // Starts from the present share, so a fade turned round at 0.4 goes on from 0.4 without a
    // jump.
    fade =
        Tween::Value(this, share, fadeIn ? 1.0f : 0.0f, time, [this](float now) { Show(now); }).OfInterface();
}

void SketchbookSpreadCover::Show(float newShare) {
    share = newShare;
    for (auto& [image, alpha] : imageAlphaDict) {
        Color color = image->color;
        // An image with alpha 0.8 has 0.4 at half share.
        color.a = alpha * share;
        image->color = color;
        image->SetEnabled(share > 0);
    }
}
