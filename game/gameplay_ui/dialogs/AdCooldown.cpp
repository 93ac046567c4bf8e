/*
 * Keeps the end of a waiting time in the player's title data and shows it on a button and two
 * texts. Begin stores the end as seconds since 1970 and Load reads it back, so Load has to run
 * before a stored wait counts. ShowOn sets the texts once per call, and the countdown moves only
 * as often as it is called.
 */
#include "game/gameplay_ui/dialogs/AdCooldown.h"

#include "engine/core/SceneObject.h"
#include "engine/ui/Button.h"
#include "engine/ui/Text.h"
#include "game/backend/PlayerTitleData.h"
#include "game/foundation/PalloColors.h"
#include "game/gameplay_ui/dialogs/DialogButton.h"

// The end is stored in seconds since then.
static DateTime CooldownEpoch() { return DateTime({.year = 1970}); }

void AdCooldown::Load() {
    constexpr double WEEK = 7 * 24 * 3600;
    auto stored = PlayerTitleData::Instance().TryGetPlayerTitleData(key);
    // Missing or unreadable text becomes 0 seconds, an end long past, so nothing is running.
    end = CooldownEpoch().PlusSeconds(ParseNumber(stored.value_or("")).value_or(0));
    if (end.SecondsSince(DateTime::Now()) > WEEK) end = CooldownEpoch();  // the clock was set back since
}

void AdCooldown::Begin(float hours) {
    constexpr double HOUR = 3600;
    end = DateTime::Now().PlusSeconds(double(hours) * HOUR);
    PlayerTitleData::Instance().AddOrUpdatePlayerTitleData(key, ToText(end.SecondsSince(CooldownEpoch())));
}

std::string AdCooldown::Countdown() const {
    // The added second rounds up: with 0.4 seconds left the text is 00:00:01, not 00:00:00.
    return DateTime().PlusSeconds(end.SecondsSince(DateTime::Now()) + 1).Write("HH:mm:ss");
}

void AdCooldown::ShowReady(Ref<Button> watchButton, bool ready) {
    constexpr Color READY = PalloColors::FromBytes(0x569834FF);
    if (!watchButton) return;
    watchButton->interactable = ready;
    if (auto looks = watchButton->GetComponent<DialogButton>())
        looks->SetBackingColor(ready ? READY : PalloColors::Gray);
}

bool AdCooldown::ShowOn(Ref<Button> watchButton, Ref<Text> title, Ref<Text> countdown) const {
    bool running = IsRunning();
    for (auto& text : {title, countdown})
        if (text) text->object.SetActive(running);
    if (countdown && running) countdown->text = Countdown();
    ShowReady(watchButton, !running);
    return running;
}
