/*
 * Draws small scenes into a picture of 100 by 100 pixels and reads single pixels back to check
 * order, blending, masks, sprites, shaders and cameras. The fixture sets up a camera at z = -10
 * that draws into its own target; Square and Picture put something in front of it, Step records a
 * frame, and At looks up the pixel for a place in the world. Painting waits until a picture is
 * read or painted explicitly, so several tests depend on what happens between Step and that
 * moment. Smaller z is nearer to the camera.
 */
#include <gmock/gmock.h>

#include <filesystem>

#include "engine/render/Atlas.h"
#include "engine/render/Camera.h"
#include "engine/render/Device.h"
#include "engine/render/Window.h"
#include "engine/ui/Canvas.h"
#include "tests/support/Complaints.h"
#include "tests/support/World.h"

// A camera that sees 10 by 10 units in 100 by 100 pixels.
class DrawingTest : public World {
public:
    DrawingTest() {
        auto object = SceneObject::Create("camera");
        object->transform.SetPosition({0, 0, -10});
        camera = object->AddComponent<Camera>();
        camera->target = std::make_shared<RenderTexture>(100, 100);
    }
    static std::shared_ptr<Material> Line(Color color) {
        return std::make_shared<Material>("Shaders/BlackLine", color);
    }
    // Each square gets a material of its own, so a test can change the colour, queue or shader of
    // one without touching the others.
    Ref<MeshRenderer> Square(Color color, Vector3 place, float size = 2) {
        auto renderer = SceneObject::Create("square")->AddComponent<MeshRenderer>();
        renderer->transform.SetPosition(place);
        renderer->mesh = Mesh::Quad({size, size});
        renderer->material = Line(color);
        return renderer;
    }
    // The pixel at a place in the world.
    Color32 At(Vector2 place) {
        // One unit is 10 pixels and the middle is at 50, so (-3, 0) reads pixel (20, 50). Places
        // beyond 5 units from the middle lie outside the picture.
        return camera->target->Read()->GetPixel(int(place.x * 10 + 50), int(place.y * 10 + 50));
    }

    Ref<SpriteRenderer> Picture(std::shared_ptr<Texture> texture, Vector3 place) {
        auto renderer = SceneObject::Create("picture")->AddComponent<SpriteRenderer>();
        renderer->transform.SetPosition(place);
        renderer->sprite = Sprite::Create(texture);
        return renderer;
    }

    Ref<Camera> camera;
};

static const Color32 NOTHING{0, 0, 0, 0}, RED{255, 0, 0}, GREEN{0, 255, 0}, BLUE{0, 0, 255},
    WHITE{255, 255, 255};

TEST_F(DrawingTest, WhiteComesBackAsWhiteAndColoursMix) {
    camera->background = Color::White;
    Square({1, 0, 0, 0.5f}, {-3, 0, 0});
    Square({0, 0, 1, 1}, {3, 0, 0});
    Step();
    EXPECT_EQ(At({0, 0}), WHITE);
    // Half of red over white leaves half of the green and blue: 255 * 0.5, cut down to 127.
    EXPECT_EQ(At({-3, 0}), Color32(255, 127, 127));
    EXPECT_EQ(At({3, 0}), BLUE);
    camera->background = Color::Clear;
    Step();
    // Over a clear background the red comes back at full strength, and only the alpha tells that
    // it is half there.
    EXPECT_EQ(At({-3, 0}), Color32(255, 0, 0, 128));
}

TEST_F(DrawingTest, QueueThenOrderThenDistanceDecideWhatLiesOnTop) {
    auto red = Square(Color::Red, {0, 0, 0}), green = Square(Color::Green, {0, 0, 1});
    auto blue = Square(Color::Blue, {0, 0, 2});
    Step();
    EXPECT_EQ(At({0, 0}), RED);  // the nearest
    // The order outranks the distance: green lies behind red and still comes out on top.
    green->order = 1;
    Step();
    EXPECT_EQ(At({0, 0}), GREEN);
    // The queue outranks the order, so blue wins although it is farthest away and its order is
    // lower than green's.
    blue->material->queue = 3001;
    Step();
    EXPECT_EQ(At({0, 0}), BLUE);

    // A later camera draws over the first one's picture.
    auto second = SceneObject::Create("second")->AddComponent<Camera>();
    second->target = camera->target;
    second->transform.SetPosition({0, 0, -10});
    second->clears = false;
    second->order = 1;
    // The second camera sees nothing but layer 5 and the first one everything else, so red can get
    // into the picture only through the second.
    second->layers = 1u << 5;
    red->object.layer = 5;
    camera->layers = ~second->layers;
    Step();
    EXPECT_EQ(At({0, 0}), RED);
    // Now the second camera draws before the first, which clears the picture and wipes out the
    // red.
    second->order = -1;
    Step();
    EXPECT_EQ(At({0, 0}), BLUE);
}

TEST_F(DrawingTest, AGroupThatIsSetBackHidesOnlyWhatIsFarBehindIt) {
    auto giant = Square(Color::Red, {0, 0, 0}, 8);
    Square(Color::Green, {-2, 0, 1});
    Square(Color::Blue, {2, 0, 3});
    // The red square is sorted as if it stood at z = 2: green at 1 is then in front of it and blue
    // at 3 still behind.
    giant->object.AddComponent<SortingGroup>()->setBack = 2;
    Step();
    EXPECT_EQ(At({-2, 0}), GREEN);
    EXPECT_EQ(At({2, 0}), RED);
}

TEST_F(DrawingTest, ASolidThingHidesWhatIsBehindItWhateverTheOrder) {
    auto wall = Square(Color::Red, {0, 0, 0}), behind = Square(Color::Blue, {0, 0, 1}, 4);
    behind->order = 1;
    Step();
    EXPECT_EQ(At({0, 0}), BLUE);
    wall->material->shader = std::make_shared<Shader>("#pragma solid\n" + wall->material->shader->source);
    Step();
    EXPECT_EQ(At({0, 0}), RED);
    // The wall ends at 1 and the square behind it at 2, so at 1.5 blue is still seen.
    EXPECT_EQ(At({1.5f, 0}), BLUE);
}

TEST_F(DrawingTest, StrokesAreDrawnForOneFrameHoweverLongTheyAre) {
    // A row of squares, too many to be copied together with others.
    auto row = std::make_shared<Mesh>();
    for (uint32_t i = 0; i < 50; i++) {
        float x = float(i) / 10 - 5;
        // Each square is 0.1 wide and has 4 points of its own; the 50 together span x from -5 to
        // 5.
        row->vertices.insert(row->vertices.end(), {{x, 0}, {x, 1}, {x + 0.1f, 1}, {x + 0.1f, 0}});
        row->triangles.insert(row->triangles.end(),
                              {4 * i, 4 * i + 1, 4 * i + 2, 4 * i, 4 * i + 2, 4 * i + 3});
    }
    for (auto& mesh : {Mesh::Quad({6, 2}), row}) {
        Matrix up = Matrix::Placement({0, 2, 0}, {}, Vector3::One);
        Graphics::Draw(mesh, up, Line(Color::Green));
        Step();
        // The matrix lifts both meshes by 2: the quad then covers y from 1 to 3 and the row from 2
        // to 3, so 2.5 lies in both.
        EXPECT_EQ(At({-2, 2.5f}), GREEN);
        EXPECT_EQ(At({-2, -2}), NOTHING);

        mesh->colors.assign(mesh->vertices.size(), WHITE);
        for (size_t i = 0; i < mesh->vertices.size() / 2; i++) mesh->colors[i] = RED;
        // Moving the points themselves under an unchanged matrix shows whether the new points are
        // used: the place where the mesh was must now be empty.
        for (Vector3& vertex : mesh->vertices) vertex.y -= 4;
        mesh->Changed();
        Graphics::Draw(mesh, up, Line({1, 1, 0}));
        Step();
        EXPECT_EQ(At({-2, 2.5f}), NOTHING);
        // Whether a point is red or white, times the yellow of the material it keeps its red and
        // loses its blue.
        EXPECT_EQ(At({-2.5f, -1.5f}).r, 255);  // the colour of the points times that of the material
        EXPECT_EQ(At({-2.5f, -1.5f}).b, 0);
        // Nothing was drawn since the last frame, so the stroke is gone.
        Step();
        EXPECT_EQ(At({-2, -1.5f}), NOTHING);
    }
}

TEST_F(DrawingTest, SpritesShowTheirPixelsAndFollowThem) {
    // At 100 pixels a unit this is 2 units wide and 1 high, with the left half blue and the right
    // half red.
    auto texture = std::make_shared<Texture>(200, 100, RED);
    texture->filtering = Filtering::Nearest;
    for (int y = 0; y < 100; y++)
        for (int x = 0; x < 100; x++) texture->SetPixel(x, y, BLUE);
    auto picture = Picture(texture, {0, 0, 0});
    Step();
    EXPECT_EQ(At({-0.5f, 0}), BLUE);
    EXPECT_EQ(At({0.5f, 0}), RED);
    EXPECT_EQ(At({1.1f, 0}), NOTHING);  // 100 pixels a unit
    picture->flipX = true;
    Step();
    EXPECT_EQ(At({0.5f, 0}), BLUE);
    texture->SetPixel(50, 50, GREEN);
    texture->Fill(GREEN);
    Step();
    EXPECT_EQ(At({0.5f, 0}), GREEN);
    // 100 pixels at 50 a unit make 2 units. The pivot is in a corner, so the sprite would fill 0
    // to 2, and flipped it fills -2 to 0.
    picture->sprite = Sprite::Create(texture, {0, 0, 100, 100}, {0, 0}, 50);
    Step();
    EXPECT_EQ(At({1.5f, 1.5f}), NOTHING);  // flipped about its pivot
    EXPECT_EQ(At({-1.5f, 1.5f}), GREEN);
}

TEST_F(DrawingTest, WhatIsPaintedOverAPictureOnItsWayIsSeen) {
    auto packed = Texture::PackedPng(Texture(100, 100, RED).EncodePng());
    packed->CatchUp();  // begins to unpack it
    // The red of the PNG must not come in later and overwrite this fill.
    packed->Fill(GREEN);
    Picture(packed, {0, 0, 0});
    Step();
    EXPECT_EQ(At({0, 0}), GREEN);
}

TEST_F(DrawingTest, MasksLetASpriteShowInsideOrOutside) {
    auto wall = std::make_shared<Texture>(600, 200, RED);
    auto picture = Picture(wall, {0, 0, 0});
    auto mask = SceneObject::Create("mask")->AddComponent<SpriteMask>();
    // The mask covers one unit around the middle and the wall six, so (0, 0) is inside the mask
    // and (2, 0) outside it.
    mask->sprite = Sprite::Create(std::make_shared<Texture>(100, 100, WHITE));
    for (auto [masking, middle, side] :
         {std::tuple(Masking::None, RED, RED), std::tuple(Masking::Inside, RED, NOTHING),
          std::tuple(Masking::Outside, NOTHING, RED)}) {
        picture->masking = masking;
        Step();
        EXPECT_EQ(At({0, 0}), middle) << ToText(masking);
        EXPECT_EQ(At({2, 0}), side) << ToText(masking);
    }
}

TEST_F(DrawingTest, WhatWasDrawnIntoAPictureCanBeDrawnAgain) {
    // Half transparent white over white must stay white. If the alpha were applied to the colour
    // twice, the result would be 0.25 + 0.5 = 0.75 of white, a grey.
    Square({1, 1, 1, 0.5f}, {0, 0, 0});
    Step();
    auto second = SceneObject::Create("second")->AddComponent<Camera>();
    // 100 units to the side, neither camera sees what the other one films.
    second->transform.SetPosition({100, 0, -10});
    second->background = Color::White;
    second->target = std::make_shared<RenderTexture>(100, 100);
    Picture(camera->target, {100, 0, 0});
    Step();
    EXPECT_EQ(second->target->Read()->GetPixel(50, 50), WHITE);  // no dark seam from what is half there
}

TEST_F(DrawingTest, NothingReachesTheDriverUntilThePictureIsLookedAt) {
    auto square = Square(Color::Red, {0, 0, 0});
    Step(3);
    // Three frames have been recorded and there is still no current device; the first read below
    // is what makes the picture get painted.
    EXPECT_EQ(Device::Current(), 0);
    // The square goes after the frame was recorded but before it is painted, so the frame must
    // hold on to all it needs.
    square->object.DestroyNow();
    EXPECT_EQ(At({0, 0}), RED) << "as it was in the last frame";
}

TEST_F(DrawingTest, APictureIsPaintedAgainExactlyWhenItWouldLookDifferent) {
    auto square = Square(Color::Red, {0, 0, 0}), large = Square(Color::Blue, {2, 2, 0});
    // The added points belong to no triangle and show nothing; they only make the mesh large.
    large->mesh->vertices.resize(200);
    auto texture = std::make_shared<Texture>(100, 100, GREEN);
    auto picture = Picture(texture, {-2, 0, 0});
    auto unseen = Square(Color::Red, {50, 0, 0});

    // A second camera far away, whose picture the first one shows.
    auto second = SceneObject::Create("second")->AddComponent<Camera>();
    second->transform.SetPosition({100, 0, -10});
    second->target = std::make_shared<RenderTexture>(20, 20);
    auto filmed = Square(Color::Red, {100, 0, 0});
    Picture(second->target, {3, -3, 0});

    struct Case {
        const char* what;
        bool shows;
        std::function<void()> change;
    };
    // The changes are not undone, so each case starts from the scene the previous ones left. The
    // picture is switched off last, because the cases about its pixels and filtering need it on
    // show.
    const Case CASES[] = {
        {"a move", true,
         [&] {
             square->transform.Translate({0.1f, 0});
         }},
        {"a move of a large mesh", true,
         [&] {
             large->transform.Translate({0.1f, 0});
         }},
        {"a move out of sight", false,
         [&] {
             unseen->transform.Translate({1, 0});
         }},
        {"the camera", true, [&] { camera->size = 6; }},
        {"the background", true, [&] { camera->background = Color::White; }},
        {"a colour", true, [&] { large->material->color = Color::Green; }},
        {"a number", true, [&] { square->material->Set("_Glow", 1.0f); }},
        {"a shared number", true, [&] { Graphics::Share("_Wind", 1.0f); }},
        {"a pixel", true, [&] { texture->SetPixel(5, 5, RED); }},
        {"the filtering", true, [&] { texture->filtering = Filtering::Nearest; }},
        {"a mesh made anew just as it was", false, [&] { large->mesh->Changed(); }},
        {"a vertex", true,
         [&] {
             large->mesh->vertices[0].x -= 1;
             large->mesh->Changed();
         }},
        {"a picture in the picture", true,
         [&] {
             filmed->transform.Translate({1, 0});
         }},
        {"a thing gone", true, [&] { picture->SetEnabled(false); }},
    };
    Step();
    // Brings the picture up to date first, so that the first case measures its own change and not
    // the initial painting.
    camera->target->Paint();
    for (auto& [what, shows, change] : CASES) {
        change();
        Step();
        // Paint tells whether it had to do anything. The second round, with nothing changed, must
        // find the picture still valid.
        EXPECT_EQ(camera->target->Paint(), shows) << what;
        Step();
        EXPECT_FALSE(camera->target->Paint()) << "after " << what;
    }
}

// Two cameras film the same scene from the same place. The first keeps its target, so it may reuse
// what has stood still; the second gets an empty one for each frame. Their pixels must be exactly
// equal, also in the frames where something that stood still changes.
TEST_F(DrawingTest, WhatHasStoodStillLooksLikeWhatIsPaintedNow) {
    static constexpr auto PLAIN = RenderTexture::Surface::Plain;
    auto makeTarget = [] { return std::make_shared<RenderTexture>(100, 100, PLAIN); };
    camera->target = makeTarget();
    auto second = SceneObject::Create("second")->AddComponent<Camera>();  // paints all anew in each frame
    second->transform.SetPosition(camera->transform.Position());
    // The half transparent squares at the back and front make the result depend on the order of
    // blending, so a layer put together wrongly shows up in the pixels.
    Square({0, 1, 0, 0.5f}, {0, 0, 3}, 8);  // below all
    Square({1, 1, 1, 0.5f}, {1, 0, 0}, 3);  // above all
    auto house = Square(Color::Red, {-2, 0, 2}), walker = Square({0, 0, 1, 0.5f}, {0, 0, 1});
    auto texture = std::make_shared<Texture>(100, 100, BLUE);
    Picture(texture, {2, 2, 2.5f});
    auto wall = Square({1, 1, 0}, {3, 0, 0.5f});  // painted first, and hides who walks behind it
    wall->material->shader = std::make_shared<Shader>("#pragma solid\n" + wall->material->shader->source);
    wall->material->queue = 2000;
    for (int frame = 0; frame < 100; frame++) {
        // The walker jumps through x from -3 to 3 every 7 frames, passing in front of the house
        // and behind the solid wall.
        walker->transform.SetPosition({float(frame % 7) - 3, 0, 1});
        if (frame == 30) house->transform.Translate({0, 1});
        if (frame == 50) texture->Fill(WHITE);
        if (frame == 70) camera->background = second->background = Color::White;
        second->target = makeTarget();
        Step();
        ASSERT_EQ(camera->target->Read()->Pixels(), second->target->Read()->Pixels()) << frame;
    }
}

TEST_F(DrawingTest, ShadersShareValuesTimeAndText) {
    auto square = Square(Color::White, {0, 0, 0});
    // The same file is included twice, and the shader must still compile.
    square->material->shader = std::make_shared<Shader>(R"(#include "Shaders/Sprite.glsl"
#include "Shaders/Sprite.glsl")");
    Step();
    EXPECT_EQ(At({0, 0}), WHITE);

    // Red and green come from the shared value, while blue turns on once the time has reached 1
    // second.
    square->material->shader = std::make_shared<Shader>(R"(uniform vec4 _Haze;
uniform float _Time;
void main() { result = vec4(_Haze.rg, step(1.0, _Time), 1.0); })");
    Graphics::Share("_Haze", Color::Red);
    Step();
    EXPECT_EQ(At({0, 0}), RED);
    // A value set on the material wins over the shared one of the same name.
    square->material->Set("_Haze", Color::Green);
    Step();
    EXPECT_EQ(At({0, 0}), GREEN);
    // The time is now past 1, so blue joins the green.
    Run(1);
    EXPECT_EQ(At({0, 0}), Color32(0, 255, 255));
}

TEST_F(DrawingTest, ATextureSlidesByItsOffset) {
    auto stripes = std::make_shared<Texture>(2, 1, RED);
    stripes->SetPixel(1, 0, BLUE);
    stripes->filtering = Filtering::Nearest;
    // The square shows the texture once, so x = 0.5 is at 0.75 of its width, in the blue half. An
    // offset of 0.5 leads beyond the edge, and with repeating it comes back at 0.25, which is red.
    stripes->repeats = true;
    auto square = Square(Color::White, {0, 0, 0});
    square->material = std::make_shared<Material>("Shaders/Sprite");
    square->material->texture = stripes;
    Step();
    EXPECT_EQ(At({0.5f, 0}), BLUE);
    square->material->textureOffset = {0.5f, 0};
    Step();
    EXPECT_EQ(At({0.5f, 0}), RED);
}

TEST_F(DrawingTest, SpritesInAnAtlasLookAsBefore) {
    Atlas atlas(256);
    auto shown = Picture(std::make_shared<Texture>(1, 1), {0, 0, 0});
    for (int i = 0; i < 6; i++) {
        auto texture = std::make_shared<Texture>(100, 60 + i * 10);
        // Only a slanted part of each texture is painted, starting at x = 20, so each sprite has
        // empty room around what can be seen. The colour holds i and y, so a picture that is
        // shifted or mixed up with another would differ.
        for (int y = 0; y < texture->Height(); y++)
            for (int x = 20; x < 30 + y / 2; x++) texture->SetPixel(x, y, {uint8_t(i * 40), uint8_t(y), 9});
        auto sprite = Sprite::Create(texture, {10, 0, 90, float(texture->Height())}, {0.2f, 0.5f}, 10);
        std::vector<Color32> looks[2];
        // The same sprite is drawn once from its own texture and once from the atlas, and every
        // pixel has to match, pivot and cut included.
        for (bool packed : {false, true}) {
            shown->sprite = packed ? atlas.Add(sprite) : sprite;
            shown->sprite->texture->filtering = Filtering::Nearest;
            Step();
            looks[packed] = camera->target->Read()->Pixels();
        }
        EXPECT_TRUE(looks[0] == looks[1]) << i;
        // Adding a sprite again gives back the packed one instead of using more room.
        EXPECT_EQ(atlas.Add(sprite), shown->sprite);
        // The packed mesh covers less than the sprite: at 10 pixels a unit it must be at least
        // half a unit narrower than the full 9 units.
        EXPECT_LT(shown->sprite->ToMesh()->GetBounds().Size().x, sprite->Size().x - 0.5f);
    }
    EXPECT_THAT(atlas.Pages().size(), testing::AnyOf(2u, 3u));
    // At 300 pixels it is wider than a page of 256 and is handed back unpacked.
    auto huge = Sprite::Create(std::make_shared<Texture>(300, 10));
    EXPECT_EQ(atlas.Add(huge), huge);
}

TEST_F(DrawingTest, AnAtlasOfOnePageIsNoLargerThanItsSpritesNeed) {
    std::vector<std::shared_ptr<Sprite>> sprites;
    for (int i = 0; i < 12; i++)
        sprites.push_back(Sprite::Create(std::make_shared<Texture>(150, 20 + i * 15)));
    // The heights run from 20 to 185 and add up to 1230, so the sprites hold at most 150 * 1230 =
    // 184500 pixels. A square of about 430 would have that area, and 768 leaves room for what
    // packing wastes.
    Atlas atlas = Atlas::OfOnePage(sprites);
    ASSERT_EQ(atlas.Pages().size(), 1u);
    EXPECT_LE(atlas.Pages()[0]->Width(), 768);
    // The sprites are already on the page, so adding them only looks them up.
    for (auto& sprite : sprites) EXPECT_EQ(atlas.Add(sprite)->texture, atlas.Pages()[0]);
}

TEST_F(DrawingTest, ARendererIsToldWhenItComesIntoSightAndLeavesIt) {
    auto square = Square(Color::Red, {0, 0, 0});
    std::vector<bool> told;
    square->VisibilityChanged().Subscribe([&](bool visible) { told.push_back(visible); });
    for (bool orthographic : {true, false}) {
        camera->orthographic = orthographic;
        // The view ends 5 units from the middle and the square reaches 1 to each side: at 5.5 it
        // is still partly seen, at 8 no longer. The last place is behind the camera at z = -10.
        // Visible and hidden take turns, across the two passes as well, so each move is told
        // exactly once even over two steps.
        for (auto [place, visible] : {std::pair(Vector3{5.5f, 0, 0}, true),
                                      {{8, 0, 0}, false},
                                      {{0, -5.5f, 0}, true},
                                      {{0, 0, -11}, false}}) {
            square->transform.SetPosition(place);
            Step(2);
            EXPECT_EQ(std::exchange(told, {}), std::vector{visible});
        }
    }
}

TEST_F(DrawingTest, ARendererTakenOffACanvasIsSeenAgain) {
    auto canvas = SceneObject::Create("canvas")->AddComponent<Canvas>();
    auto square = Square(Color::Red, {0, 0, 0});
    // Below a canvas the camera no longer draws the square, and taking it out again has to undo
    // that.
    square->object.SetParent(&canvas->object);
    Step();
    EXPECT_EQ(At({0, 0}), NOTHING);
    square->object.SetParent({});
    Step();
    EXPECT_EQ(At({0, 0}), RED);
}

TEST_F(DrawingTest, ARenderersOwnMaterialIsNeverTheSharedOne) {
    auto square = Square(Color::Red, {0, 0, 0});
    auto first = square->OwnMaterial();
    EXPECT_EQ(square->OwnMaterial(), first);
    // After a new material is assigned, OwnMaterial has to make a fresh copy; handing out the
    // shared one would turn it green for everyone who uses it.
    auto shared = square->material = Line(Color::Blue);
    square->OwnMaterial()->color = Color::Green;
    EXPECT_EQ(shared->color, Color::Blue);
}

TEST_F(DrawingTest, RaysAndPointsGoThroughTheCamera) {
    for (bool orthographic : {true, false}) {
        camera->orthographic = orthographic;
        camera->transform.SetPosition({3, 4, 5});
        camera->transform.SetRotation(Quaternion::Euler(20, 130, 0));
        for (Vector2 pixel : {Vector2{50, 50}, Vector2{10, 80}}) {
            // The 7 is the depth, and WorldToScreen has to give it back as z. The viewport is the
            // same point with pixels divided by 100.
            Vector3 there = camera->ScreenToWorld({pixel, 7});
            EXPECT_LT(Distance(camera->WorldToScreen(there).XY(), pixel), 1e-3f) << orthographic;
            EXPECT_NEAR(camera->WorldToScreen(there).z, 7, 1e-4f);
            EXPECT_LT(Distance(camera->WorldToViewport(there).XY(), pixel / 100), 1e-4f);
            EXPECT_LT(Distance(camera->ViewportToWorld({pixel / 100, 7}), there), 1e-3f);
            Ray ray = camera->ScreenToRay(pixel);
            // Away from the middle of a perspective picture the way along the ray is longer than
            // the depth, so the point is looked for at its true distance from the origin.
            Vector3 along = ray.At(Distance(ray.origin, there));
            EXPECT_LT(Distance(along, there), 1e-3f);
        }
    }
}

// A thing that lies on the screen itself.
struct Sticker : Renderer {
    bool breaks = false;
    void Draw(const Camera&) override {
        if (breaks) throw Error("torn");
        // The transform of an overlay counts in pixels of the screen, so this covers 20 by 20
        // pixels around its position.
        Graphics::DrawNow(*Mesh::Quad({20, 20}), transform.ToWorld(),
                          Material("Shaders/BlackLine", Color::Blue));
    }
    Bounds GetBounds() const override { return {}; }
    bool IsOverlay() const override { return true; }
};

TEST_F(DrawingTest, APictureOfTheScreenHasEverythingOnIt) {
    Window::Open({.title = "test", .width = 200, .height = 100, .paced = false});
    EXPECT_EQ(Graphics::ScreenSize(), (Vector2{200, 100}));
    camera->target = nullptr;
    Graphics::Draw(Mesh::Quad({2, 2}), Matrix(), Line(Color::Red));
    auto sticker = SceneObject::Create("sticker")->AddComponent<Sticker>();
    sticker->transform.SetPosition({50, 20, 0});
    // One renderer that throws must not keep the others from being drawn.
    SceneObject::Create("broken")->AddComponent<Sticker>()->breaks = true;
    Step();
    // The complaint is caught although listening begins after Step: the stickers are drawn when
    // the screenshot is taken.
    Complaints complaints;
    auto picture = Graphics::Screenshot();
    EXPECT_THAT(complaints.Take(), testing::ElementsAre(testing::HasSubstr("torn")));
    EXPECT_EQ(picture->GetPixel(100, 50), RED);
    EXPECT_EQ(picture->GetPixel(50, 20), BLUE);
    EXPECT_EQ(picture->GetPixel(5, 5), Color32(0, 0, 0));
}

TEST_F(DrawingTest, EveryShaderOfTheGameCanBeUsed) {
    Complaints complaints;
    int count = 0;
    for (auto& file : std::filesystem::directory_iterator(Resources::Folder() + "/Shaders")) {
        // Other files in the folder are not loaded as shaders of their own.
        if (file.path().extension() != ".glsl") continue;
        auto square = Square(Color::Red, {0, 0, 0});
        square->material = std::make_shared<Material>("Shaders/" + file.path().stem().string());
        camera->Render();
        // Gone at once, so the next round draws only its own shader.
        square->object.DestroyNow();
        count++;
    }
    // Without this the test would pass on a folder that has no shaders in it.
    EXPECT_GT(count, 0);
    EXPECT_THAT(complaints.Take(), testing::IsEmpty());
}
