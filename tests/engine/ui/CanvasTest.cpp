/*
 * Builds small interfaces and checks what reaches the screen by reading single pixels of a
 * screenshot. PixelAt runs a frame before it looks, so a change made just before it is what gets
 * tested, and consecutive calls follow the canvas from frame to frame. Most of the drawing tests
 * rest on overlapping shapes whose colour tells which one lies on top. The others measure texts,
 * ask what lies under the pointer, play through a loaded scene, or destroy the canvas in an
 * awkward way.
 */
#include "engine/ui/Canvas.h"

#include "engine/data/Localization.h"
#include "engine/render/Window.h"
#include "engine/ui/AnimatedElement.h"
#include "engine/ui/FrameMeshes.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Interface.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Text.h"
#include "tests/support/Screen.h"

struct CanvasTest : Screen {
    Color32 PixelAt(int x, int y) {
        // The window is opened on first use and kept, so tests that read no pixels do not need one
        // from here.
        if (!Window::IsOpen()) Window::Open({"test"});
        Step();
        return Graphics::Screenshot()->GetPixel(x, y);
    }
};

TEST_F(CanvasTest, MeshesLieBetweenImagesByTheirOrder) {
    // The images span x 0 to 100 and 60 to 160, and the mesh spans 20 to 80. So x 10 meets the
    // back alone, 50 the back and the mesh, and 70 all three.
    auto back = Make<Image>("back", {0, 0, 100, 100}), front = Make<Image>("front", {60, 0, 100, 100});
    back->color = Color::Red;
    front->color = Color::Blue;
    auto drawing = SceneObject::Create("drawing", &canvas->object)->AddComponent<MeshRenderer>();
    drawing->mesh = Mesh::Quad({60, 60});
    drawing->material = std::make_shared<Material>("Shaders/Sprite", Color::Green);
    drawing->transform.SetPosition({50, 50, 0});
    // Made last, the drawing would lie on top; index 1 moves it between the two images.
    drawing->object.SetSiblingIndex(1);
    EXPECT_EQ(PixelAt(10, 50), Color32(Color::Red));
    EXPECT_EQ(PixelAt(50, 50), Color32(Color::Green));
    EXPECT_EQ(PixelAt(70, 50), Color32(Color::Blue));
    drawing->object.SetSiblingIndex(2);
    EXPECT_EQ(PixelAt(70, 50), Color32(Color::Green));
    // The order is now front, drawing, back, so the back covers the mesh.
    back->object.SetSiblingIndex(2);
    EXPECT_EQ(PixelAt(50, 50), Color32(Color::Red));
}

// Hands its mesh over in every frame, as a drawing in progress does.
struct Stroke : Component {
    std::shared_ptr<Mesh> mesh = Mesh::Quad({60, 60});
    std::shared_ptr<Material> material = std::make_shared<Material>("Shaders/Sprite", Color::Green);
    // The mesh has to be handed over again for the next frame. That is why disabling the component
    // is enough to make it vanish.
    void OnLateFrame() override { FrameMeshes::Show(object, mesh, transform.ToWorld(), material); }
};

TEST_F(CanvasTest, MeshesOfOneFrameLieBetweenImagesToo) {
    Make<Image>("back", {0, 0, 100, 100})->color = Color::Red;
    // Created between the two images, the stroke takes its place in the order without a sibling
    // index.
    auto stroke = SceneObject::Create("stroke", &canvas->object)->AddComponent<Stroke>();
    stroke->transform.SetPosition({50, 50, 0});
    Make<Image>("front", {60, 0, 100, 100})->color = Color::Blue;
    EXPECT_EQ(PixelAt(10, 50), Color32(Color::Red));
    EXPECT_EQ(PixelAt(50, 50), Color32(Color::Green));
    EXPECT_EQ(PixelAt(70, 50), Color32(Color::Blue));
    stroke->SetEnabled(false);
    EXPECT_EQ(PixelAt(50, 50), Color32(Color::Red));
}

TEST_F(CanvasTest, MeshesOfAHiddenPanelAreNotLeftToOtherCameras) {
    // A camera in the scene could draw the meshes by itself, so a hidden panel must keep them from
    // it as well as from the canvas.
    SceneObject::Create("camera")->AddComponent<Camera>()->object.tag = "MainCamera";
    canvas->place = CanvasPlace::Camera;
    auto panel = Make<AnimatedElement>("panel", {0, 0, 1280, 720});
    panel->startsHidden = true;
    auto drawing = SceneObject::Create("drawing", &panel->object)->AddComponent<MeshRenderer>();
    drawing->mesh = Mesh::Quad({600, 600});
    drawing->material = std::make_shared<Material>("Shaders/Sprite", Color::Green);
    drawing->SetEnabled(false);
    EXPECT_NE(PixelAt(640, 360), Color32(Color::Green));
    // A frame has already been drawn with the panel hidden, so this renderer joins in late and
    // must still stay unseen.
    drawing->SetEnabled(true);
    SceneObject::Create("stroke", &panel->object)->AddComponent<Stroke>();
    EXPECT_NE(PixelAt(640, 360), Color32(Color::Green));
    panel->Show(true);
    EXPECT_EQ(PixelAt(640, 360), Color32(Color::Green));
    Make<Image>("front", {0, 0, 1280, 720})->color = Color::Blue;
    EXPECT_EQ(PixelAt(640, 360), Color32(Color::Blue));
}

TEST_F(CanvasTest, ShowsWhatChanged) {
    auto panel = Make<Image>("panel", {0, 0, 200, 200});
    panel->color = Color::White;
    auto image = Make<Image>("image", {0, 0, 100, 100}, &panel->object);
    image->color = Color::Red;
    EXPECT_EQ(PixelAt(10, 10), Color32(Color::Red));
    image->color = Color::Blue;
    EXPECT_EQ(PixelAt(10, 10), Color32(Color::Blue));
    image->fill = 0.5f;
    // Half filled from the right, the image covers x 50 to 100, and the white panel shows at x 10.
    image->fillFrom = FillFrom::Right;
    EXPECT_EQ(PixelAt(10, 10), Color32(Color::White));
    EXPECT_EQ(PixelAt(90, 10), Color32(Color::Blue));
    // A fill above 1 counts as full. The scale of a half then shrinks the image around its middle
    // to 25 to 75.
    image->fill = 7;
    image->transform.SetLocalScale({0.5f, 0.5f, 1});
    EXPECT_EQ(PixelAt(10, 10), Color32(Color::White));
    EXPECT_EQ(PixelAt(50, 50), Color32(Color::Blue));
    image->SetTint(Color::Clear);
    EXPECT_EQ(PixelAt(50, 50), Color32(Color::White));
    image->SetTint(Color::White);
    EXPECT_EQ(PixelAt(50, 50), Color32(Color::Blue));
    panel->object.AddComponent<Mask>();
    // Scaled by 5 around (50, 50), the image would reach to 300, but the mask cuts it off at the
    // panel's edge at 200.
    image->transform.SetLocalScale({5, 5, 1});
    EXPECT_EQ(PixelAt(199, 199), Color32(Color::Blue));
    EXPECT_NE(PixelAt(201, 201), Color32(Color::Blue));
    auto group = panel->object.AddComponent<GraphicGroup>();
    group->alpha = 0;
    EXPECT_NE(PixelAt(50, 50), Color32(Color::Blue));
}

TEST_F(CanvasTest, APictureIsFreedOnceItIsNoLongerShown) {
    auto image = Make<Image>("image", {0, 0, 100, 100});
    auto texture = std::make_shared<Texture>(10, 10, Color::Red);
    image->sprite = Sprite::Create(texture);
    EXPECT_EQ(PixelAt(50, 50), Color32(Color::Red));
    // The exchange gives up the test's own hold on the texture. From here the sprite and whatever
    // draws it keep it alive, and the weak pointer does not.
    std::weak_ptr<Texture> shown = std::exchange(texture, nullptr);
    image->sprite = nullptr;
    // This also runs the frame in which the renderer can let go of the picture, so it has to come
    // before the check below.
    EXPECT_NE(PixelAt(50, 50), Color32(Color::Red));
    EXPECT_TRUE(shown.expired());
}

TEST_F(CanvasTest, APictureKeepsItsAspectOnRequest) {
    auto image = Make<Image>("image", {0, 0, 100, 100});
    image->sprite = Sprite::Create(std::make_shared<Texture>(20, 10, Color32(Color::Red)));
    EXPECT_EQ(PixelAt(50, 90), Color32(Color::Red));
    // A picture of 20 by 10 becomes 100 by 50 and lies between y 25 and 75, so y 90 is empty and y
    // 70 is not.
    image->keepsAspect = true;
    EXPECT_NE(PixelAt(50, 90), Color32(Color::Red));
    EXPECT_EQ(PixelAt(50, 70), Color32(Color::Red));
    // The square override fills the box although the aspect is still kept. Clearing it brings back
    // the first sprite with its band.
    image->overrideSprite = Sprite::Create(std::make_shared<Texture>(10, 10, Color32(Color::Blue)));
    EXPECT_EQ(PixelAt(50, 90), Color32(Color::Blue));
    image->overrideSprite = nullptr;
    EXPECT_EQ(PixelAt(50, 70), Color32(Color::Red));
}

TEST_F(CanvasTest, APictureThatCoversLosesWhatSticksOut) {
    auto picture = std::make_shared<Texture>(40, 10, Color32(Color::Red));
    for (int y = 0; y < 10; y++)
        for (int x = 0; x < 10; x++) picture->SetPixel(x, y, Color::Blue);
    auto image = Make<Image>("image", {0, 0, 100, 100});
    image->sprite = Sprite::Create(picture);
    EXPECT_EQ(PixelAt(10, 90), Color32(Color::Blue));
    // Scaled to the box's height, the picture is 400 wide and its middle 100 remain. The blue
    // quarter ends at 100 of those 400, while the visible part begins at 150. What sticks out must
    // not be drawn beside the box either.
    image->covers = true;
    EXPECT_EQ(PixelAt(10, 90), Color32(Color::Red));
    EXPECT_NE(PixelAt(110, 90), Color32(Color::Red));
}

TEST_F(CanvasTest, AShortTextIsAsWideInTheMiddleAsAtTheSide) {
    auto text = Make<Text>("text", {0, 0, 600, 100});
    text->text = "Hi";
    float centred = text->RenderedWidth();
    text->alignment = TextAlignment::Left;
    EXPECT_NEAR(centred, text->RenderedWidth(), 2);
}

TEST_F(CanvasTest, ASceneWithEveryControlWorks) {
    // The scene brings its own interface, so the fixture's canvas has to be gone first or it could
    // take part in the clicks.
    canvas->object.DestroyNow();
    Scenes::Load("Controls");
    auto text = [](const char* name) { return Find::ByName(name)->GetComponent<Text>()->text.Get(); };
    Step(4);
    Click({300, 520});
    Write("Mira");
    Press({283, 391});
    Move({400, 391});
    Release({400, 391});
    Press({800, 300});
    // The steps are whole numbers that a float holds exactly, so the last move lands on 420, where
    // the pointer is released.
    for (float y = 315; y <= 420; y += 15) Move({800, y});
    Step(6);
    Release({800, 420});
    Click({870, 160});
    Step(2);
    EXPECT_EQ(text("Greeting"), "Mira");
    EXPECT_EQ(text("Share"), "7");
    EXPECT_LT(Find::First<ScrollView>()->Position().y, 0.6f);
    auto dialog = Find::ByName("Dialog");
    ASSERT_TRUE(dialog);
    // The first hit is the topmost, so in this corner the dialog's overlay lies above the rest of
    // the scene.
    EXPECT_EQ(Pointer::Under({10, 10})[0]->name, "Overlay");
    Click({640, 300});
    Run(0.5f);
    // The reference turns false once its object is destroyed, so this checks that the dialog is
    // gone and not merely hidden.
    EXPECT_FALSE(dialog);
}

TEST_F(CanvasTest, TextsTakeTheFontOfTheLanguage) {
    ASSERT_TRUE(Localization::Import("Keys,English [en],Chinese [zh-CN]\nTitle,a,b\n"));
    Localization::SetLanguage("en");
    auto text = Make<Text>("text", {0, 0, 500, 100});
    text->text = "A friendly hand";
    text->font = Font::Hand();
    // There is no entry for English, so that language falls back to the ordinary font and its
    // width must come back exactly.
    text->fontsByLanguage = {{"zh-CN", Font::Chinese()}};
    float before = text->RenderedWidth();
    Localization::SetLanguage("zh-CN");
    EXPECT_NE(text->RenderedWidth(), before);
    Localization::SetLanguage("en");
    EXPECT_EQ(text->RenderedWidth(), before);
}

struct Pressed : Component, PointerPress {
    PointerEvent event;
    // Copies the event, so it can be examined after the press has been handled.
    void OnPointerDown(const PointerEvent& now) override { event = now; }
};

TEST_F(CanvasTest, ACanvasMayStandInTheWorld) {
    auto camera = SceneObject::Create("camera")->AddComponent<Camera>();
    camera->transform.SetPosition({0, 0, -10});
    camera->object.tag = "MainCamera";
    auto sign = MakeCanvas();
    sign->place = CanvasPlace::World;
    // Four by two around (3, 0) spans x 1 to 5 and y -1 to 1. The image therefore starts at the
    // corner (1, -1), with its middle at (1.5, -0.5).
    sign->object.GetComponent<Rectangle>()->SetSize({4, 2});
    sign->transform.SetPosition({3, 0, 0});
    auto image = Make<Image>("image", {0, 0, 1, 1}, &sign->object);
    EXPECT_EQ(image->Area().Corners()[0], (Vector3{1, -1, 0}));
    Vector2 point = camera->WorldToScreen({1.5f, -0.5f, 0}).XY();
    EXPECT_EQ(Pointer::Under(point), std::vector<Ref<SceneObject>>{&image->object});
    auto pressed = image->object.AddComponent<Pressed>();
    Press(point);
    EXPECT_EQ(pressed->event.camera, camera);
    EXPECT_EQ(pressed->event.position, point);
    Release(point);
    // Half a turn carries the image from x 1 to 2 over to x 4 to 5, so nothing is left under the
    // old point.
    sign->transform.SetRotation(Quaternion::Euler(0, 180, 0));
    EXPECT_TRUE(Pointer::Under(point).empty());
}

TEST_F(CanvasTest, ACanvasPutBelowWhatIsGoingLeavesTheInterface) {
    struct Grabber : Component {
        Ref<SceneObject> prey;
        // Moves the canvas below an object whose destruction has already begun, so it must be
        // swept along and also be struck from the interface's list.
        void OnDestroy() override { prey->SetParent(&object); }
    };
    Make<Image>("Panel", {0, 0, 100, 100});
    auto grabber = SceneObject::Create()->AddComponent<Grabber>();
    grabber->prey = &canvas->object;
    grabber->object.Destroy();
    Step(2);
    EXPECT_FALSE(canvas);
    EXPECT_TRUE(Interface::Get().canvases.empty());
}
