/*
 * Clicks into a scene of boxes and checks which of them is tapped. The camera carries WorldTaps
 * and looks along z at three boxes in a row; a click goes to the nearest one that listens, unless
 * the interface catches it.
 */
#include "engine/ui/WorldTaps.h"

#include "engine/physics/Collider.h"
#include "engine/render/Camera.h"
#include "engine/ui/Pointer.h"
#include "tests/support/Screen.h"

struct TappedThing : Component, PointerClick {
    int taps = 0;
    Ref<Camera> camera;
    void OnPointerClick(const PointerEvent& event) override {
        taps++;
        camera = event.camera;
    }
};

using WorldTapsTest = Screen;

TEST_F(WorldTapsTest, TheNearestColliderThatListensGetsWhatTheInterfaceLeaves) {
    auto camera = SceneObject::Create("Eye")->AddComponent<Camera>();
    camera->object.AddComponent<WorldTaps>();
    auto box = [](float distance) {
        auto object = SceneObject::Create();
        object->transform.SetPosition({0, 0, distance});
        object->AddComponent<BoxCollider>();
        return object;
    };
    // Nearest of all but without a listener, so it must not hold up the tap.
    box(3);
    auto chest = box(5)->AddComponent<TappedThing>(), behind = box(8)->AddComponent<TappedThing>();
    Vector2 middle = Graphics::ScreenSize() / 2;
    Click(middle);
    // Far from the boxes in the middle, so the count stays at 1.
    Click({5, 5});
    EXPECT_EQ(chest->taps, 1);
    EXPECT_EQ(chest->camera, camera);
    EXPECT_EQ(behind->taps, 0);
    EXPECT_TRUE(Pointer::Under(middle).empty());

    // Covers the whole screen and takes the click before it reaches the boxes.
    Make<Image>("Panel", {0, 0, 1280, 720});
    Click(middle);
    EXPECT_EQ(chest->taps, 1);
}
