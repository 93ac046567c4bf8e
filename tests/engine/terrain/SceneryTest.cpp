/*
 * Draws small maps and judges them mostly by the pixels that come back: colours, shadows, what
 * hides what, and moving props. Build creates the terrain and a camera that draws into a texture;
 * ColorAt aims that camera at a point, steps the world once and reads the middle pixel. It leaves
 * the camera there, so later calls can use the same view. Decorate is also called directly,
 * without a terrain, to check where props are placed.
 */
#include "engine/render/Camera.h"
#include "engine/render/MeshSource.h"
#include "engine/terrain/Cutout.h"
#include "engine/terrain/Decoration.h"
#include "engine/terrain/Terrain.h"
#include "engine/terrain/TerrainMap.h"
#include "engine/terrain/Theme.h"
#include "tests/support/World.h"

class Glade : public World {
public:
    // Rows between bars are cells, all rows equally long. Each line below them gives a mark's
    // letter, its name and the kind of cell beneath it, so the ledge's l counts as +.
    static constexpr const char* MAP = R"(
        |TTTTTTTTTTTT|
        |TTTTTTTTTTTT|
        |T....+++~~~T|
        |T....+l+~w~T|
        |T..:.....~~T|
        |T..:p:.....T|
        |TTTTTTTTTTTT|
        |TTTTTTTTTTTT|
        |TTTTTTTTTTTT|
        p Path :
        w Pond ~
        l Ledge +)";
    std::shared_ptr<Theme> theme = Resources::Load<Theme>("Themes/Meadow");
    Ref<Terrain> terrain;
    Ref<Camera> camera;

    void Build(std::string map = MAP, bool isDecorated = false) {
        auto ground = SceneObject::Create("Terrain");
        // Stays inactive until map and theme are set, so the terrain starts with both.
        ground->SetActive(false);
        terrain = ground->AddComponent<Terrain>();
        terrain->map = std::make_shared<TerrainMap>(map);
        // A copy, because the next line may empty its scatter, and the loaded theme is to stay
        // whole.
        terrain->theme = std::make_shared<Theme>(*theme);
        if (!isDecorated) terrain->theme->scatter.clear();
        ground->SetActive(true);
        camera = SceneObject::Create("Camera")->AddComponent<Camera>();
        camera->orthographic = false;
        camera->fieldOfView = 45;
        camera->target = std::make_shared<RenderTexture>(64, 64);
    }
    Vector3 At(const char* mark) { return terrain->PlacesOf(mark).at(0); }
    Color ColorAt(Vector3 point) {
        // Stands 68 back along the view direction, which puts the point in the middle of the 64 by
        // 64 picture.
        camera->transform.SetPlace(point - TerrainMap::Facing() * Vector3{0, 0, 68}, TerrainMap::Facing());
        Step();
        return camera->target->Read()->GetPixel(32, 32);
    }
};

TEST_F(Glade, GroundAndWaterHaveTheThemesColoursAndAPoolGoesWithItsObject) {
    Build();
    Color path = ColorAt(At("Path")), ledge = ColorAt(At("Ledge")), pond = ColorAt(At("Pond"));
    EXPECT_TRUE(path.r > path.g && path.g > path.b);
    EXPECT_TRUE(ledge.g > ledge.r && ledge.g > ledge.b + 0.1f);
    EXPECT_GT(pond.b, pond.r + 0.1f);

    terrain->PoolAt(At("Pond"))->object->DestroyNow();
    Color dried = ColorAt(At("Pond"));
    EXPECT_GT(dried.r, dried.b);
}

TEST_F(Glade, BlightWithersTheGrassAroundItAndTakesThatAlong) {
    Build(Replace(MAP, "~", "&"));
    // Goes down the map from the pond until no pool is found, then one further, to land just
    // outside the edge.
    Vector3 beside = At("Pond");
    while (terrain->PoolAt(beside)) beside += TerrainMap::ToWorld({0, -1});
    beside += TerrainMap::ToWorld({0, -1});
    Color withered = ColorAt(beside);
    terrain->PoolAt(At("Pond"))->object->DestroyNow();
    Color healed = ColorAt(beside);
    EXPECT_GT(healed.g - healed.b, withered.g - withered.b + 0.1f);
}

TEST_F(Glade, ACutoutStandsOnItsShadowAndIsHiddenOnlyBehindACliff) {
    Build();
    Vector3 beside = At("Path") + TerrainMap::ToWorld({0, -1});
    Color unshaded = ColorAt(beside);

    auto thing = SceneObject::Create("Thing");
    thing->SetActive(false);
    auto red = std::make_shared<Texture>(8, 8, Color::Red);
    thing->AddComponent<Cutout>()->sprite = Sprite::Create(red, {0, 0, 8, 8}, {0.5f, 0}, 1);
    thing->transform.SetPosition(At("Path"));
    thing->SetActive(true);
    EXPECT_LT(ColorAt(beside).r, unshaded.r - 0.05f);

    auto showsAt = [&](Vector2 fromLedge, float up) {
        // The mark lies one tier up, so the foot is lowered to the ground. Cells are 8 wide: 7
        // down is 3 in front of the cell's lower edge, 16 up is two rows behind the mark.
        Vector3 foot = At("Ledge") + TerrainMap::ToWorld(fromLedge, -TerrainMap::TIER);
        thing->transform.SetPosition(foot);
        return ColorAt(foot + TerrainMap::Facing() * Vector3{0, up, 0}) == Color::Red;
    };
    EXPECT_TRUE(showsAt({0, -7}, 7)) << "it leans into the cliff";
    EXPECT_FALSE(showsAt({0, 16}, 1.5f));
}

TEST_F(Glade, DecorationHidesNoPlayAndAnEditMovesOnlyWhatIsNear) {
    // The new water begins in column 9, at x 72 with cells 8 wide, far from the places below 40
    // that are compared.
    TerrainMap map(MAP), edited(Replace(MAP, "|T..:p:.....T|", "|T..:p:...~~T|"));
    auto onTheLeft = [&](const TerrainMap& of) {
        std::vector<Vector2> places;
        for (const Prop& prop : Decorate(of, *theme))
            if (prop.place.x < 40) places.push_back(prop.place);
        return places;
    };
    EXPECT_GT(onTheLeft(map).size(), 20u);
    EXPECT_TRUE(onTheLeft(map) == onTheLeft(edited));

    int trees = 0;
    for (const Prop& prop : Decorate(map, *theme)) {
        if (prop.drawing->Size().y * prop.size < 12) continue;
        trees++;
        // A tree hides what lies above its foot on the map, so the point 12 up may reach less than
        // 4 into open cells.
        EXPECT_LT(map.DepthsIn(Cells::OPEN).At(prop.place + Vector2{0, 12}), 4);
    }
    EXPECT_GT(trees, 0);
}

TEST_F(Glade, ANudgedPropSwingsAndComesToRestAsItWas) {
    Build(Replace(Replace(MAP, ":p:", ":pb"), "~", ".") + "\nb Barrel :");  // water is never still
    Vector3 foot = At("Barrel");
    auto look = [&] {
        ColorAt(foot + TerrainMap::Facing() * Vector3{0, 3, 0});
        return camera->target->Read()->Pixels();
    };
    auto still = look();
    // The last look left the camera aimed at the barrel, so the ray through the middle pixel finds
    // it.
    const Prop* barrel = terrain->PropAlong(camera->ScreenToRay({32, 32}), 1000);
    ASSERT_TRUE(barrel);
    terrain->Nudge(*barrel);
    Step(5);
    EXPECT_FALSE(look() == still);
    Step(100);
    EXPECT_TRUE(look() == still);
}

// Shows what another source would, without the covers.
struct Uncovered : MeshSource {
    Ref<MeshSource> original;
    // Offer hands out pointers into this list, so it has to outlive the call; the next Offer makes
    // them invalid.
    std::vector<PlacedMesh> meshes;
    int covers = 0;

    void Offer(const Camera& camera, std::vector<const PlacedMesh*>& seen) override {
        std::vector<const PlacedMesh*> offered;
        original->Offer(camera, offered);
        meshes.clear();
        for (const PlacedMesh* one : offered) {
            // Leaves out fixed, and with it the number of shown corners.
            meshes.push_back({one->mesh, one->place, one->material});
            if (one->fixed.corners.size() > one->fixed.shownCorners) covers++;
        }
        // A second loop, because growing the list in the first could move its elements and spoil
        // pointers taken earlier.
        for (const PlacedMesh& one : meshes) seen.push_back(&one);
    }
};

TEST_F(Glade, LeavingOutWhatPropsCoverChangesNoPixel) {
    Build(Replace(MAP, "|TTTTTTTTTTTT|", "|TTTT####TTTT|\n|TTTTTTTTTTTT|\n|TTTTTTTTTTTT|"), true);
    camera->target = std::make_shared<RenderTexture>(640, 360, RenderTexture::Surface::Plain);
    auto uncovered = SceneObject::Create("Uncovered")->AddComponent<Uncovered>();
    uncovered->original = terrain;
    uncovered->object.layer = 1;
    Step(20);  // for the wind to bend the trees
    // With time stopped, both pictures show the trees bent the same way.
    Time::SetScale(0);

    std::vector<Color32> looks[2];
    for (int layer : {0, 1}) {
        camera->layers = 1u << layer;
        ColorAt(At("Path"));
        looks[layer] = camera->target->Read()->Pixels();
    }
    // Equal pictures prove something only if enough was left out.
    EXPECT_GT(uncovered->covers, 30);
    EXPECT_TRUE(looks[0] == looks[1]);
}
