#pragma once

#include "engine/core/Maths.h"

class Body;

// How a boss rolls after the hero. He takes about a second to turn, so whoever steps aside lets him pass. Off
// a hero whom he hits he bounces, and then he follows again: each contact is one blow, and nobody is held
// against a wall.
class RollingChase {
public:
    void Step(Body& body, Vector3 wayToHero, float speed, float seconds);
    bool Hits(Vector3 wayToHero);  // at a contact; not while he is still bouncing off the last one

private:
    Vector3 direction;  // he speeds up and slows down with its length
};
