/*
 * Turns a written script into happenings by frame and plays them through the same queue as real
 * devices. The constructor reads everything and raises its error at the first bad line, so nothing
 * is fed from a script that is partly wrong. After that each FeedFrame() moves on one frame and
 * feeds what is due.
 */
#include "engine/input/InputScript.h"

#include <algorithm>
#include <sstream>

#include "engine/core/Error.h"
#include "engine/core/Text.h"

using Input::Happening;

InputScript::InputScript(std::string_view text) {
    // Kept from line to line: a release happens where the last deed left the pointer, and a move
    // starts there.
    Vector2 position;
    int number = 0;
    for (std::string line : Split(text, '\n')) {
        number++;
        // Also cuts a text deed at its first "#".
        line = Trim(line.substr(0, line.find('#')));
        if (line.empty()) continue;

        std::istringstream words(line);
        int at = 0;
        std::string deed, name;
        words >> at >> deed;
        auto touch = [&](int when, Happening::Kind kind) {
            // Uses the position of this moment, so it has to be read before.
            deeds.push_back({when, {kind, Input::MOUSE_FINGER, position}});
        };
        bool understood = !words.fail() && at >= 1;
        auto readPosition = [&] { understood &= bool(words >> position.x >> position.y); };
        if (deed == "press") {
            readPosition();
            touch(at, Happening::TouchDown);
        } else if (deed == "click") {
            readPosition();
            touch(at, Happening::TouchDown);
            touch(at + 1, Happening::TouchUp);
        } else if (deed == "release") {
            touch(at, Happening::TouchUp);
        } else if (deed == "move") {
            Vector2 from = position;
            readPosition();
            Vector2 to = position;
            int frames = 1;
            // A failed read can leave 0 behind, so the default is set again.
            if (!(words >> frames)) frames = 1;
            for (int i = 1; i <= frames; i++) {
                // From 400 300, "40 move 500 320 10" gives 410 302 in frame 40 and arrives in
                // frame 49.
                position = Lerp(from, to, float(i) / float(frames));
                touch(at + i - 1, Happening::TouchMove);
            }
            position = to;
        } else if (deed == "key") {
            std::getline(words >> std::ws, name);
            int frames = 1;
            // Names may hold spaces: only a last word that is a number is a count, so "Pad A"
            // stays whole.
            size_t space = name.rfind(' ');
            if (auto count = space == name.npos ? std::nullopt : ParseInteger(name.substr(space)))
                frames = int(*count), name = Trim(name.substr(0, space));
            understood &= !name.empty();
            deeds.push_back({at, {Happening::KeyDown, 0, {}, name}});
            // "70 key Right 50" lifts in frame 120.
            deeds.push_back({at + frames, {Happening::KeyUp, 0, {}, name}});
        } else if (deed == "text") {
            std::getline(words >> std::ws, name);
            deeds.push_back({at, {Happening::Text, 0, {}, name}});
        } else if (deed == "wheel") {
            float amount = 0;
            understood &= bool(words >> amount);
            deeds.push_back({at, {Happening::Wheel, 0, {}, {}, amount}});
        } else {
            understood = false;
        }
        if (!understood)
            throw Error("line " + ToText(number) + " of the input script cannot be read: " + line);
    }
    // Deeds of one frame keep their written order, which a plain sort would not promise.
    std::stable_sort(deeds.begin(), deeds.end(), [](auto& a, auto& b) { return a.frame < b.frame; });
}

void InputScript::FeedFrame() {
    // Counts before feeding, so the first call plays frame 1.
    frame++;
    for (; next < deeds.size() && deeds[next].frame <= frame; next++) Input::Feed(deeds[next].happening);
}
