/*
 * Plays ads with a card of the game's own and reports what came of them through notices. Each
 * report goes through Application::Later, so listeners hear it from the frame loop and not inside
 * the call that caused it. A load sets a flag, showing an interstitial uses it up, and the end of
 * the card brings Closed.
 */
#include "engine/services/AdNetwork.h"

#include "engine/services/Application.h"
#include "engine/ui/Dialogs.h"

static constexpr int NO_AD_CODE = 509, SHOW_FAILED_CODE = 520;

std::unique_ptr<AdNetwork> AdNetwork::MakeLocal() { return std::make_unique<LocalAdNetwork>(); }

void LocalAdNetwork::Tell(AdNotice notice) {
    Application::Later([this, notice] { notices.Publish(notice); });
}

void LocalAdNetwork::Start(Setup given) {
    setup = std::move(given);
    if (!setup.segment.empty()) Tell({.what = AdNotice::Segment, .text = "local"});
}

void LocalAdNetwork::LoadInterstitial() {
    if (!hasAds) return Tell({AdNotice::LoadFailed, AdKind::Interstitial, "There is no ad", NO_AD_CODE});
    Application::Later([this] { interstitialLoaded = true; });
}

bool LocalAdNetwork::IsReady(AdKind kind) const {
    return !showing && (kind == AdKind::Interstitial ? interstitialLoaded : hasAds);
}

void LocalAdNetwork::Show(AdKind kind, const std::string&) {
    Ref<Dialog> card;
    if (IsReady(kind) && !showFails)
        card = Dialogs::Show({.templateName = "Interface/AdCard", .lifetime = cardSeconds});
    if (!card) return Tell({AdNotice::ShowFailed, kind, "The ad cannot be shown", SHOW_FAILED_CODE});

    showing = true;
    if (kind == AdKind::Interstitial) interstitialLoaded = false;
    // The reference is looked at every frame; the first time it is empty, the card has gone.
    waits += EveryFrame().First([card] { return !card; }).Subscribe([this, kind] { CardHasGone(kind); });
}

void LocalAdNetwork::CardHasGone(AdKind kind) {
    showing = false;
    Tell({AdNotice::Closed, kind});
    // Closed is told before this, so a reward comes after it.
    if (kind != AdKind::Rewarded || rewardDelay < 0) return;
    waits += After(rewardDelay, ClockKind::Real).Subscribe([this] {
        Tell({AdNotice::Reward, AdKind::Rewarded, "Gift", 1});
    });
}
