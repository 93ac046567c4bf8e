/*
 * Plays the bosses' fights in their real scenes, from the opening to the moment the hero stands in
 * the arena. Each Fight names a scene and the places in it, and SetUp loads it, skips the opening
 * and moves the hero in. The tests then check that a passive hero loses, that a drawing hero is
 * left alone and that corners neither hide nor trap him. Three suites share this setup, so each
 * can run on its own choice of fights.
 */
#include "engine/core/Scene.h"
#include "engine/core/Template.h"
#include "engine/navigation/Navigation.h"
#include "engine/render/Texture.h"
#include "engine/terrain/TerrainMap.h"
#include "engine/walkthrough/Walkthrough.h"
#include "game/drawing/DrawingManager.h"
#include "game/hero/PlayerController.h"
#include "game/hero/Playground.h"
#include "tests/support/HeroLevel.h"

// A boss's fight as its stage stages it, from the moment in which the hero sets foot in the arena.
struct Fight {
    const char *scene, *entry;
    Vector2 inside;         // from the entry, as the map counts
    const char* boss;       // who comes after the hero, if he can
    Vector2 middle, reach;  // of his arena
};
// GoogleTest finds this by its name and shows the scene in its messages; otherwise it would print
// the bytes of the struct.
static void PrintTo(const Fight& fight, std::ostream* out) { *out << fight.scene; }

class Fights : public HeroLevel, public testing::WithParamInterface<Fight> {
public:
    Vector3 entry;

    void SetUp() override {
        Start().SetAcceptedToS(true);
        Resources::Load<Template>("Prefabs/Device")->Instantiate();
        Playground::Lend(
            {DrawingType::Rararadi, "Sticky", Resources::Load<Texture>("Levels/Playground/Sticky")});
        Scenes::Load(GetParam().scene);
        Walkthrough({.pictures = Files::Folder()})
            .Play({{"click Skip", "The opening"}, {"until Pause shows", "The opening"}});
        // Fetched only now, because the hero has to be the one of the scene just loaded.
        hero = Player::instance;
        entry = Mark(GetParam().entry) + TerrainMap::ToWorld(GetParam().inside);
        PutHeroAt(entry);
    }
    // The number's low bit picks the side and its high bit the near or far end, so 3 - number is
    // the corner diagonally opposite. With a middle of {0, 24} and a reach of {44, 30}, corner 0
    // is {-44, -6} from the entry and corner 3 is {44, 54}, each then moved to the nearest point
    // on the navigation mesh.
    Vector3 Corner(int number) const {
        Vector2 reach = GetParam().reach * Vector2{number % 2 ? 1.0f : -1.0f, number / 2 ? 1.0f : -1.0f};
        return Navigation::NearestPoint(entry + TerrainMap::ToWorld(GetParam().middle + reach), 60).value();
    }
};

class EveryFight : public Fights {};
class FightsWithoutARace : public Fights {};
class FightsAtCloseQuarters : public Fights {};

TEST_P(EveryFight, IsLostByAHeroWhoStandsStill) {
    EXPECT_TRUE(RunUntil([this] { return hero->IsDead.Get(); }, 180)) << "with " << hero->health;
}

TEST_P(FightsWithoutARace, LeaveAHeroAloneWhoDraws) {
    constexpr float UNTIL_HE_IS_AWAKE = 12, LAST_ATTACK_ENDS = 60, DRAWS_FOR = 90;
    hero->DebugInvincible = true;
    Run(UNTIL_HE_IS_AWAKE);
    ASSERT_TRUE(DrawingManager::instance->StartWorldDrawing(DrawingType::Rain));
    Run(LAST_ATTACK_ENDS);
    // Attacks begun before the drawing have had a minute to end, so any loss of health from here
    // on counts against the boss.
    hero->DebugInvincible = false;
    int health = hero->health;
    Run(DRAWS_FOR);
    EXPECT_EQ(hero->health, health);
    DrawingManager::instance->CancelCurrentDrawing();
    EXPECT_TRUE(RunUntil([&] { return hero->health < health; }, 90)) << "he goes on afterwards";
}

TEST_P(FightsAtCloseQuarters, FindAHeroWhoHidesInACorner) {
    int whole = hero->health;
    for (int number = 0; number < 4; number++) {
        PutHeroAt(Corner(number));
        // Filled up after the move, so that wounds from the corner before do not count for this
        // one.
        hero->health = whole;
        EXPECT_TRUE(RunUntil([&] { return hero->health < whole; }, 120)) << "corner " << number;
    }
}

TEST_P(FightsAtCloseQuarters, LetAHeroWhoWalksOutOfEveryCorner) {
    constexpr float TOUCHES = 11, ESCAPED = 25;
    // Looked up on every call and tested before use, since he may not be there yet.
    auto boss = [] { return Find::ByName(GetParam().boss); };
    auto away = [&](Vector3 from) { return Distance(hero->transform.Position(), from); };
    hero->DebugInvincible = true;
    for (int number = 0; number < 4; number++) {
        PutHeroAt(Corner(number));
        // The result is not checked: if he never comes this close, the hero still has to be able
        // to walk away.
        RunUntil([&] { return boss() && away(boss()->transform.Position()) < TOUCHES; });
        Run(1);
        Vector3 pressed = hero->transform.Position();
        bool escapes = false;
        // Taps again every half second, up to 10 times, so the hero has about 5 seconds to get
        // more than 25 away from where he was pressed.
        for (int tap = 0; tap < 10 && !escapes; tap++) {
            if (hero->SetWalkTarget(Corner(3 - number), nullptr, false)) hero->pc->walking = true;
            escapes = RunUntil([&] { return away(pressed) > ESCAPED; }, 0.5f);
        }
        EXPECT_TRUE(escapes) << "corner " << number;
    }
}

// Fields left out are zero or null. That suffices here, because these tests use neither the boss's
// name nor the corners.
INSTANTIATE_TEST_SUITE_P(Bosses, EveryFight,
                         testing::Values(Fight{"Level_1x3", "Landing"}, Fight{"Level_2x3", "Shore"},
                                         Fight{"Level_3x3", "Landing"}, Fight{"Level_4x1", "Landing"},
                                         Fight{"Level_4x2", "Landing"}, Fight{"Level_4x3", "Landing"},
                                         Fight{"Level_5x1", "First trap", {0, -14}},
                                         Fight{"Level_5x2", "Checkpoint", {0, 12}},
                                         Fight{"Level_5x3", "Arena", {0, 4}}));
// A dragon's announcement is itself a race against the pencil.
INSTANTIATE_TEST_SUITE_P(Bosses, FightsWithoutARace,
                         testing::Values(Fight{"Level_1x3", "Landing"}, Fight{"Level_2x3", "Shore"},
                                         Fight{"Level_3x3", "Landing"}, Fight{"Level_4x1", "Landing"},
                                         Fight{"Level_4x2", "Landing"},
                                         Fight{"Level_5x1", "First trap", {0, -14}},
                                         Fight{"Level_5x2", "Checkpoint", {0, 12}}));
// These tests need every field: without a reach all four corners would fall on the same point.
INSTANTIATE_TEST_SUITE_P(
    Bosses, FightsAtCloseQuarters,
    testing::Values(Fight{"Level_1x3", "Landing", {}, "Hamster", {0, 24}, {44, 30}},
                    Fight{"Level_4x1", "Landing", {}, "Salamander", {0, 24}, {44, 26}},
                    Fight{"Level_5x1", "First trap", {0, -14}, "Armakillo", {0, 20}, {36, 24}},
                    Fight{"Level_2x3", "Shore", {}, "Slime", {0, 14}, {40, 8}},
                    Fight{"Level_3x3", "Landing", {}, "Guardian", {0, 16}, {34, 16}},
                    Fight{"Level_4x2", "Landing", {}, "Moth", {0, 20}, {36, 20}},
                    Fight{"Level_4x3", "Landing", {}, "Dragon", {0, 10}, {30, 14}},
                    Fight{"Level_5x2", "Checkpoint", {0, 12}, "Zedivuzurur", {0, 14}, {34, 14}},
                    Fight{"Level_5x3", "Arena", {0, 4}, "Dragon", {0, 0}, {34, 14}}));
