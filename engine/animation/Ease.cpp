/*
 * Turns a share of time into a share of the way, by picking one of seven basic curves and using it
 * forwards, turned round, or as two halves.
 */
#include "engine/animation/Ease.h"

#include "engine/core/Maths.h"

// Each curve as it sets out; coming to rest is the same curve turned round.
static float Sine(float t) { return 1 - std::cos(t * PI / 2); }
static float Quad(float t) { return t * t; }
static float Cubic(float t) { return t * t * t; }
static float Quart(float t) { return t * t * t * t; }

static float Back(float t) {
    constexpr float REACH = 1.70158f;  // a tenth too far
    return t * t * ((REACH + 1) * t - REACH);
}

static float Elastic(float t) {
    if (t <= 0 || t >= 1) return t;
    return -std::exp2(10 * t - 10) * std::sin((t * 10 - 10.75f) * 2 * PI / 3);
}

static float Bounce(float t) {
    struct Arc {
        float end, middle, height;
    };
    static constexpr Arc ARCS[] = {
        {1, 0, 0}, {2, 1.5f, 0.75f}, {2.5f, 2.25f, 0.9375f}, {3, 2.625f, 0.984375f}};
    // From 0 to 1, t gives at most 2.75 here, below the last arc's end, so the search stays within
    // the table.
    float way = (1 - t) * 2.75f;
    const Arc* arc = ARCS;
    while (way >= arc->end) arc++;
    return 1 - (way - arc->middle) * (way - arc->middle) - arc->height;
}

float Eased(Ease ease, float share) {
    static constexpr float (*CURVES[])(float) = {Sine, Quad, Cubic, Quart, Back, Elastic, Bounce};
    if (ease == Ease::Linear) return share;
    // After Linear the names come in threes, in the order of CURVES: OutQuad is 5, so index 4
    // gives Quad and case 1.
    int index = int(ease) - 1;
    auto curve = CURVES[index / 3];
    switch (index % 3) {
        case 0: return curve(share);
        case 1: return 1 - curve(1 - share);
        // InOutQuad at 0.75 is 1 - 0.5 * 0.5 / 2 = 0.875.
        default: return share < 0.5f ? curve(share * 2) / 2 : 1 - curve(2 - share * 2) / 2;
    }
}
