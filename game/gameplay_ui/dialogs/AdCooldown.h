#pragma once

#include <string>

#include "engine/core/DateTime.h"

class Button;

// The hours that must pass between two gifts for an ad. Their end is kept with the player.
class AdCooldown {
public:
    explicit AdCooldown(const char* key) : key(key) {}

    void Load();  // what cannot be read has ended
    void Begin(float hours);
    bool IsRunning() const { return DateTime::Now() < end; }
    std::string Countdown() const;  // "03:59:07"

    void ShowOn(Button& watchButton) const;  // green and ready, or grey and dead

private:
    const char* key;
    DateTime end;
};
