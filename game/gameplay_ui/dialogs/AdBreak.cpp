/*
 * Plays ads for dialogs and reports how they ended. Rewarded and Interstitial wrap their
 * AdsManager call in a request that turns its callback into an Outcome; Play starts the request,
 * waits frame by frame for the answer and passes it to the caller. The mute and the waiting page
 * belong to a scoped object, so they are over before the caller hears the outcome. ApologyFor
 * turns an error code into words, which ShowApology puts in an alert.
 */
#include "game/gameplay_ui/dialogs/AdBreak.h"

#include "engine/core/Log.h"
#include "engine/data/Localization.h"
#include "game/audio/FMODController.h"
#include "game/gameplay_ui/DialogController.h"
#include "game/menus/account/ConnectDialog.h"
#include "game/services/AdsManager.h"

namespace AdBreak {
namespace {
// Silence, and the waiting page, for as long as this lives.
class Intermission {
public:
    explicit Intermission(Cover cover) {
        if (sounds) sounds->SetMasterMute(true);
        auto dialogs = DialogController::GetInstance();
        if (dialogs && cover == Cover::WaitingPage)
            page = dialogs->ShowConnectDialog(ConnectDialogPage::Waiting);
    }
    Intermission(const Intermission&) = delete;
    ~Intermission() {
        if (page) page->OnClose();
        if (sounds) sounds->SetMasterMute(false);
    }

private:
    // Set before the constructor's body runs, so the controller that is muted is also the one
    // unmuted.
    Ref<FMODController> sounds = FMODController::Instance();
    Ref<ConnectDialog> page;
};

// The request says whether the ad has begun; only then does it answer.
Routine Play(std::function<bool(Ended answer)> request, Cover cover, Ended ended) {
    LOG_INFO("PlayRewardCor()");
    // Shared with the callback, so an answer that arrives after the routine was dropped still has
    // a place to go.
    auto answer = std::make_shared<std::optional<Outcome>>();
    {
        // Lives only in this block: leaving it, or destroying the suspended routine, closes the
        // page and restores the sound.
        Intermission intermission(cover);
        co_await NextFrame();
        bool begun = request([answer](Outcome outcome) { *answer = outcome; });
        LOG_INFO("wait begin");
        while (begun && !*answer) co_await NextFrame();
    }
    // An ad that never began leaves no answer and becomes the default Outcome: not complete, code
    // 0.
    Outcome outcome = answer->value_or(Outcome{});
    LOG_INFO("wait done C:{0} E:{1}", outcome.complete, outcome.errorCode);
    ended(outcome);
}
}  // namespace

Routine Rewarded(Constants::AdRewarded placement, Cover cover, Ended ended) {
    auto request = [placement](Ended answer) {
        return AdsManager::PlayAdRewarded(
            placement, [answer](bool success, const AdsManager::Rewards& results) {
                if (success) return answer({.complete = true});
                // A failure without a code is reported as 1, since 0 would mean that there was
                // nothing to watch.
                auto code = results.find(AdsManager::AD_REWARDED_FAIL_RESULTS_KEY_ERROR_CODE);
                answer({.errorCode = code == results.end() ? 1 : code->second});
            });
    };
    return Play(request, cover, std::move(ended));
}

Routine Interstitial(Constants::AdInterstitial placement, Cover cover, Ended ended) {
    auto request = [placement](Ended answer) {
        return AdsManager::PlayAdInterstitial(placement, [answer] { answer({.complete = true}); });
    };
    return Play(request, cover, std::move(ended));
}

std::optional<Apology> ApologyFor(int errorCode, const char* titleTerm, const char* messageTerm) {
    if (errorCode < 0) return {};
    if (errorCode == 0)
        return Apology{Localization::Get("Dialogs/DeathMenu_AdFail_Title"),
                       Localization::Get("Dialogs/DeathMenu_AdFail_Body")};
    return Apology{Localization::Get(titleTerm), Format(Localization::Get(messageTerm), errorCode)};
}

void ShowApology(int errorCode) {
    auto apology = ApologyFor(errorCode, "Dialogs/IAP_Failed", "Dialogs/Rewarded_Ad_Error");
    if (auto dialogs = DialogController::GetInstance(); dialogs && apology)
        dialogs->ShowAlert(apology->title, apology->message);
}
}  // namespace AdBreak
