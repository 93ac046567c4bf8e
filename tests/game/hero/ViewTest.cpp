/*
 * Measures what the player sees, from letterbox bars and speech bubbles to camera framing and the
 * pictures cut from drawings. The scene tests build objects in a bare World or open a HeroLevel,
 * move things, let simulated time pass with Run or Step, and then measure. Places are compared in
 * viewport coordinates, where 0 to 1 spans the picture both across and up, so the limits hold for
 * any window size. The picture tests need no world: they paint a Texture, pass it to DrawnPicture
 * and sample the result.
 */
#include "engine/core/Template.h"
#include "engine/data/Localization.h"
#include "engine/render/Camera.h"
#include "engine/render/Window.h"
#include "engine/terrain/Cutout.h"
#include "engine/terrain/TerrainMap.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "game/appflow/cutscenes/ScreenShape.h"
#include "game/drawing/DrawnPicture.h"
#include "game/hero/MainCamera.h"
#include "game/hero/PlayerJetpack.h"
#include "game/hero/SceneCamera.h"
#include "game/hero/SpeechBubble.h"
#include "tests/support/HeroLevel.h"
#include "tests/support/World.h"

using HerosView = World;

// While the first camera lives, switching the second on has no lasting effect. Only after
// DestroyNow has removed the first does the same call succeed, so the claim to be the one camera
// must end with its owner.
TEST_F(HerosView, OfTwoSceneCamerasTheFirstStaysOn) {
    auto first = SceneObject::Create()->AddComponent<SceneCamera>();
    auto second = SceneObject::Create()->AddComponent<SceneCamera>();
    second->object.SetActive(true);
    EXPECT_TRUE(first->object.IsActive());
    EXPECT_FALSE(second->object.IsActive());
    first->object.DestroyNow();
    second->object.SetActive(true);
    EXPECT_TRUE(second->object.IsActive());
}

TEST_F(HerosView, BarsPanelsAndCamerasFitTheScreensShape) {
    LetterboxControl::SetupLetterboxControl();
    auto bars = LetterboxControl::Instance();
    bars->targetAspect = 2;
    // At a target aspect of 2, a picture 1000 wide is 500 high, which leaves 250 above and below;
    // the bar is 10 more. At 1900 wide only 25 would be left and at 3000 nothing, yet both give
    // 110, the least height a bar takes.
    EXPECT_EQ(bars->BarHeight({1000, 1000}), 260);
    EXPECT_EQ(bars->BarHeight({1900, 1000}), 110);
    EXPECT_EQ(bars->BarHeight({3000, 1000}), 110);

    auto panel = SceneObject::Create();
    auto area = panel->AddComponent<Rectangle>();
    auto cap = panel->AddComponent<AspectRatioCapAnchor>();
    cap->enforceMax = true;
    cap->aspectRatioMax = 4 / 3.0f;
    Step();
    // A cap of 4/3 on a 16:9 screen leaves the panel 0.75 of the width. The remaining 0.25 is
    // shared by both sides, so the left anchor sits at 0.125.
    EXPECT_NEAR(area->AnchorMin().x, 0.125f, 1e-4f);

    auto scale = panel->AddComponent<AspectRatioCapScale>();
    scale->enforceMin = scale->enforceMax = scale->useMinimumScale = true;
    // The scale is the aspect divided by 16/9: 2 gives 1.125. An aspect of 0.75 would give about
    // 0.42, but the minimum scale holds it at 0.7.
    EXPECT_FLOAT_EQ(scale->ScaleFor(0.75f), 0.7f);
    EXPECT_FLOAT_EQ(scale->ScaleFor(2), 1.125f);

    auto lock = panel->AddComponent<CameraScaleRatioLock>();
    // Narrower than 16:9, the size grows so that the same width stays visible: 7.6 * (16/9) /
    // (4/3) = 10.133. A wider screen keeps 7.6.
    EXPECT_NEAR(lock->SizeFor(4 / 3.0f), 10.133f, 0.001f);
    EXPECT_FLOAT_EQ(lock->SizeFor(2), 7.6f);
}

TEST_F(HerosView, AFlightPeaksHalfwayAndEndsExactly) {
    auto jetpack = SceneObject::Create()->AddComponent<PlayerJetpack>();
    int landings = 0;
    jetpack->onComplete = [&] { landings++; };
    jetpack->InitializeJetPackSequence({}, {4, 0, 0}, 1, 3);
    Run(0.5f);
    EXPECT_LT(Distance(jetpack->transform.Position(), {2, 3, 0}), 0.01f);
    // This runs half a second past the end of the flight, so the exact position shows that it does
    // not overshoot, and the count that onComplete fires once.
    Run(1);
    EXPECT_EQ(jetpack->transform.Position(), Vector3(4, 0, 0));
    EXPECT_EQ(landings, 1);
}

TEST_F(HerosView, ABubbleFollowsTheLanguageAndKeepsOnTheScreen) {
    auto camera = SceneObject::Create()->AddComponent<Camera>();
    camera->object.tag = "MainCamera";
    camera->orthographic = false;
    auto bubble = Resources::Load<Template>("Hero/SpeechBubble")
                      ->Instantiate({62, 0, 60})
                      ->GetComponent<SpeechBubble>();
    ASSERT_TRUE(Localization::Import("Term,English [en],German [de]\nTalk/Hello,Hello {0},Hallo {0}\n"));
    bubble->SetLocalizedText("Talk/Hello", "Pip");
    bubble->Show();
    Run(0.6f);
    EXPECT_EQ(bubble->speechText->text.Get(), "Hello Pip");
    // Corner 2 lies opposite corner 0, at the right edge. The bubble was placed far to the right,
    // so an edge at 0.99 means it was pushed back just inside the picture.
    EXPECT_NEAR(camera->WorldToViewport(bubble->background->Area().Corners()[2]).x, 0.99f, 0.01f);
    // No new SetLocalizedText call follows: a bubble already showing must translate itself and
    // keep its argument.
    Localization::SetLanguage("de");
    EXPECT_EQ(bubble->speechText->text.Get(), "Hallo Pip");
    // An unknown term is shown as it stands, and its placeholder is not filled in.
    bubble->SetLocalizedText("Talk/Unknown {0}", "Pip");
    EXPECT_EQ(bubble->speechText->text.Get(), "Talk/Unknown {0}");
    // The imported table is shared static state, so it is emptied before another test can read it.
    Localization::Clear();
}

TEST_F(HerosView, ABubbleLeavesItsSpeakerInSightWhereverHeStands) {
    auto camera = SceneObject::Create()->AddComponent<Camera>();
    camera->object.tag = "MainCamera";
    camera->orthographic = false;
    auto speaker = SceneObject::Create();
    auto made = Resources::Load<Template>("Hero/SpeechBubble")->Instantiate(&*speaker);
    made->transform.SetLocalPosition({0, 12, 0});
    auto bubble = made->GetComponent<SpeechBubble>();
    bubble->SetText("Words enough to fill both lines of the bubble");
    bubble->Show();
    auto seen = [&](Vector3 point) {
        Vector3 place = camera->WorldToViewport(point);
        return Vector2{place.x, place.y};
    };
    // Feet at 0.7 or higher leave little room above the head, and those at 0.1 and 0.9 little room
    // at one side. The first place comes again at the end, to show that a bubble moved out of the
    // way also finds its way back.
    for (Vector2 feet : {Vector2{0.5f, 0.3f}, {0.5f, 0.7f}, {0.1f, 0.75f}, {0.9f, 0.65f}, {0.5f, 0.3f}}) {
        SCOPED_TRACE(Format("feet at {0}, {1}", feet.x, feet.y));
        speaker->transform.SetPosition(camera->ViewportToWorld({feet.x, feet.y, 70}));
        Run(0.6f);
        auto corners = bubble->background->Area().Corners();
        Rect paper = Rect::FromCorners(seen(corners[0]), seen(corners[2]));
        Vector3 at = speaker->transform.Position();
        // The speaker counts as a box 10 wide and 11 high, standing on his position.
        EXPECT_FALSE(
            paper.Overlaps(Rect::FromCorners(seen(at - Vector3(5, 0, 0)), seen(at + Vector3(5, 11, 0)))));
        EXPECT_GT(paper.x, 0);
        EXPECT_LT(paper.Max().x, 1);
        EXPECT_LT(paper.Max().y, 1);
    }

    speaker->transform.SetPosition(camera->ViewportToWorld({0.85f, 0.3f, 70}));
    Run(0.6f);
    EXPECT_NEAR(seen(bubble->tail->transform.Position()).x, 0.85f, 0.02f) << "pushed aside, it points at him";

    auto width = [&] {
        auto corners = bubble->background->Area().Corners();
        return seen(corners[2]).x - seen(corners[0]).x;
    };
    float usual = width();
    // At depth 10 instead of 70, a bubble of unchanged size would look seven times as wide. The
    // limit of 1.5 requires it to make up for the nearness.
    speaker->transform.SetPosition(camera->ViewportToWorld({3, -4, 10}));
    Run(0.6f);
    EXPECT_LT(width(), usual * 1.5f) << "he stands beside the camera";
}

TEST_F(HeroLevel, ABubbleLeavesTheHeroAndWhatHeFacesInSight) {
    Open();
    PutHeroAt(Mark("Spawn"));
    Run(1);
    auto camera = Camera::Main();
    auto seen = [&](Vector3 point) {
        Vector3 place = camera->WorldToViewport(point);
        return Vector2{place.x, place.y};
    };
    for (float aside : {-14.0f, 9.0f}) {
        SCOPED_TRACE(aside);
        auto speaker = SceneObject::Create();
        speaker->transform.SetPosition(Feet() + camera->transform.Right() * aside);
        auto made = Resources::Load<Template>("Hero/SpeechBubble")->Instantiate(&*speaker);
        made->transform.SetLocalPosition({0, 12, 0});
        auto bubble = made->GetComponent<SpeechBubble>();
        bubble->SetText("Words enough to fill both lines of the bubble");
        bubble->Show();
        Run(0.6f);
        auto corners = bubble->background->Area().Corners();
        Rect paper = Rect::FromCorners(seen(corners[0]), seen(corners[2]));
        EXPECT_FALSE(paper.Overlaps(Rect::FromCorners(seen(Feet()), seen(Feet() + Vector3(0, 18, 0)))));
        speaker->DestroyNow();
    }
}

TEST_F(HeroLevel, ATallWindowSeesFarToTheSidesAndItsMagicIsAsLarge) {
    Open();
    PutHeroAt(Mark("Spawn") + TerrainMap::ToWorld({0, 40}));  // away from the map's edge
    auto view = MainCamera::instance;
    // Converts 33 units beside the hero to the length they cover on the drawing canvas, by similar
    // triangles: with the eye 60 from the feet and 20 from the canvas, they would cover 11. It
    // also checks that this point is still inside the picture, for every window size tried.
    auto sideOnCanvas = [&] {
        Vector3 side = Feet() + view->transform.Right() * 33, eye = view->transform.Position();
        EXPECT_LT(view->camera->WorldToViewport(side).x, 1);
        return 33 * Distance(eye, view->worldDrawCanvas->transform.Position()) / Distance(eye, Feet());
    };
    Run(2);
    float wide = sideOnCanvas();
    for (auto size : {Window::Resolution{540, 1000}, {720, 1280}, {800, 800}, {1280, 720}}) {
        Window::SetResolution(size, false);
        Run(2);
        EXPECT_NEAR(sideOnCanvas(), wide, 0.3f) << size.width;
    }
}

TEST_F(HeroLevel, ATallWindowStopsAtTheMapsNearEdgeAndKeepsTheHeroInSight) {
    Open();
    Window::SetResolution({540, 1170}, false);
    Run(2);
    auto heightOf = [](Vector3 point) { return MainCamera::instance->camera->WorldToViewport(point).y; };
    // The point lies on the map's row 0, straight below the hero. At a height under 0.02 it is at
    // the lower rim of the picture or beneath it, so next to nothing beyond the map shows.
    EXPECT_LT(heightOf(TerrainMap::ToWorld({TerrainMap::FromWorld(Feet()).x, 0})), 0.02f);
    EXPECT_GT(heightOf(Feet()), 0.25f);

    Window::SetResolution({1280, 720}, false);
    Run(2);
    EXPECT_NEAR(heightOf(hero->transform.Position()), 0.5f, 0.02f);
}

TEST_F(HeroLevel, ATallWindowShowsTheHeroAndHisFoeOnTheOtherSide) {
    Open();
    Window::SetResolution({720, 1280}, false);
    PutHeroAt(Mark("Spawn") + TerrainMap::ToWorld({0, 40}));
    auto view = MainCamera::instance;
    auto foe = SceneObject::Create();
    auto across = [&](Vector3 point) { return view->camera->WorldToViewport(point).x; };
    view->KeepInView(foe);
    for (float apart : {40.0f, -40.0f}) {
        foe->transform.SetPosition(Feet() + TerrainMap::ToWorld({apart, 20}));
        Run(2);
        for (Vector3 point : {Feet(), foe->transform.Position()}) {
            EXPECT_GT(across(point), 0.1f) << apart;
            EXPECT_LT(across(point), 0.9f) << apart;
        }
    }
    // At 300 apart the two no longer fit, so the camera drops the foe and centres on the hero
    // instead of settling between them.
    foe->transform.SetPosition(Feet() + TerrainMap::ToWorld({300, 0}));
    Run(2);
    EXPECT_NEAR(across(Feet()), 0.5f, 0.01f) << "too far for one picture";
}

TEST_F(HeroLevel, AFoeInFrontIsSeenAboveThePencils) {
    Open();
    PutHeroAt(Mark("Spawn") + TerrainMap::ToWorld({0, 40}));
    auto view = MainCamera::instance;
    auto foe = SceneObject::Create();
    auto heightOf = [&](Vector3 point) { return view->camera->WorldToViewport(point).y; };
    view->KeepInView(foe);
    // Subtracting along the map's second axis puts the foe lower in the picture than the hero, so
    // both limits matter: the foe must not sink too low, nor the hero be pushed too high.
    foe->transform.SetPosition(Feet() - TerrainMap::ToWorld({0, 28}));
    Run(2);
    EXPECT_GT(heightOf(foe->transform.Position()), 0.15f);
    EXPECT_LT(heightOf(Feet()), 0.8f);

    foe->transform.SetPosition(Feet() - TerrainMap::ToWorld({0, 300}));
    Run(2);
    EXPECT_NEAR(heightOf(hero->transform.Position()), 0.5f, 0.02f) << "too far for one picture";
}

TEST(CutOutPicture, HasPaperInsideAndAroundItsLinesAndNothingBeyond) {
    Texture ring(600, 600);
    for (int y = 0; y < 600; y++)
        for (int x = 0; x < 600; x++) {
            // The line covers distances from 296 to 300 around the centre, so it nearly touches
            // the edges of the page and leaves no room for paper unless CutOut adds a margin.
            bool onLine = std::abs(Vector2{x - 299.5f, y - 299.5f}.Length() - 298) < 2;
            ring.EditPixels()[size_t(y * 600 + x)] = onLine ? Color32(0, 0, 200) : Color32(0, 0, 0, 0);
        }
    auto cut = DrawnPicture::CutOut(ring);
    // The drawing fills CUT_OUT_PAINT of the width, centred, so half of the rest is the left
    // margin; 0.003 more lands within the line. Half of this value is then a spot on the outer
    // paper.
    float line = (1 - DrawnPicture::CUT_OUT_PAINT) / 2 + 0.003f;
    EXPECT_LT(cut->Sample({line, 0.5f}).r, 0.2f);
    for (float paper : {0.5f, line / 2}) {
        EXPECT_GT(cut->Sample({paper, 0.5f}).r, 0.9f);
        EXPECT_GT(cut->Sample({paper, 0.5f}).a, 0.99f);
    }
    EXPECT_EQ(cut->Sample({0.05f, 0.05f}).a, 0);
}

TEST_F(HeroLevel, ASignIsPaleWhileItHidesTheHero) {
    Open(R"({ "name": "Sign", "at": "Spawn", "template": "Creatures/Boss/PencilSign" })");
    auto sign = Find::ByName("Sign");
    const Transform& view = MainCamera::instance->transform;
    constexpr float HALF_ITS_HEIGHT = 6;
    // Puts the sign 15 units nearer the camera than the hero, on the line of sight, and lowers it
    // by half its height so that its middle covers him.
    Vector3 before = hero->transform.Position() - view.Forward() * 15 - view.Up() * HALF_ITS_HEIGHT;
    for (float aside : {0, 20, 0}) {
        sign->transform.SetPosition(before + view.Right() * aside);
        Run(0.6f);
        EXPECT_EQ(sign->GetComponent<Cutout>()->color.a < 0.7f, aside == 0);
    }
}

// Draws every pixel within the radius, without a check against the page, so the centre must be at
// least a radius away from the edges. With page 23 and both at 11, the disc spans 0 to 22 exactly.
static std::shared_ptr<Texture> Disc(int page, int radius, int x, int y) {
    auto disc = std::make_shared<Texture>(page, page);
    for (int dy = -radius; dy <= radius; dy++)
        for (int dx = -radius; dx <= radius; dx++)
            if (dx * dx + dy * dy <= radius * radius) disc->SetPixel(x + dx, y + dy, Color32(0, 0, 0));
    return disc;
}

TEST(CutOutPicture, MakesARoundHeroOfOneDot) {
    auto cut = DrawnPicture::CutOut(*Disc(23, 11, 11, 11));
    float nearest = 1, farthest = 0;
    for (float turn = 0; turn < 2 * PI; turn += 0.05f) {
        float radius = 0;
        // Walks outward from the black centre until the light paper begins, which gives the disc's
        // radius in this direction. One source pixel is about 9 percent of the radius, so the
        // limit of 4 percent below fails if the pixel steps stay visible.
        while (cut->Sample(Vector2{0.5f, 0.5f} + Vector2{std::sin(turn), std::cos(turn)} * radius).r < 0.5f)
            radius += 0.002f;
        nearest = std::min(nearest, radius);
        farthest = std::max(farthest, radius);
    }
    EXPECT_GT(nearest, 0.4f);
    EXPECT_LT(farthest, nearest * 1.04f);
}

TEST(CloseUpPicture, ShowsASmallDrawingLargerAndOthersWhole) {
    constexpr int PAGE = 256;
    struct Case {
        int radius, x, y;
        float side;
    };
    // A dot 7 pixels wide gets the smallest part, 0.2 of the page. One 81 wide gets half, 128
    // pixels. At that ratio 181 would need about 286, more than the page has, so the whole page is
    // shown. The second dot sits in a corner, where a centred part would stick out and has to be
    // shifted inward.
    for (auto [radius, x, y, side] :
         {Case{3, 128, 128, 0.2f}, {3, 4, 250, 0.2f}, {40, 60, 128, 0.5f}, {90, 128, 128, 1}}) {
        Rect part = DrawnPicture::CloseUp(Sprite::Create(Disc(PAGE, radius, x, y)))->part;
        EXPECT_NEAR(part.width / PAGE, side, 0.02f) << radius;
        EXPECT_EQ(part.width, part.height);
        for (Vector2 corner : {part.Min(), part.Max()})
            EXPECT_TRUE(corner.x >= 0 && corner.y >= 0 && corner.x <= PAGE && corner.y <= PAGE);
        EXPECT_TRUE(part.Contains({float(x - radius), float(y - radius)}));
        EXPECT_TRUE(part.Contains({float(x + radius), float(y + radius)}));
    }
}
