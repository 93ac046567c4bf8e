/*
 * Covers the scene until its IBlackout reports that it is ready. OnStart looks that object up, and
 * Show and Hide move the cover and then follow its readiness anew.
 */
#include "game/gameplay_ui/dialogs/Blackout.h"

#include "engine/ui/AnimatedElement.h"
#include "game/appflow/GameScreen.h"
#include "game/appflow/IBlackout.h"
#include "game/gameplay_ui/dialogs/BoxParts.h"

REFLECT(Blackout) {
    FIELD(blackoutUI);
    FIELD(blackoutInterfaceGO);
    OPERATION(Show);
    OPERATION(Hide);
    OPERATION(Close);
}

void Blackout::OnCreate() {
    if (!blackoutUI) Close();
}

void Blackout::OnStart() {
    // With no object assigned the cover merely hides; an object without an IBlackout switches the
    // whole component's object off.
    if (!blackoutInterfaceGO) return blackoutUI->Hide();
    blackoutInterface = blackoutInterfaceGO->GetComponent<IBlackout>();
    if (!blackoutInterface) return Close();
    Show();
    GameScreen::WaitFor(WhileAlive(
        this, [this] { GameScreen::Instance()->tryingToLoad.OnceTrue(this, [this] { Show(); }); }));
}

void Blackout::Show() {
    blackoutUI->Show();
    FollowReadiness();
}

void Blackout::Hide() {
    blackoutUI->Hide();
    FollowReadiness();
}

void Blackout::FollowReadiness() {
    // Ends the earlier subscription, so repeated calls of Show and Hide do not pile up handlers.
    following.Dispose();
    if (!blackoutInterface) return;
    following = blackoutInterface->IsReady().Subscribe(this, [this](bool ready) {
        if (ready)
            blackoutUI->Hide();
        else
            blackoutUI->Show();
    });
}

void Blackout::Close() { object.SetActive(false); }
