/*
 * Gives tests a common way into each stage: the constructor stores flights and lessons as seen,
 * Enter() loads the stage and waits until the hero may move, and the helpers then find things, the
 * pixel to tap and a spot for the hero. The helpers rely on a live player and camera, so Enter()
 * has to come first.
 */
#pragma once

#include <functional>
#include <set>

#include "engine/animation/Skeleton.h"
#include "engine/navigation/Navigation.h"
#include "engine/render/Camera.h"
#include "engine/terrain/Cutout.h"
#include "engine/terrain/TerrainMap.h"
#include "engine/ui/Pointer.h"
#include "game/appflow/TutorialController.h"
#include "game/foundation/Constants.h"
#include "game/hero/MainCamera.h"
#include "game/hero/Player.h"
#include "game/hero/Playground.h"
#include "game/hero/StandingPicture.h"
#include "game/pencils/things/Interactable.h"
#include "game/pencils/things/InteractableData.h"
#include "tests/game/appflow/RunningGame.h"

// Every stage, for a player with a pickaxe who has seen its flights and lessons, and walks up to whatever
// there is.
class EveryStage : public RunningGame, public testing::WithParamInterface<const char*> {
public:
    static inline const auto ALL =
        testing::Values("Level_1x1", "Level_1x2", "Level_1x3", "Level_2x1", "Level_2x2", "Level_2x3",
                        "Level_3x1", "Level_3x2", "Level_3x3", "Level_4x1", "Level_4x2", "Level_4x3",
                        "Level_5x1", "Level_5x2", "Level_5x3", "PlayerHub", "RararadiHub");
    static std::string Name(const testing::TestParamInfo<const char*>& stage) { return stage.param; }

    EveryStage() {
        for (auto type : {DrawingType::Rararadi, DrawingType::Pickaxe})
            Playground::Lend({type, "Lent", Resources::Load<Texture>("Levels/Playground/Sticky")});
        for (const char* lesson : {"Walking", "Drawing lesson", "Tool lesson", "Wire lesson", "Ice lesson"})
            PlayerData::Instance().IsTutorialAlreadySeen(lesson);  // from now on
        auto seen = [](auto&&... name) { Store(Format(name...), Constants::True); };
        for (int index = 0; index < 40; index++) {
            seen(Constants::TitleDataKey_SeenCutSceneFlyThrough_NoLevel, GetParam(), index);
            // The fifteen stages are numbered through five chapters of three: 7 gives 7 / 3 + 1 =
            // 3 and 7 % 3 + 1 = 2, which is stage 3x2.
            for (int stage = 0; stage < 15; stage++)
                seen(Constants::TitleDataKey_SeenCutSceneFlyThrough, stage / 3 + 1, stage % 3 + 1, index);
        }
    }

    // A failed ASSERT leaves just this method, not the test that called it, so a caller that
    // cannot go on has to check for the failure itself.
    void Enter() {
        LeaveFinishedStage();
        GameScreen::Instance()->LoadSceneByDefaults(GetParam());
        ASSERT_TRUE(Reaches(GetParam()));
        ASSERT_TRUE(HeroIsFree(40));
        Run(1);
        Player::instance->invincibile = true;
    }
    // Does nothing unless a finished stage is showing, so Enter() can call it each time.
    void LeaveFinishedStage() {
        if (Sight::Named("LevelComplete").empty()) return;
        Run(3);
        Click("Continue");
        Run(3);
    }
    // A missing hero counts as not free, which makes this usable while a scene is still loading.
    // Something under the middle of the screen also blocks, since it would catch a tap meant for
    // the world.
    bool HeroIsFree(float seconds) {
        auto isFree = [] {
            return Player::instance && Player::instance->AllowMovement() && Time::Scale() > 0 &&
                   !TutorialController::AnyTutorialsOpen() &&
                   Pointer::Under(Graphics::ScreenSize() / 2).empty();
        };
        return RunUntil(isFree, seconds) >= 0;
    }
    // In a fixed order: what stands there, and of all that can be touched whatever is wanted.
    static std::vector<Ref<SceneObject>> ThingsWith(
        const std::function<bool(const Interactable&)>& isWanted) {
        // Several interactables may lead to the same object, so ids keep it from being listed
        // twice. The filter applies to interactables alone; standing pictures are added whatever
        // it says.
        std::vector<Ref<SceneObject>> things;
        std::set<uint64_t> known;
        auto add = [&](SceneObject& thing) {
            if (known.insert(thing.Id()).second) things.push_back(&thing);
        };
        for (auto& one : Find::All<Interactable>())
            if (one->fsmData && isWanted(*one)) add(one->fsmData->object);
        for (auto& one : Find::All<StandingPicture>()) add(one->object);
        return things;
    }
    static Vector2 PixelOf(const SceneObject& thing) {
        Vector3 middle = Sight::BoundsOf(thing).center;
        auto looks = thing.GetComponentsInChildren<Cutout>();
        // Cutouts that lie flat are dropped, and the first one left gives the middle. A thing with
        // a skeleton keeps the middle of its whole bounds.
        std::erase_if(looks, [](auto& look) { return look->lies; });
        if (!looks.empty() && !thing.GetComponentInChildren<Skeleton>())
            middle = looks[0]->GetBounds().center;
        return MainCamera::instance->camera->WorldToScreen(middle).XY();
    }
    // None where no way leads from there to the thing.
    std::optional<Vector3> PutHero(Vector3 foot, Vector2 way) {
        // Both ends are moved onto walkable ground, and the hero is placed only if a complete path
        // joins them. The result is the ground point found, which can be up to 8 from the one
        // asked for and leaves out the height added for the hero.
        auto from = Navigation::NearestPoint(foot + TerrainMap::ToWorld(way), 8);
        auto near = Navigation::NearestPoint(foot, 14);
        if (!from || !near || !Navigation::FindPath(*from, *near).complete) return {};
        Player::instance->StopMovement();
        Player::instance->transform.SetPosition(*from + Vector3::Up * Player::instance->walkTargetOffset);
        Run(1.2f);
        return from;
    }
};
