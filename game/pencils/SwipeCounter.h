#pragma once

#include <vector>

#include "game/hero/Inputs.h"

// Finds out which way a stroke was mostly swiped.
class SwipeCounter {
public:
    static Stream<Inputs::GestureType> Swipes();
    static Vector3 DirectionOf(Inputs::GestureType swipe);  // as the hero faces; zero for any other gesture

    void Count(Inputs::GestureType swipe);
    Vector3 Direction() const;  // the first counted wins a tie; zero without a swipe

private:
    struct Tally {
        Inputs::GestureType swipe;
        int count;
    };
    std::vector<Tally> tallies;
};
