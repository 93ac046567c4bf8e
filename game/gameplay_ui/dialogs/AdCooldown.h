#pragma once

#include <string>

#include "engine/core/DateTime.h"
#include "engine/core/Object.h"

class Button;
class Text;

// The hours that must pass between two gifts for an ad. Their end is kept with the player.
class AdCooldown {
public:
    explicit AdCooldown(const char* key) : key(key) {}

    void Load();  // what cannot be read has ended
    void Begin(float hours);
    bool IsRunning() const { return DateTime::Now() < end; }
    std::string Countdown() const;  // "03:59:07"

    static void ShowReady(Ref<Button> watchButton, bool ready);  // green, or else grey and dead
    // The button is green and ready, or else grey and dead while the texts count down. Gives IsRunning.
    bool ShowOn(Ref<Button> watchButton, Ref<Text> title, Ref<Text> countdown) const;

private:
    const char* key;
    DateTime end;
};
