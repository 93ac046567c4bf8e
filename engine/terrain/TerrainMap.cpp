/*
 * Turns the text of a map into rows of cells and samples these on a finer, bent grid, from which
 * the region of any set of characters can be worked out. The constructor's order matters: the
 * legend replaces letters in rows that must all be there, the check then finds what is left
 * unexplained, and only clean rows are bent into nodes. Regions and depths are kept by their set
 * of characters once asked for, without a lock, so two threads must not ask one map at the same
 * time.
 */
#include "engine/terrain/TerrainMap.h"

#include <array>
#include <iomanip>
#include <sstream>

#include "engine/core/Error.h"
#include "engine/core/Log.h"
#include "engine/terrain/Noise.h"

// The blank is the void: a proper cell, though not part of LAND.
static bool IsCell(char character) {
    return character == ' ' || Cells::LAND.find(character) != std::string::npos;
}

TerrainMap::TerrainMap(const std::string& text) {
    // Legend lines wait here until the last row is read, so they may stand above the rows as well
    // as below.
    std::vector<std::string> legend;
    for (const std::string& written : Split(text, '\n')) {
        std::string line(Trim(written));
        if (line.starts_with('|'))
            ReadRow(line);
        else if (!line.empty() && !line.starts_with("//"))
            legend.push_back(line);
    }
    if (rows.empty()) throw Error("there are no rows between bars");
    for (const std::string& line : legend) ReadLegend(line);
    CheckCells();
    Bend();
}

void TerrainMap::ReadRow(const std::string& line) {
    // Two bars and at least one cell between them make three characters.
    if (line.size() < 3 || !line.ends_with('|')) throw Error("this row does not end with a bar: " + line);
    rows.push_back(line.substr(1, line.size() - 2));
    if (rows.back().size() != rows.front().size()) throw Error("this row has another length: " + line);
}

// "H Cottage : 3 -2": the letter, its name, the cell beneath it, and a nudge in units.
void TerrainMap::ReadLegend(const std::string& line) {
    std::istringstream words(line);
    // Numbers in a map have a decimal point, whatever the locale of the machine.
    words.imbue(std::locale::classic());
    char letter = 0, beneath = 0;
    std::string name;
    Vector2 nudge;
    // A name of several words stands in quotes. A cell's own character cannot serve as a letter,
    // and the void cannot lie beneath one, since reading skips blanks.
    if (!(words >> letter >> std::quoted(name) >> beneath) || IsCell(letter) || !IsCell(beneath))
        throw Error("expected a letter, a name and the cell beneath, found: " + line);
    // The nudge may be left out, but whatever follows the cell must begin with two numbers.
    if (!words.eof() && !(words >> std::ws).eof() && !(words >> nudge.x >> nudge.y))
        throw Error("expected two numbers after the cell, found: " + line);

    for (size_t row = 0; row < rows.size(); row++)
        for (size_t column = 0; column < rows[row].size(); column++) {
            if (rows[row][column] != letter) continue;
            rows[row][column] = beneath;
            // The mark is the middle of the cell, counted from below although the top row is read
            // first. With 10 rows, row 2 and column 3 give (3.5, 7.5) * 8 = (28, 60), before the
            // nudge.
            marks.push_back({name, Vector2{column + 0.5f, rows.size() - row - 0.5f} * CELL + nudge});
        }
}

void TerrainMap::CheckCells() const {
    // Row numbers in the message start at 1 and count only the rows between bars, not all lines of
    // the text.
    for (size_t row = 0; row < rows.size(); row++)
        if (auto odd = std::ranges::find_if_not(rows[row], IsCell); odd != rows[row].end())
            throw Error(Format("no line explains the '{0}' in row {1}", std::string(1, *odd), row + 1));
}

// All regions see the cells through the same bent glass, so that their outlines wander and still fit.
void TerrainMap::Bend() {
    constexpr float WANDER = 6, WAVE = 9;
    Rect whole = Rect::FromCorners({}, Size());
    // One node more than there are steps, so that both edges of the map have nodes.
    nodesWide = int(std::lround(whole.width / NodeGrid::STEP)) + 1;
    nodesHigh = int(std::lround(whole.height / NodeGrid::STEP)) + 1;
    for (int y = 0; y < nodesHigh; y++)
        for (int x = 0; x < nodesWide; x++) {
            Vector2 place = Vector2{float(x), float(y)} * NodeGrid::STEP;
            place += Vector2{Noise(place / WAVE, 7) - 0.5f, Noise(place / WAVE, 8) - 0.5f} * WANDER;
            // A bent place can fall outside the map, where indexing the rows would fail; such
            // nodes are void.
            bool isOnMap = whole.Contains(place);
            nodes += isOnMap ? rows[rows.size() - 1 - size_t(place.y / CELL)][size_t(place.x / CELL)] : ' ';
        }
}

Region TerrainMap::WorkOut(std::string_view cells) const {
    std::array<bool, 256> belongs{};
    // The index must be unsigned, as a plain char can be negative.
    for (unsigned char cell : cells) belongs[cell] = true;
    NodeGrid square{nodesWide, nodesHigh, std::vector<float>(nodes.size())};
    std::ranges::transform(nodes, square.values.begin(),
                           [&](unsigned char cell) { return belongs[cell] ? 1.0f : -1.0f; });
    return Region(std::move(square));
}

const Region& TerrainMap::RegionOf(std::string_view cells) const {
    // A std::map leaves its entries where they are when others are added, so references handed out
    // earlier stay valid.
    if (auto known = regions.find(std::string(cells)); known != regions.end()) return known->second;
    return regions.emplace(cells, WorkOut(cells)).first->second;
}

const NodeGrid& TerrainMap::DepthsIn(std::string_view cells) const {
    if (auto known = depths.find(std::string(cells)); known != depths.end()) return known->second;
    // A region already known is used again; one worked out just for its depths is not kept.
    auto region = regions.find(std::string(cells));  // few others ask for the region, too
    return depths.emplace(cells, region == regions.end() ? WorkOut(cells).Depths() : region->second.Depths())
        .first->second;
}

// References that DepthsIn gave for other sets dangle after this. Asking again works them out
// anew.
void TerrainMap::ForgetDepthsBut(std::string_view cells) {
    std::erase_if(depths, [&](auto& known) { return known.first != cells; });
}

float TerrainMap::HeightAt(Vector2 place) const {
    // PEAK is a part of RAISED, so one test settles all low ground. The results are 0, 8 or 16.
    if (!RegionOf(Cells::RAISED).Contains(place)) return 0;
    return RegionOf(Cells::PEAK).Contains(place) ? 2 * TIER : TIER;
}

// The map's two axes on the world's ground, each of length 1 and at right angles, which is why
// FromWorld can undo ToWorld with two dot products. At a yaw of 50 degrees, 10 to the right is
// about (6.4, 0, -7.7) in the world.
static const Vector3 MAP_RIGHT{std::cos(TerrainMap::YAW * DEGREES_TO_RADIANS), 0,
                               -std::sin(TerrainMap::YAW* DEGREES_TO_RADIANS)};
static const Vector3 MAP_UP{-MAP_RIGHT.z, 0, MAP_RIGHT.x};

Vector3 TerrainMap::ToWorld(Vector2 place, float height) {
    return MAP_RIGHT * place.x + MAP_UP * place.y + Vector3{0, height, 0};
}

Vector2 TerrainMap::FromWorld(Vector3 point) { return {Dot(point, MAP_RIGHT), Dot(point, MAP_UP)}; }

// A map that cannot be read is logged under its path and becomes null; the Error goes no farther.
static std::shared_ptr<Resource> ReadMap(const std::string& bytes, const std::string& path) {
    try {
        return std::make_shared<TerrainMap>(bytes);
    } catch (const Error& error) {
        LOG_ERROR("{0}: {1}", path, error.what());
        return nullptr;
    }
}

static const ResourceLoader<TerrainMap> MAPS(".map", &ReadMap);
