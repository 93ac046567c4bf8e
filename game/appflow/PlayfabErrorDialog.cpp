/*
 * Listens to the stream of service events and puts up a dialog for the critical ones. An event
 * that carries a retry operation gets a button that runs it. One without gets a button that clears
 * the login flags and loads the intro scene.
 */
#include "game/appflow/PlayfabErrorDialog.h"

#include "engine/core/Scene.h"
#include "engine/core/Text.h"
#include "engine/data/Localization.h"
#include "engine/ui/Dialogs.h"
#include "game/backend/PlayFabWrapper.h"
#include "game/backend/PlayerLogin.h"
#include "game/foundation/Constants.h"
#include "game/foundation/PalloColors.h"
#include "game/playerdata/PlayerData.h"

Subscription PlayfabErrorDialog::Watch(Owner owner) {
    return PlayFabWrapper::EventStream<LoggablePlayFabEvent>().Subscribe(owner, [](auto& event) {
        if (event->CriticalError()) Show(*event);
    });
}

static void Restart() {
    PlayerData::Instance().playerDataLoaded = false;
    PlayerData::Instance().playerLogin->loggedIn = false;
    Scenes::Load(Constants::Scene_Intro);
}

// The player data remember which call a reconnection was about.
static void NoteRejectedCall(const ServiceError& error, bool retries) {
    constexpr int BAD_REQUEST = 400;
    // Only a status of 400 is noted, under the endpoint that was called.
    if (error.HttpCode != BAD_REQUEST) return;
    auto& player = PlayerData::Instance();
    retries ? player.AddRetryOp(error.ApiEndpoint) : player.SetRestarted(error.ApiEndpoint);
}

void PlayfabErrorDialog::Show(const LoggablePlayFabEvent& event) {
    // An event without an error goes on with a default one, so nothing below has to check.
    auto error = event.Error.value_or(ServiceError());
    bool retries = bool(event.RetryOp());
    // Without a retry the only way on is a restart, so the other dialogs go first.
    if (!retries) Dialogs::HideAll(true);
    NoteRejectedCall(error, retries);
    auto& client = PlayFabWrapper::Instance();
    if (client.LoggedInToPlayFab()) client.PlayfabErrorEvent(ToText(error.Error));

    DialogRequest box;
    box.title = Localization::Get("Dialogs/Random_Playfab_Error");
    // Some errors have a text of their own.
    auto message = Localization::Find(Format("ConnectGame/PLAYFAB_ERR_{0}", int(error.Error)));
    // For error number 7 the term is ConnectGame/PLAYFAB_ERR_7; if it isn't found, the general
    // text stands in.
    box.message = message ? *message : Localization::Get("Dialogs/Random_Playfab_Body");
    if (retries)
        box.buttons = {
            {"Retry", Localization::Get("Dialogs/ERR_Retry"), event.RetryOp(), PalloColors::Green}};
    else
        box.buttons = {
            {"Restart", Localization::Get("Dialogs/DeathMenu_Restart"), Restart, PalloColors::LightRed}};
    Dialogs::Show(std::move(box));
}
