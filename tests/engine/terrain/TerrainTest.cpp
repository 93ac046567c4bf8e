/*
 * Loads a scene whose terrain is read from a text map and checks what other systems make of it:
 * marks, paths, colliders and water. The fixture first writes map, theme and settings into a
 * content folder, then Load writes the scene file around a test's own objects and loads it. Tests
 * find their places by the names of marks, through the active terrain. The last test gives faulty
 * maps straight to TerrainMap and needs no scene.
 */
#include "engine/terrain/Terrain.h"

#include "engine/core/Reflection.h"
#include "engine/navigation/Navigation.h"
#include "engine/physics/Body.h"
#include "engine/physics/Physics.h"
#include "engine/render/Camera.h"
#include "engine/terrain/TerrainMap.h"
#include "tests/support/Complaints.h"
#include "tests/support/ContentFolder.h"
#include "tests/support/World.h"

using testing::ElementsAre;
using testing::HasSubstr;

struct Settler : Component {
    static constexpr int ORDER = -20000;
    Vector3 createdAt;
    // Triggers entered and not yet left, so 0 means dry.
    int wettings = 0;

    void OnCreate() override { createdAt = transform.Position(); }
    void OnTriggerEnter(Collider&) override { wettings++; }
    void OnTriggerExit(Collider&) override { wettings--; }
};
REFLECT(Settler) {}

// A river with a bridge, a pond with an island, a ledge, and a fence across a narrow way.
class Valley : public World {
public:
    // These have to agree with the layers written into Water.json and into the scene in Load.
    static constexpr int GROUND = 9, WATER = 4, WALLS = 2;
    ContentFolder content;

    Valley() {
        // After the cell beneath, a mark may have two numbers that shift it, as Gem has. Names
        // with a space are quoted.
        content.Write("Valley.map", R"(
            |TTTTTTTTTTTTTTTTTTTTTT|
            |T+++++TT~~~T.~~~~~~~TT|
            |T+l+;mTT~~~T.~~...~~TT|
            |T+++++..~~~..~~.i.~~TT|
            |T.......~~~..~~...~~TT|
            |T.g..g..~w~..~~~~~~~TT|
            |T.a:::::=b=::::z...TTT|
            |T.g.....~~~........TTT|
            |TTTfTTTT~~~TTTTTTTTTTT|
            |T..y..TT~~~TTT^^^TTTTT|
            |T.....TTTTTTTT^p^TTTTT|
            |TTTTTTTTTTTTTT^^^TTTTT|
            a Start :
            z "Far bank" :
            b Middle =
            w Wet ~
            l Ledge +
            m "Ledge's end" ;
            i Island .
            g Gem . 1 -2
            f Fence .
            y Yard .
            p Peak ^)");
        content.Write("Plain.json", "[]");
        content.Write("Themes/Base.css",
                      ".haze{color:#102030} .bank{color:#806040} .water{color:#80c0ff} "
                      ".water-deep{color:#4080c0} .water-foam{color:#ffffff}");
        content.Write("Props/Traits.json", R"({"Fence": {"blocks": [14, 2]}})");
        content.Write("Water.json", R"({"layer": 4})");
    }
    // The things go in front of the terrain in the list, so they must end in a comma or be empty.
    void Load(const std::string& things = "") {
        content.Write("scenes/Valley.json", R"({"objects": [)" + things + R"(
            {"layer": 9, "Terrain": {"map": "Valley", "theme": "Plain", "liquids": {"water": "Water"}},
             "children": [{"name": "Walls", "layer": 2}]}]})");
        Scenes::Load("Valley");
    }
    static Vector3 At(const char* mark) { return Terrain::Active()->PlacesOf(mark).at(0); }
    // Looks from 50 above the point to 50 below it; layers is a mask with one bit for each layer.
    static std::optional<RaycastHit> Below(Vector3 point, uint32_t layers) {
        return Physics::Raycast({point + Vector3{0, 50, 0}, Vector3::Down}, 100, layers);
    }
};

TEST_F(Valley, ThingsStandAtTheirMarksBeforeTheyAreCreated) {
    Load(
        R"({"at": "Gem", "position": [0, 3, 0], "Settler": {}}, {"name": "Goat", "at": "Ledge", "Settler": {}},)");
    auto createdAt = [](const char* name) { return Find::ByName(name)->GetComponent<Settler>()->createdAt; };
    // The first g is in column 2 and in row 6 from the bottom, both counted from 0. Cells are 8
    // wide, so its middle is 20, 52, and the shift of 1 -2 makes 21, 50. The 3 is the object's own
    // height above the mark. One object at Gem becomes three, numbered along the rows from the
    // top.
    EXPECT_EQ(createdAt("Gem"), TerrainMap::ToWorld({21, 50}, 3));
    EXPECT_EQ(createdAt("Gem 2"), TerrainMap::ToWorld({45, 50}, 3));
    EXPECT_EQ(createdAt("Gem 3"), TerrainMap::ToWorld({21, 34}, 3));
    EXPECT_EQ(createdAt("Goat").y, TerrainMap::TIER);
    EXPECT_EQ(Find::All<Settler>().size(), 4u);
}

TEST_F(Valley, AMarkThatTheMapLacksIsReported) {
    Complaints complaints;
    Load(R"({"at": "Moon"},)");
    EXPECT_THAT(complaints.Take(), ElementsAre(HasSubstr("there is no mark \"Moon\"")));
}

TEST_F(Valley, TheMapsUpIsTheScreensUp) {
    Load(R"({"name": "Camera", "at": "Start", "position": [-43.1, 37.5, -36.2], "turn": [34, 50, 0],
             "tag": "MainCamera", "Camera": {"orthographic": false, "fieldOfView": 45}},)");
    Vector3 start = Camera::Main()->WorldToScreen(At("Start"));
    // Ledge shares its column with Start, and Middle its row, so each may differ from it on the
    // screen in one direction only.
    Vector3 above = Camera::Main()->WorldToScreen(At("Ledge")),
            right = Camera::Main()->WorldToScreen(At("Middle"));
    EXPECT_NEAR(above.x, start.x, 2);
    EXPECT_GT(above.y, start.y + 100);
    EXPECT_NEAR(right.y, start.y, 2);
    EXPECT_GT(right.x, start.x + 100);
}

TEST_F(Valley, PathsCrossBridgesButNoWaterCliffOrFence) {
    Load();
    // Starts 3.8 above the ground, yet the corners of the path have to lie on it, near height 0.
    NavigationPath across = Navigation::FindPath(At("Gem") + Vector3{0, 3.8f, 0}, At("Far bank"));
    EXPECT_TRUE(across.complete);
    for (Vector3 corner : across.corners) EXPECT_NEAR(corner.y, 0, 0.25f);
    EXPECT_TRUE(Navigation::FindPath(At("Ledge"), At("Ledge's end")).complete);
    for (const char* cutOff : {"Ledge", "Island", "Yard", "Wet", "Peak"})
        EXPECT_FALSE(Navigation::FindPath(At("Start"), At(cutOff)).complete) << cutOff;

    // Nothing but the fence closes the yard, so the way opens without loading again.
    Find::ByName("Fence")->SetActive(false);
    EXPECT_TRUE(Navigation::FindPath(At("Start"), At("Yard")).complete);
}

TEST_F(Valley, RaysMeetGroundWaterAndWallsOnTheirLayers) {
    Load();
    struct Case {
        const char* mark;
        int layer;
        float height;
    };
    // The bridge has to be hit at 0 although water lies higher, at 0.1, so the water can have no
    // surface there. The ledge is one tier of 8 up and the peak two.
    for (auto [mark, layer, height] : {Case{"Start", GROUND, 0},
                                       {"Wet", WATER, 0.1f},
                                       {"Middle", GROUND, 0},
                                       {"Island", GROUND, 0},
                                       {"Ledge", GROUND, 8},
                                       {"Peak", GROUND, 16}}) {
        auto hit = Below(At(mark), 1 << GROUND | 1 << WATER);
        ASSERT_TRUE(hit) << mark;
        EXPECT_EQ(hit->object->layer, layer) << mark;
        EXPECT_NEAR(hit->point.y, height, 0.01f) << mark;
    }
    for (const char* mark : {"Start", "Ledge"}) {
        auto wall = Physics::Raycast({At(mark) + Vector3{0, 4, 0}, TerrainMap::ToWorld({-1, 0})});
        ASSERT_TRUE(wall) << mark;
        EXPECT_EQ(wall->object->layer, WALLS);
        // Both marks are in column 2, whose middle is at 20, and the wall's column 0 ends at 8,
        // which makes 12.
        EXPECT_NEAR(wall->distance, 12, 3);
    }
    EXPECT_EQ(Below(At("Fence") + TerrainMap::ToWorld({0, 1}), 1 << WALLS).value().object->name, "Fence");
}

TEST_F(Valley, EachStretchOfWaterIsOnePoolThatABodyFeels) {
    Load(R"({"name": "Wader", "at": "Wet", "position": [0, 1, 0], "Body": {}, "SphereCollider": {"radius": 1},
             "Settler": {}},)");
    Terrain& terrain = *Terrain::Active();
    ASSERT_EQ(terrain.Pools().size(), 2u);
    const Pool* river = terrain.PoolAt(At("Wet"));
    ASSERT_TRUE(river);
    // The bridge counts as part of the river's pool, though a body standing on it is not wet.
    EXPECT_EQ(terrain.PoolAt(At("Middle")), river);
    EXPECT_FALSE(terrain.PoolAt(At("Island")));
    for (const Pool& pool : terrain.Pools()) EXPECT_GT(pool.Shore().size(), 80u) << "not its island's";

    auto wader = Find::First<Settler>();
    Run(0.5f);
    EXPECT_EQ(wader->wettings, 1);
    wader->transform.SetPosition(At("Middle") + Vector3::Up);
    Run(0.5f);
    EXPECT_EQ(wader->wettings, 0);
    // A sphere of radius 1 resting on the bridge at height 0 has its centre at 1.
    EXPECT_NEAR(wader->transform.Position().y, 1, 0.1f);
}

TEST(TerrainMap, SaysWhatIsWrongWithIt) {
    // Each complaint has to contain the words beside the faulty text. Rows count from 1: the x in
    // the second line is in row 2.
    const std::pair<const char*, const char*> CASES[] = {
        {"", "no rows"},
        {"|..|\n|...|", "another length"},
        {"|..", "does not end with a bar"},
        {"|..|\n|.x|", "'x' in row 2"},
        {"|.x|\nx Gem", "the cell beneath"},
        {"|.T|\nT Tree .", "expected a letter"},
        {"|.x|\nx Gem . 3", "two numbers"},
    };
    for (auto [text, complaint] : CASES)
        EXPECT_THAT([&] { TerrainMap{text}; }, testing::ThrowsMessage<Error>(HasSubstr(complaint))) << text;
}
