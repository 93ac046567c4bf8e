#pragma once

#include <string>

#include "game/hero/Player.h"
#include "tests/support/Complaints.h"
#include "tests/support/PlayersDevice.h"

class Texture;

// A level in which a drawn hero has spawned and is in control: the playground's ground with camera, input and
// sound, but without its things, the HUD and the level's flow. The player owns a sword and a pickaxe.
//
//   TEST_F(HeroLevel, LavaBurns) {
//       Open(R"({ "template": "Things/Hazards/LavaPool", "at": "Spawn", "position": [20, 0, 0] })");
//       WalkTo(Mark("Spawn") + Vector3(20, 0, 0));
//       EXPECT_LT(hero->health, 30);
//   }
//
// A logged error fails the test.
class HeroLevel : public PlayersDevice {
public:
    Ref<Player> hero;
    std::shared_ptr<Texture> heroPicture;  // before Open; else a stick figure
    std::string terrainFields;             // likewise, each with its comma: R"("liquids": { … },)"
    Complaints complaints;

    ~HeroLevel() override;

    void Open(const std::string& objects = "");  // as in a scene file, with commas between
    Vector3 Mark(const char* name) const;        // of the playground's map
    Vector3 Feet() const;
    void PutHeroAt(Vector3 ground);
    void WalkTo(Vector3 ground);  // and waits until the hero stands

    void Step() { loop->Step(0.02f); }
    bool RunUntil(const std::function<bool()>& condition, float seconds = 20);

    Vector2 OnScreen(Vector3 point) const;
    void Press(Vector2 pixel, int finger = -1);
    void Drag(Vector2 pixel, int finger = -1);
    void Release(Vector2 pixel, int finger = -1);
    void Tap(Vector3 point);
};
