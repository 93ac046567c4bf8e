/*
 * Holds three views of the terms of service and the steps they share. The confirm panel and the
 * full dialog both accept through AcceptTerms, which stores the answer, saves it and closes the
 * dialog around them. The page inside another dialog only shows the terms. Links go through
 * OpenPage, which tries the browser first and falls back to an alert, and the two views that
 * scroll are sized by FitToTerms.
 */
#include "game/gameplay_ui/dialogs/TosDialogs.h"

#include "engine/data/Localization.h"
#include "engine/services/Application.h"
#include "engine/ui/Button.h"
#include "engine/ui/Dialogs.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Text.h"
#include "game/backend/PlayerTitleData.h"
#include "game/gameplay_ui/DialogController.h"
#include "game/playerdata/PlayerData.h"
#include "game/services/AnalyticsManager.h"

REFLECT(TosConfirmPanel) {
    FIELD(titleTM);
    FIELD(messageTM);
    OPERATION(OnAcceptToS);
    OPERATION(OnReviewToS);
}

REFLECT(TosDialog) {
    FIELD(Title);
    FIELD(TOS_FullText);
    FIELD(ContentRect);
    FIELD(scrollView);
    FIELD(Labels);
    FIELD(HiddenControls);
    FIELD(acceptButton);
    FIELD(tosURLButton);
}

REFLECT(TosSubDialog) {
    FIELD(TOS_FullText);
    FIELD(TOS_URLText);
    FIELD(TOSScrollView);
    FIELD(ContentRect);
    OPERATION(OnToSLink);
}

static constexpr float TERMS_MARGIN = 40;

// Closes the dialog, unless the acceptance does not stick.
static bool AcceptTerms(SceneObject& panel) {
    // The flag is read back after it is set. If it did not hold, nothing is saved, the dialog
    // stays open and the caller learns of it by false.
    auto& player = PlayerData::Instance();
    player.SetAcceptedToS(true);
    if (!player.HasAcceptedToS()) return false;
    PlayerTitleData::Instance().ForceSavePlayerTitleData();
    panel.GetComponentInParent<Dialog>()->Hide();
    return true;
}

// In the browser; without one, only these words.
static void OpenPage(const char* title, const char* words) {
    // The address comes from the translations, so each language can have a page of its own.
    if (Application::OpenLink(Localization::Get("Tos/URL"))) return;
    if (auto dialogs = DialogController::GetInstance())
        dialogs->ShowAlert(Localization::Get(title),
                           Format("<size=85%>{0}</size>", Localization::Get(words)));
}

void ShowTerms() { OpenPage("Tos/Title", "Tos/FullText"); }

// For where the terms themselves can be read already.
static void ShowDetails() { OpenPage("Tos/URL_Title", "Tos/Details"); }

static void FitToTerms(ScrollView& view, Rectangle& content, const Text& terms, float margin) {
    // Only the height follows the text: terms rendered 1200 high with a margin of 40 make the
    // content 1240 high. The text has to be in place before this call, as its rendered height is
    // what counts.
    content.SetSize({content.Width(), terms.RenderedHeight() + margin});
    view.SetPosition({0, 1});
}

void TosConfirmPanel::OnStart() {
    titleTM->term = "Tos/Title";
    messageTM->term = "Tos/Message";
    // Reports that the question was shown; tos_ok follows only once it has been accepted.
    AnalyticsManager::StaticMainFtueEvent(Constants::Analytics_FTUE_Step::tos);
}

void TosConfirmPanel::OnAcceptToS() {
    // The step is reported only if the acceptance held, so a failed attempt does not count as one.
    if (AcceptTerms(object)) AnalyticsManager::StaticMainFtueEvent(Constants::Analytics_FTUE_Step::tos_ok);
}

void TosConfirmPanel::OnReviewToS() { ShowDetails(); }

void TosDialog::OnStart() {
    // Hiding does not end the method: the labels, the size and the buttons below are still set up.
    if (PlayerData::Instance().HasAcceptedToS()) object.GetComponentInParent<Dialog>()->Hide();
    // The order in the list matters: the label for accepting comes first, the one for the link
    // second.
    Labels.at(0)->term = "Tos/Accept";
    Labels.at(1)->term = "Tos/URL_Title";
    FitToTerms(*scrollView, *ContentRect, *TOS_FullText, TERMS_MARGIN);
    if (acceptButton) acceptButton->clicked.Subscribe(this, [this] { OnAcceptAndContinue(); });
    if (tosURLButton) tosURLButton->clicked.Subscribe(this, [this] { OnToSLink(); });
}

void TosDialog::SetDetails(const std::string& title, const std::string& fullText, bool fromSetting) {
    Title->text = title;
    TOS_FullText->text = fullText;
    // A new text has another height, so the fit made in OnStart no longer holds and is made again.
    FitToTerms(*scrollView, *ContentRect, *TOS_FullText, TERMS_MARGIN);
    // Exactly one of the two is shown: the first for a new player, the second when the dialog is
    // opened from the settings.
    HiddenControls.at(0)->SetActive(!fromSetting);
    HiddenControls.at(1)->SetActive(fromSetting);
}

void TosDialog::OnAcceptAndContinue() { AcceptTerms(object); }

void TosDialog::OnToSLink() { ShowDetails(); }

void TosSubDialog::RefreshTOS() {
    // The term is set before the fit, which measures the text.
    TOS_FullText->term = "Tos/FullText";
    TOS_URLText->term = "Tos/URL_Title";
    FitToTerms(*TOSScrollView, *ContentRect, *TOS_FullText, 0);
}

void TosSubDialog::OnToSLink() { ShowDetails(); }
