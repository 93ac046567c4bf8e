/*
 * Switches a menu tab between its logged-in and logged-out backgrounds. Only a tab with a
 * PrizeButton reacts to Refresh, and since RemoteSettingsVersusSystem is a constant false, Refresh
 * hides that tab and OpenVersus opens nothing.
 */
#include "game/services/prizes/VersusTab.h"

#include "engine/core/Log.h"
#include "engine/services/PrizeService.h"
#include "game/services/VersionManager.h"

REFLECT(VersusTab) {
    FIELD(bgLoggedIn);
    FIELD(bgLoggedOut);
    FIELD(text);
    FIELD(messageAlert);
    OPERATION(SetSelected);
    OPERATION(OpenVersus);
}

void VersusTab::OnCreate() {
    useVersus = bool(GetComponent<PrizeButton>());
    if (messageAlert) messageAlert->SetActive(false);
}

void VersusTab::Refresh(bool forceLoggedIn, bool forceLoggedOut) {
    LOG_INFO("[versus] ***** VersusTab::Refresh()");
    if (!useVersus) return;
    if (!VersionManager::RemoteSettingsVersusSystem) return object.SetActive(false);
    // forceLoggedIn wins if both flags are set; with neither, the prize service decides.
    SetSelected(forceLoggedIn || (!forceLoggedOut && PrizeService::Get().IsFullySignedIn()));
}

void VersusTab::SetSelected(bool isSelected) {
    if (bgLoggedIn) bgLoggedIn->SetActive(isSelected);
    if (bgLoggedOut) bgLoggedOut->SetActive(!isSelected);
}

void VersusTab::OpenVersus() {
    if (VersionManager::RemoteSettingsVersusSystem) PrizeService::Get().Show(PrizeService::View::Pages);
}
