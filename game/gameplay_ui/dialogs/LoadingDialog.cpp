/*
 * Runs the loading page from its first hint to its own closing. While the load goes on,
 * UpdateSlider moves the bar and a timer changes the hint. Finish fills the bar, and the bar's own
 * event then leads to OnFinish, which tells the listener and takes the page down. Abandon skips
 * the bar and the callback.
 */
#include "game/gameplay_ui/dialogs/LoadingDialog.h"

#include "engine/core/Log.h"
#include "engine/core/Random.h"
#include "engine/data/Localization.h"
#include "engine/ui/Dialogs.h"
#include "engine/ui/Text.h"
#include "game/appflow/LoadingBar.h"

REFLECT(LoadingDialog) {
    FIELD(loadingBar);
    FIELD(hintText);
}

static constexpr int HINT_COUNT = 32;
static constexpr float SECONDS_A_HINT = 3;
static constexpr float FULLEST_WHILE_LOADING = 0.95f;

void LoadingDialog::OnSingletonAwake() { hintText->text = ""; }

void LoadingDialog::OnEnable() {
    // Enabling again must not leave two timers running, so the earlier one is dropped first.
    rotation.Dispose();
    rotation = NowAndEvery(SECONDS_A_HINT).Subscribe(this, [this] { RandomizeHint(); });
    loadingBar->Reset();
}

void LoadingDialog::OnStart() {
    loadingBar->OnBarFilled.Subscribe(this, [this] { OnFinish(); });
}

void LoadingDialog::SetNotification(Ref<Dialog> dialog) {
    notification = dialog;
    if (!notification) return;
    // The hint line serves as the dialog's title, and gets its text at once without waiting for
    // the next tick.
    notification->title = hintText;
    RandomizeHint();
}

void LoadingDialog::RandomizeHint() {
    // Details given by SetDetails win over the hints at each tick, so they appear at the next one
    // at the latest.
    if (!details.empty()) {
        hintText->text = details;
        return;
    }
    int number = Random::Range(0, HINT_COUNT + 1) + 1;  // one past the last: it has the stand-in's text
    // A number drawn before leaves the present hint standing until the next tick, so no number is
    // used twice.
    if (!hintsUsed.insert(number).second) return;
    hintText->text =
        Localization::Find(Format("Hints/Hint_{0}", number)).value_or(Localization::Get("Hints/Hint_2"));
}

void LoadingDialog::UpdateSlider(float value) {
    // A value of 0.97 arrives as 0.95, which leaves the filling of the bar, and with it OnFinish,
    // to Finish.
    loadingBar->UpdateValue(std::min(value, FULLEST_WHILE_LOADING));
}

void LoadingDialog::Finish() {
    loadingBar->CompletelyFill(true);
    LOG_INFO("LoadingDialog: FINISH");
}

void LoadingDialog::OnFinish() {
    // Runs before anything is hidden, so the listener can still change the scene under cover of
    // the page.
    if (onFinished) onFinished();
    if (blackout) blackout->Hide(true);  // the page still covers all
    finished = true;
    ReleaseInstance();  // the next load may begin while this fades
    if (notification) notification->Hide();
    LOG_INFO("LoadingDialog: ONFINISH");
}

void LoadingDialog::Abandon() {
    ReleaseInstance();
    for (auto& dialog : {blackout, notification})
        if (dialog) dialog->Hide(true);
}
