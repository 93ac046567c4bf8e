/*
 * Builds a small level from JSON, starts the game in it and steers the hero by walk targets or
 * touches. Open has to come first, since it creates the loop and sets the hero that the other
 * methods use. Game time moves only as the loop is stepped, 0.02 seconds at a time, so waiting
 * here means stepping until a condition holds.
 */
#include "tests/support/HeroLevel.h"

#include "engine/core/Scene.h"
#include "engine/core/SceneFile.h"
#include "engine/core/Time.h"
#include "engine/input/Input.h"
#include "engine/render/Camera.h"
#include "engine/terrain/Terrain.h"
#include "game/audio/FMODController.h"
#include "game/hero/MainCamera.h"
#include "game/hero/PlayerController.h"
#include "game/hero/Playground.h"

// Begins in the middle of an object: Open writes the start of the terrain and the extra fields
// before it. It ends without a comma, which Open adds only if more objects follow.
static constexpr char BARE_LEVEL[] = R"(
    "map": "Levels/Playground", "theme": "Themes/Meadow" } },
    { "Playground": { "drawings": [
        { "type": "Rararadi", "name": "Sticky", "picture": "Levels/Playground/Sticky" },
        { "type": "Sword", "name": "Pointy", "picture": "Levels/Playground/Sword" },
        { "type": "Pickaxe", "name": "Picky", "picture": "Levels/Playground/Pickaxe" } ] } },
    { "template": "Prefabs/BareFrame" })";

HeroLevel::~HeroLevel() {
    // The loop goes first, so that errors logged while it comes down still count among the
    // complaints.
    loop.reset();
    EXPECT_EQ(complaints.TakeUnusual(), std::vector<std::string>{});
}

void HeroLevel::Open(const std::string& objects) {
    Start();
    Time::SetPhysicsStep(0.033f);  // as in the game
    if (heroPicture) Playground::Lend({DrawingType::Rararadi, "Odd one", heroPicture});
    auto content = Json::Parse(R"({ "objects": [ { "tag": "Terrain", "layer": "Terrain", "Terrain": { )" +
                               terrainFields + BARE_LEVEL + (objects.empty() ? "" : ",") + objects + "] }");
    // A failed ASSERT leaves only Open; the test's body goes on, with hero not yet set by this
    // call.
    ASSERT_TRUE(content) << "no JSON: " << objects;
    Scenes::Define("Level_9x2", [content] { SceneFile::Build(*content, "HeroLevel"); });
    Scenes::Load("Level_9x2");
    ASSERT_TRUE(RunUntil(
        [] { return Player::instance && Player::instance->Ready && Player::instance->playerReady; }));
    hero = Player::instance;
    FMODController::Instance()->TurnOnSounds();
    // Marks are places on the ground, while the hero's own position is walkTargetOffset above it.
    // Feet takes the same offset off again.
    hero->Respawn(Mark("Spawn") + Vector3::Up * hero->walkTargetOffset, true);
    Run(0.6f);
}

Vector3 HeroLevel::Mark(const char* name) const { return Terrain::Active()->PlacesOf(name).at(0); }

Vector3 HeroLevel::Feet() const { return hero->transform.Position() - Vector3::Up * hero->walkTargetOffset; }

void HeroLevel::PutHeroAt(Vector3 ground) {
    hero->transform.SetPosition(ground + Vector3::Up * hero->walkTargetOffset);
    Run(0.4f);  // for the camera
}

void HeroLevel::WalkTo(Vector3 ground) {
    // If the target is refused and the hero stands still, the wait ends without a step or a
    // failure. Check Feet where arriving matters.
    if (hero->SetWalkTarget(ground, nullptr, false)) hero->pc->walking = true;
    EXPECT_TRUE(RunUntil([this] { return !hero->Moving(); })) << "the hero never comes to stand";
}

bool HeroLevel::RunUntil(const std::function<bool()>& condition, float seconds) {
    // Seconds are game time: 20 of them are about 1000 steps. The condition is asked before the
    // first step and again at the end, so it must bear being asked repeatedly.
    for (float time = 0; time < seconds && !condition(); time += 0.02f) Step();
    return condition();
}

Vector2 HeroLevel::OnScreen(Vector3 point) const {
    return MainCamera::instance->camera->WorldToScreen(point).XY();
}

void HeroLevel::Press(Vector2 pixel, int finger) {
    Input::Feed({Input::Happening::TouchDown, finger, pixel});
    Step();
}

void HeroLevel::Drag(Vector2 pixel, int finger) {
    Input::Feed({Input::Happening::TouchMove, finger, pixel});
    Step();
}

void HeroLevel::Release(Vector2 pixel, int finger) {
    Input::Feed({Input::Happening::TouchUp, finger, pixel});
    Step();
}

void HeroLevel::Tap(Vector3 point) {
    // The pixel is worked out once, so the release hits the same spot even if the camera moves in
    // the frame after the press.
    Vector2 pixel = OnScreen(point);
    Press(pixel);
    Release(pixel);
}
