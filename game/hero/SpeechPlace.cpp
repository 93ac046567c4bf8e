/*
 * Chooses where a speaker's paper goes by giving each of a fixed set of spots a cost and taking
 * the cheapest. Find places the paper with PaperAt, moves it into the screen, lays a tail with
 * TailAt, and adds up what the two cover or seem to belong to. The spot taken last is remembered
 * between calls and gets a bonus, so the words do not jump about; Forget belongs between two
 * speeches.
 */
#include "game/hero/SpeechPlace.h"

#include <algorithm>
#include <limits>

namespace {
enum class Side { Above, Left, Right, Below };

struct Spot {
    Side side;
    float along;  // the share of the paper that lies to the left of the speaker, or below his face
    float away;   // farther than usual, in heights of the paper
    float drawback;
};
}  // namespace

// Gives 64 spots, 16 for each distance. The cheapest is right above with 0.4 of the paper to the
// left, at no drawback; above at 0.2 and half a height farther costs 0.6 + 0.04. The order must
// stay the same between calls, as Find remembers a spot by its index.
static std::vector<Spot> SpotsAroundSpeaker() {
    std::vector<Spot> spots;
    for (float away : {0.0f, 0.5f, 1.1f, 1.7f}) {
        float far = 1.2f * away;
        for (float along : {0.4f, 0.2f, 0.6f, 0.8f}) {
            float aslant = 0.2f * std::abs(along - 0.4f);
            spots.push_back({Side::Above, along, away, far + aslant});
            spots.push_back({Side::Below, along, away, far + aslant + 0.35f});
        }
        for (float along : {0.5f, 0.25f, 0.75f, 1.1f}) {
            float aslant = 0.2f * std::abs(along - 0.5f);
            spots.push_back({Side::Left, along, away, far + aslant + 0.2f});
            spots.push_back({Side::Right, along, away, far + aslant + 0.2f});
        }
    }
    return spots;
}

static Rect PaperAt(const Spot& spot, Rect speaker, Vector2 paper, float unit) {
    constexpr float FACE = 0.7f;  // of his height
    float gap = SpeechPlace::TAIL * unit + spot.away * paper.y;
    // The tail needs a straight piece of edge over the speaker's middle, so the share is kept off
    // the round ends. The limit of a half keeps the clamp valid for a narrow paper.
    float end = std::min(SpeechPlace::ROUND_END * unit / paper.x, 0.5f);
    float left = speaker.Center().x - std::clamp(spot.along, end, 1 - end) * paper.x;
    float low = speaker.y + FACE * speaker.height - spot.along * paper.y;
    switch (spot.side) {
        case Side::Left: return {speaker.x - gap - paper.x, low, paper.x, paper.y};
        case Side::Right: return {speaker.Max().x + gap, low, paper.x, paper.y};
        case Side::Below: return {left, speaker.y - gap - paper.y, paper.x, paper.y};
        case Side::Above: break;
    }
    return {left, speaker.Max().y + gap, paper.x, paper.y};
}

Rect SpeechPlace::MovedInto(Rect screen, Rect paper) {
    auto inside = [](float low, float size, float min, float room) {
        // A paper of 400 at 1800 on a screen of 1920 goes back to 1520. The outer max wins if the
        // paper is larger than the room, so its lower or left edge is the one that stays inside.
        return std::max(std::min(low, min + room - size), min);
    };
    return {inside(paper.x, paper.width, screen.x, screen.width),
            inside(paper.y, paper.height, screen.y, screen.height), paper.width, paper.height};
}

// How much of the smaller one the two have in common, and a little for touching at all.
static float Covering(const Rect& paper, const Rect& sight) {
    constexpr float TOUCH = 0.25f;
    if (!paper.Overlaps(sight)) return 0;
    float width = std::min(paper.Max().x, sight.Max().x) - std::max(paper.x, sight.x);
    float height = std::min(paper.Max().y, sight.Max().y) - std::max(paper.y, sight.y);
    float whole = std::min(paper.width * paper.height, sight.width * sight.height);
    // Runs from just over 0.25 for a touch to 1.25 when the smaller one is wholly covered; half of
    // it gives 0.75.
    return TOUCH + (whole > 0 ? width * height / whole : 0);
}

// Where the tail goes: between the paper and the speaker, whose head is in that column.
static Rect TailAt(const Rect& paper, const Rect& speaker, float head, float unit) {
    constexpr float WIDTH = 40;
    auto [left, low] =
        Vector2{std::min(paper.Max().x, speaker.Max().x), std::min(paper.Max().y, speaker.Max().y)};
    auto [right, high] = Vector2{std::max(paper.x, speaker.x), std::max(paper.y, speaker.y)};
    float width = WIDTH * unit, column = std::clamp(head, paper.x, paper.Max().x);
    // There is a gap in height, so the tail runs upright. Otherwise it lies level at the paper's
    // middle, with no width if the two also meet sideways.
    if (low < high) return {column - width / 2, low, width, high - low};
    return {left, paper.Center().y - width / 2, std::max(right - left, 0.0f), width};
}

// A tail that comes from the side has its tip above or below its middle.
static bool Reaches(const Rect& tail, const Rect& speaker, float unit) {
    constexpr float BEND = 25;
    Vector2 low = speaker.Min(), high = speaker.Max(), middle = tail.Center();
    return (middle.x >= low.x && middle.x <= high.x) ||
           (middle.y >= low.y + BEND * unit && middle.y <= high.y - BEND * unit);
}

Vector2 SpeechPlace::Apart(const Rect& one, const Rect& other) {
    // Each direction is 0 where the two overlap in it, so both are 0 when they touch.
    return {std::max({one.x - other.Max().x, other.x - one.Max().x, 0.0f}),
            std::max({one.y - other.Max().y, other.y - one.Max().y, 0.0f})};
}

Rect SpeechPlace::Find(Rect speaker, float head, Vector2 paper, float unit, Rect screen,
                       const std::vector<Sight>& sights) {
    constexpr float CLEARLY = 0.5f, FAR_BETTER = 8, PUSHED = 1.5f, MISSES = 3, TAIL_ON_WORDS = 8,
                    SEEMS_TO_SPEAK = 1;
    static const std::vector<Spot> SPOTS = SpotsAroundSpeaker();
    Rect best;
    float least = std::numeric_limits<float>::infinity();
    constexpr int SOON = 12;
    // Kept apart because the loop overwrites taken as soon as it finds a cheaper spot.
    int before = taken;
    // For 12 looks after a move another spot must be better by more than 8, later by more than
    // 0.5.
    float loyalty = looksSinceMove < SOON ? FAR_BETTER : CLEARLY;
    for (int i = 0; i < int(SPOTS.size()); i++) {
        Rect wanted = PaperAt(SPOTS[size_t(i)], speaker, paper, unit), place = MovedInto(screen, wanted);
        float cost = SPOTS[size_t(i)].drawback +
                     PUSHED * Distance(wanted.Min(), place.Min()) / screen.height -
                     (i == before ? loyalty : 0);
        Rect tail = TailAt(place, speaker, head, unit);
        if (!Reaches(tail, speaker, unit)) cost += MISSES;
        // How far the paper is from its speaker beyond the usual tail. A figure nearer than that
        // could be taken for the one who speaks.
        float clearlyNearer = Apart(place, speaker).Length() - TAIL * unit, mistaken = 0;
        for (const Sight& sight : sights) {
            cost += sight.worth * Covering(place, sight.area);
            bool isUnderTail = tail.Overlaps(sight.area);
            // Counted once however many sights are hit, and the dearer mistake stays whichever
            // comes first.
            if (sight.kind == Kind::Words && isUnderTail) mistaken = TAIL_ON_WORDS;
            if (sight.kind == Kind::Figure &&
                (isUnderTail || Apart(place, sight.area).Length() < clearlyNearer))
                mistaken = std::max(mistaken, SEEMS_TO_SPEAK);
        }
        cost += mistaken;
        // At equal cost the earlier spot stays.
        if (cost >= least) continue;
        least = cost;
        best = place;
        taken = i;
    }
    // The first spot of a speech counts as settled, so it can still be bettered at the next look.
    // A later move starts the count at 0.
    looksSinceMove = taken == before ? looksSinceMove + 1 : before == NONE ? SOON : 0;
    return best;
}
