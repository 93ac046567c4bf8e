#pragma once

#include <functional>
#include <set>
#include <string>

#include "game/foundation/Singleton.h"

class Dialog;
class LoadingBar;
class Text;

// Covers a scene change with a bar and with hints, and closes itself when the bar is full.
class LoadingDialog : public Singleton<LoadingDialog> {
public:
    Ref<LoadingBar> loadingBar;
    Ref<Text> hintText;

    Property<bool> finished;
    std::function<void()> onFinished;
    Ref<Dialog> notification;
    Ref<Dialog> blackout;  // lies behind it, and goes with it

    void SetNotification(Ref<Dialog> dialog);
    void SetDetails(std::string text) { details = std::move(text); }  // shown in place of the hints
    void RandomizeHint();
    void UpdateSlider(float value);  // never backwards, and never to the end
    void Finish();                   // fills the bar, and then goes
    void OnFinish();
    void Abandon();  // goes at once, after a load that failed

    void OnEnable() override;
    void OnStart() override;

protected:
    void OnSingletonAwake() override;

private:
    std::string details;
    std::set<int> hintsUsed;
    Subscription rotation;
};
