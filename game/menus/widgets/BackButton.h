#pragma once

#include <vector>

#include "engine/ui/Button.h"
#include "game/foundation/Singleton.h"

// A screen's own way back. It answers the back action while it can be pressed.
class BackButton : public Button {
public:
    bool ConsumeBackButton();  // false: it cannot be pressed now
    void ExecuteOnClick();     // also while its object is inactive

    void OnStart() override;
    void OnDestroy() override;
};

// Gives a back action to the newest back button that can take it.
class BackButtonHandler : public Singleton<BackButtonHandler> {
public:
    bool IsHandling = false;  // dialogs leave the back key alone meanwhile

    static void HandleBackButton(Ref<BackButton> caller, bool active);
    void Add(Ref<BackButton> caller);
    void Remove(Ref<BackButton> caller);

    bool TryToConsume();
    void HandleBackButton();  // with no button to take it, the pause button does

private:
    std::vector<Ref<BackButton>> backButtonStack;  // the newest first
};
