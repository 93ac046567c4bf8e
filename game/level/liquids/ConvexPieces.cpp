#include "game/level/liquids/ConvexPieces.h"

#include <algorithm>
#include <limits>
#include <optional>

namespace {
// How far along a ray an edge is met.
std::optional<float> MeetsEdge(Vector2 from, Vector2 way, Vector2 a, Vector2 b) {
    float across = Cross(way, b - a);
    if (across == 0) return {};
    float distance = Cross(a - from, b - a) / across, share = Cross(a - from, way) / across;
    return distance > 0 && share >= 0 && share <= 1 ? std::optional(distance) : std::nullopt;
}

// The first edge that a ray from the outline's first corner meets, and how far away; one corner's are left
// out.
std::pair<size_t, float> FirstEdgeMet(const Outline& outline, Vector2 way, size_t except = 0) {
    std::pair<size_t, float> first{0, std::numeric_limits<float>::max()};
    for (size_t i = 1; i + 1 < outline.size(); i++) {
        auto distance = MeetsEdge(outline[0], way, outline[i], outline[i + 1]);
        if (i != except && i + 1 != except && distance && *distance < first.second) first = {i, *distance};
    }
    return first;
}

// Bayazit's cut from a notch, the first corner: to the nearest corner in sight that leaves no notch on either
// side, or else to a new one straight across. Gives that corner, or 0 for a broken outline.
size_t CutFromNotch(Outline& outline) {
    Vector2 notch = outline[0], ahead = notch - outline.back(), behind = notch - outline[1];
    size_t best = 0;
    for (size_t i = 2; i + 1 < outline.size(); i++) {
        Vector2 way = outline[i] - notch;
        if (Cross(ahead, way) < 0 || Cross(way, behind) < 0 || FirstEdgeMet(outline, way, i).second < 1)
            continue;
        if (best == 0 || way.Length() < Distance(notch, outline[best])) best = i;
    }
    if (best != 0) return best;
    Vector2 across = ahead.Normalized() + behind.Normalized();
    auto [edge, distance] = FirstEdgeMet(outline, across);
    if (edge == 0) return 0;
    outline.insert(outline.begin() + edge + 1, notch + across * distance);
    return edge + 1;
}

// The outline runs anticlockwise.
void AddConvexPieces(Outline outline, std::vector<Outline>& pieces) {
    for (size_t turns = outline.size(); turns > 0; turns--) {
        std::ranges::rotate(outline, outline.begin() + 1);
        float bend =
            Cross((outline[0] - outline.back()).Normalized(), (outline[1] - outline[0]).Normalized());
        size_t cut = bend < -1e-4f ? CutFromNotch(outline) : 0;
        if (cut == 0) continue;
        AddConvexPieces({outline.begin(), outline.begin() + cut + 1}, pieces);
        outline.erase(outline.begin() + 1, outline.begin() + cut);
        return AddConvexPieces(std::move(outline), pieces);
    }
    pieces.push_back(std::move(outline));
}
}  // namespace

std::vector<Outline> ConvexPieces(Outline outline) {
    if (outline.size() < 3) return {};
    float area = 0;
    for (size_t i = 0; i < outline.size(); i++) area += Cross(outline[i], outline[(i + 1) % outline.size()]);
    if (area < 0) std::ranges::reverse(outline);
    std::vector<Outline> pieces;
    AddConvexPieces(std::move(outline), pieces);
    return pieces;
}
