#pragma once

#include <vector>

#include "engine/core/Maths.h"

// Where somebody's words go on the screen, in pixels: whole, near him, and over as little as possible of what
// else there is to see.
class SpeechPlace {
public:
    static constexpr float TAIL = 36;        // how long it is, on the bubble's canvas
    static constexpr float ROUND_END = 110;  // of the paper, where no tail fits

    enum class Kind { Other, Words, Figure };  // a figure may seem to be the one who speaks

    struct Sight {
        Rect area;
        float worth = 1;  // beside that of others
        Kind kind = Kind::Other;
    };

    // Of the paper, for a speaker who is seen there, with his head in that column. It stays beside, above or
    // below him until another place is clearly better, or far better when it has just moved.
    Rect Find(Rect speaker, float head, Vector2 paper, float unit, Rect screen,
              const std::vector<Sight>& sights);
    void Forget() { taken = NONE; }
    static Rect MovedInto(Rect screen, Rect paper);
    static Vector2 Apart(const Rect& one, const Rect& other);  // in width and height

private:
    static constexpr int NONE = -1;
    int taken = NONE;        // of all the spots around a speaker
    int looksSinceMove = 0;  // nobody can read what flits about
};
