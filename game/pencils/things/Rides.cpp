/*
 * Holds three small ways of moving the hero on: a log that follows a path and then loads a scene,
 * a platform that takes the hero along as its child, and a pedestal that opens the bookshelf
 * dialog if there is a dialog controller.
 */
#include "game/pencils/things/Rides.h"

#include "engine/physics/Collider.h"
#include "game/appflow/GameScreen.h"
#include "game/gameplay_ui/DialogController.h"
#include "game/gameplay_ui/GamePlayController.h"
#include "game/hero/Player.h"

REFLECT(LogController) {
    FIELD(path);
    OPERATION(AnimateAlongPath);
}

REFLECT(MovingPlatform) { OPERATION(AttachPlayer); }

REFLECT(TravelPedestal) { OPERATION(Interact); }

void LogController::AnimateAlongPath() {
    constexpr float RIDE_TIME = 5;
    // The first and last stops are entered twice, so A, B, C gives A, A, B, C, C. An empty path
    // throws here.
    std::vector<Vector3> points{path.at(0)->transform.Position()};
    for (auto& stop : path) points.push_back(stop->transform.Position());
    points.push_back(points.back());
    Tween::MoveAlong(&object, Spline::Through(points), RIDE_TIME).OnDone([] {
        GameScreen::StaticLoadSceneWithLevelComplete(1, 2);
    });
}

// Attaching replaces whatever parent the hero has; detaching leaves him with none, not with the
// one he had before.
void MovingPlatform::AttachPlayer(bool attach) {
    auto hero = Player::instance;
    if (!hero) return;
    if (attach)
        hero->object.SetParent(&object);
    else if (hero->object.Parent() == Ref<SceneObject>(&object))  // it may stand on the next one by now
        hero->object.SetParent(nullptr);
}

void MovingPlatform::OnTriggerEnter(Collider& other) {
    if (other.GetComponent<Player>()) AttachPlayer(true);
}

void MovingPlatform::OnTriggerExit(Collider& other) {
    if (other.GetComponent<Player>()) AttachPlayer(false);
}

void TravelPedestal::Interact() {
    if (auto dialogs = DialogController::GetInstance()) dialogs->ShowBookshelfDialog();
}
