/*
 * Gives the prologue's state machine its steps around the hero's drawing. CheckStickFigure opens
 * the sketchbook for a new drawing and raises onFinished when that is done. CreateStickFigure then
 * builds a body from the selected drawing and keeps its hero, which AnimateStickFigure needs. The
 * blackout follows the ready property, which ShowBlackout and HideBlackout switch. GoToHub or
 * HubScene leads on to the village.
 */
#include "game/appflow/start/BookshelfCutsceneStickFigureCheck.h"

#include "engine/core/Scene.h"
#include "engine/core/Template.h"
#include "engine/data/Localization.h"
#include "engine/physics/Collider.h"
#include "game/appflow/GameScreen.h"
#include "game/drawing/Distortion.h"
#include "game/gameplay_ui/GamePlayController.h"
#include "game/gameplay_ui/dialogs/LoadingDialog.h"
#include "game/hero/Rararadi.h"
#include "game/hero/RararadiDrawing.h"
#include "game/playerdata/DrawingData.h"
#include "game/playerdata/PlayerData.h"
#include "game/services/AnalyticsManager.h"
#include "game/sketchbook/SketchbookController.h"

REFLECT(BookshelfCutsceneStickFigureCheck) {
    FIELD(stickFigureTemplate);
    FIELD(stickFigureSpawnSpot);
    FIELD(onFinished);
    OPERATION(IsLoadingPageGone);
    OPERATION(HasStickFigure);
    OPERATION(CheckStickFigure);
    OPERATION(CreateStickFigure);
    OPERATION(AnimateStickFigure);
    OPERATION(ShowBlackout);
    OPERATION(HideBlackout);
    OPERATION(GoToHub);
    OPERATION(HubScene);
}

static void HideDisplay() {
    if (auto game = GamePlayController::Instance()) game->HideGameUI(true);
}

bool BookshelfCutsceneStickFigureCheck::IsLoadingPageGone() { return !LoadingDialog::Instance(); }

bool BookshelfCutsceneStickFigureCheck::HasStickFigure() {
    return !PlayerData::Instance().GetSketchbookDrawings(SketchbookDrawingType::Rararadi).empty();
}

void BookshelfCutsceneStickFigureCheck::CheckStickFigure() {
    // Both this wait and the drawing can outlast the component, so each callback tests self before
    // using it.
    SketchbookController::WaitFor([self = Ref<BookshelfCutsceneStickFigureCheck>(this)] {
        if (!self) return;
        AnalyticsManager::StaticMainFtueEvent(Constants::Analytics_FTUE_Step::draw_hero_start);
        auto drawn = [self] {
            if (self) self->onFinished.Raise();
        };
        SketchbookController::Instance()->CreateNewDrawing(SketchbookDrawingType::Rararadi, false, false,
                                                           drawn);
        // Comes after the drawing has been requested, so the blackout is not released while the
        // sketchbook is still being waited for.
        self->HideBlackout();
    });
}

Ref<SceneObject> BookshelfCutsceneStickFigureCheck::CreateStickFigure() {
    std::shared_ptr<DrawingData> drawn;
    // Without a selected drawing the caller gets an empty reference and hero stays as it was.
    if (!PlayerData::Instance().GetSelectedData(SketchbookDrawingType::Rararadi, drawn)) return {};
    auto body = stickFigureTemplate->Instantiate(stickFigureSpawnSpot->transform.Position());
    std::string name = drawn->name.empty() ? Localization::Get("Drawing/DefaultName") : drawn->name;
    auto figure = SceneObject::Create(name)->AddComponent<RararadiDrawing>();
    figure->LoadDrawing(drawn, true, false, false);
    hero = body->GetComponent<Rararadi>();
    // Must be measured before the drawing is set, because the drawing can change the collider's
    // height.
    float usualHeight = hero->myCollider->Height();
    hero->SetRararadiDrawing(figure);
    figure->Complete();
    figure->transform.SetLocalRotation({});
    body->transform.SetLocalScale(stickFigureSpawnSpot->transform.Scale());
    // Half the change in height, so that the feet stay on the spot. If the collider shrinks from 2
    // to 1 at a scale of 0.5, the body moves by -0.5 * 0.5 = -0.25. The scale has to be set before
    // this, since the shift is multiplied by it.
    Vector3 feetToMiddle = Vector3::Up * (hero->myCollider->Height() - usualHeight) / 2;
    body->transform.Translate(feetToMiddle * body->transform.Scale().y);  // also a flat one stands
    HideDisplay();
    return body;
}

void BookshelfCutsceneStickFigureCheck::AnimateStickFigure(std::string animation) {
    // Does nothing until CreateStickFigure has made a hero with a rig.
    if (auto rig = hero ? hero->Rig() : nullptr) rig->SetAnimation(0, animation, false);
}

void BookshelfCutsceneStickFigureCheck::HideBlackout() {
    ready = true;
    HideDisplay();
}

void BookshelfCutsceneStickFigureCheck::GoToHub() {
    GameScreen::StaticLoadSceneWithLoadingScreen(Constants::Scene_PlayerHub);
}

void BookshelfCutsceneStickFigureCheck::HubScene() {
    // Without a GameScreen the scene is loaded directly, so the step also works when none exists.
    if (auto screen = GameScreen::Instance())
        screen->LoadLevel(Constants::Scene_PlayerHub, false);
    else
        Scenes::Load(Constants::Scene_PlayerHub);
    AnalyticsManager::SetActiveScene(Constants::Scene_PlayerHub);
}
