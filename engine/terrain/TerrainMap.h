#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "engine/data/Resource.h"
#include "engine/terrain/Region.h"

// The characters of a map, in the sets that matter.
namespace Cells {
constexpr std::string_view LAND = ".,:T~=%*&#^+;";  // all but the void
constexpr std::string_view RAISED = "#^+;", PEAK = "^";
constexpr std::string_view LEDGE = "+;";          // raised, and walked on
constexpr std::string_view LOWLAND = ".,:~=%*&";  // no wall keeps a body from it
constexpr std::string_view DRY = ".,:=*&";        // the lowland that paths lead over
constexpr std::string_view OPEN = ".,:~=%*&+;";   // where the play is
constexpr std::string_view THICKET = "T", PATH = ":;", SAND = ",", BRIDGE = "=", LAVA = "%", BLIGHT = "&";
}  // namespace Cells

// A level's ground as text, from "NAME.map"; content/README.md says how to write one.
// Places on it are in units from its lower left corner: x is the screen's right, y the screen's up.
class TerrainMap : public Resource {
public:
    static constexpr float CELL = 8;
    static constexpr float TIER = 8;                 // the height of one cliff
    static constexpr float YAW = 50, PITCH = 33.7f;  // of the camera, which never turns

    struct Mark {
        std::string name;
        Vector2 place;
    };

    explicit TerrainMap(const std::string& text);  // raises an Error that names the line

    static Vector3 ToWorld(Vector2 place, float height = 0);
    static Vector2 FromWorld(Vector3 point);
    static Quaternion Facing() { return Quaternion::Euler(PITCH, YAW, 0); }  // of a drawing that stands

    Vector2 Size() const { return Vector2{float(rows[0].size()), float(rows.size())} * CELL; }
    const std::vector<Mark>& Marks() const { return marks; }  // those of one letter in the order of reading
    float HeightAt(Vector2 place) const;

    // Worked out when first asked for.
    const Region& RegionOf(std::string_view cells) const;
    const NodeGrid& DepthsIn(std::string_view cells) const;
    void ForgetDepthsBut(std::string_view cells);

private:
    void ReadRow(const std::string& line);
    void ReadLegend(const std::string& line);
    void CheckCells() const;
    void Bend();
    Region WorkOut(std::string_view cells) const;

    std::vector<std::string> rows;  // as they are written: the farthest first
    std::vector<Mark> marks;
    int nodesWide = 0, nodesHigh = 0;
    std::string nodes;  // the cell at each node of a NodeGrid
    mutable std::map<std::string, Region> regions;
    mutable std::map<std::string, NodeGrid> depths;
};
