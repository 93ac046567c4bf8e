#pragma once

#include "engine/core/Stream.h"

class Player;

// With which a zone holds one of the hero's flags up while the hero is in it. Where zones overlap, the flag
// falls when the last of them lets go.
class SharedFlag {
public:
    explicit SharedFlag(Property<bool> Player::*flag) : flag(flag) {}
    SharedFlag(const SharedFlag&) = delete;
    ~SharedFlag() { Lower(); }

    void Raise(const Ref<Player>& by);
    void Lower();

private:
    Property<bool> Player::*flag;
    Ref<Player> hero;  // who is in the zone
};
