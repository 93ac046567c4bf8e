/*
 * Holds a table of touch sequences, each with the places that should be drawn on or left clean
 * afterwards and the number of strokes expected. Play sends one sequence through Input and steps
 * the loop between its happenings. It checks nothing itself: whoever plays a case compares the
 * surface with the expected values, and can so run the same table against different surfaces.
 */
#pragma once

#include <vector>

#include "engine/core/Loop.h"
#include "engine/input/Input.h"

// What hands do on a surface that lies at least between 300, 100 and 980, 640 on the screen, and not around
// 50, 50.
struct Fingers {
    struct Happening {
        int finger;
        Input::Happening::Kind kind;
        Vector2 place;
        // When true, no frame passes after this happening, so that it and the next are met in the
        // same step.
        bool withNext = false;
    };
    const char* what;
    std::vector<Happening> happenings;  // one a frame, or with the next
    std::vector<Vector2> drawn, clean;  // places afterwards
    // Stays at 1 even where a palm or second finger also touches. It is 0 for the finger that came
    // down on a button and 3 for the fingers that take turns.
    size_t strokes = 1;

    void Play() const {
        for (auto& one : happenings) {
            Input::Feed({.kind = one.kind, .finger = one.finger, .position = one.place});
            if (!one.withNext) Loop::Get().Step(0.02f);
        }
        // One more frame after the last happening, so the case of three happenings for one finger
        // takes four frames.
        Loop::Get().Step(0.02f);
    }

    static const std::vector<Fingers>& All() {
        constexpr auto DOWN = Input::Happening::TouchDown, MOVE = Input::Happening::TouchMove,
                       UP = Input::Happening::TouchUp;
        constexpr int FINGER = 1, OTHER = 2, MOUSE = Input::MOUSE_FINGER;
        // MIDDLE is halfway from START to END. Where a finger moves straight from one to the
        // other, no touch is reported there, so finding it drawn shows that the gap was filled.
        // ON_BUTTON lies outside the surface's promised area, the others inside.
        constexpr Vector2 START{400, 200}, MIDDLE{550, 200}, END{700, 200}, ASIDE{900, 600},
            ON_BUTTON{50, 50};
        // Many clean places are halfway between two fingers, where a line would run if the stroke
        // leapt from one to the other. For instance {650, 400} is midway from START to ASIDE,
        // {800, 400} from END to ASIDE, and {475, 300} from START to {550, 400}. Others lie on the
        // path of the finger that should not draw, such as {900, 400} in the second case. When
        // changing a touch, work these places out again, or the case no longer notices such a
        // leap.
        static const std::vector<Fingers> ALL{
            {"one finger",
             {{FINGER, DOWN, START}, {FINGER, MOVE, END}, {FINGER, UP, END}},
             {START, MIDDLE, END},
             {ASIDE}},
            {"a second finger goes on when the first has lifted",
             {{FINGER, DOWN, START},
              {FINGER, MOVE, MIDDLE},
              {OTHER, DOWN, ASIDE},
              {OTHER, MOVE, {900, 500}},
              {FINGER, MOVE, END},
              {FINGER, UP, END},
              {OTHER, MOVE, {900, 300}},
              {OTHER, UP, {900, 300}}},
             {START, MIDDLE, END},
             {ASIDE, {900, 400}, {800, 250}, {800, 400}}},
            {"a palm lay there first, trembles and slides along",
             {{OTHER, DOWN, ASIDE},
              {OTHER, MOVE, {905, 603}},
              {FINGER, DOWN, START},
              {OTHER, MOVE, {903, 600}},
              {FINGER, MOVE, END},
              {OTHER, MOVE, {900, 500}},
              {FINGER, UP, END},
              {OTHER, MOVE, {900, 400}},
              {OTHER, UP, {900, 400}}},
             {START, MIDDLE, END},
             {ASIDE, {900, 450}, {650, 400}, {800, 300}}},
            {"a palm comes just after the finger",
             {{FINGER, DOWN, START},
              {OTHER, DOWN, ASIDE},
              {FINGER, MOVE, END},
              {FINGER, UP, END},
              {OTHER, UP, ASIDE}},
             {START, MIDDLE, END},
             {ASIDE, {650, 400}, {800, 400}}},
            {"a dot beside a palm",
             {{OTHER, DOWN, ASIDE},
              {FINGER, DOWN, START},
              {FINGER, UP, START},
              {OTHER, MOVE, {900, 400}},
              {OTHER, UP, {900, 400}}},
             {START},
             {ASIDE, {900, 500}, {650, 400}}},
            {"a mouse rests on a button",
             {{MOUSE, MOVE, ON_BUTTON}, {FINGER, DOWN, START}, {FINGER, MOVE, END}, {FINGER, UP, END}},
             {START, MIDDLE, END},
             {ASIDE}},
            {"a finger holds a button",
             {{OTHER, DOWN, ON_BUTTON},
              {FINGER, DOWN, START},
              {FINGER, MOVE, END},
              {FINGER, UP, END},
              {OTHER, UP, ON_BUTTON}},
             {START, MIDDLE, END},
             {ASIDE}},
            {"a finger slides off a button",
             {{FINGER, DOWN, ON_BUTTON}, {FINGER, MOVE, START}, {FINGER, MOVE, END}, {FINGER, UP, END}},
             {},
             {START, MIDDLE, END},
             0},
            {"fingers take turns, and each lands as the other lifts",
             {{FINGER, DOWN, START},
              {FINGER, UP, START, true},
              {OTHER, DOWN, {550, 400}},
              {OTHER, MOVE, {700, 400}},
              {OTHER, UP, {700, 400}, true},
              {FINGER, DOWN, ASIDE},
              {FINGER, UP, ASIDE}},
             {START, {550, 400}, {625, 400}, {700, 400}, ASIDE},
             {{475, 300}, {800, 500}},
             3},
        };
        return ALL;
    }
};
