/*
 * Puts hand-made events into SDL's queue, steps the loop and looks at what reached the game
 * through the input state, a component's callback and the loop's wish to quit. The window is
 * opened anew for each test with a fixed size, on which the expected positions depend.
 */
#include "engine/render/Window.h"

#include <SDL.h>

#include "engine/input/Input.h"
#include "engine/render/Graphics.h"
#include "tests/support/World.h"

struct Listener : Component {
    std::vector<bool> focus;
    void OnApplicationFocus(bool focused) override { focus.push_back(focused); }
};

// SDL's own events, as the system sends them.
class WindowTest : public World {
public:
    // With a height of 100, a click 20 below the top is expected at 80 from the bottom.
    WindowTest() { Window::Open({.title = "test", .width = 200, .height = 100, .paced = false}); }

    static void Send(uint32_t type, const std::function<void(SDL_Event&)>& fill) {
        // Zeroed first, so that fields a test does not fill have a known value. SDL copies the
        // event into its queue, so this one may go out of scope.
        SDL_Event event{};
        event.type = type;
        fill(event);
        SDL_PushEvent(&event);
    }
};

TEST_F(WindowTest, TheDevicesReachTheGameInTheSameFrame) {
    Send(SDL_MOUSEBUTTONDOWN, [](SDL_Event& event) {
        event.button.button = SDL_BUTTON_LEFT;
        event.button.x = 50, event.button.y = 20;
    });
    Send(SDL_KEYDOWN, [](SDL_Event& event) { event.key.keysym.sym = SDLK_ESCAPE; });
    Send(SDL_CONTROLLERBUTTONDOWN, [](SDL_Event& event) {
        event.cbutton.button = SDL_CONTROLLER_BUTTON_START;
        event.cbutton.state = SDL_PRESSED;
    });
    Send(SDL_TEXTINPUT, [](SDL_Event& event) { SDL_strlcpy(event.text.text, "é", sizeof event.text.text); });
    Step();
    EXPECT_TRUE(Input::PointerWentDown());
    EXPECT_EQ(Input::PointerPosition(), (Vector2{50, 80}));  // from the lower left
    EXPECT_TRUE(Input::WentDown("Escape"));
    EXPECT_TRUE(Input::WentDown("Pad Start"));
    EXPECT_EQ(Input::TypedText(), "é");
}

TEST_F(WindowTest, FingersHaveSmallNumbersThatAreUsedAgain) {
    auto finger = [](uint32_t type, int64_t id, float x) {
        Send(type,
             [&](SDL_Event& event) { event.tfinger = {.type = type, .fingerId = id, .x = x, .y = 0.25f}; });
    };
    // SDL gives fingers as fractions of the window: 0.5 of 200 is 100, and 0.25 from the top of
    // 100 is 75 from the bottom.
    finger(SDL_FINGERDOWN, 770001, 0.5f);
    finger(SDL_FINGERDOWN, 770002, 0.1f);
    Step();
    ASSERT_EQ(Input::Touches().size(), 2u);
    EXPECT_EQ(Input::Touches()[0].position, (Vector2{100, 75}));
    EXPECT_EQ(Input::Touches()[1].finger, 1);
    finger(SDL_FINGERUP, 770001, 0.5f);
    // Finger 0 is lifted and gone after these two frames, so its number is free for the next one.
    Step(2);
    finger(SDL_FINGERDOWN, 770003, 0.9f);
    Step();
    ASSERT_EQ(Input::Touches().size(), 2u);
    // The order of the touches is left open. A sum of 1 means the numbers 0 and 1, so the new
    // finger did not become 2.
    EXPECT_EQ(Input::Touches()[0].finger + Input::Touches()[1].finger, 1);
}

TEST_F(WindowTest, FocusAndTheWishToQuitAreTold) {
    auto listener = SceneObject::Create()->AddComponent<Listener>();
    for (uint8_t what : {SDL_WINDOWEVENT_FOCUS_LOST, SDL_WINDOWEVENT_FOCUS_GAINED})
        Send(SDL_WINDOWEVENT, [&](SDL_Event& event) { event.window.event = what; });
    // Quitting adds the third entry, a loss of focus, after the two sent above.
    Send(SDL_QUIT, [](SDL_Event&) {});
    Step();
    EXPECT_EQ(listener->focus, (std::vector<bool>{false, true, false})) << "lost once more before the end";
    EXPECT_TRUE(loop.Quitting());
}

TEST_F(WindowTest, TheScreenTakesAResolutionFromTheList) {
    auto all = Window::Resolutions();
    ASSERT_GT(all.size(), 1u);
    EXPECT_TRUE(std::ranges::is_sorted(all));
    Window::SetResolution(all.front(), false);
    // The new size is looked for in a drawn picture, after a frame has passed.
    Step();
    EXPECT_EQ(Graphics::Screenshot()->Width(), all.front().width);
}
