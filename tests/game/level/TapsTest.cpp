#include <cstdlib>
#include <set>

#include "engine/animation/Skeleton.h"
#include "engine/machines/StateMachine.h"
#include "engine/navigation/Navigation.h"
#include "engine/render/Camera.h"
#include "engine/render/Window.h"
#include "engine/terrain/Cutout.h"
#include "engine/terrain/TerrainMap.h"
#include "engine/ui/AnimatedElement.h"
#include "engine/ui/Pointer.h"
#include "game/appflow/TutorialController.h"
#include "game/appflow/TutorialLoader.h"
#include "game/foundation/Constants.h"
#include "game/hero/MainCamera.h"
#include "game/hero/Player.h"
#include "game/hero/Playground.h"
#include "game/hero/SpeechBubble.h"
#include "game/hero/StandingPicture.h"
#include "game/level/Speaker.h"
#include "game/pencils/things/Interactable.h"
#include "game/pencils/things/InteractableData.h"
#include "tests/game/appflow/RunningGame.h"

namespace {

// Every stage, for a player with a pickaxe who has seen its flights and walks up to whatever there is.
class EveryStage : public RunningGame, public testing::WithParamInterface<const char*> {
public:
    struct Side {
        const char* name;
        Vector2 way;  // on the map, from the thing
    };

    EveryStage() {
        for (auto type : {DrawingType::Rararadi, DrawingType::Pickaxe})
            Playground::Lend({type, "Lent", Resources::Load<Texture>("Levels/Playground/Sticky")});
        auto seen = [](auto&&... name) { Store(Format(name...), Constants::True); };
        for (int index = 0; index < 40; index++) {
            seen(Constants::TitleDataKey_SeenCutSceneFlyThrough_NoLevel, GetParam(), index);
            for (int stage = 0; stage < 15; stage++)
                seen(Constants::TitleDataKey_SeenCutSceneFlyThrough, stage / 3 + 1, stage % 3 + 1, index);
        }
    }

    void Enter() {
        GameScreen::Instance()->LoadSceneByDefaults(GetParam());
        ASSERT_TRUE(Reaches(GetParam()));
        ASSERT_TRUE(HeroIsFree(40));
        Run(1);
        Player::instance->invincibile = true;
    }
    bool HeroIsFree(float seconds) {
        auto isFree = [] {
            return Player::instance && Player::instance->AllowMovement() && Time::Scale() > 0 &&
                   !TutorialController::AnyTutorialsOpen() &&
                   Pointer::Under(Graphics::ScreenSize() / 2).empty();
        };
        return RunUntil(isFree, seconds) >= 0;
    }
    // Closes what the last tap has opened, and comes back to where it led away from.
    void ReturnToStage() {
        if (!Sight::Named("LevelComplete").empty()) {
            Run(3);
            Click("Continue");
            Run(3);
        }
        for (int i = 0; i < 5 && !HeroIsFree(1.5f); i++)
            if (Time::Scale() == 0 || !Pointer::Under(Graphics::ScreenSize() / 2).empty()) Key("Escape");
        if (!HeroIsFree(4) || Scenes::Active().name != GetParam()) Enter();
    }

    // In a fixed order: what can be tapped, but for creatures.
    static std::vector<Ref<SceneObject>> Things() {
        std::vector<Ref<SceneObject>> things;
        std::set<uint64_t> known;
        auto add = [&](SceneObject& thing) {
            if (known.insert(thing.Id()).second) things.push_back(&thing);
        };
        for (auto& one : Find::All<Interactable>())
            if (one->allowInteract && one->fsmData && !one->creatureData) add(one->fsmData->object);
        for (auto& one : Find::All<StandingPicture>()) add(one->object);
        return things;
    }

    // None where no way leads from there to the thing.
    std::optional<Vector3> PutHero(Vector3 foot, Vector2 way) {
        constexpr float AWAY = 26;
        auto from = Navigation::NearestPoint(foot + TerrainMap::ToWorld(way * AWAY), 8);
        auto near = Navigation::NearestPoint(foot, 14);
        if (!from || !near || !Navigation::FindPath(*from, *near).complete) return {};
        Player::instance->StopMovement();
        Player::instance->transform.SetPosition(*from + Vector3::Up * Player::instance->walkTargetOffset);
        Run(1.2f);
        return from;
    }

    static Vector2 PixelOf(const SceneObject& thing) {
        Vector3 middle = Sight::BoundsOf(thing).center;
        auto looks = thing.GetComponentsInChildren<Cutout>();
        std::erase_if(looks, [](auto& look) { return look->lies; });
        if (!looks.empty() && !thing.GetComponentInChildren<Skeleton>())
            middle = looks[0]->GetBounds().center;
        return MainCamera::instance->camera->WorldToScreen(middle).XY();
    }

    // What a player notices about a thing.
    static std::string LookOf(const SceneObject& thing) {
        std::string look = Scenes::Active().name;
        if (!Player::instance->playerInControl || TutorialController::AnyTutorialsOpen()) look += "|held";
        for (auto& machine : thing.GetComponentsInChildren<StateMachine>())
            look += Format("|{0} {1}", machine->State(), machine->Get<int>("hits"));
        for (auto& bubble : Find::All<SpeechBubble>())
            if (bubble->uiElement->IsVisible()) look += "|" + bubble->speechText->text.Get();
        return look;
    }
    // Or whoever shares its place does.
    static bool Talks(const SceneObject& thing) {
        return std::ranges::any_of(Find::All<SpeechBubble>(), [&](auto& bubble) {
            auto speaker = bubble->object.Parent();
            return bubble->uiElement->IsVisible() && speaker &&
                   Distance(speaker->transform.Position(), thing.transform.Position()) < 12;
        });
    }

    // Within a second after the hero has come to stand.
    bool Answers(const Ref<SceneObject>& thing) {
        std::string before = LookOf(*thing);
        Vector2 pixel = PixelOf(*thing);
        Input::Feed({Input::Happening::TouchDown, 0, pixel});
        Run(0.08f);
        Input::Feed({Input::Happening::TouchUp, 0, pixel});
        float stands = 0;
        for (float time = 0; time < 6 && stands < 1; time += 0.02f) {
            loop->Step(0.02f);
            if (!thing || !Player::instance || LookOf(*thing) != before) return true;
            if (time > 0.2f) stands = Player::instance->Moving() ? 0 : stands + 0.02f;
        }
        return Talks(*thing);  // already before the tap
    }
};

}  // namespace

struct Taps : EveryStage {};

TEST_P(Taps, AreAnsweredFromEverySide) {
    // These only take drawings, and say so when the hero lingers.
    static const std::set<std::string> SILENT{"Slime", "Dragon", "Side walk"};
    static const std::set<std::string> LEADS_ON{"Exit", "Cart", "Story gate"};  // and the stage is over
    constexpr Side SIDES[] = {{"before", {0, -1}},
                              {"left of", {-1, 0}},
                              {"right of", {1, 0}},
                              {"behind", {0, 1}},
                              {"far from", {0.4f, -1.5f}}};
    // All of them take half an hour; a few of each stage, each stage from another side, half a minute.
    const bool all = std::getenv("EVERY_TAP");
    const size_t stage = std::hash<std::string>()(GetParam()), step = all ? 1 : 9;
    for (size_t at = 0; at < std::size(SIDES); at++) {
        if (!all && at != stage % std::size(SIDES)) continue;
        auto [side, way] = SIDES[at];
        Enter();
        for (size_t number = all ? 0 : stage % step; number < Things().size(); number += step) {
            ReturnToStage();
            auto things = Things();
            if (number >= things.size()) break;
            auto thing = things[number];
            Vector3 foot = thing->transform.Position();
            if (SILENT.contains(thing->name) || LEADS_ON.contains(thing->name) || !PutHero(foot, way) ||
                !thing || !HeroIsFree(0))
                continue;
            std::string name = thing->name;
            if (!Pointer::Under(PixelOf(*thing)).empty()) continue;
            EXPECT_TRUE(Answers(thing)) << "the hero stood " << side << " " << name;
        }
    }
}

INSTANTIATE_TEST_SUITE_P(Stages, Taps,
                         testing::Values("Level_1x1", "Level_1x2", "Level_1x3", "Level_2x1", "Level_2x2",
                                         "Level_2x3", "Level_3x1", "Level_3x2", "Level_3x3", "Level_4x1",
                                         "Level_4x2", "Level_4x3", "Level_5x1", "Level_5x2", "Level_5x3",
                                         "PlayerHub", "RararadiHub"),
                         [](auto& stage) { return std::string(stage.param); });
