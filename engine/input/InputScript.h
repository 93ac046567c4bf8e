#pragma once

#include <string_view>
#include <vector>

#include "engine/input/Input.h"

// A player made of text, a line a deed, each with its frame from 1 and places in screen pixels from the
// lower left. "#" starts a comment.
//
//   30 press 400 300
//   40 move 500 320 10     over ten frames; one when it does not say
//   50 release
//   60 click 100 50
//   70 key Space           "70 key Right 50" holds it for 50 frames
//   80 text Ink
//   90 wheel -1
class InputScript {
public:
    explicit InputScript(std::string_view text);  // raises an Error that names the line it cannot read

    void FeedFrame();  // call before each frame of the loop
    bool Finished() const { return next == deeds.size(); }
    int LastFrame() const { return deeds.empty() ? 0 : deeds.back().frame; }

private:
    struct Deed {
        int frame;
        Input::Happening happening;
    };
    std::vector<Deed> deeds;  // by frame
    size_t next = 0;
    int frame = 0;
};
