/*
 * Brings tutorials up in a level and passes their outcome on to the loader's own events. Show
 * checks the template and the seen list, waits for cutscenes to end and for a canvas, and hands
 * the new controller to SetupTutorialAndShow. The debug canvas works instead on controllers that
 * are already among its children, and starts the next when one closes.
 */
#include "game/appflow/TutorialLoader.h"

#include <algorithm>

#include "engine/core/Template.h"
#include "game/appflow/TutorialController.h"
#include "game/drawing/DrawingManager.h"
#include "game/gameplay_ui/GamePlayController.h"
#include "game/playerdata/PlayerData.h"
#include "game/playerdata/SeenTutorialData.h"
#include "game/progress/StatManager.h"

REFLECT(TutorialLoader) {
    FIELD(tutorialTemplate);
    FIELD(showOnStart);
    FIELD(showOnce);
    FIELD(onCancelEvent);
    FIELD(onConfirmEvent);
    FIELD(onCloseEvent);
    OPERATION(Show);
    OPERATION(OnTutorialSignClicked);
}

REFLECT(DestroyIfTutorialSeen) { FIELD(TutorialKey); }
REFLECT(DebugTutorialCanvas) { OPERATION(StartTutorialsPlayback); }

void TutorialLoader::OnStart() {
    if (showOnStart) Show();
}

void TutorialLoader::Show() {
    if (!tutorialTemplate) return;
    if (showOnce && PlayerData::Instance().IsTutorialAlreadySeen(tutorialTemplate->Original().name)) return;
    GamePlayController::OnceNoCutscenePlays(this, [self = Ref<TutorialLoader>(this)] {
        // This wait isn't tied to the loader as its owner, so the inner callback tests self before
        // it uses it.
        TutorialController::ShowTutorialOnGameScreen(self->tutorialTemplate, [self](auto tutorial) {
            if (self) self->SetupTutorialAndShow(tutorial);
        });
    });
}

// A ring that is drawn over the sign ends where it began, as a click does.
void TutorialLoader::OnPointerClick(const PointerEvent&) {
    if (!DrawingManager::IsPencilInUse()) OnTutorialSignClicked();
}

void TutorialLoader::OnTutorialSignClicked() {
    if (!tutorialTemplate) return;
    StatManager::Instance().OnTutorialSignViewed(InteractablesID::Tutorialsign,
                                                 tutorialTemplate->Original().name);
    Show();
}

void TutorialLoader::SetupTutorialAndShow(Ref<TutorialController> tutorial) {
    if (!tutorial) return;
    // The events are linked before Show, which may cancel at once if no page is valid.
    tutorial->onCancelAction.Subscribe(this, [this] { onCancelEvent.Raise(); });
    tutorial->onConfirmAction.Subscribe(this, [this] { onConfirmEvent.Raise(); });
    tutorial->onCloseAction.Subscribe(this, [this] { onCloseEvent.Raise(); });
    tutorial->Show();
}

void DestroyIfTutorialSeen::OnStart() {
    // The object stays only if the key is known to be unseen. Without player data, or with an
    // empty key, it is switched off too.
    bool unseen = PlayerData::Exists() && !TutorialKey.empty() &&
                  !std::ranges::count(PlayerData::Instance().GetSeenTutorials().OnceTutorials, TutorialKey);
    if (!unseen) object.SetActive(false);
}

void DebugTutorialCanvas::OnCreate() {
    for (auto& child : object.Children()) {
        auto tutorial = child->GetComponent<TutorialController>();
        if (!tutorial) continue;
        // Keeps the children from opening together. With showOnStart cleared, switching one on
        // later doesn't show it by itself; OnNextTutorial does that.
        child->SetActive(false);
        tutorial->showOnStart = false;
        tutorial->onCloseAction.Subscribe(this, [this] { OnNextTutorial(); });
        tutorials.push_back(tutorial);
    }
}

void DebugTutorialCanvas::OnStart() {
    StartRoutine(AfterWait(NextFrame(), [this] { StartTutorialsPlayback(); }));
}

void DebugTutorialCanvas::StartTutorialsPlayback() {
    // OnNextTutorial adds one before it looks, so this leads to index 0.
    activeTutorialIdx = -1;
    OnNextTutorial();
}

void DebugTutorialCanvas::OnNextTutorial() {
    activeTutorialIdx++;
    // Playback ends after the last tutorial, and also at a reference that is empty.
    if (activeTutorialIdx >= int(tutorials.size()) || !tutorials[activeTutorialIdx]) return;
    tutorials[activeTutorialIdx]->object.SetActive(true);
    tutorials[activeTutorialIdx]->Show();
}
