/*
 * Turns a grid of numbers into rounded regions, whose border runs where the numbers pass zero. The
 * constructor blurs the square cells, makes the rim negative and traces the outlines; Islands and
 * Within fill new grids and trace them again. Triangles reads the same grid and cuts it with the
 * same Crossing, so that its edges meet the outlines. Much here relies on the negative rim: it
 * closes outlines and keeps neighbours of inner nodes within the grid.
 */
#include "engine/terrain/Region.h"

#include <map>

float NodeGrid::At(Vector2 place) const {
    // Stops just short of the last node, so that the next column and row still exist: in a grid 10
    // wide, x ends at 8.99, between nodes 8 and 9. Places beyond the map take a value from its
    // rim.
    float x = std::clamp(place.x / STEP, 0.0f, width - 1.01f);
    float y = std::clamp(place.y / STEP, 0.0f, height - 1.01f);
    const float *below = &values[int(y) * width + int(x)], *above = below + width;
    float across = x - int(x);
    float low = below[0] + (below[1] - below[0]) * across, high = above[0] + (above[1] - above[0]) * across;
    return low + (high - low) * (y - int(y));
}

Region::Region(NodeGrid square) : grid(std::move(square)) {
    // Without a cell inside there is nothing to trace: the outlines stay empty, which is what
    // IsEmpty looks at.
    if (std::ranges::count(grid.values, 1.0f) == 0) return;
    // Along the rows, then across them. Three passes carry a value up to 6 nodes each way.
    for (int pass = 0; pass < 3; pass++) {
        Blur(1);
        Blur(grid.width);
    }
    for (int y = 0; y < grid.height; y++)
        for (int x = 0; x < grid.width; x++) {
            float& value = grid.values[y * grid.width + x];
            bool isRim = x == 0 || y == 0 || x == grid.width - 1 || y == grid.height - 1;
            // The rim closes all outlines; the little extra keeps single cells alive.
            value = isRim ? -1 : value + 0.05f;
        }
    Trace();
}

void Region::Blur(int stride) {
    // A copy, since values already blurred would otherwise leak into the next ones. The first and
    // last two strides keep theirs, because the window would leave the grid.
    const std::vector<float> sharp = grid.values;
    for (int i = 2 * stride; i < int(sharp.size()) - 2 * stride; i++) {
        const float* at = &sharp[i];
        grid.values[i] = (at[-2 * stride] + at[-stride] + at[0] + at[stride] + at[2 * stride]) * 0.2f;
    }
}

// Never on a node itself, where outlines would touch.
Vector2 Region::Crossing(int from, int to) const {
    constexpr float MARGIN = 0.001f;
    // Needs one node inside and one not, so the divisor is never 0. From 0.6 to -0.2 the share is
    // 0.6 / 0.8, three quarters of the way.
    float share = grid.values[from] / (grid.values[from] - grid.values[to]);
    return Lerp(grid.PlaceOf(from), grid.PlaceOf(to), std::clamp(share, MARGIN, 1 - MARGIN));
}

// Marching squares: going round a square, the outline runs from the side where we leave the region to the
// side where we enter it again.
void Region::Trace() {
    using Side = std::pair<int, int>;  // the node inside, the node outside
    std::map<Side, Side> next;
    // Squares that wrap from the end of a row to the start of the next have only rim nodes as
    // corners, and drop out at the count.
    for (int node = 0; node + grid.width + 1 < int(grid.values.size()); node++) {
        const float *below = &grid.values[node], *above = below + grid.width;
        int cornersInside = (below[0] > 0) + (below[1] > 0) + (above[0] > 0) + (above[1] > 0);
        if (cornersInside == 0 || cornersInside == 4) continue;
        // Clockwise from the lower left, which puts the inside on the right hand.
        int ring[] = {node, node + grid.width, node + grid.width + 1, node + 1};
        auto isInside = [&](int corner) { return grid.values[ring[corner % 4]] > 0; };
        for (int leaves = 0; leaves < 4; leaves++) {
            if (!isInside(leaves) || isInside(leaves + 1)) continue;
            int enters = leaves + 1;
            while (!isInside(enters + 1)) enters++;
            // With only corner 0 inside, the line leaves between 0 and 1 and enters between 3 and
            // 0. With 0 and 2 inside there are two lines, which cut off corners 1 and 3: inner
            // nodes that touch diagonally hang together, as they do in Fill and Islands.
            next[{ring[leaves], ring[(leaves + 1) % 4]}] = {ring[(enters + 1) % 4], ring[enters % 4]};
        }
    }
    while (!next.empty()) {
        Outline& outline = outlines.emplace_back();
        // Each side is taken out as it is passed, so the walk ends when it comes back to its
        // start. It begins at the lowest node left, which for an island lies on the outer edge;
        // hence that outline is first.
        for (auto step = next.extract(next.begin()); step; step = next.extract(step.mapped()))
            outline.push_back(Crossing(step.key().first, step.key().second));
    }
}

std::vector<Vector2> Region::Triangles() const {
    // A power of two, so that halving in Fill ends exactly at 1.
    constexpr int LARGEST = 32;
    std::vector<Vector2> corners;
    for (int y = 0; y < grid.height; y += LARGEST)
        for (int x = 0; x < grid.width; x += LARGEST) Fill(x, y, LARGEST, corners);
    return corners;
}

// With squares as large as fit, and cut ones along the outline.
void Region::Fill(int x, int y, int side, std::vector<Vector2>& corners) const {
    int inside = 0;
    for (int row = y; row <= std::min(y + side, grid.height - 1); row++)
        for (int column = x; column <= std::min(x + side, grid.width - 1); column++)
            inside += grid.values[row * grid.width + column] > 0;
    if (inside == 0) return;
    // Nodes on both edges count: a full square of side 4 has 25. One that sticks out of the grid
    // can never be full, and is split until its parts fit or are empty.
    if (side > 1 && inside < (side + 1) * (side + 1)) {
        int half = side / 2;
        for (int quarter = 0; quarter < 4; quarter++)
            Fill(x + quarter % 2 * half, y + quarter / 2 * half, half, corners);
        return;
    }
    int node = y * grid.width + x, up = side * grid.width;
    int ring[] = {node, node + up, node + up + side, node + side};
    std::vector<Vector2> shape;
    for (int i = 0; i < 4; i++) {
        int from = ring[i], to = ring[(i + 1) % 4];
        bool startsInside = grid.values[from] > 0, endsInside = grid.values[to] > 0;
        if (startsInside) shape.push_back(grid.PlaceOf(from));
        if (startsInside != endsInside) shape.push_back(Crossing(from, to));
    }
    // A fan around the first corner: 3 corners make one triangle, the 6 of two opposite inner
    // nodes make four.
    for (size_t i = 2; i < shape.size(); i++)
        corners.insert(corners.end(), {shape[0], shape[i - 1], shape[i]});
}

// Each is flooded from its first node, and takes the values along its shore with it.
std::vector<Region> Region::Islands() const {
    std::vector<Region> islands;
    std::vector<bool> flooded(grid.values.size());
    for (int first = 0; first < int(grid.values.size()); first++) {
        if (grid.values[first] <= 0 || flooded[first]) continue;
        Region island;
        island.grid = {grid.width, grid.height, std::vector<float>(grid.values.size(), -1)};
        for (std::vector<int> front{first}; !front.empty();) {
            int node = front.back();
            front.pop_back();
            // Copied before the test for outside, so that the shore has its old values and
            // Crossing finds the same points.
            island.grid.values[node] = grid.values[node];
            if (grid.values[node] <= 0 || flooded[node]) continue;
            flooded[node] = true;
            // Diagonal neighbours too, as Trace joins them. Inner nodes never lie on the rim, so
            // all nine indices exist.
            for (int row : {node - grid.width, node, node + grid.width})
                front.insert(front.end(), {row - 1, row, row + 1});
        }
        island.Trace();
        islands.push_back(std::move(island));
    }
    return islands;
}

Region Region::Within(const Region& other) const {
    Region both;
    both.grid = grid;
    // The smaller value is positive only where both are. The two grids must have the same size.
    for (size_t i = 0; i < grid.values.size(); i++)
        both.grid.values[i] = std::min(grid.values[i], other.grid.values[i]);
    both.Trace();
    return both;
}

NodeGrid Region::Depths() const {
    constexpr int AROUND = int(REACH / NodeGrid::STEP) + 1;
    std::vector<float> squared(grid.values.size(), REACH * REACH);
    auto measureFrom = [&](Vector2 start, Vector2 along) {
        int column = int(start.x / NodeGrid::STEP), row = int(start.y / NodeGrid::STEP);
        // Scaled so that a dot product gives the share of the way along the line; the tiny extra
        // avoids dividing by 0 when two points coincide.
        Vector2 toShare = along / (along.SquaredLength() + 1e-9f);
        for (int y = std::max(row - AROUND, 0); y <= std::min(row + AROUND, grid.height - 1); y++)
            for (int x = std::max(column - AROUND, 0); x <= std::min(column + AROUND, grid.width - 1); x++) {
                Vector2 away = Vector2{float(x), float(y)} * NodeGrid::STEP - start;
                away -= along * Clamp01(Dot(away, toShare));
                float& nearest = squared[y * grid.width + x];
                nearest = std::min(nearest, away.SquaredLength());
            }
    };
    for (const Outline& outline : outlines)
        for (size_t i = 0; i < outline.size(); i++)
            measureFrom(outline[i], outline[(i + 1) % outline.size()] - outline[i]);

    NodeGrid depths = grid;
    // The root is left until here, once for each node. Nodes that no outline came near keep the
    // full REACH, and the sign comes from the region's own grid.
    for (size_t i = 0; i < squared.size(); i++)
        depths.values[i] = std::copysign(std::sqrt(squared[i]), grid.values[i]);
    return depths;
}
