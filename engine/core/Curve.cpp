/*
 * Turns sparse points into smooth motion, over time for Curve and through space for Spline. Curve
 * sorts its keys and settles all slopes when it is built, so that Evaluate only finds a piece and
 * blends it. Spline brings its points into cubic pieces and measures them into a table of
 * distances, which At searches to turn a share of the length into a parameter.
 */
#include "engine/core/Curve.h"

#include <algorithm>

#include "engine/core/Reflection.h"

static float SlopeBetween(const Curve::Key& from, const Curve::Key& to) {
    return to.time > from.time ? (to.value - from.value) / (to.time - from.time) : 0;
}

// The harmonic mean of the slopes on both sides; level where the curve turns.
static float SmoothSlope(const std::vector<Curve::Key>& keys, size_t at) {
    if (keys.size() == 1) return 0;
    if (at == 0) return SlopeBetween(keys[0], keys[1]);
    float before = SlopeBetween(keys[at - 1], keys[at]);
    if (at + 1 == keys.size()) return before;
    float after = SlopeBetween(keys[at], keys[at + 1]);
    // Slopes 1 and 3 give 2 * 3 / 4 = 1.5, nearer the flatter one. The test for equal signs also
    // keeps the sum from being zero.
    return before * after > 0 ? 2 * before * after / (before + after) : 0;
}

Curve::Curve(std::vector<Key> given) : keys(std::move(given)) {
    // Keys of equal time keep their given order, so two of them make a jump from the first value
    // to the second.
    std::stable_sort(keys.begin(), keys.end(), [](auto& a, auto& b) { return a.time < b.time; });
    for (size_t i = 0; i < keys.size(); i++) {
        // After this loop every key has both slopes, which Evaluate and Write read without a
        // check. A single given slope serves both sides.
        if (!keys[i].slopeIn) keys[i].slopeIn = SmoothSlope(keys, i);
        if (!keys[i].slopeOut) keys[i].slopeOut = keys[i].slopeIn;
    }
}

float Curve::Evaluate(float time) const {
    if (keys.empty()) return 0;
    // The first key later than the time, so from.time <= time < to.time and span is above zero
    // even where keys share a time.
    auto next = std::ranges::upper_bound(keys, time, {}, &Key::time);
    if (next == keys.begin()) return keys.front().value;
    if (next == keys.end()) return keys.back().value;
    const Key &from = next[-1], &to = *next;
    float span = to.time - from.time, t = (time - from.time) / span, rest = 1 - t;
    float eased = t * t * (3 - 2 * t);
    // For the keys (0, 0), (0.4, 1), (1, 0) at time 0.2, t is 0.5 and the slopes are 2.5 and 0:
    // 0.5 + 0.4 * 0.25 * 1.25 = 0.625.
    return from.value + (to.value - from.value) * eased +
           span * t * rest * (*from.slopeOut * rest - *to.slopeIn * t);
}

void Codec<Curve>::Read(const Json& json, Curve& curve, Reading& reading) {
    auto isKey = [](const Json& key) {
        return key.IsArray() && key.Size() >= 2 && key.Size() <= 4 &&
               std::ranges::all_of(key.AsItems(), &Json::IsNumber);
    };
    if (!json.IsArray() || !std::ranges::all_of(json.AsItems(), isKey))
        return reading.Complain("expected a list of [time, value], found " + json.Write());
    std::vector<Curve::Key> keys;
    for (const Json& item : json.AsItems()) {
        keys.push_back({item[0].AsFloat(), item[1].AsFloat()});
        if (item.Size() > 2) keys.back().slopeIn = item[2].AsFloat();
        if (item.Size() > 3) keys.back().slopeOut = item[3].AsFloat();
    }
    curve = Curve(std::move(keys));
}

Json Codec<Curve>::Write(const Curve& curve) {
    Json json = Json::Array();
    for (auto& key : curve.Keys()) json.Add(Json::Array({key.time, key.value, *key.slopeIn, *key.slopeOut}));
    return json;
}

static constexpr int SAMPLES_A_PIECE = 32;

Spline Spline::Through(const std::vector<Vector3>& points) {
    if (points.size() < 4)
        return Bezier(std::vector(4, points.empty() ? Vector3() : points[points.size() / 2]));
    std::vector<Vector3> pieces;
    for (size_t i = 1; i + 2 < points.size(); i++) {
        Vector3 from = points[i], to = points[i + 1];
        // A sixth of the way between a point's two neighbours gives the pieces that meet there the
        // same direction and speed.
        pieces.insert(pieces.end(),
                      {from, from + (to - points[i - 1]) / 6, to - (points[i + 2] - from) / 6, to});
    }
    return Bezier(std::move(pieces));
}

Spline Spline::Bezier(std::vector<Vector3> points) {
    if (points.empty() || points.size() % 4 != 0) throw Error("a spline needs four points for each piece");
    Spline spline;
    spline.points = std::move(points);
    spline.distances.push_back(0);
    Vector3 before = spline.points.front();
    // Entry i is the length up to parameter i / 32, summed over straight steps; two pieces make 65
    // entries.
    for (size_t i = 1; i <= spline.points.size() / 4 * SAMPLES_A_PIECE; i++) {
        Vector3 place = spline.AtParameter(float(i) / SAMPLES_A_PIECE);
        spline.distances.push_back(spline.Length() + Distance(before, place));
        before = place;
    }
    return spline;
}

Vector3 Spline::AtParameter(float parameter) const {
    // The end of the way belongs to the last piece: with two pieces, parameter 2 is piece 1 at t =
    // 1.
    size_t piece = std::min(size_t(parameter), points.size() / 4 - 1);
    const Vector3* p = &points[piece * 4];
    float t = parameter - float(piece), rest = 1 - t;
    return p[0] * (rest * rest * rest) + p[1] * (3 * rest * rest * t) + p[2] * (3 * rest * t * t) +
           p[3] * (t * t * t);
}

Vector3 Spline::At(float share) const {
    if (points.empty()) return {};
    float distance = Clamp01(share) * Length();
    // Looking for a strictly greater distance skips repeated ones, so the division below has no
    // zero. Share 1 and a way without length find none and give the last point.
    auto next = std::ranges::upper_bound(distances, distance);
    if (next == distances.end()) return points.back();
    float between = (distance - next[-1]) / (*next - next[-1]);
    return AtParameter((float(next - distances.begin() - 1) + between) / SAMPLES_A_PIECE);
}

Vector3 Spline::DirectionAt(float share) const {
    constexpr float NEARBY = 1e-3f;
    // At clamps its share, so at either end the difference is taken on one side only.
    return (At(Clamp01(share) + NEARBY) - At(Clamp01(share) - NEARBY)).Normalized();
}
