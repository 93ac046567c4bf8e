#include "engine/render/Camera.h"
#include "engine/render/Window.h"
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
    Ref<MeshRenderer> Square(Color color, Vector3 place, float size = 2) {
        auto renderer = SceneObject::Create("square")->AddComponent<MeshRenderer>();
        renderer->transform.SetPosition(place);
        renderer->mesh = Mesh::Quad({size, size});
        renderer->material = Line(color);
        return renderer;
    }
    // The pixel at a place in the world.
    Color32 At(Vector2 place) {
        return camera->target->Read()->GetPixel(int(place.x * 10 + 50), int(place.y * 10 + 50));
    }

    Ref<Camera> camera;
};

TEST_F(DrawingTest, WhiteComesBackAsWhiteAndColoursMix) {
    camera->background = Color::White;
    Square({1, 0, 0, 0.5f}, {-3, 0, 0});
    Square({0, 0, 1, 1}, {3, 0, 0});
    Step();
    EXPECT_EQ(At({0, 0}), Color32(255, 255, 255));
    EXPECT_EQ(At({-3, 0}), Color32(255, 127, 127));
    EXPECT_EQ(At({3, 0}), Color32(0, 0, 255));
    camera->background = Color::Clear;
    Step();
    EXPECT_EQ(At({-3, 0}), Color32(255, 0, 0, 128));
}
